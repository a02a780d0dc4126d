// The text that is edited in its place, as modules and hosts reach it.
#include "modules/texts/editor_commands.h"
#include "modules/texts/editor_tables.h"
#include "modules/texts/text_edit.h"
#include "support/Drafting.h"

#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "modules/texts/TextIPETestFixture.h"
#include "pal/messages.h"
#include "texteditor/IPE_Editor.h"
#include "ui/UiBackend.h"
#include "variables/system_variables.h"

namespace
{
// Tests the in-place text editor from the side of its callers. A test starts with one text, "one
// two one", opens it with TEXTEDIT or hands the editor an object of its own, and drives it through
// editor methods, typed keys, numbered commands or an automation fixture. Calls into the editor
// run inside inApplication, while typing happens outside or through that fixture. The edited
// object is mostly read after the editor has closed, since saving is what writes to it.
class OpenText : public Drafting
{
protected:
    using Editor = ZrEdInplaceTextEditor;

    // The base class has to be set up first, because the next step already types into a drawing.
    // IPEMODE is on before any text is opened.
    void SetUp() override
    {
        Drafting::SetUp();
        // The first line end closes the list of layer names, the empty line ends the command. The
        // layer exists so that a later change to "notes" can succeed.
        type("ZOOM 0,0 12,8\n-LAYER N notes\n\n");
        set(L"IPEMODE", 1);
        // Text height is 0.5, the width 8 and the attachment 1; tests below compare with the last
        // two after changing or asking for them.
        type("(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) "
             "(40 . 0.5) (41 . 8) (71 . 1) (1 . \"one two one\")))\n");
    }
    // The variable is put back before the base class tears down, while there is still a drawing to
    // work in.
    void TearDown() override
    {
        set(L"IPEMODE", 0);
        Drafting::TearDown();
    }
    // Finds the text by its place, the first in model space, and opens it anew at each call, so an
    // expectation reads what is stored by then.
    ZrDbObjectPointer<ZrDbMText> text() const
    {
        return ZrDbObjectPointer<ZrDbMText>(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    }
};
} // namespace

TEST_F(OpenText, IsSearchedFormedAndKept)
{
    // With no text open the free function gives null, while Editor::current() already gives an
    // object. That object refuses changes until a text is opened, and is the same one afterwards.
    EXPECT_FALSE(zredGetCurrentInplaceTextEditor());
    Editor& editor = *Editor::current();
    EXPECT_EQ(editor.setDefinedWidth(3), Zorv::eBadArgument);
    type("TEXTEDIT\nL\n");
    inApplication([&] {
        ASSERT_EQ(zredGetCurrentInplaceTextEditor(), &editor);
        // Without flags the search ignores case, so "ONE" finds the first "one". Replacing it
        // moves the selection on to the next match, the last word.
        EXPECT_EQ(editor.findMatchItem(0, L"ONE"), Zorv::eOk);
        EXPECT_EQ(editor.replaceCurrentMatchItem(0, L"ONE", L"1"), Zorv::eOk);
        EXPECT_EQ(editor.engine()->get_selection_text(), L"one");
        EXPECT_EQ(editor.addUndoMarker(62), Zorv::eBadArgument);
        EXPECT_EQ(editor.addUndoMarker(61), Zorv::eOk);
        // Nothing was changed since the marker, so this undo uses up the marker's own step and the
        // replacement by "1" survives, as the saved contents show.
        EXPECT_EQ(editor.undo(), Zorv::eOk); // the empty step
        // The flags ask for whole words and not for wildcards, so the question mark is an ordinary
        // letter and "two" doesn't match. The result is the number of replacements.
        EXPECT_EQ(editor.replaceAllMatchItems(TextEditor::Find::WholeWords, L"t?o", L""), 0);
        EXPECT_EQ(editor.run(TextAction::Unstack), Zorv::eBadArgument);
        // A layer has to be in the drawing already; a name that isn't there is refused and doesn't
        // create one.
        EXPECT_EQ(editor.setTextLayer(L"nowhere"), Zorv::eBadArgument);
        EXPECT_EQ(editor.setTextLayer(L"notes"), Zorv::eOk);
        EXPECT_EQ(editor.setDefinedWidth(6), Zorv::eOk);
        EXPECT_EQ(editor.setAnnotative(true), Zorv::eOk);
        // Takes back the annotative setting alone. The width of 6 set just before stays and is
        // found in the saved text.
        EXPECT_EQ(editor.undo(), Zorv::eOk);
        EXPECT_FALSE(IPE_Editor::editor()->annotative());
        EXPECT_EQ(editor.setAnnotative(true), Zorv::eOk);
        // While leaving is forbidden, both a call to close and the Escape key have to leave the
        // editor open. It must be allowed again before the saving close below.
        editor.setCanExitInplaceEditor(false);
        EXPECT_EQ(editor.close(Editor::kExitSave), Zorv::eBadArgument);
    });
    key(zr::Key::Escape);
    EXPECT_TRUE(IPEIsActive());
    inApplication([&] {
        editor.setCanExitInplaceEditor(true);
        EXPECT_EQ(editor.close(Editor::kExitSave), Zorv::eOk);
    });
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(text()->contents(), L"1 two one");
    EXPECT_EQ(text()->width(), 6);
    EXPECT_TRUE(zrdbIsAnnotative(text().object()));
    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(text()->layerId()), L"notes");
}

TEST_F(OpenText, HasFieldsThatAreUpdatedOneByOneOrBecomeLetters)
{
    // An offset from FieldFirst, which chooses the kind of field to insert.
    constexpr int scaleOfAnnotations = 4;
    Editor& editor = *Editor::current();
    type("TEXTEDIT\nL\n");
    inApplication([&] {
        // The field replaces the selected "one". Updating is refused before that, as the text has
        // no field yet.
        editor.engine()->select(0, 3);
        EXPECT_EQ(editor.run(TextAction::FieldUpdates), Zorv::eBadArgument);
        EXPECT_EQ(editor.run(TextAction::FieldFirst + scaleOfAnnotations), Zorv::eOk);
        setSysVarString(L"CANNOSCALE", L"1:2");
        EXPECT_EQ(editor.run(TextAction::FieldUpdates), Zorv::eOk);
        // The field becomes plain letters showing 1:2. Setting the scale back to 1:1 can't change
        // them, and updating is refused again because no field is left.
        EXPECT_EQ(editor.run(TextAction::FieldToText), Zorv::eOk);
        setSysVarString(L"CANNOSCALE", L"1:1");
        EXPECT_EQ(editor.run(TextAction::FieldUpdates), Zorv::eBadArgument);
        EXPECT_EQ(editor.close(Editor::kExitSave), Zorv::eOk);
    });
    // A field that had survived could change here; the letters must still read 1:2.
    type("REGEN\n");
    EXPECT_EQ(text()->contents(), L"1:2 two one");
}

TEST_F(OpenText, GivesWayToAnother)
{
    // This text never enters the drawing. It is declared outside the lambda because the editor
    // goes on working on it after invoke has returned.
    ZrDbMText other;
    other.setContents(L"a\tb");
    other.setTextHeight(0.5);
    other.setLocation({1, 3, 0});
    // The X is typed into the first text and not saved by hand. Invoking the editor on the other
    // text has to keep it, giving "one two oneX".
    type("TEXTEDIT\nL\nX");
    inApplication([&] {
        ZrEdInplaceTextEditorSettings settings;
        settings.setEditFlags(ZrEdInplaceTextEditorSettings::kCaretAtEnd);
        // Concerns typed tabs: of "c\td" only "cd" arrives, whereas the tab already in "a\tb"
        // stays.
        settings.setSupportTab(false);
        EXPECT_EQ(Editor::current()->invoke(&other, &settings), Zorv::eOk);
    });
    type("c\td");
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(other.contents(), L"a\tbcd");
    EXPECT_EQ(text()->contents(), L"one two oneX");
}

// As the panels of a host do
TEST_F(OpenText, OfADimensionIsChangedByPanels)
{
    using Panel = ZrEdInplaceTextEditorInternal;
    Panel& panel = *Panel::current();
    type("ERASE ALL\n\n(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 5 0) (13 1 2 0) (14 8.5 2 0)))\n");
    // The erased text still holds the first place in the space, so the dimension is the entry
    // after it.
    const ZrDbObjectId id(ZrDbSpace::next(zrdbSpaceOf(database()->modelSpaceId())->first()));
    EXPECT_FALSE(panel.dimension());
    inApplication([&] { EXPECT_EQ(panel.invoke(id), Zorv::eOk); });
    ASSERT_TRUE(panel.isDimension());
    inApplication([&] {
        EXPECT_EQ(panel.toggleDimParentheses(), Zorv::eOk);
        EXPECT_TRUE(panel.enclosedWithParentheses());
        EXPECT_EQ(panel.toggleDimUnderline(), Zorv::eOk);
        EXPECT_TRUE(panel.everythingUnderlined());
        EXPECT_EQ(panel.toggleDimUnderline(), Zorv::eOk);
        // The measured value counts as one position. "(", value and ")" make three, so 3 is the
        // end and 4 lies outside.
        EXPECT_EQ(panel.setCursorPosition(4), Zorv::eBadArgument);
        EXPECT_EQ(panel.setCursorPosition(3), Zorv::eOk);
        EXPECT_EQ(panel.toggleDimBreak(), Zorv::eOk);
        EXPECT_TRUE(panel.dimbreakFound());
        // Filling a slot doesn't put it into the text: slot 2 is never inserted and appears
        // nowhere below. Slot 3 is shown as "note" but stands for "see 5".
        EXPECT_EQ(panel.setCustomString(2, L"<b>"), Zorv::eOk);
        EXPECT_EQ(panel.addCustomString(3, L"see 5", L"note"), Zorv::eOk);
        EXPECT_EQ(panel.insertCustom(3), Zorv::eOk);
        EXPECT_EQ(panel.insertString(L"12345"), Zorv::eOk);
        EXPECT_EQ(panel.delCursorCharsInLine(1), Zorv::eBadArgument);
        EXPECT_EQ(panel.delCursorCharsInLine(3), Zorv::eOk); // 3 and 4
        EXPECT_EQ(panel.getMText(), L"(<>)\nnote125");
        // The selection is null while nothing is selected, so it may be followed only after
        // makeSelection. Positions 0 to 2 cover the parenthesis and the measured value, which is
        // the primary part.
        EXPECT_FALSE(panel.selection());
        EXPECT_EQ(panel.makeSelection(0, 2), Zorv::eOk);
        EXPECT_TRUE(panel.selection()->primarySelected());
        EXPECT_FALSE(panel.selection()->customSelected() || panel.selection()->alternateSelected());
        const int note = panel.findCustom(3);
        EXPECT_EQ(panel.makeSelection(note, note + 1), Zorv::eOk);
        EXPECT_TRUE(panel.selection()->isSingleCustomActive());
        EXPECT_EQ(panel.tweakDimension(L"DIMDEC", std::int16_t{1}), Zorv::eOk);
        EXPECT_EQ(panel.tweakDimension(L"NOSUCH", std::int16_t{1}), Zorv::eBadArgument);
        EXPECT_EQ(panel.close(Panel::kExitSave), Zorv::eOk);
    });
    // The stored form differs from the displayed one: the break is written as \X, and the slot
    // gives "see 5" instead of "note", followed by the remaining 125.
    EXPECT_EQ(ZrDbObjectPointer<ZrDbDimension>(id)->dimensionText(), L"(<>)\\Xsee 5125");
    EXPECT_EQ(ZrDbObjectPointer<ZrDbDimension>(id)->variable(L"DIMDEC"), ZrDbHeaderValue(std::int16_t{1}));
}

TEST_F(OpenText, IsTypedIntoByAutomation)
{
    EXPECT_FALSE(IPEGetTestFixture());
    type("TEXTEDIT\nL\n");
    inApplication([&] {
        TextIPETestFixture& user = *IPEGetTestFixture();
        user.special_char(zr::Key::End, TextIPETestFixture::Control);
        user.special_char(zr::Key::Enter, 0);
        for (const wchar_t letter : {L't', L'e', L'h'})
            user.new_char(letter, 0);
        EXPECT_EQ(user.get_line_text(1), L"teh");
        EXPECT_FALSE(user.check_set_editor_line_sel(1, 2, 2));
        EXPECT_FALSE(user.check_set_editor_line_sel(2, 0, 1));
        EXPECT_TRUE(user.check_set_editor_line_sel(1, 0, 3));
        EXPECT_TRUE(user.check_verify_spelling());
        // The first suggestion replaces the selected word. The temporary list lives until the call
        // has returned, so the pointer into it is good for that long.
        user.editor().insertString(user.check_correct_spelling().at(0).c_str());
        // Selects the word just inserted, so that underlining and its removal have something to
        // act on. The stored contents must then be free of format codes.
        user.special_char(zr::Key::Left, TextIPETestFixture::Control | TextIPETestFixture::Shift);
        EXPECT_EQ(user.editor().run(TextAction::Underline), Zorv::eOk);
        EXPECT_TRUE(user.remove_all_formatting());
        user.special_char(zr::Key::Enter, TextIPETestFixture::Control);
    });
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(text()->contents(), L"one two one\\Pthe");
}

TEST_F(OpenText, AsksItsHostBeforeTheCommandLine)
{
    // Writes down the calls in their order: "[find]" means that the toolbar came first, the search
    // ran once and the toolbar went last.
    struct Host : IZrEdInplaceTextEditorHost {
        void createToolbar() override { said += "["; }
        void removeToolbar() override { said += "]"; }
        bool createFindReplaceDlg() override
        {
            said += "find";
            // The found word stays selected, so the typed 2 replaces it. True tells the editor
            // that the host has dealt with the search.
            return Editor::current()->findMatchItem(0, L"two") == Zorv::eOk;
        }
        std::string said;
    } host;
    int begun = 0;
    // Adds the length of the text at each call. The sum of 11, the length of "one two one",
    // therefore also shows that it was called once and not twice.
    zredRegisterIPETestingCallBack([&](Editor& editor) { begun += editor.endOfText(); });
    Editor::current()->setHost(&host);
    type("TEXTEDIT\nL\n");
    key('F', Modifier::Control);
    type("2");
    key(zr::Key::Enter, Modifier::Control);
    // The host and the counter are local to this test, so both registrations are withdrawn before
    // they go out of scope.
    Editor::current()->setHost(nullptr);
    zredRegisterIPETestingCallBack(nullptr);
    EXPECT_EQ(host.said, "[find]");
    EXPECT_EQ(begun, 11);
    EXPECT_EQ(text()->contents(), L"one 2 one");
}

// As a toolbar of a host does, which shows what can be chosen and how the text is now.
TEST_F(OpenText, IsFormedFromListsOfAHost)
{
    using Panel = ZrEdInplaceTextEditorInternal;
    Panel& panel = *Panel::current();
    EXPECT_EQ(panel.annoScaleFactor(), 1);
    set(L"MTEXTFIXED", 2);
    // The answer is prepared before the editor opens, so that it is there when the warning comes
    // up.
    expect(L"MText.WarningAboutBullets", UiButton::Cancel);
    type("TEXTEDIT\nL\n");
    inApplication([&] {
        EXPECT_TRUE(panel.rulerSupported());
        EXPECT_FALSE(panel.isSimpleMtext() || panel.isMultiAttribute() || panel.isConstraint());
        EXPECT_EQ(panel.getAlignmentFromAttachment(), 1);
        EXPECT_EQ(panel.enableWysiwyg(), Zorv::eOk);
        EXPECT_TRUE(panel.wysiwyg());
        // The first word is underlined and far from the margin; what is pasted takes one or the other along.
        EXPECT_EQ(panel.makeSelection(0, 3), Zorv::eOk);
        EXPECT_EQ(panel.run(TextAction::ListsCount), Zorv::eOk);
        EXPECT_TRUE(IPE_Editor::editor()->isOn(TextSetting::Lists)) << "they are those of the whole text";
        EXPECT_EQ(panel.run(TextAction::Underline), Zorv::eOk);
        panel.engine()->changeParagraphs([](zr::ParagraphForm& form) { form.leftIndent = 1; });
        EXPECT_EQ(panel.copy(), Zorv::eOk);
        // Position 11 is the end of "one two one". The first paste fills 11 to 14 without the
        // underline, the second 14 to 17 with it, hence the probes at 12 and 15.
        panel.setCursorPosition(11);
        EXPECT_EQ(panel.run(TextAction::PasteInLook), Zorv::eOk);
        EXPECT_FALSE(panel.engine()->has(TextEditor::Format::Underline, 12));
        EXPECT_EQ(panel.run(TextAction::PasteInForm), Zorv::eOk);
        EXPECT_TRUE(panel.engine()->has(TextEditor::Format::Underline, 15));
        EXPECT_EQ(panel.undo(), Zorv::eOk); // one step
        EXPECT_EQ(panel.getMText(), L"one two oneone");

        int symbols = 0, columns = 0;
        double heights = 0;
        IPEGetSymbolCount(symbols);
        EXPECT_EQ(panel.insertString(ZrString(1, static_cast<wchar_t>(IPEGetSymbol(0))).c_str()), Zorv::eOk);
        // Valid indexes end at the count minus one; the count itself yields 0.
        EXPECT_EQ(IPEGetSymbol(symbols), 0u);
        EXPECT_EQ(panel.setStaticColumnsWithCount(IPEGetStaticColumns(columns)[0]), Zorv::eOk);
        EXPECT_TRUE(IPESaveTextHeight(2.5) && IPESaveTextHeight(3.5));
        // A height that is already in the history is turned down. The newest comes first, so 3.5
        // is at index 0.
        EXPECT_FALSE(IPESaveTextHeight(2.5));
        EXPECT_EQ(IPEGetTextHeightHistory(heights)[0], 3.5);
        EXPECT_EQ(IPEGetLanguageId(IPEGetLanguageIndex(161)), 161);
        EXPECT_EQ(panel.close(Panel::kExitSave), Zorv::eOk);
    });
    EXPECT_EQ(text()->text(), L"one two oneone\u00B0");
}

TEST_F(OpenText, OfAPatternComesIntoTheDrawing)
{
    // Serves as the pattern for height and position. The pattern and the array outlive the lambda,
    // since the ids are looked at after the editor has ended.
    ZrDbText line;
    line.setHeight(0.5);
    line.setPosition({2, 2, 0});
    ZrArray<ZrDbObjectId> made;
    type("TEXTEDIT\nL\n"); // is kept, and ends
    inApplication([&] { EXPECT_EQ(Editor::current()->invoke(&line, &made), Zorv::eOk); });
    type("wall");
    key(zr::Key::Enter, Modifier::Control);
    // Must stop the test if nothing was made, because the next line reads the first id.
    ASSERT_EQ(made.length(), 1);
    EXPECT_EQ(ZrDbObjectPointer<ZrDbText>(made[0])->textString(), L"wall");
}

TEST_F(OpenText, IsDrivenByNumberedCommands)
{
    // Callers send these bare numbers, so a changed value breaks them even if everything compiles.
    enum {
        Close = 6,
        Height = 12,
        Underline = 16,
        Replace = 30,
        Insert = 31,
        Symbol = 43,
        Lists = 44,
        All = 49
    };
    // Small numbers travel inside the pointer argument itself, whereas the height below is passed
    // by its address.
    const auto number = [](int value) { return reinterpret_cast<void*>(static_cast<std::intptr_t>(value)); };
    const auto letters = [](const wchar_t* text) { return const_cast<wchar_t*>(text); };
    EXPECT_FALSE(IPESendCommand(Underline, nullptr, nullptr));
    type("TEXTEDIT\nL\n");
    inApplication([&] {
        double height = 2;
        IPESendCommand(Replace, letters(L"wall"), nullptr);
        IPESendCommand(Lists, number(4), nullptr); // 1., 2. …
        IPESendCommand(Insert, letters(L"s "), nullptr);
        IPESendCommand(Symbol, number(0), number(1));
        // Everything is selected first, so that the new height reaches the whole text and not just
        // what is typed next.
        IPESendCommand(All, nullptr, nullptr);
        IPESendCommand(Height, &height, nullptr);
        EXPECT_EQ(Editor::current()->engine()->look().height, 2);
        IPESendCommand(Close, nullptr, nullptr);
    });
    EXPECT_FALSE(IPEIsActive());
    // The list number and its tab are part of the plain text. "wall", then "s " and the symbol
    // make up the rest.
    EXPECT_EQ(text()->text(), L"1.\twalls \u00B1");
}
