/*
 * Turns a numbered command with two untyped values into a call on the open text editor. A command
 * is looked up first in a table of plain numbers, then in a table of pairs made of a number and
 * the first value. What neither table holds goes to a chooser, if its number is that of a group
 * which needs the second value, or else to a switch. A number that nothing matches does nothing,
 * yet it still counts as handled, since the result tells only whether a text was open.
 */
#include "modules/texts/editor_commands.h"

#include <algorithm>
#include <cstdint>

#include "application/current_drawing.h"
#include "database/symbol_search.h"
#include "gi/colour.h"
#include "modules/texts/editor_tables.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_questions.h"
#include "texteditor/ZrEdInplaceTextEditorInternal.h"

namespace
{
using Action = TextAction;
using Editor = ZrEdInplaceTextEditorInternal;

// Commands that need neither value. They are looked up first, so a number listed here never
// reaches the second table or the switch.
constexpr struct {
    int command;
    Action action;
} plainCommands[] = {{3, Action::Undo},           {4, Action::Redo},        {7, Action::ShowsRuler},
                     {11, Action::Annotative},    {14, Action::Bold},       {15, Action::Italic},
                     {16, Action::Underline},     {17, Action::Overline},   {26, Action::Indents},
                     {32, Action::MeasuredValue}, {33, Action::OtherUnits}, {35, Action::Parentheses},
                     {49, Action::SelectAll},     {50, Action::Cut},        {51, Action::Copy},
                     {52, Action::Paste},         {53, Action::PasteInLook}};

// The first value says what.
constexpr int columns = 40, spacing = 42, lists = 44, others = 45;
// Both the command and the whole number in `data` must match: 44 with 3 gives the list of capital
// letters, 45 with 12 upper case. Several pairs may lead to the same action, but a pair listed
// twice would only ever run the first one.
constexpr struct {
    int command, what;
    Action action;
} commandsOfGroups[] = {{columns, 0, Action::NoColumns},
                        {columns, 3, Action::ColumnsForm},
                        {columns, 4, Action::ColumnBreak},
                        {columns, 5, Action::ColumnsForm},
                        {spacing, 1, Action::Indents},
                        {spacing, 2, Action::LinesFirst},
                        {lists, 0, Action::ListFirst + static_cast<int>(zr::ListKind::None)},
                        {lists, 1, Action::ListFirst + static_cast<int>(zr::ListKind::Bullets)},
                        {lists, 2, Action::ListFirst + static_cast<int>(zr::ListKind::SmallLetters)},
                        {lists, 3, Action::ListFirst + static_cast<int>(zr::ListKind::CapitalLetters)},
                        {lists, 4, Action::ListFirst + static_cast<int>(zr::ListKind::Numbers)},
                        {lists, 5, Action::ListRestarts},
                        {lists, 6, Action::ListContinues},
                        {lists, 7, Action::ListsTyped},
                        {lists, 8, Action::ListsByTab},
                        {lists, 9, Action::ListsCount},
                        {others, 2, Action::FieldUpdates},
                        {others, 3, Action::FieldToText},
                        {others, 4, Action::Import},
                        {others, 5, Action::FieldToText},
                        {others, 7, Action::Unstack},
                        {others, 8, Action::StackForm},
                        {others, 9, Action::HidesDrawing},
                        {others, 10, Action::Indents},
                        {others, 11, Action::Replace},
                        {others, 12, Action::UpperCase},
                        {others, 13, Action::LowerCase},
                        {others, 14, Action::CorrectsCapitals},
                        {others, 15, Action::Combine},
                        {others, 16, Action::RemoveFormats},
                        {others, 17, Action::RemoveForm},
                        {others, 18, Action::RemoveAll},
                        {others, 19, Action::Mask},
                        {others, 20, Action::ShowsReadable},
                        {others, 23, Action::ShowsRuler},
                        {others, 25, Action::MarksWords},
                        {others, 26, Action::SpellSettings},
                        {others, 27, Action::Dictionary},
                        {others, 28, Action::SelectionColour},
                        {others, 29, Action::Help}};

// Reads a number that was put into the pointer itself, not one that it points to; null gives 0.
// The step through intptr_t is needed because a pointer that is wider than an int can't be cast to
// int directly.
int whole(const void* value)
{
    return static_cast<int>(reinterpret_cast<std::intptr_t>(value));
}

// What stands at the address; the usual value without one.
template <class T> T at(const void* address)
{
    // T must be the very type that the caller stored there, as nothing can check it here. T()
    // gives 0 for a missing double.
    return address ? *static_cast<const T*>(address) : T();
}

// Keeps a change and the notice of it together, so that no caller can forget the second. The
// editor is used without a test for null, so this may run only while a text is open, which
// IPESendCommand asks first.
template <class Change> void changeLetters(const Change& change)
{
    IPE_Editor& editor = *IPE_Editor::editor();
    change(editor);
    editor.hasChanged();
}

// Sets one number of the letters through a pointer to the member that takes it. Without an address
// it sets nothing, where at() alone would give 0. The unit scales the value first: 4 with a unit
// of 2.5 is set as 10.
void change(const void* number, bool (TextEditor::*set)(double), double unit = 1)
{
    if (number)
        changeLetters([&](TextEditor& text) { (text.*set)(at<double>(number) * unit); });
}

// A row yields a letter or one of the marks in SymbolRow. Others hands over to the editor; 0 means
// that there is no such row, and values from Own upwards aren't letters, so neither inserts
// anything.
void insertSymbol(Editor& editor, int row)
{
    if (const unsigned letter = IPEGetSymbol(row); letter == SymbolRow::Others)
        editor.otherSymbol();
    else if (letter && letter < SymbolRow::Own)
        editor.insertString(ZrString(1, static_cast<wchar_t>(letter)).c_str());
}

// One command serves both ways: it stacks if the editor finds that possible, and otherwise
// unstacks.
void stackOrNot(Editor& editor)
{
    editor.run(editor.isPossible(Action::Stack) ? Action::Stack : Action::Unstack);
}

// Those that want values.
void runWith(Editor& editor, int command, void* data, void* more)
{
    const ZrPoint<int> place = at<ZrPoint<int>>(data);
    switch (command) {
    case 5: stackOrNot(editor); break;
    case 6: editor.close(Editor::kExitSave); break;
    case 8: editor.contextMenusInput(place); break;
    case 9:
        // A name that isn't found among the text styles of the current drawing leaves the style as
        // it is.
        if (ZrDbObjectId style;
            SymUtil::getSymbolId(SymUtil::kTextStyle, at<ZrString>(data), style, curDwg) == Zorv::eOk)
            IPE_Editor::editor()->setStyle(style);
        break;
    case 10: changeLetters([&](TextEditor& text) { text.set_font(at<ZrString>(data)); }); break;
    case 12: change(data, &TextEditor::set_height, unitOfHeights(*IPE_Editor::editor())); break;
    case 13:
        changeLetters([&](TextEditor& text) { text.set_color(at<ZrCmColor>(data).entityColor()); });
        break;
    case 18: change(data, &TextEditor::set_oblique_angle); break; // degrees
    case 19: change(data, &TextEditor::set_tracking_factor); break;
    case 20: change(data, &TextEditor::set_width_scale); break;
    case 21: editor.columnMenusInput(place); break;
    case 22: editor.attachmentMenusInput(place); break;
    case 23: editor.lineSpaceMenusInput(place); break;
    case 24: editor.numberingMenusInput(place); break;
    case 25: editor.symbolMenusInput(place); break;
    case 27: editor.invokeFieldDialog(); break;
    // Only 1 to 5 pick an alignment: 3 runs AlignAsText + 3, while 0, 6 or a negative number runs
    // AlignAsText itself.
    case 28: editor.run(Action::AlignAsText + (whole(data) > 0 && whole(data) < 6 ? whole(data) : 0)); break;
    // Here `data` is just a yes or no: anything but null means capitals.
    case 29: editor.run(data ? Action::UpperCase : Action::LowerCase); break;
    // 30 replaces the whole text: it empties it and then goes on into 31, which inserts. With null
    // in `data`, 30 only empties it and 31 does nothing.
    case 30: editor.deleteEverything(); [[fallthrough]];
    case 31:
        if (data)
            editor.insertMText(static_cast<const wchar_t*>(data));
        break;
    case 34: editor.toggleDimUnderline(); break;
    case 38: editor.insertCustom(whole(data)); break;
    case 39: editor.removeCustom(whole(data)); break;
    // Clamping keeps the sum within the nine attachments: 12 counts as 8, and -1 as 0.
    case 41: editor.run(Action::AttachFirst + std::clamp(whole(more), 0, 8)); break;
    case 43: // a symbol of the table, or one of the user's own
        // Both values are whole numbers: `data` picks the kind, `more` the row or the number. The
        // cast to void gives both branches of the conditional the same type.
        whole(data) == 0 ? insertSymbol(editor, whole(more))
                         : void(editor.insertMText(IPEGetCustomMacro(whole(more))));
        break;
    case 47: editor.toggleDimBreak(); break;
    case 48:
        // With `more` the height goes to setMultiplierHeight unscaled; without it this equals
        // command 12, which scales by the unit of heights.
        if (data)
            more ? void(editor.setMultiplierHeight(at<double>(data)))
                 : change(data, &TextEditor::set_height, unitOfHeights(*IPE_Editor::editor()));
        break;
    case 54: IPE_Editor::editor()->verify_exit(false); break;
    case 55:
        // The old state must be read before the next call overwrites it, so that the caller can
        // restore it later. A null address skips the reading, not the switching off.
        if (data)
            *static_cast<bool*>(data) = editor.undoRecordingDisabled();
        editor.setUndoRecordingDisable(true);
        break;
    case 56: editor.setUndoRecordingDisable(false); break;
    default: break;
    }
}

// The second value chooses among several.
void chooseFrom(Editor& editor, int command, int what, int value)
{
    // A number has a meaning only together with its group: 0 is `ofRow` both for spacing, where it
    // sets the distance of lines, and for the others, where it opens the dialog for fields.
    constexpr int several = 1, heights = 2, ofRow = 0, stackAs = 6, align = 30;
    // Clamping keeps each sum inside its run of actions: with columns, 7 ends as ColumnsFirst + 4.
    // Spacing adds 1 because the table already gives LinesFirst itself to the pair 42 and 2, so a
    // value of 2 here runs LinesFirst + 3.
    if (command == columns && what == several)
        editor.run(Action::ColumnsFirst + std::clamp(value, 0, 4));
    else if (command == columns && what == heights)
        editor.run(value ? Action::ColumnsOwnHeights : Action::ColumnsGrow);
    else if (command == spacing && what == ofRow)
        editor.run(Action::LinesFirst + 1 + std::clamp(value, 0, 3));
    else if (command == others && what == ofRow)
        editor.invokeFieldDialog();
    else if (command == others && what == stackAs)
        stackOrNot(editor);
    else if (command == others && what == align)
        editor.run(Action::AlignLeft + std::clamp(value, 0, 4));
}
} // namespace

bool IPESendCommand(int command, void* data, void* more)
{
    if (!IPEIsActive())
        return false;
    Editor& editor = *Editor::current();
    // The command is dropped while letters are being composed, and the answer is still true,
    // because a text is open.
    if (!editor.engine()->composition().letters.empty())
        return true; // an input method has the keys
    for (const auto& each : plainCommands)
        if (each.command == command)
            return editor.run(each.action), true;
    // The table comes before the chooser, which therefore gets only what isn't listed. 40 with 3
    // ends here as ColumnsForm; 40 with 1, and 2 in `more`, goes on and becomes ColumnsFirst + 2.
    for (const auto& each : commandsOfGroups)
        if (each.command == command && each.what == whole(data))
            return editor.run(each.action), true;
    // Lists are left out, as their pairs are all in the table; 44 with another value ends in the
    // default of the switch.
    if (command == columns || command == spacing || command == others)
        chooseFrom(editor, command, whole(data), whole(more));
    else
        runWith(editor, command, data, more);
    return true;
}
