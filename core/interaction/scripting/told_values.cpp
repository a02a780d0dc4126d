/*
 * Keeps programs from putting an outdated field text back by writing a list they were given
 * earlier. For each document it holds hashes of the texts that objects with fields have shown,
 * which note adds when an object is told. After a write, settle compares the object with its state
 * before: a changed text that was told earlier is taken for an old one and replaced by the present
 * value, any other for a real change.
 */
#include "scripting/private/told_values.h"

#include <functional>
#include <string_view>
#include <tuple>
#include <vector>

#include "application/ZrDocGlobals.h"
#include "database/ZrDbField.h"
#include "database/ZrDbTable.h"

namespace
{
struct Content {
    ZrCell cell;
    int index;
    ZrString text;
};

// The texts are copied out, so the result doesn't depend on what is done to the table afterwards.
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

// The object is part of the hash, so a text told for one object doesn't count as told for another.
std::size_t hashOf(ZrDbObjectId object, const ZrString& text)
{
    const std::size_t words = std::hash<std::wstring_view>()(text.c_str());
    return words * 31 + std::hash<ZrDbStub*>()(object);
}
} // namespace

ToldValues& ToldValues::ofDocument()
{
    return GetDocGlobals()->part<ToldValues>();
}

void ToldValues::note(ZrDbObjectId object, const ZrString& text)
{
    m_hashes.insert(hashOf(object, text));
}

bool ToldValues::has(ZrDbObjectId object, const ZrString& text) const
{
    return m_hashes.contains(hashOf(object, text));
}

void ToldValues::note(const ZrDbObject& object)
{
    if (const auto* const table = ZrDbTable::cast(&object))
        for (const Content& each : fieldsIn(*table))
            note(object.objectId(), each.text);
    else if (ZrDbField::hasFields(&object))
        note(object.objectId(), zrdbShownText(&object));
}

// If "4" was told, the field has since come to show "5", and the program writes "4" back, then "5"
// is shown again. Had it written "9", which was never told, that would stay.
void ToldValues::settle(ZrDbObject& text, const ZrString& before) const
{
    if (const ZrString now = zrdbShownText(&text);
        now != before && ZrDbField::hasFields(&text) && has(text.objectId(), now))
        std::ignore = zrdbShowText(&text, before);
}

// Lists say what cells show and the fields behind it. Where a program has written another text alone, the
// field would bring back the old one.
void ToldValues::settle(ZrDbTable& table, const ZrDbTable& before) const
{
    // With rows or columns added or removed, cells can't be compared by their place.
    if (table.numRows() != before.numRows() || table.numColumns() != before.numColumns())
        return;
    std::vector<Content> written; // all, before the first one works the fields of the table out
    bool isOlder = false;
    // What counts is a content that was there before, shows another text now, and has the same
    // typed text behind it. Where the typed text has changed too, the program has changed the
    // field itself.
    for (Content& each : fieldsIn(table))
        if (each.index < before.numContents(each.cell) &&
            each.text != before.textString(each.cell, each.index) &&
            table.typedText(each.cell, each.index) == before.typedText(each.cell, each.index)) {
            if (has(table.objectId(), each.text))
                isOlder = true;
            else
                written.push_back(std::move(each));
        }
    for (const Content& each : written)
        std::ignore = table.setTextString(each.cell, each.text, each.index);
    // Once for the whole table, however many old texts were found.
    if (isOlder)
        table.evaluateFields();
}
