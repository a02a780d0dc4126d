/*
 * Carries out the actions of a text being edited and tells which are possible and which are on.
 * textShortcut turns a key into an action; runTextAction looks for it first among the questions,
 * which the editor is given to ask, then in choose, and last in act. The small functions that turn
 * an action into a spacing, columns or a setting serve both choose and isTextActionOn, so the menu
 * marks what the action would set. Several count the steps from a first enumerator, so the enum
 * and the tables here must keep the same order.
 */
#include "texteditor/text_actions.h"

#include <algorithm>
#include <memory>

#include "application/alerts.h"
#include "application/messages.h"
#include "database/ZrDbDimension.h"
#include "pal/messages.h"
#include "pal/View.h"
#include "scripting/application_files.h"
#include "texteditor/editor_host.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"
#include "texteditor/text_fields.h"
#include "texteditor/text_questions.h"
#include "texteditor/text_settings.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"
#include "winemu/clipboard.h"

namespace
{
using Action = TextAction;
using Format = TextEditor::Format;
namespace Key = zr::Key;

// On the paper of other programs nobody would see them. Those without a colour of their own become black.
void warnOfWhiteLetters(const IPE_Editor& editor)
{
    // The least of the three parts decides, so that only what is nearly white is caught: 250, 245,
    // 240 has a least of 240 and warns, while bright yellow, 255, 255, 0, has a least of 0 and
    // does not. If the dialog can't be loaded, there is no warning.
    constexpr int darkestWhite = 240;
    const ZrCmEntityColor colour = editor.look().color;
    QnHostTaskDialog dialog;
    if (colour.isByRGB() && std::min({colour.red(), colour.green(), colour.blue()}) >= darkestWhite &&
        dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"MText.WarningAboutPasting"))
        dialog.showDialog({});
}

// False without a selection; Cut relies on this, as it deletes only after a true. The warning
// comes first but can't hold the copying back.
bool copy(const IPE_Editor& editor)
{
    if (!editor.hasSelection())
        return false;
    warnOfWhiteLetters(editor);
    TextEditor::ForOthers copied = editor.selectionForOthers();
    // One call puts the selection there in three forms: bare letters, the codes of the text, and
    // what other programs can read. paste looks for them again, the codes first and the bare
    // letters last.
    zr::putTextOnClipboard(
        {std::move(copied.letters), editor.get_selection_mtext(), std::move(copied.formatted)});
    return true;
}

// As it was copied here, as others have written it, or its letters.
bool paste(IPE_Editor& editor)
{
    // A way is tried only when the one before it has returned false. So insert_mtext has to refuse
    // when the clipboard holds no codes, or what others have written would never be reached.
    const std::string formatted = zr::formattedTextOnClipboard();
    return editor.insert_mtext(zr::codedTextOnClipboard()) ||
           (!formatted.empty() && editor.insertFile(formatted)) ||
           editor.insert_string(zr::textOnClipboard());
}

struct Shortcut {
    unsigned key;
    bool withShift;
    Action action;
};
constexpr unsigned plusKey = 187, minusKey = 189, bracketKey = 219, backslashKey = 220,
                   closingBracketKey = 221;
// Shift has to match exactly: Z undoes, Z with Shift redoes as Y does, and B with Shift is
// nothing. The first match counts, so a second row with the same key and Shift would have no
// effect.
constexpr Shortcut shortcuts[] = {
    {'X', false, Action::Cut},
    {'C', false, Action::Copy},
    {'V', false, Action::Paste},
    {'A', false, Action::SelectAll},
    {'Z', false, Action::Undo},
    {'Y', false, Action::Redo},
    {'B', false, Action::Bold},
    {'I', false, Action::Italic},
    {'U', false, Action::Underline},
    {'O', false, Action::Overline},
    {'U', true, Action::UpperCase},
    {'L', true, Action::LowerCase},
    {'Z', true, Action::Redo},
    {plusKey, false, Action::Larger},
    {minusKey, false, Action::Smaller},
    {'F', false, Action::Find},
    {'G', false, Action::FindNext},
    {'H', false, Action::Replace},
    {Key::Space, false, Action::RemoveFormats},
    {bracketKey, true, Action::AlignLeft},
    {backslashKey, true, Action::AlignCentre},
    {closingBracketKey, true, Action::AlignRight},
};

// There is one entry for each step from LinesFirst to LinesLast. lineSpacingOf takes the distance
// as the index, so a longer range in the enum needs a longer table.
constexpr double lineSpacings[] = {0, 1, 1.5, 2, 2.5}; // 0: that of the text

// AttachFirst + 4, the middle of the three by three, gives 5. Since the count begins at 1, callers
// can take 0 for no.
int attachmentOf(Action action) // as the text has it, from 1; 0: it is another action
{
    return action >= Action::AttachFirst && action <= Action::AttachLast
               ? static_cast<int>(action) - static_cast<int>(Action::AttachFirst) + 1
               : 0;
}

bool isWithin(Action action, Action first, Action last)
{
    return action >= first && action <= last;
}

// What the text gets; null: it is another action.
std::optional<TextColumns> columnsOf(Action action, const TextEditor& editor)
{
    // Twice the height is the gutter of a text that gets its first columns; one that has columns
    // already keeps its own.
    const double height = editor.state().sheet.height, gutter = 2 * height;
    TextColumns columns = editor.state().sheet.columns;
    const bool hadNone = columns.kind == TextColumns::None;
    if (hadNone)
        columns.gutter = gutter;
    // This is a value, though one without columns, and not the empty result of the last branch.
    // choose could not take columns away if the two were the same.
    if (action == Action::NoColumns) {
        columns = {};
    } else if (isWithin(action, Action::ColumnsFirst, Action::ColumnsLast)) {
        const TextEditor::Column all = editor.extent();
        columns.kind = TextColumns::Static;
        // ColumnsFirst means two columns, hence the 2; ColumnsLast, four steps on, means six.
        columns.count = static_cast<int>(action) - static_cast<int>(Action::ColumnsFirst) + 2;
        columns.heights.clear();
        // Between n columns lie n - 1 gutters, so one more is added before dividing, and each
        // share gives one back. With a width of 56, a gutter of 4 and 3 columns: 60 / 3 - 4 = 16,
        // and 3 * 16 + 2 * 4 is 56 again. A share below height is raised to it, and then the
        // columns take more room than the text had.
        columns.width = std::max((all.right - all.left + columns.gutter) / columns.count - columns.gutter,
                                 height); // together as wide as the text was
    } else if (action == Action::ColumnsGrow || action == Action::ColumnsOwnHeights) {
        // A text that had no columns hands its present width on to them; otherwise their width
        // stays. Old heights go in both cases, and only ColumnsOwnHeights fills them again, with
        // the height that each column has now.
        const TextEditor::Column first = editor.columns().front();
        columns.kind = TextColumns::Dynamic;
        columns.width = hadNone ? first.right - first.left : columns.width;
        columns.heights.clear();
        if (action == Action::ColumnsOwnHeights)
            for (const TextEditor::Column& each : editor.columns())
                columns.heights.push_back(each.top - each.bottom);
    } else {
        return {};
    }
    return columns;
}

// The count matters for Static alone, because columnsOf leaves the old count standing when it
// makes Dynamic ones. Heights, there or not, tell ColumnsOwnHeights from ColumnsGrow. Width and
// gutter are not compared, so three columns are marked as three however wide they are.
bool isSame(const TextColumns& a, const TextColumns& b) // as the menu shows them
{
    return a.kind == b.kind && (a.kind != TextColumns::Static || a.count == b.count) &&
           a.heights.empty() == b.heights.empty();
}

// These are switched and read through the editor; the settings that are system variables come from
// switchOf instead.
std::optional<TextSetting> settingOf(Action action)
{
    switch (action) {
    case Action::ListsCount: return TextSetting::Lists;
    case Action::ListsTyped: return TextSetting::AutoLists;
    case Action::ShowsRuler: return TextSetting::Ruler;
    case Action::HidesDrawing: return TextSetting::Background;
    case Action::MarksWords: return TextSetting::Spelling;
    default: return {};
    }
}

using zr::ParagraphForm;

constexpr auto blankBeginsList = L"MTEXTDETECTSPACE";

// choose and isTextActionOn both go through here, so a further variable needs only its line in
// this function to be switched and marked.
const wchar_t* switchOf(Action action) // the variable that it turns on and off; null: none
{
    return action == Action::CorrectsCapitals  ? L"TEXTAUTOCORRECTCAPS"
           : action == Action::StacksFractions ? L"MTEXTAUTOSTACK"
                                               : nullptr;
}

// Marks of the whole text change, though the user has selected a part. False: he has thought better of it.
bool mayToggleLists(const IPE_Editor& editor)
{
    QnHostTaskDialog dialog;
    // There is nothing to ask if all of the text is selected or none of it, and if the dialog
    // can't be loaded the change goes ahead without a question.
    if (editor.hasSelectedAll() || !editor.hasSelection() ||
        !dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"MText.WarningAboutBullets"))
        return true;
    dialog.setUnanswered(UiButton::Ok);
    // Only Cancel holds the change back; every other answer counts as consent.
    return dialog.showDialog({}) != UiButton::Cancel;
}

// act calls this for just the two actions that have a mark, so toggleMeasure gets no null from
// there. For isTextActionOn null means to go on to the next test.
const wchar_t* measureOf(Action action) // its mark in the text of a dimension; null: none
{
    return action == Action::MeasuredValue ? ZrDbDimension::valueMark
           : action == Action::OtherUnits  ? ZrDbDimension::alternateMark
                                           : nullptr;
}

// The result is optional because 0 is itself a choice: LinesFirst gives 0, LinesFirst + 2 gives
// 1.5, and any action outside the range gives nothing.
std::optional<double> lineSpacingOf(Action action)
{
    if (isWithin(action, Action::LinesFirst, Action::LinesLast))
        return lineSpacings[static_cast<int>(action) - static_cast<int>(Action::LinesFirst)];
    return {};
}

// The pairs are written out, so these actions may stand anywhere in the enum, unlike those that
// are counted from a first one.
std::optional<ParagraphForm::Alignment> alignmentOf(Action action)
{
    constexpr std::pair<Action, ParagraphForm::Alignment> alignments[] = {
        {Action::AlignAsText, ParagraphForm::ByAttachment},
        {Action::AlignLeft, ParagraphForm::Left},
        {Action::AlignCentre, ParagraphForm::Centre},
        {Action::AlignRight, ParagraphForm::Right},
        {Action::AlignJustified, ParagraphForm::Justified},
        {Action::AlignDistributed, ParagraphForm::Distributed}};
    for (const auto& [each, alignment] : alignments)
        if (each == action)
            return alignment;
    return {};
}

using Host = IZrEdInplaceTextEditorHost;
constexpr auto always = nullptr;
// A row that names no test needs hasParagraphs. A null test, written as always, lets the question
// through at any time, and a null dialog leaves only the command line.
struct Asked {
    Action action;
    void (*question)(IPE_Editor& editor); // at the command line, unless a host has a dialog for it
    bool (IPE_Editor::*isPossible)() const = &IPE_Editor::hasParagraphs;
    bool (Host::*dialog)() = nullptr;
};
// Rows are looked up before choose and act, so an action listed here never gets to those. Indents
// and Tabs share a dialog, as Find and Replace do, but each has its own question for the command
// line.
constexpr Asked questions[] = {
    {Action::Height, askLetterHeight},
    {Action::Font, askLetterFont},
    {Action::Colour, askLetterColour},
    {Action::WidthFactor, askLetterWidth},
    {Action::Lean, askLetterLean},
    {Action::Tracking, askLetterTracking},
    {Action::Indents, askIndents, &IPE_Editor::mayHaveTabs, &Host::createParagraphDialog},
    {Action::Tabs, askTabs, &IPE_Editor::mayHaveTabs, &Host::createParagraphDialog},
    {Action::Find, askFind, always, &Host::createFindReplaceDlg},
    {Action::Replace, askReplace, always, &Host::createFindReplaceDlg},
    {Action::Import, askImport, always},
    {Action::SheetHeight, askSheetHeight, &IPE_Editor::hasColumn},
    {Action::SheetWidth, askSheetWidth, &IPE_Editor::hasColumn},
    {Action::Spacing, askSpacing, &IPE_Editor::hasColumn},
    {Action::Style, askStyle, &IPE_Editor::hasColumn},
    {Action::Mask, askMask, &IPE_Editor::hasColumn, &Host::createWipeoutDialog},
    {Action::ColumnsForm, askColumns, &IPE_Editor::mayHaveColumns, &Host::createColumnsDialog},
    {Action::StackForm, askFraction, &IPE_Editor::can_unstack, &Host::createStackPropertyDialog},
    {Action::OtherSymbol, askSymbol, always, &Host::showSymbolDialog},
    {Action::SpellSettings, askWhatIsSpelled, always},
    {Action::Dictionary, askDictionary, always},
    {Action::SelectionColour, askSelectionColour, always}};

// The step is added and is no factor: a height of 2.5 becomes 2.6 with Larger and 2.4 with
// Smaller. Without a selection nothing changes and the result is false.
bool enlarge(IPE_Editor& editor, double step)
{
    return editor.hasSelection() && editor.set_height(editor.look().height + step);
}

// Actions that name what they choose: an alignment, a kind of list, a setting. Nothing: it is another one;
// false: it can't be done.
std::optional<bool> choose(IPE_Editor& editor, TextAction action)
{
    if (const auto alignment = alignmentOf(action))
        return editor.changeParagraphs([&](ParagraphForm& form) { form.alignment = *alignment; });
    // What counts is whether there is a value, not whether it is 0, so LinesFirst with its 0 is
    // taken here too.
    if (const auto spacing = lineSpacingOf(action)) {
        editor.changeParagraphs([&](ParagraphForm& form) { form.spacing = *spacing; });
    } else if (const int attachment = attachmentOf(action)) {
        // The sheet is copied, changed in one field and handed back whole, so that its other
        // fields stay as they are.
        TextEditor::Sheet sheet = editor.state().sheet;
        sheet.attachment = attachment;
        editor.change(sheet);
    } else if (const auto columns = columnsOf(action, editor)) {
        editor.setColumns(*columns);
    } else if (const auto setting = settingOf(action)) {
        // Only ListsCount asks first. After a Cancel the setting stays, and the result is still
        // true, as nothing has failed.
        if (action != Action::ListsCount || mayToggleLists(editor))
            editor.toggle(*setting);
    } else if (const wchar_t* const variable = switchOf(action)) {
        // Whatever is not 1 counts as off and becomes 1; 1 becomes 0. isTextActionOn reads the
        // variable by the same rule.
        setSysVarInt(variable, getSysVarInt(variable, 0) != 1);
    } else if (isWithin(action, Action::FieldFirst, Action::FieldLast)) {
        return insertField(
            editor,
            textFields()[static_cast<std::size_t>(action) - static_cast<std::size_t>(Action::FieldFirst)]);
    } else if (isWithin(action, Action::ListFirst, Action::ListLast)) {
        // The distance from ListFirst is taken as the zr::ListKind itself, so neither enum can be
        // reordered alone.
        return editor.set_numbering_type(
            static_cast<zr::ListKind>(static_cast<int>(action) - static_cast<int>(Action::ListFirst)));
    } else {
        return {};
    }
    return true;
}

// Cases that return hand on what the editor says. Those that break count as done whatever came of
// them: Undo gives true even when there was nothing to undo.
bool act(IPE_Editor& editor, TextAction action) // false: it can't be done
{
    constexpr double heightStep = 0.1;
    switch (action) {
    case Action::None: break;
    case Action::Cut: return copy(editor) && editor.delete_selection();
    case Action::Copy: return copy(editor);
    case Action::Paste: return paste(editor);
    case Action::PastePlain: return editor.insert_string(zr::textOnClipboard());
    // What paste returns is dropped inside the function handed over; the result here is that of
    // insertAsHere. The same holds for PasteInForm.
    case Action::PasteInLook: return editor.insertAsHere(TextEditor::Taken::Look, [&] { paste(editor); });
    case Action::PasteInForm: return editor.insertAsHere(TextEditor::Taken::Form, [&] { paste(editor); });
    case Action::ListsByTab: setSysVarInt(blankBeginsList, getSysVarInt(blankBeginsList) != 1); break;
    case Action::Help: zredHelp(nullptr, nullptr, 0); break;
    case Action::Cancel: return editor.verify_exit(false);
    case Action::MatchOnce: editor.startMatching(false); break;
    case Action::MatchOften: editor.startMatching(true); break;
    case Action::SelectAll: editor.select_all(); break;
    case Action::Undo: editor.undo(); break;
    case Action::Redo: editor.redo(); break;
    case Action::Bold: return editor.toggle(Format::Bold);
    case Action::Italic: return editor.toggle(Format::Italic);
    case Action::Underline: return editor.toggle(Format::Underline);
    case Action::Overline: return editor.toggle(Format::Overline);
    case Action::StrikeThrough: return editor.toggle(Format::StrikeThrough);
    case Action::UpperCase: return editor.change_case(true);
    case Action::LowerCase: return editor.change_case(false);
    case Action::Larger: return enlarge(editor, heightStep);
    case Action::Smaller: return enlarge(editor, -heightStep);
    case Action::Stack: return editor.stack();
    case Action::Unstack: return editor.unstack();
    case Action::StackLine: return editor.update_stack_type(L'/');
    case Action::StackSlanted: return editor.update_stack_type(L'#');
    case Action::StackNoLine: return editor.update_stack_type(L'^');
    case Action::Raised: return editor.toggleScript(TextEditor::Script::Raised);
    case Action::Lowered: return editor.toggleScript(TextEditor::Script::Lowered);
    // For an entity that is no dimension the cast gives null, and the code is not inserted.
    case Action::BelowLine: return ZrDbDimension::cast(&editor.entity()) && editor.insert_mtext(L"\\X");
    case Action::RemoveFormats: return editor.remove_char_formatting();
    case Action::RemoveForm: return editor.remove_para_formatting();
    case Action::RemoveAll: return editor.remove_formatting();
    case Action::Combine: return editor.combine_paragraphs();
    case Action::MeasuredValue:
    case Action::OtherUnits: return editor.toggleMeasure(measureOf(action));
    case Action::Parentheses: return editor.toggleParentheses();
    case Action::ListAsTyped: return editor.takeBackTypedList();
    case Action::ListRestarts: return editor.set_numbering_restart(true);
    case Action::ListContinues: return editor.set_numbering_restart(false);
    case Action::ShowsReadable: editor.toggle_wysiwyg(); break;
    case Action::Annotative: return editor.set_annotative(!editor.annotative());
    case Action::ColumnBreak: return editor.breakColumn();
    case Action::FindNext: return editor.findNext();
    case Action::FieldUpdates: return updateField(editor);
    case Action::FieldToText: return turnFieldIntoText(editor);
    default: break; // the others say what they choose
    }
    return true;
}
} // namespace

bool runTextAction(IPE_Editor& editor, TextAction action)
{
    for (const Asked& each : questions)
        if (each.action == action) {
            // The result says whether the question could be put, not what came of it: a user who
            // gives no answer does not make it false.
            const bool isPossible = !each.isPossible || (editor.*each.isPossible)();
            // The row is captured by reference. That holds however late the editor runs the
            // question, since the table lives as long as the program.
            if (isPossible)
                editor.ask([&each](IPE_Editor& asked) {
                    // The command line has its turn when there is no dialog for the action or when
                    // the host's dialog returns false.
                    if (!each.dialog || !(textEditorHost().*each.dialog)())
                        each.question(asked);
                });
            return isPossible;
        }
    // Only an empty result sends the action on to act. A false from choose is final: the action
    // was known there but could not be done.
    const std::optional<bool> isChosen = choose(editor, action);
    return isChosen ? *isChosen : act(editor, action);
}

TextAction textShortcut(unsigned key, bool withShift)
{
    for (const Shortcut& each : shortcuts)
        if (each.key == key && each.withShift == withShift)
            return each.action;
    return Action::None;
}

// Each test answers for its own group or lets the action pass to the next. One that belongs to no
// group gets as far as alignmentOf, finds nothing there and is reported as not on.
bool isTextActionOn(const IPE_Editor& editor, TextAction action)
{
    if (const wchar_t* const variable = switchOf(action))
        return getSysVarInt(variable, 0) == 1;
    if (const int attachment = attachmentOf(action))
        return editor.state().sheet.attachment == attachment;
    if (const wchar_t* const mark = measureOf(action))
        return editor.hasMeasure(mark);
    if (action == Action::Parentheses)
        return editor.isInParentheses();
    // The action is the reverse of its variable: it is on while a blank does not begin a list.
    if (action == Action::ListsByTab)
        return getSysVarInt(blankBeginsList) != 1;
    // The kind is added to ListFirst, so one entry of the group is marked at a time, and ListFirst
    // itself when there is no list.
    if (isWithin(action, Action::ListFirst, Action::ListLast))
        return Action::ListFirst + static_cast<int>(editor.numbering_type()) == action;
    if (const auto setting = settingOf(action))
        return editor.isOn(*setting);
    if (action == Action::Raised || action == Action::Lowered)
        return editor.isScript(action == Action::Raised ? TextEditor::Script::Raised
                                                        : TextEditor::Script::Lowered);
    if (action == Action::Annotative)
        return editor.annotative();
    if (action == Action::ShowsReadable)
        return getSysVarInt(L"MTEXTFIXED") == 2;
    // Comparing with == works because 1, 1.5, 2 and 2.5 are exact as doubles. A spacing of 1.2
    // marks none of them.
    if (const auto spacing = lineSpacingOf(action))
        return editor.paragraph().spacing == *spacing;
    // Works out what the action would make of the present columns and compares the two. With three
    // Static columns, ColumnsFirst + 1 gives three again and is on, while ColumnsFirst gives two
    // and is not.
    if (const auto columns = columnsOf(action, editor))
        return isSame(*columns, editor.state().sheet.columns);
    const auto alignment = alignmentOf(action);
    return alignment && editor.paragraph().alignment == *alignment;
}

// runTextAction does not consult this; it goes by the tests in questions and by what the editor's
// methods return. A new condition here therefore does not stop an action that comes from a key.
bool isTextActionPossible(const IPE_Editor& editor, TextAction action)
{
    switch (action) {
    case Action::Undo: return editor.can_undo();
    case Action::Redo: return editor.can_redo();
    case Action::Stack: return editor.can_stack();
    case Action::Unstack:
    case Action::StackForm:
    case Action::StackLine:
    case Action::StackSlanted:
    case Action::StackNoLine: return editor.can_unstack();
    case Action::Raised:
    case Action::Lowered: return editor.canToggleScript();
    case Action::Cut:
    case Action::Copy:
    case Action::RemoveFormats:
    case Action::Combine:
    case Action::UpperCase:
    case Action::LowerCase: return editor.hasSelection();
    case Action::OtherUnits: return editor.hasMeasure(ZrDbDimension::valueMark);
    case Action::ColumnBreak:
    case Action::ColumnsForm: return editor.state().sheet.columns.kind != TextColumns::None;
    case Action::ListRestarts:
    case Action::ListContinues: return editor.numbering_type() != zr::ListKind::None;
    case Action::PasteInLook:
    case Action::PasteInForm: return editor.hasParagraphs();
    // Both concern how typed marks become lists, and beginTypedList does nothing while Lists is
    // off.
    case Action::ListsByTab:
    case Action::ListsTyped: return editor.isOn(TextSetting::Lists);
    case Action::ShowsRuler: return editor.hasColumn();
    case Action::FieldUpdates:
    case Action::FieldToText: return fieldAtCaret(editor).has_value();
    // The kinds of list need the Lists setting; whatever has no case above counts as possible.
    default: return !isWithin(action, Action::ListFirst, Action::ListLast) || editor.isOn(TextSetting::Lists);
    }
}
