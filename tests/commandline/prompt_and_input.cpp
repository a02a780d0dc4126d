/*
 * Follows the current line of the command window, which joins echoed prompts with typed input,
 * from the echo to what a view shows. The fixture creates an editor for a fresh document, keeps
 * its line and registers itself as a reactor that collects the changes. Echoed text ending in a
 * line break moves on to the history, the rest stays as the prompt, from which keywords and the
 * default are read. Changes are gathered and told at a flush, so the tests on notifications flush
 * before they count.
 */
#include "commandline/ZrApCommandLineEditorImp.h"
#include "commandline/ZrApInputBufferImp.h"
#include "commandline/ZrApPromptAndInputImp.h"
#include "modules/prompts/prompt_view.h"
#include "runtime/utf8.h"
#include "support/Drafting.h"

namespace
{

class CurrentLine : public Drafting, protected ZrApCommandLineEditorReactor
{
protected:
    void SetUp() override
    {
        // The base class comes first, because the editor is made for the document it provides.
        Drafting::SetUp();
        editor = ZrApCommandLineEditorImp::createApiInstance(document());
        line = editor->promptAndInput();
        editor->addReactor(this);
    }
    void TearDown() override
    {
        // The reverse order of SetUp: the editor goes while its document still exists.
        ZrApCommandLineEditorImp::destroyApiInstance(editor);
        Drafting::TearDown();
    }

    void changed(ZrApCommandLineEditor*, const ZrApCommandLineEditor::CommandLineChange* change) override
    {
        // A copy is kept, so the tests can read the change after this call has returned.
        changes.push_back(*change);
    }

    ZrApCommandLineEditor* editor = nullptr;
    ZrApPromptAndInput* line = nullptr;
    std::vector<ZrApCommandLineEditor::CommandLineChange> changes;
};

TEST_F(CurrentLine, FindsKeywordsAndDefaultInThePrompt)
{
    using Words = ZrArray<ZrString>;
    // Keywords are split at slashes, blanks around them are cut off and empty parts are skipped,
    // so "[ A //B ]" gives A and B.
    const struct {
        const wchar_t* prompt;
        Words keywords;
        const wchar_t* defaultText;
    } cases[] = {
        {L"Specify next point or [Close/Undo]: ", {L"Close", L"Undo"}, L""},
        {L"Enter an option [Add/Remove] <All>: ", {L"Add", L"Remove"}, L"All"},
        {L"Options [ A //B ]: ", {L"A", L"B"}, L""},
        {L"Options []: ", {}, L""},
        {L"Radius <2.5>: ", {}, L"2.5"},
        {L"Radius <2.5>", {}, L""},                    // no colon: nothing is asked
        {L"Old [Yes/No]: Radius <2.5>: ", {}, L"2.5"}, // the words belong to an earlier question
        {L"Command: LINE\nFirst [Undo]: ", {L"Undo"}, L""},
        {L"", {}, L""},
    };
    for (const auto& test : cases) {
        // Input and echo are both emptied, or the next prompt would be appended to the last one
        // and its brackets might be found instead.
        line->clearCurrentInput();
        ZrApPromptAndInputImp::getImp(line)->clearEchoData();
        line->echo(test.prompt);
        EXPECT_EQ(line->getPromptKeywords(), test.keywords) << zr::toUtf8(test.prompt);
        EXPECT_EQ(line->getPromptDefault(), test.defaultText) << zr::toUtf8(test.prompt);
    }
    ZrApPromptAndInputImp::getImp(line)->clearEchoData();
    line->echo(L"x [Add/Remove] <All>: ");
    // In "x [Add/Remove]" the bracket is at 2, so the words begin at 3. Their length of 10
    // includes the slash but not the brackets.
    EXPECT_EQ(line->promptKeywordsStringStart(), 3);
    EXPECT_EQ(line->promptKeywordsStringLength(), 10);
}

TEST_F(CurrentLine, KeepsOfAProgressTextWhatWasShownLast)
{
    // A carriage return followed by text starts the row again, so "10 %" is lost. Directly before
    // a line feed it is part of the line's end and must not wipe out "20 %".
    line->echo(L"10 %\r20 %\r\nnext\n");
    EXPECT_EQ(editor->history()->getContents(), (ZrArray<ZrString>{L"20 %", L"next"}));
    EXPECT_EQ(line->text(), L"");
}

TEST_F(CurrentLine, WritesAfterTheInputOnceSomethingIsTyped)
{
    auto* const input = ZrApInputBufferImp::getImp(line->inputBuffer());
    line->echo(L"To: ");
    input->onCharReceived(L'1', 0, 0);
    line->echo(L" mm");
    EXPECT_EQ(line->text(), L"To: 1 mm");
    // The caret stays behind the typed "1", at 4 + 1, although " mm" was echoed later.
    EXPECT_EQ(line->position(), 5);
    input->setVisible(false);
    EXPECT_EQ(line->text(), L"To:  mm");
    // 27 is Escape. It empties the input, but the echoed text on both sides of it stays.
    input->onCharReceived(27, 0, 0);
    EXPECT_EQ(line->text(), L"To:  mm");
    EXPECT_TRUE(line->inputBuffer()->isEmpty());
}

TEST_F(CurrentLine, TellsABurstOfTextOnce)
{
    auto* const imp = ZrApCommandLineEditorImp::getImp(editor);
    imp->flush();
    changes.clear();
    line->echo(L"one\ntwo\nthree");
    // Leaves just what comes from here on to be counted. The second flush below must add nothing,
    // since a change that was told isn't told again.
    changes.clear();
    line->echo(L" four five");
    imp->flush();
    imp->flush();
    ASSERT_EQ(changes.size(), 1u);
    EXPECT_EQ(changes[0].flags,
              ZrApCommandLineEditor::kContentChanged | ZrApCommandLineEditor::kPositionChanged);
}

TEST(Keywords, AreTypedByTheirCapitals)
{
    // Brackets win over the rest of the word, and inside them too just capitals and digits count,
    // so "Fit (3p)" gives "3". An unclosed bracket gives nothing, even after a capital, and an
    // empty result goes with a return value of false.
    const std::pair<const wchar_t*, const wchar_t*> cases[] = {{L"Undo(U)", L"U"}, {L"eXit", L"X"},
                                                               {L"2Point", L"2P"}, {L"none", L""},
                                                               {L"Open(", L""},    {L"Fit (3p)", L"3"}};
    for (const auto& [shown, typed] : cases) {
        ZrString keyword;
        EXPECT_EQ(ZrApInputBufferImp::parseKeywordForExecute(shown, keyword), *typed != 0)
            << zr::toUtf8(shown);
        EXPECT_EQ(keyword, typed);
    }
}

TEST_F(CurrentLine, DropsSpacesThatMeanNothing)
{
    auto* const input = ZrApInputBufferImp::getImp(line->inputBuffer());
    // Blanks inside quotes or brackets have a meaning and stay. The escaped quote must not end the
    // string, or the blank before b would be dropped.
    input->setText(L" 1, 2 \"a \\\" b\" (list 1 2) ");
    input->moveEnd();
    input->trimExcessSpaces();
    EXPECT_EQ(input->text(), L"1,2\"a \\\" b\"(list 1 2)");
    EXPECT_TRUE(input->isPositionEnd());
}

// Five rows of nine characters and a caret.
struct NarrowWindow : IZrApPromptAndInputViewHost {
    void* windowHandle() const override { return nullptr; }
    // 80 / 8 gives ten columns, one of which is left for the caret, and 50 / 10 gives five rows.
    int maxWidth() const override { return 80; }
    int maxHeight() const override { return 50; }
    int rowSpace() const override { return 0; }
    int averageCharWidth() const override { return 8; }
    int averageCharHeight() const override { return 10; }
    void displayUpdateContent() override { ++contents; }
    void displayUpdatePosition() override { ++positions; }
    void displayUpdateSize() override {}
    int contents = 0, positions = 0;
};

TEST_F(CurrentLine, IsShownInRowsThatFollowTheCaret)
{
    // Without a host there is nothing to measure, so fixed sizes are used, and without a line the
    // text is empty.
    ZrApPromptAndInputView unknown(nullptr);
    EXPECT_EQ(unknown.charactersPerRow(), 49);
    EXPECT_EQ(unknown.maxVisibleLength(), 49 * 37 - 1);
    EXPECT_EQ(unknown.getVisibleText(true), L"");

    NarrowWindow window;
    ZrApPromptAndInputView view(&window);
    line->echo(L"Radius: ");
    view.setPromptAndInput(line);
    EXPECT_EQ(window.contents, 1);
    auto& typed = *ZrApInputBufferImp::getImp(line->inputBuffer());
    typed.setText(L"0123456789");
    typed.moveEnd();
    EXPECT_EQ(view.getVisibleText(true), L"Radius: 0\n123456789");
    int row = 0, column = 0;
    view.getCaret(row, column);
    // The 8 characters of the prompt and 10 digits fill two rows of 9 exactly, so the caret at 18
    // stands at the start of a third row that has no text yet.
    EXPECT_EQ(std::pair(row, column), std::pair(2, 0));
    EXPECT_EQ(view.caretToPosition(0, 3), 8); // never in the prompt
    EXPECT_EQ(view.caretToPosition(1, 2), 11);
    EXPECT_EQ(view.caretToPosition(1, 99), 18); // the row's end is the next one's start
    EXPECT_EQ(view.caretToPosition(4, 99), 18);

    typed.setText(ZrString(60, L'x').c_str());
    typed.moveEnd();
    ZrApCommandLineEditorImp::getImp(editor)->flush();
    EXPECT_TRUE(view.isCurrentPositionVisible());
    // 8 + 60 characters put the caret at 68. The window holds 5 * 9 - 1 = 44 characters before it,
    // so the text is shown from 24.
    EXPECT_EQ(view.firstVisiblePosition(), 68 - 44);
    EXPECT_GT(window.positions, 1);
    view.scrollPositionIntoView(3);
    // Scrolling back leaves one character visible before the wanted position.
    EXPECT_EQ(view.firstVisiblePosition(), 2);
}

} // namespace
