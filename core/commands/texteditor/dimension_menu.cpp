#include "texteditor/dimension_menu.h"

#include <cmath>
#include <string_view>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "database/arrowhead_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbDimension.h"
#include "questions/questions.h"
#include "texteditor/IPE_Editor.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
enum How { Toggles, Shows, TurnsSign, Chooses, AsksReal, AsksWhole };
struct Item {
    const wchar_t *menu, *text, *variable;
    How how;
    short value; // that is chosen
};
constexpr Item items[] = {
#define ZR_DIMENSION_ITEM(menu, text, variable, how, value) {L##menu, L##text, L##variable, how, value},
#include "texteditor/dimension_items.inc"
#undef ZR_DIMENSION_ITEM
};

struct Arrowhead {
    const wchar_t *text, *block;
};
constexpr Arrowhead arrowheads[] = {
#define ZR_ARROWHEAD(text, block) {L##text, L##block},
#include "texteditor/arrowheads.inc"
#undef ZR_ARROWHEAD
};
constexpr unsigned firstArrows = DimensionMenu::first + 100, secondArrows = firstArrows + 100;

const ZrDbDimension& dimensionOf(const IPE_Editor& editor)
{
    return *ZrDbDimension::cast(&editor.entity());
}

double numberOf(const ZrDbHeaderValue& value)
{
    return std::visit(
        []<class T>(const T& plain) {
            if constexpr (std::is_arithmetic_v<T>)
                return static_cast<double>(plain);
            else
                return 0.0;
        },
        value);
}

bool isOn(const Item& item, const ZrDbDimension& dimension)
{
    const double now = numberOf(dimension.variable(item.variable));
    switch (item.how) {
    case Toggles: return now != 0;
    case Shows: return now == 0;
    case TurnsSign: return std::signbit(now);
    case Chooses: return now == item.value;
    default: return false;
    }
}

// Both ends look alike until DIMSAH parts them.
const wchar_t* variableOfArrow(const ZrDbDimension& dimension, bool isSecond)
{
    const bool areApart = numberOf(dimension.variable(L"DIMSAH")) != 0;
    return !areApart ? L"DIMBLK" : isSecond ? L"DIMBLK2" : L"DIMBLK1";
}

ZrString nameOfArrow(const ZrDbDimension& dimension, bool isSecond)
{
    const ZrDbHeaderValue value = dimension.variable(variableOfArrow(dimension, isSecond));
    const auto* const block = std::get_if<ZrDbObjectId>(&value);
    return block && !block->isNull() ? ZrDbSymbolUtilities::getSymbolName(*block) : ZrString();
}

void fillArrows(QnHostMenu& menu, const ZrDbDimension& dimension, bool isSecond)
{
    const ZrString now = nameOfArrow(dimension, isSecond);
    unsigned id = isSecond ? secondArrows : firstArrows;
    for (const Arrowhead& each : arrowheads)
        menu.appendItem(QnHostMenuItem(id++, each.text, now.equalsNoCase(each.block), true));
}

bool setArrow(IPE_Editor& editor, const wchar_t* name, bool isSecond)
{
    const ZrDbDimension& dimension = dimensionOf(editor);
    ZrDbHeaderValue ends[] = {dimension.variable(variableOfArrow(dimension, false)),
                              dimension.variable(variableOfArrow(dimension, true))};
    ends[isSecond] = *name ? zrdbArrowheadBlock(*curDwg, name) : ZrDbObjectId();
    return editor.setVariables({{L"DIMSAH", true}, {L"DIMBLK1", ends[0]}, {L"DIMBLK2", ends[1]}});
}

// Under the name of its item
void askValue(IPE_Editor& editor, const Item& item)
{
    ZrDbHeaderValue value = dimensionOf(editor).variable(item.variable);
    const ZrString question = ZrString(item.text).replaceAll(L"...", L"") + L" <%.12g>: ";
    double number = numberOf(value);
    if (!askNumber({ZrString::format(question, number), ZrString()}, number).isGiven())
        return;
    value = item.how == AsksWhole ? ZrDbHeaderValue(static_cast<short>(std::clamp(number, -1.0, 99.0)))
                                  : ZrDbHeaderValue(number);
    if (!editor.setVariables({{item.variable, value}}))
        beep();
}

bool change(IPE_Editor& editor, const Item& item)
{
    const ZrDbHeaderValue now = dimensionOf(editor).variable(item.variable);
    switch (item.how) {
    case Toggles:
    case Shows: return editor.setVariables({{item.variable, numberOf(now) == 0}});
    case TurnsSign: return editor.setVariables({{item.variable, -numberOf(now)}});
    case Chooses: return editor.setVariables({{item.variable, item.value}});
    default: editor.ask([&item](IPE_Editor& asked) { askValue(asked, item); }); return true;
    }
}

constexpr const wchar_t* arrowVariables[] = {L"DIMSAH", L"DIMBLK1", L"DIMBLK2"};
template <class Visit> void forEachVariable(const Visit& visit)
{
    for (const Item& item : items)
        visit(item.variable);
    for (const wchar_t* const name : arrowVariables)
        visit(name);
}
} // namespace

bool DimensionMenu::isOffered()
{
    return getSysVarInt(L"USERI1") > 0;
}

void DimensionMenu::fill(QnHostMenu& menu, const IPE_Editor& editor)
{
    const ZrDbDimension& dimension = dimensionOf(editor);
    const auto within = [&](const wchar_t* title, const auto& fillOne) {
        QnHostMenu one;
        one.createContextMenu();
        fillOne(one);
        menu.appendItem(QnHostSubMenu(one.handle(), title));
    };
    for (const Item* item = items; item != std::end(items);) {
        const std::wstring_view title = item->menu;
        within(item->menu, [&](QnHostMenu& one) {
            for (; item != std::end(items) && title == item->menu; ++item)
                one.appendItem(QnHostMenuItem(first + static_cast<unsigned>(item - items), item->text,
                                              isOn(*item, dimension), true));
        });
    }
    within(L"1st Arrowhead", [&](QnHostMenu& one) { fillArrows(one, dimension, false); });
    within(L"2nd Arrowhead", [&](QnHostMenu& one) { fillArrows(one, dimension, true); });
}

void DimensionMenu::run(IPE_Editor& editor, unsigned item)
{
    const bool isDone = item >= secondArrows  ? setArrow(editor, arrowheads[item - secondArrows].block, true)
                        : item >= firstArrows ? setArrow(editor, arrowheads[item - firstArrows].block, false)
                                              : change(editor, items[item - first]);
    if (!isDone)
        beep();
}

DimensionLook::DimensionLook(const ZrDbDimension& dimension)
{
    forEachVariable([&](const wchar_t* name) { m_values.push_back(dimension.variable(name)); });
}

void DimensionLook::applyChanges(const DimensionLook& before, ZrDbDimension& dimension) const
{
    std::size_t i = 0;
    forEachVariable([&](const wchar_t* name) {
        if (m_values[i] != before.m_values[i])
            dimension.setVariable(name, m_values[i]);
        ++i;
    });
}
