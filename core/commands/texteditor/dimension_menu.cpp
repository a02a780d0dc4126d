/*
 * Builds the menu for a dimension whose text is open and carries out what is chosen in it. Two
 * included tables drive it: fill gives items and arrowheads ids by their position, and run turns
 * an id back into an item, an arrowhead or a style. Changes go through the editor's setVariables.
 * DimensionLook records the same variables, so that two looks can be compared and their
 * differences written to a dimension.
 */
#include "texteditor/dimension_menu.h"

#include <cmath>
#include <string_view>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "database/arrowhead_blocks.h"
#include "database/symbol_search.h"
#include "database/ZrDbDimension.h"
#include "questions/questions.h"
#include "text/paragraph_questions.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"

namespace
{
// How an item reads and writes its variable: isOn takes the mark from it, change the new value.
// The kinds that ask have no case in isOn, so they never bear a mark.
enum How { Toggles, Shows, TurnsSign, Chooses, TogglesBits, TakesShape, AsksReal, AsksWhole, AsksText };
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
// Items have ids from 4000, arrowheads from 4100 and 4200, styles from 4300. So there is room for
// 100 items and 99 arrowheads, as User Defined takes one id more; styles come last because their
// number is open.
constexpr unsigned firstArrows = DimensionMenu::first + 100, secondArrows = firstArrows + 100,
                   firstStyle = secondArrows + 100;

// The cast gives null for another kind of entity, so the menu may only be used while a dimension
// is edited.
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
    case TogglesBits:
    case TakesShape: return static_cast<int>(now) & item.value;
    default: return false;
    }
}

bool isOffered(const Item& item, const ZrDbDimension& dimension)
{
    return std::wstring_view(item.variable) != L"ARCLEADER" || dimension.isKindOf(ZrDbArcDimension::desc());
}

// Frame and texts of an inspection come with it.
bool isEnabled(const Item& item, const ZrDbDimension& dimension)
{
    // INSPECTION itself stays enabled, or the inspection couldn't be switched on from here; names
    // that only begin with it need one.
    constexpr std::wstring_view inspection = L"INSPECTION";
    const std::wstring_view variable = item.variable;
    return !variable.starts_with(inspection) || variable == inspection || dimension.inspection();
}

// Those for one kind of dimension only, "name$2", come with their own.
std::vector<ZrDbObjectId> stylesOf(const ZrDbDatabase& drawing)
{
    // fillStyles numbers this list and run builds it again to read it by index, so both must get
    // the same order.
    std::vector<ZrDbObjectId> styles;
    for (SymUtil::Iterator each(SymUtil::kDimStyle, &drawing, SymUtil::Iterator::kPattern, L"*");
         !each.done(); each.step())
        if (ZrDbSymbolUtilities::getSymbolName(each.getRecordId()).find(L'$') == ZrString::npos)
            styles.push_back(each.getRecordId());
    return styles;
}

void fillStyles(QnHostMenu& menu, const ZrDbDimension& dimension)
{
    unsigned id = firstStyle;
    for (const ZrDbObjectId style : stylesOf(*curDwg))
        menu.appendItem(QnHostMenuItem(id++, ZrDbSymbolUtilities::getSymbolName(style),
                                       style == dimension.dimensionStyle(), true));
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
    // A null id, or a value of another type, gives an empty name, which matches an arrowhead whose
    // block name is empty.
    const auto* const block = std::get_if<ZrDbObjectId>(&value);
    return block && !block->isNull() ? ZrDbSymbolUtilities::getSymbolName(*block) : ZrString();
}

void fillArrows(QnHostMenu& menu, const ZrDbDimension& dimension, bool isSecond)
{
    const ZrString now = nameOfArrow(dimension, isSecond);
    unsigned id = isSecond ? secondArrows : firstArrows;
    bool isKnown = false;
    for (const Arrowhead& each : arrowheads) {
        const bool isNow = now.equalsNoCase(each.block);
        menu.appendItem(QnHostMenuItem(id++, each.text, isNow, true));
        isKnown |= isNow;
    }
    // Its id follows the last arrowhead, so takeArrow gets an index equal to the size of the table
    // and asks for a block.
    menu.appendItem(QnHostMenuItem(id, L"User Defined...", !isKnown, true));
}

bool setArrow(IPE_Editor& editor, ZrDbObjectId block, bool isSecond)
{
    const ZrDbDimension& dimension = dimensionOf(editor);
    // Both ends are read before DIMSAH is set, since until then they may share DIMBLK. With A at
    // both ends and B chosen for the second, DIMBLK1 becomes A and DIMBLK2 becomes B.
    ZrDbHeaderValue ends[] = {dimension.variable(variableOfArrow(dimension, false)),
                              dimension.variable(variableOfArrow(dimension, true))};
    ends[isSecond] = block;
    return editor.setVariables({{L"DIMSAH", true}, {L"DIMBLK1", ends[0]}, {L"DIMBLK2", ends[1]}});
}

bool takeArrow(IPE_Editor& editor, std::size_t index, bool isSecond)
{
    if (index < std::size(arrowheads)) {
        const wchar_t* const name = arrowheads[index].block;
        return setArrow(editor, *name ? zrdbArrowheadBlock(*curDwg, name) : ZrDbObjectId(), isSecond);
    }
    editor.ask([isSecond](IPE_Editor& asked) {
        ZrDbObjectId block;
        if (askRecord(Message::AskArrowhead, SymUtil::kBlock, block).isGiven() &&
            !setArrow(asked, block, isSecond))
            beep();
    });
    return true;
}

// What stands in the frame of an inspection is seen as soon as it is there.
void askInspectionText(IPE_Editor& editor, const Item& item)
{
    const ZrDbDimension& dimension = dimensionOf(editor);
    const bool isLabel = std::wstring_view(item.variable) == L"INSPECTIONLABEL";
    const ZrString now = isLabel ? dimension.inspectionLabel() : dimension.inspectionRate();
    ZrString text;
    if (!askTextLine(ZrString::format(rcCoreMsg(Message::AskInspectionText), now), text) || text.empty())
        return;
    // An empty answer leaves the text as it was, so a single point is what clears it.
    if (text == L".")
        text.clear();
    const int bit = isLabel ? ZrDbDimension::kInspectionLabel : ZrDbDimension::kInspectionRate;
    // The frame's bit for this text is set or cleared along with it; the other bits are kept.
    const int frame = text.empty() ? dimension.inspectionFrame() & ~bit : dimension.inspectionFrame() | bit;
    if (!editor.setVariables({{item.variable, text}, {L"INSPECTIONFRAME", static_cast<short>(frame)}}))
        beep();
}

// Under the name of its item
void askValue(IPE_Editor& editor, const Item& item)
{
    ZrDbHeaderValue value = dimensionOf(editor).variable(item.variable);
    const ZrString question = ZrString(item.text).replaceAll(L"...", L"") + L" <%.12g>: ";
    double number = numberOf(value);
    if (!askNumber({ZrString::format(question, number), ZrString()}, number).isGiven())
        return;
    // Whole numbers are held between -1 and 99 and lose their fraction: 120 becomes 99, 2.7
    // becomes 2.
    value = item.how == AsksWhole ? ZrDbHeaderValue(static_cast<short>(std::clamp(number, -1.0, 99.0)))
                                  : ZrDbHeaderValue(number);
    if (!editor.setVariables({{item.variable, value}}))
        beep();
}

bool change(IPE_Editor& editor, const Item& item)
{
    const ZrDbHeaderValue now = dimensionOf(editor).variable(item.variable);
    switch (item.how) {
    // Both kinds write true for 0 and false for the rest; they differ just in isOn, where Shows is
    // marked at 0.
    case Toggles:
    case Shows: return editor.setVariables({{item.variable, numberOf(now) == 0}});
    case TurnsSign: return editor.setVariables({{item.variable, -numberOf(now)}});
    case Chooses: return editor.setVariables({{item.variable, item.value}});
    case TogglesBits:
        // Exclusive or flips the item's bits alone: 5 with value 4 becomes 1, and 5 again the next
        // time.
        return editor.setVariables(
            {{item.variable, static_cast<short>(static_cast<int>(numberOf(now)) ^ item.value)}});
    case TakesShape: {
        const int others = static_cast<int>(numberOf(now)) & ~ZrDbDimension::kInspectionShapes;
        return editor.setVariables({{item.variable, static_cast<short>(others | item.value)}});
    }
    // The item may be held by reference, as it lies in the constant table and outlives the
    // question.
    case AsksText: editor.ask([&item](IPE_Editor& asked) { askInspectionText(asked, item); }); return true;
    default: editor.ask([&item](IPE_Editor& asked) { askValue(asked, item); }); return true;
    }
}

constexpr const wchar_t* arrowVariables[] = {L"DIMSAH", L"DIMBLK1", L"DIMBLK2"};
// Sets the order of the values in DimensionLook, with DIMSTYLE at index 0. Its constructor and
// applyChanges both walk this list, so a variable added here is recorded and applied alike. One
// that several items name comes up once for each of them.
template <class Visit> void forEachVariable(const Visit& visit)
{
    visit(L"DIMSTYLE");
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
    within(L"Style", [&](QnHostMenu& one) { fillStyles(one, dimension); });
    // Neighbours with the same menu title share a submenu, and the inner loop moves the same
    // pointer on. Entries of one title must stand together in the table, or the title would appear
    // twice.
    for (const Item* item = items; item != std::end(items);) {
        const std::wstring_view title = item->menu;
        within(item->menu, [&](QnHostMenu& one) {
            // An item that isn't offered still uses up its id, so that run finds the right one at
            // items[item - first].
            for (; item != std::end(items) && title == item->menu; ++item)
                if (::isOffered(*item, dimension))
                    one.appendItem(QnHostMenuItem(first + static_cast<unsigned>(item - items), item->text,
                                                  isOn(*item, dimension), isEnabled(*item, dimension)));
        });
    }
    within(L"1st Arrowhead", [&](QnHostMenu& one) { fillArrows(one, dimension, false); });
    within(L"2nd Arrowhead", [&](QnHostMenu& one) { fillArrows(one, dimension, true); });
}

void DimensionMenu::run(IPE_Editor& editor, unsigned item)
{
    // Tested from the highest range down: 4301 is the second style, 4203 the fourth arrowhead for
    // the second end, 4002 the third item.
    const bool isDone = item >= firstStyle
                            ? editor.setVariables({{L"DIMSTYLE", stylesOf(*curDwg)[item - firstStyle]}})
                        : item >= secondArrows ? takeArrow(editor, item - secondArrows, true)
                        : item >= firstArrows  ? takeArrow(editor, item - firstArrows, false)
                                               : change(editor, items[item - first]);
    if (!isDone)
        beep();
}

DimensionLook::DimensionLook(const ZrDbDimension& dimension)
{
    forEachVariable([&](const wchar_t* name) { m_values.push_back(dimension.variable(name)); });
}

// Writes what changed between the two looks and skips what the dimension has already. After a
// change of style, values that are the same in both looks are compared with the dimension too;
// DIMSTYLE is visited first, so the new style is set by then.
void DimensionLook::applyChanges(const DimensionLook& before, ZrDbDimension& dimension) const
{
    const bool hasOtherStyle =
        m_values[0] != before.m_values[0]; // what differs from it is the dimension's own
    std::size_t i = 0;
    forEachVariable([&](const wchar_t* name) {
        const bool isSettled = std::wstring_view(name) == L"DIMLFAC"; // the edited copy has it without a sign
        if ((m_values[i] != before.m_values[i] || (hasOtherStyle && !isSettled)) &&
            m_values[i] != dimension.variable(name))
            dimension.setVariable(name, m_values[i]);
        ++i;
    });
}
