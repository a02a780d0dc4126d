// The menu within a text that is edited in its place, or a part of it.
#include <algorithm>

#include "application/alerts.h"
#include "application/messages.h"
#include "database/ZrDbDimension.h"
#include "database/ZrFontDescription.h"
#include "fonts/stroke_font.h"
#include "fonts/ZrFontHandle.h"
#include "hostui/menu_at_pointer.h"
#include "spellcheck/ZrImpSpeller.h"
#include "texteditor/dimension_menu.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/message_names.h"
#include "texteditor/text_actions.h"
#include "texteditor/text_fields.h"
#include "texteditor/text_settings.h"
#include "ui/QnHostMenu.h"

namespace
{
using Action = TextAction;

// The action's number is also the item's id in the menu, which take() turns back into the action.
// A line's text is not read.
struct Row {
    Action action; // None: a line between items
    unsigned text;
};
constexpr Row usualRows[] = {{Action::Undo, Message::TextUndo},
                             {Action::Redo, Message::TextRedo},
                             {Action::None, 0},
                             {Action::Cut, Message::TextCut},
                             {Action::Copy, Message::TextCopy},
                             {Action::Paste, Message::TextPaste}};
// Kept apart from the usual rows because they go into a menu of their own, offered just to texts
// with paragraphs.
constexpr Row pasteRows[] = {{Action::PastePlain, Message::TextPastePlain},
                             {Action::PasteInLook, Message::TextPasteInLook},
                             {Action::PasteInForm, Message::TextPasteInForm}};
constexpr Row otherRows[] = {{Action::None, 0},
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
                              {Action::StackForm, Message::TextStackForm},
                              {Action::Raised, Message::TextRaised},
                              {Action::Lowered, Message::TextLowered},
                              {Action::None, 0},
                              {Action::RemoveFormats, Message::TextRemoveFormats},
                              {Action::RemoveAll, Message::TextRemoveAll},
                              {Action::MatchOnce, Message::TextMatchOnce},
                              {Action::MatchOften, Message::TextMatchOften},
                              {Action::None, 0},
                              {Action::CorrectsCapitals, Message::TextCorrectsCapitals},
                              {Action::StacksFractions, Message::TextStacksFractions}};

// Ends with a line since the line spacings follow in the same menu. Those have no line at their
// own ends, because they are also shown alone.
constexpr Row alignmentRows[] = {{Action::AlignAsText, Message::TextAlignAsText},
                                 {Action::AlignLeft, Message::TextAlignLeft},
                                 {Action::AlignCentre, Message::TextAlignCentre},
                                 {Action::AlignRight, Message::TextAlignRight},
                                 {Action::AlignJustified, Message::TextAlignJustified},
                                 {Action::AlignDistributed, Message::TextAlignDistributed},
                                 {Action::None, 0}};
// The number added to LinesFirst tells the action which spacing is meant, so rows may change
// places here but not their numbers.
constexpr Row lineRows[] = {{Action::LinesFirst, Message::TextLinesAsText},
                            {Action::LinesFirst + 1, Message::TextLines10},
                            {Action::LinesFirst + 2, Message::TextLines15},
                            {Action::LinesFirst + 3, Message::TextLines20},
                            {Action::LinesFirst + 4, Message::TextLines25}};
constexpr Row paragraphRows[] = {{Action::None, 0},
                                 {Action::Indents, Message::TextIndents},
                                 {Action::Tabs, Message::TextTabs},
                                 {Action::RemoveForm, Message::TextRemoveForm},
                                 {Action::None, 0},
                                 {Action::Combine, Message::TextCombine}};

// Ids share one number space: actions below 1000, symbols from 1000, the user's own from 1500,
// spellings from 2000, then the two for the word. take() tells them apart by these bounds, so no
// group may grow into the next: 500 symbol rows and 500 own symbols are the most that fit. What
// DimensionMenu adds has to start above 3001.
constexpr unsigned firstSymbol = 1000, firstOwnSymbol = 1500, firstSpelling = 2000, addsWord = 3000,
                   ignoresWord = 3001;

constexpr Row listRows[] = {{Action::ListFirst + 0, Message::TextListNone},
                            {Action::ListFirst + 1, Message::TextListNumbers},
                            {Action::ListFirst + 2, Message::TextListBullets},
                            {Action::ListFirst + 3, Message::TextListSmall},
                            {Action::ListFirst + 4, Message::TextListCapital},
                            {Action::None, 0},
                            {Action::ListRestarts, Message::TextListRestarts},
                            {Action::ListContinues, Message::TextListContinues},
                            {Action::None, 0},
                            {Action::ListsTyped, Message::TextListsTyped},
                            {Action::ListsByTab, Message::TextListsByTab},
                            {Action::ListsCount, Message::TextListsCount}};

// Of what has changed by itself
constexpr Row typedListRows[] = {{Action::ListAsTyped, Message::TextListAsTyped},
                                 {Action::ListsTyped, Message::TextListsTyped}};
// Shown alone beside a fraction that was stacked while typing: undo it, give it another form, or
// switch the habit off or on.
constexpr Row typedFractionRows[] = {{Action::Unstack, Message::TextUnstack},
                                     {Action::StackLine, Message::TextStackLine},
                                     {Action::StackSlanted, Message::TextStackSlanted},
                                     {Action::None, 0},
                                     {Action::StacksFractions, Message::TextStacksFractions}};

// The number added to ColumnsFirst is two less than the count of columns: + 0 is two columns, + 4
// is six.
constexpr Row columnRows[] = {{Action::NoColumns, Message::TextNoColumns},
                              {Action::ColumnsFirst + 0, Message::TextTwoColumns},
                              {Action::ColumnsFirst + 1, Message::TextThreeColumns},
                              {Action::ColumnsFirst + 2, Message::TextFourColumns},
                              {Action::ColumnsFirst + 3, Message::TextFiveColumns},
                              {Action::ColumnsFirst + 4, Message::TextSixColumns},
                              {Action::ColumnsGrow, Message::TextColumnsGrow},
                              {Action::ColumnsOwnHeights, Message::TextColumnsOwn},
                              {Action::None, 0},
                              {Action::ColumnBreak, Message::TextColumnBreak},
                              {Action::ColumnsForm, Message::TextColumnsForm}};

constexpr Row optionRows[] = {
    {Action::ShowsRuler, Message::TextRuler},        {Action::HidesDrawing, Message::TextBackground},
    {Action::MarksWords, Message::TextUnknownWords}, {Action::SpellSettings, Message::TextSpellSettings},
    {Action::Dictionary, Message::TextDictionary},   {Action::SelectionColour, Message::TextSelectionColour},
    {Action::ShowsReadable, Message::TextReadable}};

constexpr Row lastRows[] = {
    {Action::None, 0}, {Action::Help, Message::TextHelp}, {Action::Cancel, Message::TextCancel}};

// Begins with a line because addFields() puts the names of the fields above it.
constexpr Row fieldRows[] = {{Action::None, 0},
                             {Action::FieldUpdates, Message::TextUpdateField},
                             {Action::FieldToText, Message::TextFieldToText}};

// Ends with a line because fillAll() adds the nine attachments below it.
constexpr Row sheetRows[] = {{Action::Style, Message::TextStyle},
                             {Action::SheetHeight, Message::TextSheetHeight},
                             {Action::SheetWidth, Message::TextSheetWidth},
                             {Action::Spacing, Message::TextSpacing},
                             {Action::Mask, Message::TextMaskAction},
                             {Action::Annotative, Message::TextAnnotative},
                             {Action::None, 0}};
constexpr Row dimensionRows[] = {{Action::MeasuredValue, Message::TextMeasuredValue},
                                 {Action::OtherUnits, Message::TextOtherUnits},
                                 {Action::Parentheses, Message::TextParentheses},
                                 {Action::BelowLine, Message::TextBelowLine}};
// Row by row from the top left. The place in this array is added to AttachFirst, so the order is
// part of the action's meaning: the middle centre is the fifth, AttachFirst + 4.
constexpr unsigned attachments[] = {
    Message::TextTopLeft,    Message::TextTopCentre,    Message::TextTopRight,
    Message::TextMiddleLeft, Message::TextMiddleCentre, Message::TextMiddleRight,
    Message::TextBottomLeft, Message::TextBottomCentre, Message::TextBottomRight};

// Serves for one showing: the constructor fills the menu, then one of the two ask functions shows
// it and runs the choice. Ids of symbols and spellings are indexes into lists, which must stay
// unchanged from the filling to the choice; so the lists are members here and not read again.
class Menu
{
public:
    Menu(IPE_Editor& editor, TextMenu part) : m_editor(editor)
    {
        // The menu must exist before anything is added to it. The own symbols are already there,
        // since members are set up before this body runs.
        m_menu.createContextMenu();
        // A part is shown without spellings or the closing rows; those belong to the whole menu.
        switch (part) {
        case TextMenu::All: fillAll(); break;
        case TextMenu::Columns: addAll(m_menu, columnRows); break;
        case TextMenu::Attachment: addAttachments(m_menu); break;
        case TextMenu::Lines: addAll(m_menu, lineRows); break;
        case TextMenu::Lists: addAll(m_menu, listRows); break;
        case TextMenu::Symbols: addSymbols(m_menu); break;
        case TextMenu::Fields: addFields(m_menu); break;
        case TextMenu::TypedList: addAll(m_menu, typedListRows); break;
        case TextMenu::TypedFraction: addAll(m_menu, typedFractionRows); break;
        }
    }

    void askAtPointer() { take(static_cast<unsigned>(showMenuAtPointer(m_menu))); }
    void askAt(const ZrPoint<int>& place) { take(static_cast<unsigned>(showMenuAt(place, m_menu))); }

private:
    // The order of the calls is the order on the screen. A group that makes no sense for this kind
    // of text is left out whole, while a single action that can't be done now stays and is greyed
    // by add().
    void fillAll()
    {
        addSpellings();
        addAll(m_menu, usualRows);
        if (m_editor.hasParagraphs())
            addWithin(Message::TextPasteWithout, [this](QnHostMenu& menu) { addAll(menu, pasteRows); });
        addAll(m_menu, otherRows);
        if (m_editor.hasParagraphs()) {
            addWithin(Message::TextFormats, [this](QnHostMenu& menu) { addAll(menu, formatRows); });
            addWithin(Message::TextParagraph, [this](QnHostMenu& menu) {
                addAll(menu, alignmentRows);
                addAll(menu, lineRows);
                addAll(menu, paragraphRows);
            });
            addWithin(Message::TextLists, [this](QnHostMenu& menu) { addAll(menu, listRows); });
        }
        if (m_editor.mayHaveColumns())
            addWithin(Message::TextColumnsMenu, [this](QnHostMenu& menu) { addAll(menu, columnRows); });
        if (m_editor.hasColumn())
            addWithin(Message::TextSheet, [this](QnHostMenu& menu) {
                addAll(menu, sheetRows);
                addAttachments(menu);
            });
        // The cast gives null for any other kind of entity, so the group appears for dimensions
        // alone.
        if (ZrDbDimension::cast(&m_editor.entity()))
            addWithin(Message::TextDimension, [this](QnHostMenu& menu) {
                addAll(menu, dimensionRows);
                // These items bring their own ids, from DimensionMenu::first on, and take() hands
                // them back to DimensionMenu::run().
                if (DimensionMenu::isOffered())
                    DimensionMenu::fill(menu, m_editor);
            });
        addWithin(Message::TextOptions, [this](QnHostMenu& menu) { addAll(menu, optionRows); });
        addWithin(Message::TextSymbols, [this](QnHostMenu& menu) { addSymbols(menu); });
        addWithin(Message::TextFields, [this](QnHostMenu& menu) { addFields(menu); });
        addAll(m_menu, lastRows);
    }

    void addAttachments(QnHostMenu& menu) const
    {
        // Has to be a reference: the index comes from the element's address, and a copy would have
        // an address of its own.
        for (const unsigned& text : attachments)
            add(menu, {Action::AttachFirst + static_cast<int>(&text - attachments), text});
    }

    void addSymbols(QnHostMenu& menu) const
    {
        // The id goes on with every row, also for lines and letters left out, so that id less
        // firstSymbol is always the row's index. If row 1 is a line, row 2 still has id 1002, and
        // take() finds its letter at index 2. Counting shown items instead would insert wrong
        // letters.
        unsigned id = firstSymbol;
        for (const SymbolRow& row : symbolRows()) {
            if (row.letter == SymbolRow::Line)
                menu.appendItem(QnHostMenuSeparator());
            else if (row.letter == SymbolRow::Own)
                addOwnSymbols(menu);
            else if (row.letter == SymbolRow::Others)
                add(menu, {Action::OtherSymbol, row.text});
            else if (isInFont(row.letter))
                menu.appendItem(QnHostMenuItem(id, rcCoreMsg(row.text), false, true));
            ++id;
        }
    }

    void addOwnSymbols(QnHostMenu& menu) const
    {
        // Numbered from firstOwnSymbol by index, apart from the rows of the built-in symbols, so
        // that their number doesn't shift the ids there. Name and contents are parted by a tab.
        // The two flags mean not ticked and possible.
        for (std::size_t i = 0; i < m_ownSymbols.size(); ++i)
            menu.appendItem(QnHostMenuItem(firstOwnSymbol + static_cast<unsigned>(i),
                                           m_ownSymbols[i].name + L"\t" + m_ownSymbols[i].contents, false,
                                           true));
    }

    // Other fonts stand in for letters that all know, but not for those of the trade.
    bool isInFont(unsigned letter) const
    {
        // Unicode's private use area begins here. Its codes have no common meaning, so another
        // font would show something else or nothing.
        constexpr unsigned firstOfTrade = 0xE000;
        const ZrFontDescription* const fonts = m_editor.look().fonts;
        // Below the bound no font is asked. Above it the outline font is asked if there is one,
        // else the stroke font, which must then be set; with no fonts at all the letter is left
        // out.
        return letter < firstOfTrade ||
               (fonts && (fonts->font ? fonts->font->hasGlyph(letter) : fonts->strokes->hasLetter(letter)));
    }

    void addFields(QnHostMenu& menu) const
    {
        // Fields are numbered in the order of textFields(), and that index is added to FieldFirst,
        // so the action finds its field by the same order.
        int row = 0;
        for (const TextField& field : textFields())
            add(menu, {Action::FieldFirst + row++, field.name});
        addAll(menu, fieldRows);
    }

    // Fills the inner menu first and hangs it into the main one afterwards, by its handle. It
    // always goes into m_menu, so groups are one level deep.
    template <class Fill> void addWithin(unsigned title, const Fill& fill)
    {
        QnHostMenu within;
        within.createContextMenu();
        fill(within);
        m_menu.appendItem(QnHostSubMenu(within.handle(), rcCoreMsg(title)));
    }

    // The length is taken from the array's type, so a table can grow without a count to keep in
    // step.
    template <std::size_t count> void addAll(QnHostMenu& menu, const Row (&rows)[count]) const
    {
        for (const Row& row : rows)
            add(menu, row);
    }

    void add(QnHostMenu& menu, const Row& row) const
    {
        if (row.action == Action::None)
            return menu.appendItem(QnHostMenuSeparator());
        // Tick and greying are asked for while the menu is filled, and so show the state of the
        // text and its selection at that moment.
        menu.appendItem(QnHostMenuItem(static_cast<unsigned>(row.action), rcCoreMsg(row.text),
                                       isTextActionOn(m_editor, row.action),
                                       isTextActionPossible(m_editor, row.action)));
    }

    // Of the word at the caret, when nobody knows it.
    void addSpellings()
    {
        // Kept in a member because take() needs the word's range and letters again after the
        // choice.
        m_word = m_editor.wordAt(m_editor.caret());
        // No word at the caret, or a known one: nothing is added, not even the line below, so the
        // menu then starts with the usual rows.
        if (m_word.text.empty() || m_editor.isKnown(m_word.text))
            return;
        constexpr std::size_t most = 6;
        m_spellings = currentSpeller(IfMissing::BeQuiet)->GetSuggestWordsList(m_word.text);
        // Only ever shortens: nine suggestions become six, two stay two. With none, adding and
        // ignoring the word are still offered.
        m_spellings.resize(std::min(m_spellings.size(), most));
        for (std::size_t i = 0; i < m_spellings.size(); ++i)
            m_menu.appendItem(
                QnHostMenuItem(firstSpelling + static_cast<unsigned>(i), m_spellings[i], false, true));
        m_menu.appendItem(QnHostMenuItem(addsWord, rcCoreMsg(Message::TextAddWord), false, true));
        m_menu.appendItem(QnHostMenuItem(ignoresWord, rcCoreMsg(Message::TextIgnoreWord), false, true));
        m_menu.appendItem(QnHostMenuSeparator());
    }

    // Tests the ids from the highest down, so each branch needs just its lower bound and the order
    // must stay. 3000 is also above firstSpelling: if that were tested first, adding a word would
    // be read as suggestion 1000.
    void take(unsigned chosen)
    {
        if (chosen >= DimensionMenu::first) {
            DimensionMenu::run(m_editor, chosen);
        } else if (chosen == addsWord || chosen == ignoresWord) {
            ZrImpSpeller& speller = *currentSpeller(IfMissing::BeQuiet);
            // Both arms of the conditional need one type, hence the cast to void of what add()
            // returns.
            chosen == addsWord ? void(speller.add(m_word.text)) : speller.addToIgnoreAllList(m_word.text);
            speller.customWrite();
            m_editor.forgetWords();
        } else if (chosen >= firstSpelling) {
            // The whole word is selected first so that the spelling takes its place instead of
            // landing at the caret in the middle of it. Id 2003 is the fourth suggestion.
            m_editor.select(m_word.from, m_word.to);
            m_editor.insert_string(m_spellings[chosen - firstSpelling]);
        } else if (chosen >= firstOwnSymbol) {
            // Own contents can be several letters and go in as a string; a built-in symbol below
            // is one letter and goes in like a typed one.
            m_editor.insert_string(m_ownSymbols[chosen - firstOwnSymbol].contents);
        } else if (chosen >= firstSymbol) {
            m_editor.new_char(static_cast<wchar_t>(symbolRows()[chosen - firstSymbol].letter));
        } else if (!runTextAction(m_editor, static_cast<Action>(chosen))) {
            beep();
        }
    }

    IPE_Editor& m_editor;
    QnHostMenu m_menu;
    // These two are filled by addSpellings() and stay empty in the menus of a part, which have no
    // items that use them.
    TextEditor::Word m_word;
    std::vector<ZrString> m_spellings;
    // Read once for each menu and const, so that an index given out as an id still means the same
    // symbol when it is chosen.
    const std::vector<OwnSymbol> m_ownSymbols = ownSymbols();
};
} // namespace

void showTextMenu(IPE_Editor& editor)
{
    // The temporary lives to the end of this statement, so its lists are still there when the
    // choice is run.
    Menu(editor, TextMenu::All).askAtPointer();
}

void showTextMenu(IPE_Editor& editor, TextMenu part, const ZrPoint<int>& place)
{
    // Same course for one part of the menu, at a place given by the caller instead of at the
    // pointer.
    Menu(editor, part).askAt(place);
}
