#include "texteditor/text_actions.h"

#include <algorithm>
#include <memory>

#include "application/alerts.h"
#include "application/messages.h"
#include "database/ZrDbDimension.h"
#include "pal/messages.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/dimension_menu.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"
#include "texteditor/text_questions.h"
#include "texteditor/text_settings.h"
#include "ui/QnHostMenu.h"
#include "variables/system_variables.h"
#include "window/context_menu.h"
#include "winemu/clipboard.h"

namespace
{
using Action = TextAction;
using Format = TextEditor::Format;
namespace Key = zr::Key;

bool copy(const IPE_Editor& editor)
{
    if (editor.hasSelection())
        zr::putTextOnClipboard(editor.get_selection_text(), editor.get_selection_mtext());
    return editor.hasSelection();
}

struct Shortcut {
    unsigned key;
    bool withShift;
    Action action;
};
constexpr unsigned plusKey = 187, minusKey = 189, bracketKey = 219, backslashKey = 220,
                   closingBracketKey = 221;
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

struct Row {
    Action action; // None: a line between items
    unsigned text;
};
constexpr Row usualRows[] = {{Action::Undo, Message::TextUndo},
                             {Action::Redo, Message::TextRedo},
                             {Action::None, 0},
                             {Action::Cut, Message::TextCut},
                             {Action::Copy, Message::TextCopy},
                             {Action::Paste, Message::TextPaste},
                             {Action::PastePlain, Message::TextPastePlain},
                             {Action::None, 0},
                             {Action::SelectAll, Message::TextSelectAll},
                             {Action::UpperCase, Message::TextUpper},
                             {Action::LowerCase, Message::TextLower},
                             {Action::None, 0},
                             {Action::Find, Message::TextFind},
                             {Action::FindNext, Message::TextFindNext},
                             {Action::Replace, Message::TextReplace},
                             {Action::Import, Message::TextImport}};
constexpr Row formatRows[] = {{Action::Bold, Message::TextBold},
                              {Action::Italic, Message::TextItalic},
                              {Action::Underline, Message::TextUnderline},
                              {Action::Overline, Message::TextOverline},
                              {Action::StrikeThrough, Message::TextStrike},
                              {Action::None, 0},
                              {Action::Height, Message::TextHeight},
                              {Action::Font, Message::TextFont},
                              {Action::Colour, Message::TextColour},
                              {Action::WidthFactor, Message::TextWidthFactor},
                              {Action::Lean, Message::TextLean},
                              {Action::Tracking, Message::TextTracking},
                              {Action::None, 0},
                              {Action::Stack, Message::TextStack},
                              {Action::Unstack, Message::TextUnstack},
                              {Action::StackLine, Message::TextStackLine},
                              {Action::StackSlanted, Message::TextStackSlanted},
                              {Action::StackNoLine, Message::TextStackNoLine},
                              {Action::None, 0},
                              {Action::RemoveFormats, Message::TextRemoveFormats},
                              {Action::MatchOnce, Message::TextMatchOnce},
                              {Action::MatchOften, Message::TextMatchOften},
                              {Action::None, 0},
                              {Action::CorrectsCapitals, Message::TextCorrectsCapitals},
                              {Action::StacksFractions, Message::TextStacksFractions}};
constexpr double lineSpacings[] = {0, 1, 1.5, 2, 2.5}; // 0: that of the text
constexpr Action linesOf(int spacing)
{
    return static_cast<Action>(static_cast<int>(Action::LinesFirst) + spacing);
}
constexpr Row paragraphRows[] = {{Action::AlignAsText, Message::TextAlignAsText},
                                 {Action::AlignLeft, Message::TextAlignLeft},
                                 {Action::AlignCentre, Message::TextAlignCentre},
                                 {Action::AlignRight, Message::TextAlignRight},
                                 {Action::AlignJustified, Message::TextAlignJustified},
                                 {Action::AlignDistributed, Message::TextAlignDistributed},
                                 {Action::None, 0},
                                 {linesOf(0), Message::TextLinesAsText},
                                 {linesOf(1), Message::TextLines10},
                                 {linesOf(2), Message::TextLines15},
                                 {linesOf(3), Message::TextLines20},
                                 {linesOf(4), Message::TextLines25},
                                 {Action::None, 0},
                                 {Action::Indents, Message::TextIndents},
                                 {Action::Tabs, Message::TextTabs},
                                 {Action::RemoveForm, Message::TextRemoveForm},
                                 {Action::None, 0},
                                 {Action::Combine, Message::TextCombine}};

struct Symbol {
    unsigned text;
    wchar_t letter;
};
constexpr Symbol symbols[] = {
    {Message::SymbolDegrees, L'\u00B0'},      {Message::SymbolPlusMinus, L'\u00B1'},
    {Message::SymbolDiameter, L'\u2205'},     {Message::SymbolAlmostEqual, L'\u2248'},
    {Message::SymbolAngle, L'\u2220'},        {Message::SymbolCentreLine, L'\u2104'},
    {Message::SymbolDelta, L'\u0394'},        {Message::SymbolPhase, L'\u0278'},
    {Message::SymbolIdentity, L'\u2261'},     {Message::SymbolNotEqual, L'\u2260'},
    {Message::SymbolOhm, L'\u2126'},          {Message::SymbolOmega, L'\u03A9'},
    {Message::SymbolPropertyLine, L'\u214A'}, {Message::SymbolSubscript2, L'\u2082'},
    {Message::SymbolSquared, L'\u00B2'},      {Message::SymbolCubed, L'\u00B3'},
    {Message::SymbolJoiningBlank, L'\u00A0'},
};
constexpr unsigned firstSymbol = 1000, firstOwnSymbol = 1500, firstSpelling = 2000, addsWord = 3000,
                   ignoresWord = 3001;

constexpr Action listOf(zr::ListKind kind)
{
    return static_cast<Action>(static_cast<int>(Action::ListFirst) + static_cast<int>(kind));
}
constexpr Row listRows[] = {{listOf(zr::ListKind::None), Message::TextListNone},
                            {listOf(zr::ListKind::Numbers), Message::TextListNumbers},
                            {listOf(zr::ListKind::Bullets), Message::TextListBullets},
                            {listOf(zr::ListKind::SmallLetters), Message::TextListSmall},
                            {listOf(zr::ListKind::CapitalLetters), Message::TextListCapital},
                            {Action::None, 0},
                            {Action::ListRestarts, Message::TextListRestarts},
                            {Action::ListContinues, Message::TextListContinues},
                            {Action::None, 0},
                            {Action::ListsTyped, Message::TextListsTyped},
                            {Action::ListsCount, Message::TextListsCount}};

constexpr Action columnsOf(int count)
{
    constexpr int fewest = 2;
    return static_cast<Action>(static_cast<int>(Action::ColumnsFirst) + count - fewest);
}
constexpr Row columnRows[] = {{Action::NoColumns, Message::TextNoColumns},
                              {columnsOf(2), Message::TextTwoColumns},
                              {columnsOf(3), Message::TextThreeColumns},
                              {columnsOf(4), Message::TextFourColumns},
                              {columnsOf(5), Message::TextFiveColumns},
                              {columnsOf(6), Message::TextSixColumns},
                              {Action::ColumnsGrow, Message::TextColumnsGrow},
                              {Action::ColumnsOwnHeights, Message::TextColumnsOwn},
                              {Action::None, 0},
                              {Action::ColumnBreak, Message::TextColumnBreak},
                              {Action::ColumnsForm, Message::TextColumnsForm}};

constexpr Row optionRows[] = {{Action::ShowsRuler, Message::TextRuler},
                              {Action::HidesDrawing, Message::TextBackground},
                              {Action::MarksWords, Message::TextUnknownWords},
                              {Action::ShowsReadable, Message::TextReadable}};

constexpr Row sheetRows[] = {{Action::Style, Message::TextStyle},
                             {Action::SheetHeight, Message::TextSheetHeight},
                             {Action::SheetWidth, Message::TextSheetWidth},
                             {Action::Spacing, Message::TextSpacing},
                             {Action::Mask, Message::TextMaskAction}};
constexpr Row dimensionRows[] = {{Action::MeasuredValue, Message::TextMeasuredValue},
                                 {Action::OtherUnits, Message::TextOtherUnits},
                                 {Action::Parentheses, Message::TextParentheses}};
constexpr unsigned attachments[] = {
    Message::TextTopLeft,    Message::TextTopCentre,    Message::TextTopRight,
    Message::TextMiddleLeft, Message::TextMiddleCentre, Message::TextMiddleRight,
    Message::TextBottomLeft, Message::TextBottomCentre, Message::TextBottomRight};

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
    const double height = editor.state().sheet.height, gutter = 2 * height;
    TextColumns columns = editor.state().sheet.columns;
    const bool hadNone = columns.kind == TextColumns::None;
    if (hadNone)
        columns.gutter = gutter;
    if (action == Action::NoColumns) {
        columns = {};
    } else if (isWithin(action, Action::ColumnsFirst, Action::ColumnsLast)) {
        const TextEditor::Column all = editor.extent();
        columns.kind = TextColumns::Static;
        columns.count = static_cast<int>(action) - static_cast<int>(columnsOf(0));
        columns.heights.clear();
        columns.width = std::max((all.right - all.left + columns.gutter) / columns.count - columns.gutter,
                                 height); // together as wide as the text was
    } else if (action == Action::ColumnsGrow || action == Action::ColumnsOwnHeights) {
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

bool isSame(const TextColumns& a, const TextColumns& b) // as the menu shows them
{
    return a.kind == b.kind && (a.kind != TextColumns::Static || a.count == b.count) &&
           a.heights.empty() == b.heights.empty();
}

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

const wchar_t* switchOf(Action action) // the variable that it turns on and off; null: none
{
    return action == Action::CorrectsCapitals  ? L"TEXTAUTOCORRECTCAPS"
           : action == Action::StacksFractions ? L"MTEXTAUTOSTACK"
                                               : nullptr;
}

const wchar_t* measureOf(Action action) // its mark in the text of a dimension; null: none
{
    return action == Action::MeasuredValue ? ZrDbDimension::valueMark
           : action == Action::OtherUnits  ? ZrDbDimension::alternateMark
                                           : nullptr;
}

std::optional<double> lineSpacingOf(Action action)
{
    if (isWithin(action, Action::LinesFirst, Action::LinesLast))
        return lineSpacings[static_cast<int>(action) - static_cast<int>(Action::LinesFirst)];
    return {};
}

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

class Menu
{
public:
    explicit Menu(IPE_Editor& editor) : m_editor(editor)
    {
        m_menu.createContextMenu();
        addSpellings();
        addAll(m_menu, usualRows);
        if (editor.hasParagraphs()) {
            addWithin(Message::TextFormats, [this](QnHostMenu& menu) { addAll(menu, formatRows); });
            addWithin(Message::TextParagraph, [this](QnHostMenu& menu) { addAll(menu, paragraphRows); });
            addWithin(Message::TextLists, [this](QnHostMenu& menu) { addAll(menu, listRows); });
        }
        if (editor.hasColumn()) {
            if (editor.mayHaveColumns())
                addWithin(Message::TextColumnsMenu, [this](QnHostMenu& menu) { addAll(menu, columnRows); });
            addWithin(Message::TextSheet, [this](QnHostMenu& menu) {
                addAll(menu, sheetRows);
                add(menu, {Action::None, 0});
                for (const unsigned& text : attachments)
                    add(menu, {static_cast<Action>(static_cast<unsigned>(Action::AttachFirst) +
                                                   static_cast<unsigned>(&text - attachments)),
                               text});
            });
        }
        if (ZrDbDimension::cast(&editor.entity()))
            addWithin(Message::TextDimension, [this](QnHostMenu& menu) {
                addAll(menu, dimensionRows);
                if (DimensionMenu::isOffered())
                    DimensionMenu::fill(menu, m_editor);
            });
        addWithin(Message::TextOptions, [this](QnHostMenu& menu) { addAll(menu, optionRows); });
        addWithin(Message::TextSymbols, [this](QnHostMenu& menu) {
            for (const Symbol& symbol : symbols)
                menu.appendItem(QnHostMenuItem(firstSymbol + static_cast<unsigned>(&symbol - symbols),
                                               rcCoreMsg(symbol.text), false, true));
            for (std::size_t i = 0; i < m_ownSymbols.size(); ++i)
                menu.appendItem(QnHostMenuItem(firstOwnSymbol + static_cast<unsigned>(i),
                                               m_ownSymbols[i].name + L"\t" + m_ownSymbols[i].contents, false,
                                               true));
        });
    }

    void ask() { take(static_cast<unsigned>(showMenuAtPointer(m_menu))); }

private:
    template <class Fill> void addWithin(unsigned title, const Fill& fill)
    {
        QnHostMenu within;
        within.createContextMenu();
        fill(within);
        m_menu.appendItem(QnHostSubMenu(within.handle(), rcCoreMsg(title)));
    }

    template <std::size_t count> void addAll(QnHostMenu& menu, const Row (&rows)[count]) const
    {
        for (const Row& row : rows)
            add(menu, row);
    }

    void add(QnHostMenu& menu, const Row& row) const
    {
        if (row.action == Action::None)
            return menu.appendItem(QnHostMenuSeparator());
        menu.appendItem(QnHostMenuItem(static_cast<unsigned>(row.action), rcCoreMsg(row.text),
                                       isOn(row.action), isPossible(row.action)));
    }

    bool isOn(Action action) const
    {
        if (const wchar_t* const variable = switchOf(action))
            return getSysVarInt(variable, 0) == 1;
        if (const int attachment = attachmentOf(action))
            return m_editor.state().sheet.attachment == attachment;
        if (const wchar_t* const mark = measureOf(action))
            return m_editor.hasMeasure(mark);
        if (action == Action::Parentheses)
            return m_editor.isInParentheses();
        if (isWithin(action, Action::ListFirst, Action::ListLast))
            return listOf(m_editor.numbering_type()) == action;
        if (const auto setting = settingOf(action))
            return m_editor.isOn(*setting);
        if (action == Action::ShowsReadable)
            return getSysVarInt(L"MTEXTFIXED", 0) == 2;
        if (const auto spacing = lineSpacingOf(action))
            return m_editor.paragraph().spacing == *spacing;
        if (const auto columns = columnsOf(action, m_editor))
            return isSame(*columns, m_editor.state().sheet.columns);
        const auto alignment = alignmentOf(action);
        return alignment && m_editor.paragraph().alignment == *alignment;
    }

    bool isPossible(Action action) const
    {
        switch (action) {
        case Action::Undo: return m_editor.can_undo();
        case Action::Redo: return m_editor.can_redo();
        case Action::Stack: return m_editor.can_stack();
        case Action::Unstack:
        case Action::StackLine:
        case Action::StackSlanted:
        case Action::StackNoLine: return m_editor.can_unstack();
        case Action::Cut:
        case Action::Copy:
        case Action::RemoveFormats:
        case Action::Combine:
        case Action::UpperCase:
        case Action::LowerCase: return m_editor.hasSelection();
        case Action::OtherUnits: return m_editor.hasMeasure(ZrDbDimension::valueMark);
        case Action::ColumnBreak:
        case Action::ColumnsForm: return m_editor.state().sheet.columns.kind != TextColumns::None;
        case Action::ListRestarts:
        case Action::ListContinues: return m_editor.numbering_type() != zr::ListKind::None;
        case Action::ListsTyped: return m_editor.isOn(TextSetting::Lists);
        case Action::ShowsRuler: return m_editor.hasColumn();
        default:
            return !isWithin(action, Action::ListFirst, Action::ListLast) ||
                   m_editor.isOn(TextSetting::Lists);
        }
    }

    // Of the word at the caret, when nobody knows it.
    void addSpellings()
    {
        m_word = m_editor.wordAt(m_editor.caret());
        if (m_word.text.empty() || m_editor.isKnown(m_word.text))
            return;
        constexpr std::size_t most = 6;
        m_spellings = currentSpeller(IfMissing::BeQuiet)->GetSuggestWordsList(m_word.text);
        m_spellings.resize(std::min(m_spellings.size(), most));
        for (std::size_t i = 0; i < m_spellings.size(); ++i)
            m_menu.appendItem(
                QnHostMenuItem(firstSpelling + static_cast<unsigned>(i), m_spellings[i], false, true));
        m_menu.appendItem(QnHostMenuItem(addsWord, rcCoreMsg(Message::TextAddWord), false, true));
        m_menu.appendItem(QnHostMenuItem(ignoresWord, rcCoreMsg(Message::TextIgnoreWord), false, true));
        m_menu.appendItem(QnHostMenuSeparator());
    }

    void take(unsigned chosen)
    {
        if (chosen >= DimensionMenu::first) {
            DimensionMenu::run(m_editor, chosen);
        } else if (chosen == addsWord || chosen == ignoresWord) {
            ZrImpSpeller& speller = *currentSpeller(IfMissing::BeQuiet);
            chosen == addsWord ? void(speller.add(m_word.text)) : speller.addToIgnoreAllList(m_word.text);
            speller.customWrite();
            m_editor.forgetWords();
        } else if (chosen >= firstSpelling) {
            m_editor.select(m_word.from, m_word.to);
            m_editor.insert_string(m_spellings[chosen - firstSpelling]);
        } else if (chosen >= firstOwnSymbol) {
            m_editor.insert_string(m_ownSymbols[chosen - firstOwnSymbol].contents);
        } else if (chosen >= firstSymbol) {
            m_editor.new_char(symbols[chosen - firstSymbol].letter);
        } else {
            runTextAction(m_editor, static_cast<Action>(chosen));
        }
    }

    IPE_Editor& m_editor;
    QnHostMenu m_menu;
    TextEditor::Word m_word;
    std::vector<ZrString> m_spellings;
    const std::vector<OwnSymbol> m_ownSymbols = ownSymbols();
};
} // namespace

namespace
{
struct Asked {
    Action action;
    void (*question)(IPE_Editor& editor);
    bool (IPE_Editor::*isPossible)() const = &IPE_Editor::hasParagraphs; // null: always
};
constexpr Asked questions[] = {{Action::Height, askLetterHeight},
                               {Action::Font, askLetterFont},
                               {Action::Colour, askLetterColour},
                               {Action::WidthFactor, askLetterWidth},
                               {Action::Lean, askLetterLean},
                               {Action::Tracking, askLetterTracking},
                               {Action::Indents, askIndents},
                               {Action::Tabs, askTabs},
                               {Action::Find, askFind, nullptr},
                               {Action::Replace, askReplace, nullptr},
                               {Action::Import, askImport, nullptr},
                               {Action::SheetHeight, askSheetHeight, &IPE_Editor::hasColumn},
                               {Action::SheetWidth, askSheetWidth, &IPE_Editor::hasColumn},
                               {Action::Spacing, askSpacing, &IPE_Editor::hasColumn},
                               {Action::Style, askStyle, &IPE_Editor::hasColumn},
                               {Action::Mask, askMask, &IPE_Editor::hasColumn},
                               {Action::ColumnsForm, askColumns, &IPE_Editor::hasColumn}};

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
    if (const auto spacing = lineSpacingOf(action)) {
        editor.changeParagraphs([&](ParagraphForm& form) { form.spacing = *spacing; });
    } else if (const int attachment = attachmentOf(action)) {
        TextEditor::Sheet sheet = editor.state().sheet;
        sheet.attachment = attachment;
        editor.change(sheet);
    } else if (const auto columns = columnsOf(action, editor)) {
        editor.setColumns(*columns);
    } else if (const auto setting = settingOf(action)) {
        editor.toggle(*setting);
    } else if (const wchar_t* const variable = switchOf(action)) {
        setSysVarInt(variable, getSysVarInt(variable, 0) != 1);
    } else if (isWithin(action, Action::ListFirst, Action::ListLast)) {
        return editor.set_numbering_type(
            static_cast<zr::ListKind>(static_cast<int>(action) - static_cast<int>(Action::ListFirst)));
    } else {
        return {};
    }
    return true;
}

bool act(IPE_Editor& editor, TextAction action) // false: it can't be done
{
    constexpr double heightStep = 0.1;
    switch (action) {
    case Action::None: break;
    case Action::Cut: return copy(editor) && editor.delete_selection();
    case Action::Copy: return copy(editor);
    case Action::Paste:
        return editor.insert_mtext(zr::codedTextOnClipboard()) || editor.insert_string(zr::textOnClipboard());
    case Action::PastePlain: return editor.insert_string(zr::textOnClipboard());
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
    case Action::RemoveFormats: return editor.remove_char_formatting();
    case Action::RemoveForm: return editor.remove_para_formatting();
    case Action::Combine: return editor.combine_paragraphs();
    case Action::MeasuredValue:
    case Action::OtherUnits: return editor.toggleMeasure(measureOf(action));
    case Action::Parentheses: return editor.toggleParentheses();
    case Action::ListRestarts: return editor.set_numbering_restart(true);
    case Action::ListContinues: return editor.set_numbering_restart(false);
    case Action::ShowsReadable: editor.toggle_wysiwyg(); break;
    case Action::ColumnBreak: return editor.breakColumn();
    case Action::FindNext: return editor.findNext();
    default: break; // the others say what they choose
    }
    return true;
}
} // namespace

void runTextAction(IPE_Editor& editor, TextAction action)
{
    for (const Asked& each : questions)
        if (each.action == action)
            return !each.isPossible || (editor.*each.isPossible)() ? editor.ask(each.question) : void(beep());
    const std::optional<bool> isChosen = choose(editor, action);
    if (!(isChosen ? *isChosen : act(editor, action)))
        beep();
}

TextAction textShortcut(unsigned key, bool withShift)
{
    for (const Shortcut& each : shortcuts)
        if (each.key == key && each.withShift == withShift)
            return each.action;
    return Action::None;
}

void showTextMenu(IPE_Editor& editor)
{
    Menu(editor).ask();
}
