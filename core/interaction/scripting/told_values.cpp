#include "scripting/private/told_values.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <string_view>
#include <tuple>
#include <utility>
#include <vector>

#include "application/ZrDocGlobals.h"
#include "database/classic_lists.h"
#include "database/classic_names.h"
#include "database/ZrDbField.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbTable.h"
#include "scripting/private/list_checks.h"

namespace
{
struct Content {
    ZrCell cell;
    int index;
    ZrString text;
};

std::vector<Content> fieldsIn(const ZrDbTable& table)
{
    std::vector<Content> found;
    for (ZrCell cell{0, 0}; cell.row < table.numRows(); ++cell.row)
        for (cell.column = 0; cell.column < table.numColumns(); ++cell.column)
            for (int i = 0; i < table.numContents(cell); ++i)
                if (table.hasField(cell, i))
                    found.push_back({cell, i, table.textString(cell, i)});
    return found;
}

std::size_t hashOf(ZrDbObjectId object, const ZrString& text)
{
    const std::size_t words = std::hash<std::wstring_view>()(text.c_str());
    return words * 31 + std::hash<ZrDbStub*>()(object);
}
std::size_t hashOf(ZrDbObjectId object, double width)
{
    return std::hash<double>()(width) * 31 + std::hash<ZrDbStub*>()(object);
}

// What lists say in two ways, the group that a program changes, those that it leaves, and what holds no more.
struct SaidTwice {
    const wchar_t* type; // null: all that have a color
    int changed;
    std::vector<int> left, dropped;
};
const SaidTwice saidTwice[] = {
    {nullptr, 62, {420}, {420, 430}},
    {L"SPLINE", 11, {10}, {10, 40, 41}}, // points that it goes through, or that pull it
    {L"SPLINE", 10, {11}, {11}},
    {L"DIMENSION", 11, {10, 13, 14, 15, 16}, {}}}; // its text, which lies where the others say

bool isOf(const SaidTwice& row, const resbuf* list)
{
    const resbuf* const type = itemOf(list, 0);
    return row.type ? type && ZrString(type->value.stringValue).equalsNoCase(row.type)
                    : saysClass(list, L"ZrDbEntity") || saysClass(list, L"ZrDbSymbolTableRecord");
}

// A true color stands right behind the number. Elsewhere it was added, and parts of objects have others.
bool isAsTold(const SaidTwice& row, const resbuf* list)
{
    const resbuf *const number = itemOf(list, 62), *const truly = itemOf(list, 420);
    return isOf(row, list) &&
           (row.type || (number && truly && number->next == truly && !itemOf(truly->next, 420)));
}

// 0: there are no such groups.
std::size_t hashOf(ZrDbObjectId object, const resbuf* list, const std::vector<int>& codes)
{
    std::size_t hash = 0;
    for (const int code : codes)
        for (const resbuf* item = itemOf(list, code); item; item = itemOf(item->next, code)) {
            const auto add = [&](double value) { hash = (hash + code) * 31 + std::hash<double>()(value); };
            switch (zrutValueKind(code)) {
            case ValueKind::Short: add(std::abs(item->value.shortValue)); break; // below 0: the layer is off
            case ValueKind::Long: add(item->value.longValue); break;
            default: std::ranges::for_each(item->value.pointValue, add); break;
            }
        }
    return hash ? hash * 31 + std::hash<ZrDbStub*>()(object) : 0;
}
} // namespace

ToldValues& ToldValues::ofDocument()
{
    return GetDocGlobals()->part<ToldValues>();
}

void ToldValues::note(const ZrDbObject& object, const resbuf* list)
{
    for (const SaidTwice& row : saidTwice)
        if (isOf(row, list))
            for (const std::vector<int>& codes : {std::vector{row.changed}, row.left})
                m_hashes.insert(hashOf(object.objectId(), list, codes));
    double width = 0;
    if (const auto* const table = ZrDbTable::cast(&object))
        for (const Content& each : fieldsIn(*table))
            m_hashes.insert(hashOf(object.objectId(), each.text));
    else if (const auto* const polyline = ZrDbPolyline::cast(&object);
             polyline && polyline->getConstantWidth(width) == Zorv::eOk)
        m_hashes.insert(hashOf(object.objectId(), width));
    else if (ZrDbField::hasFields(&object))
        m_hashes.insert(hashOf(object.objectId(), zrdbShownText(&object)));
}

void ToldValues::settle(ZrDbObject& text, const ZrString& before) const
{
    if (const ZrString now = zrdbShownText(&text);
        now != before && ZrDbField::hasFields(&text) && m_hashes.contains(hashOf(text.objectId(), now)))
        std::ignore = zrdbShowText(&text, before);
}

// Lists say what cells show and the fields behind it. Where a program has written another text alone, the
// field would bring back the old one.
void ToldValues::settle(ZrDbTable& table, const ZrDbTable& before) const
{
    if (table.numRows() != before.numRows() || table.numColumns() != before.numColumns())
        return;
    std::vector<Content> written; // all, before the first one works the fields of the table out
    bool isOlder = false;
    for (Content& each : fieldsIn(table))
        if (each.index < before.numContents(each.cell) &&
            each.text != before.textString(each.cell, each.index) &&
            table.typedText(each.cell, each.index) == before.typedText(each.cell, each.index)) {
            if (m_hashes.contains(hashOf(table.objectId(), each.text)))
                isOlder = true;
            else
                written.push_back(std::move(each));
        }
    for (const Content& each : written)
        std::ignore = table.setTextString(each.cell, each.text, each.index);
    if (isOlder)
        table.evaluateFields();
}

void ToldValues::completeWidths(resbuf* list)
{
    constexpr int name = -1, ofAll = 43, ofCorner = 40, whenListed = 44;
    const resbuf *const original = itemOf(list, name), *const corner = itemOf(list, ofCorner);
    auto* const all = const_cast<resbuf*>(itemOf(list, ofAll));
    ZrDbObjectId polyline;
    if (!original || !corner || !all || itemOf(list, whenListed) ||
        corner->value.realValue == 0 || // as programs write it with new corners
        zrdbGetObjectId(polyline, original->value.nameValue) != Zorv::eOk ||
        polyline.objectClass() != ZrDbPolyline::desc())
        return;
    const std::size_t ofWhole = hashOf(polyline, all->value.realValue),
                      ofCorners = hashOf(polyline, corner->value.realValue),
                      ofBoth = ofWhole * 31 + ofCorners;
    const bool isChange = m_hashes.contains(ofWhole) && !m_hashes.contains(ofCorners);
    if (!isChange && !m_hashes.contains(ofBoth)) // which comes again when the list is used again
        return;
    m_hashes.insert(ofBoth);
    resbuf* const listed = zrutNewRb(whenListed);
    listed->value.realValue = all->value.realValue;
    listed->next = std::exchange(all->next, listed);
}

void ToldValues::dropWhatWasLeft(ValueList& list)
{
    const resbuf* const original = itemOf(list.get(), -1);
    ZrDbObjectId object;
    if (!original || zrdbGetObjectId(object, original->value.nameValue) != Zorv::eOk)
        return;
    for (const SaidTwice& row : saidTwice) {
        const std::size_t changed = hashOf(object, list.get(), {row.changed}),
                          left = hashOf(object, list.get(), row.left), both = changed * 31 + left;
        const bool isChange = m_hashes.contains(left) && !m_hashes.contains(changed);
        if (!changed || !left || !isAsTold(row, list.get()) || !(isChange || m_hashes.contains(both)))
            continue;
        m_hashes.insert(both); // for when the list is used again
        for (const int code : row.dropped)
            removeAll(list, code);
        if (row.dropped.empty())
            placeTextOfDimension(list.get());
    }
}
