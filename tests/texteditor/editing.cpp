// Texts that users write in their place in the drawing.
#include "support/Drafting.h"
#include "support/pixels.h"
#include "support/temporary_folder.h"

#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbText.h"
#include "pal/messages.h"
#include "pal/Seat.h"
#include "runtime/utf8.h"
#include "texteditor/IPE_Editor.h"
#include "texteditor/text_actions.h"
#include "texteditor/texteditor.h"
#include "texteditor/ZrEdInplaceTextEditor.h"

#include <fstream>

namespace
{
// Writes, changes and leaves texts in the drawing through what a user has at hand: letters, keys,
// clicks, drags and menus. A test makes an object, opens it with TEXTEDIT or a double click, ends
// the editing and compares what the database holds, or looks at the pixels while the editor is
// still open. TEXTEDIT asks for the next object when an editor has closed, and cancel() ends it
// where other commands follow. expect() has to name the answer to a menu or a question before the
// input that opens it.
class WritingInPlace : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        // This makes 100 pixels one unit. Clicks count rows from the top, so the pixel 110, 330 is
        // the point 1.1,4.7; the rows of pictures count from the bottom, so row 300 is y = 3.
        type("ZOOM 0,0 12,8\n");
        set(L"IPEMODE", 1);
    }
    void TearDown() override
    {
        set(L"IPEMODE", 0);
        Drafting::TearDown();
    }

    std::string contents() const // of the only text
    {
        const ZrDbObjectPointer<ZrDbEntity> text(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        // For a TEXT this cast gives null and its plain string is read; an MTEXT gives its
        // contents with the codes in them. The first object of the space is taken, so the text
        // must be made before anything else.
        const auto* const paragraphs = ZrDbMText::cast(text.object());
        return zr::toUtf8(paragraphs ? paragraphs->contents() : ZrDbText::cast(text.object())->textString());
    }
    double width() const
    {
        const ZrDbObjectPointer<ZrDbMText> text(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        return text->actualWidth();
    }
    void makeParagraphs()
    {
        // The top left corner is at 1,5, so the first line lies in the pixel rows 300 to 350 and
        // the column, 8 wide, ends at x 900.
        type("(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) "
             "(40 . 0.5) (41 . 8) (71 . 1) (1 . \"one two\")))\n");
    }
    // A TEXT opens with all of it selected, so typing replaces it. An MTEXT opens with the caret
    // at its end, so typing adds to it.
    void edit()
    {
        type("TEXTEDIT\n");
        click({110, 330});
        EXPECT_TRUE(IPEIsActive());
    }
};
} // namespace

TEST_F(WritingInPlace, ALineEndsWithEnter)
{
    type("(entmake '((0 . \"TEXT\") (10 1 4.7 0) (40 . 0.5) (1 . \"AB\")))\n");
    edit();
    type("Xy z\n"); // in place of what was there
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(contents(), "Xy z");
    edit();
    const Imvel::Image before = painted();
    type("gone");
    EXPECT_GT(differentPixels(before, painted()), 50);
    key(zr::Key::Escape);
    EXPECT_EQ(contents(), "Xy z");
    edit();
    // End drops the selection, so Backspace takes the z alone and Xy z becomes Xy !.
    key(zr::Key::End);
    key(zr::Key::Backspace);
    type("!");
    click({1000, 700}); // beside it
    EXPECT_EQ(contents(), "Xy !");
    cancel();
    type("U\n");
    EXPECT_EQ(contents(), "AB"); // one step for the command

    edit();
    // The whole text is selected, so Delete empties it, and an emptied text is erased with the
    // Enter. U has to bring it back.
    key(zr::Key::Delete);
    type("\n");
    cancel();
    EXPECT_FALSE(zrdbSpaceOf(database()->modelSpaceId())->first(true)) << "nobody could see or pick it";
    type("U\n");
    EXPECT_EQ(contents(), "AB");
}

TEST_F(WritingInPlace, GoesOnInASymbolWithEnterAlone)
{
    type("ATTDEF\n\nNAME\nName\nK1\n2,2\n0.5\n0\nATTDEF\n\nSIZE\nSize\n17\n2,4\n0.5\n0\n"
         "-BLOCK\nRELAY\n2,2\nALL\n\n-INSERT\nRELAY\n4,4\n\n\n0\n\n\n");
    const auto texts = [this] {
        said();
        type("LIST ALL\n\n");
        return said();
    };
    // Enter after K2 opens the next attribute, which takes the 18.
    type("TEXTEDIT\nL\nK2\n18\n");
    cancel();
    EXPECT_NE(texts().find("SIZE: 18"), std::string::npos);
    type("TEXTEDIT\nL\nK3");
    click({1000, 700}); // beside it: who has had enough types commands next
    EXPECT_FALSE(IPEIsActive());
    cancel();
    EXPECT_NE(texts().find("NAME: K3"), std::string::npos);
}

TEST_F(WritingInPlace, IsNothingForProgramsThatBringTheirWords)
{
    // IPEMODE is 1, yet the string after the entity is taken as the new text and no editor waits
    // for keys. The empty string ends the command.
    type("(entmake '((0 . \"TEXT\") (10 1 4.7 0) (40 . 0.5) (1 . \"AB\")))\n"
         "(command \"TEXTEDIT\" (entlast) \"Other words\" \"\")\n");
    EXPECT_EQ(contents(), "Other words");
    EXPECT_EQ(prompt(), "Command: ");
}

// White letters of a sign, on a white sheet.
TEST_F(WritingInPlace, IsReadAlsoInTheColourOfTheWindow)
{
    const auto colourAt = [&](int x, int y) {
        const Imvel::Image seen = picture();
        return seen.row(seen.height() - 1 - y)[x];
    };
    const unsigned window = colourAt(600, 100);
    // Pixels have red in the lowest byte and group 420 has it in the third, so the two change
    // places: 0x112233 becomes 0x332211.
    const unsigned colour = (window & 0xFF) << 16 | (window & 0xFF00) | (window >> 16 & 0xFF);
    for (const unsigned letters : {colour, 0xFF0000U}) {
        type("(entmake '((0 . \"TEXT\") (10 1 4.7 0) (40 . 0.5) (1 . \"AB\") (420 . " +
             std::to_string(letters) + ")))\n");
        edit();
        // x 80 lies before the first letter at 100. The ground there changes for letters that
        // would vanish in the window's colour; for the red ones it stays.
        EXPECT_EQ(colourAt(80, 330) != window, letters == colour) << "beside them";
        key(zr::Key::Escape);
        cancel();
        type("ERASE ALL \n");
    }
}

TEST_F(WritingInPlace, ParagraphsAskBeforeChangesAreLost)
{
    makeParagraphs();
    edit();
    key(zr::Key::Escape); // nothing has changed
    EXPECT_FALSE(IPEIsActive());
    edit();
    type("\nthree");
    // The answers differ in what they do: 1003 leaves the editor open with the change, 1002 drops
    // the change and 1001 stores it.
    expect(L"MText.UnsavedChanges", 1003);
    key(zr::Key::Escape);
    EXPECT_TRUE(IPEIsActive());
    expect(L"MText.UnsavedChanges", 1002);
    key(zr::Key::Escape);
    EXPECT_EQ(contents(), "one two");
    edit();
    type("\nthree");
    expect(L"MText.UnsavedChanges", 1001);
    key(zr::Key::Escape);
    EXPECT_EQ(contents(), "one two\\Pthree");
}

TEST_F(WritingInPlace, KeepsTheWordsOfWhoLooksAtAnotherDrawing)
{
    makeParagraphs();
    edit();
    type(" and three");
    ZrApDocument* const own = document();
    // The new drawing ends the editing, and the words are stored without a question. contents()
    // reads the current drawing, so the new one has to be closed first.
    newDrawing();
    EXPECT_FALSE(IPEIsActive());
    close();
    ASSERT_EQ(document(), own);
    EXPECT_EQ(contents(), "one two and three");
}

TEST_F(WritingInPlace, AMeasuredValueIsOneLetterOfItsDimension)
{
    // An empty text means that the dimension shows its measured value; in a longer one <> stands
    // for that value.
    const auto text = [&] {
        const ZrDbObjectPointer<ZrDbDimension> dimension(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        return zr::toUtf8(dimension->dimensionText());
    };
    const auto editDimension = [&] {
        type("TEXTEDIT\n");
        click({250, 300}); // its line
        EXPECT_TRUE(IPEIsActive());
    };
    const auto leave = [&] {
        click({1000, 700});
        cancel();
    };
    type("(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 5 0) (13 1 2 0) (14 8.5 2 0) (-3 (\"ZORV\" "
         "(1000 . \"DSTYLE\") (1002 . \"{\") (1070 . 71) (1070 . 1) (1070 . 47) (1040 . 0.5) (1070 . 48) "
         "(1040 . 0.25) (1002 . \"}\")))))\n"); // its tolerances are a stack
    editDimension();
    leave();
    EXPECT_EQ(text(), ""); // it still measures
    editDimension();
    type(" mm");
    key(zr::Key::Home);
    type("L=");
    leave();
    EXPECT_EQ(text(), "L=<> mm");
    editDimension();
    // From the end of L=<> mm three steps to the left pass m, m and the blank, so one Backspace
    // takes the whole value, with its tolerances, and leaves L= mm.
    for (int i = 0; i < 3; ++i)
        key(zr::Key::Left);
    key(zr::Key::Backspace);
    key(zr::Key::Home);
    type("<>x"); // the caret stands behind the value that comes back
    leave();
    EXPECT_EQ(text(), "<>xL= mm");
    type("U\n");
    EXPECT_EQ(text(), "L=<> mm");
    editDimension();
    key('A', Modifier::Control);
    key(zr::Key::Delete);
    type("?");
    expect(L"MText.UnsavedChanges", 1002);
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(text(), "L=<> mm");
    doubleClick({250, 300});
    EXPECT_TRUE(IPEIsActive());
    key('A', Modifier::Control);
    key(zr::Key::Delete);
    leave();
    EXPECT_EQ(text(), ""); // nothing: it measures again
    constexpr int value = 58, parentheses = 60;
    editDimension();
    // Both items switch something on or off: parentheses three times leaves them on, value twice
    // leaves the value there, so the text is (<>). Cut out and pasted at the end, the value gives
    // ()<>.
    for (const int item : {parentheses, value, value, parentheses, parentheses}) {
        expect(L"menu", item);
        click({470, 300}, MouseButton::Right);
    }
    doubleClick({470, 300});
    key('X', Modifier::Control);
    key(zr::Key::End);
    key('V', Modifier::Control);
    leave();
    EXPECT_EQ(text(), "()<>");
    set(L"IPEMODE", 0);
    type("TEXTEDIT\n2.5,5\nabout <>\n\n\n");
    EXPECT_EQ(text(), "about <>");
}

// What the style puts round the value is written like all else.
TEST_F(WritingInPlace, TheUnitOfADimensionIsLetters)
{
    // typed is what is written at the end, with \b for Backspace; text and post are the dimension
    // text and the DIMPOST expected. In the third case the changed letters go into DIMPOST and the
    // text stays empty. In the fifth they are written out in the text, as a l <> mx, and DIMPOST
    // is emptied, or its letters would be shown twice.
    const struct {
        const char *groups, *typed, *text, *post;
    } cases[] = {{"", "", "", "l <> mm"},
                 {"", "!", "<>!", "l <> mm"},        // the value as the style has it, and more
                 {"", "\b\b\bcm", "", "l <>cm"},     // a form of its own: it still measures
                 {"", "\b\b\b\\P", "l <>\\\\P", ""}, // more than a form
                 {"(1 . \"a <>\")", "\bx", "a l <> mx", ""},
                 {"(1 . \"a <>\")", "", "a <>", "l <> mm"}};
    for (const auto& each : cases) {
        newDrawing();
        type(
            "(entmake '((0 . \"DIMENSION\") (70 . 0) " + std::string(each.groups) +
            " (10 0 5 0) (13 1 2 0) (14 8.5 2 0) (-3 (\"ZORV\" (1000 . \"DSTYLE\") (1002 . \"{\") (1070 . 3) "
            "(1000 . \"l <> mm\") (1002 . \"}\")))))\n");
        type("TEXTEDIT\nL\n");
        key(zr::Key::End);
        for (const char* letter = each.typed; *letter; ++letter)
            *letter == '\b' ? key(zr::Key::Backspace) : type(std::string(1, *letter));
        // Enter alone would begin a new paragraph; with Control it ends the editing and keeps what
        // was written.
        key(zr::Key::Enter, Modifier::Control);
        cancel();
        const ZrDbObjectPointer<ZrDbDimension> dimension(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        EXPECT_EQ(zr::toUtf8(dimension->dimensionText()), each.text) << each.typed;
        EXPECT_EQ(zr::toUtf8(std::get<ZrString>(dimension->variable(L"DIMPOST"))), each.post) << each.typed;
    }
}

TEST_F(WritingInPlace, TheMenuOfADimensionChangesHowItLooks)
{
    constexpr int tolerance = 4001, inspection = 4002, inspectionLabel = 4005, firstLine = 4011,
                  offset = 4010, secondDot = 4203, otherStyle = 4301;
    type("(entmake '((0 . \"DIMSTYLE\") (100 . \"ZrDbSymbolTableRecord\") "
         "(100 . \"ZrDbDimStyleTableRecord\") (2 . \"Walls\") (70 . 0) (271 . 1)))\n");
    type("(entmake '((0 . \"DIMENSION\") (70 . 0) (10 0 5 0) (13 1 2 0) (14 8.5 2 0)))\nUSERI1 1\n");
    const auto valueOf = [&](const char* variable) {
        const ZrDbObjectPointer<ZrDbDimension> dimension(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        return dimension->variable(ZrString(zr::fromUtf8(variable)));
    };
    type("TEXTEDIT\nL\n");
    // tolerance comes first and last: the first choice turns it on, the last one off. The undo
    // after the loop takes back the last alone, so DIMTOL ends up true. The style is changed after
    // the single settings, which have to survive that.
    for (const auto& [item, answer] : {std::pair{tolerance, ""},
                                       {firstLine, ""},
                                       {offset, ".25\n"},
                                       {secondDot, ""},
                                       {inspection, ""},
                                       {inspectionLabel, "A\n"},
                                       {otherStyle, ""},
                                       {tolerance, ""}}) {
        expect(L"menu", item);
        click({470, 300}, MouseButton::Right);
        type(answer);
    }
    key('Z', Modifier::Control); // the tolerance is there again
    key(zr::Key::Enter, Modifier::Control);
    cancel();
    EXPECT_EQ(valueOf("DIMTOL"), ZrDbHeaderValue(true));
    EXPECT_EQ(valueOf("DIMSD1"), ZrDbHeaderValue(true));
    EXPECT_EQ(valueOf("DIMGAP"), ZrDbHeaderValue(0.25));
    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(std::get<ZrDbObjectId>(valueOf("DIMBLK2"))), L"_Dot");
    EXPECT_TRUE(std::get<ZrDbObjectId>(valueOf("DIMBLK1")).isNull());
    EXPECT_EQ(ZrDbSymbolUtilities::getSymbolName(std::get<ZrDbObjectId>(valueOf("DIMSTYLE"))), L"Walls");
    EXPECT_EQ(valueOf("DIMDEC"), ZrDbHeaderValue(short{1})) << "as the style says";
    EXPECT_EQ(valueOf("INSPECTIONLABEL"), ZrDbHeaderValue(ZrString(L"A")));
    type("U\n");
    EXPECT_EQ(valueOf("DIMTOL"), ZrDbHeaderValue(false));
    type("USERI1 0\n");
}

TEST_F(WritingInPlace, LettersAreSeenWhereverTheWindowLooks)
{
    const auto isSeen = [&](const char* word) { // above the line where the pointer is
        const Imvel::Image before = picture();
        key(zr::Key::End, Modifier::Control);
        type(word);
        const Imvel::Image now = picture();
        int changed = 0;
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x)
                changed += now.row(y)[x] != before.row(y)[x];
        return changed > 300; // the caret alone changes less
    };
    makeParagraphs();
    edit();
    EXPECT_TRUE(isSeen("WMW"));
    type("\n\n\n");
    EXPECT_TRUE(isSeen("WMW"));
    // The wheel changes what the window shows while the editor is open, and letters typed
    // afterwards must still come into sight.
    wheel({100, 680}, 1);
    EXPECT_TRUE(isSeen("WMW"));
    expect(L"MText.UnsavedChanges", 1002);
    key(zr::Key::Escape);
}

// Of its block all else is seen, below what lies on it.
TEST_F(WritingInPlace, AnAttributeStandsInPlaceOfTheOldOne)
{
    // The attribute stands at 1,4 and is 1 high, above the line at y 3, and both go into the
    // block. The red polyline is drawn after the insertion and so lies on top of it.
    type("LINE 1,3 9,3 \nATTDEF\n\nTAG\n\nWWWWWW\n1,4\n1\n0\n-BLOCK\nB\n0,0\nALL\n\n");
    type("ATTREQ 0\n-INSERT\nB\n0,0\n\n\n\nATTREQ 1\nCOLOR 1\nPLINE 7,3 W 0.3 0.3 8,3 \nCOLOR BYLAYER\n");
    // Rows count from the bottom here: 340 to 560 holds the attribute's letters, 290 to 310 the
    // line. What differs from the corner pixel is ink.
    const auto inkIn = [&](int from, int to) { // rows, right of the first letters
        const Imvel::Image now = picture();
        int ink = 0;
        for (int y = from; y < to; ++y)
            for (int x = 300; x < 600; ++x)
                ink += now.row(y)[x] != now.row(0)[0];
        return ink;
    };
    const auto red = [this] {
        const Imvel::Image now = painted();
        int count = 0;
        for (int y = 0; y < now.height(); ++y)
            count += std::ranges::count(now.row(y), now.row(y) + now.width(), 0xFF0000FF);
        return count;
    };
    const int letters = inkIn(340, 560), line = inkIn(290, 310);
    const int above = red();
    EXPECT_GT(above, 100);
    EXPECT_GT(letters, 100);
    EXPECT_GT(line, 100);
    type("TEXTEDIT\n5,3\n");
    ASSERT_TRUE(IPEIsActive());
    // The i replaces the six W and ends before x 300, so a single pixel of ink in the attribute's
    // rows would mean that the old letters still show.
    type("i");
    EXPECT_EQ(inkIn(340, 560), 0);
    EXPECT_EQ(inkIn(290, 310), line);
    EXPECT_EQ(red(), above);
    key(zr::Key::Escape);
    EXPECT_EQ(inkIn(340, 560), letters);
    EXPECT_EQ(inkIn(290, 310), line);
    key(zr::Key::Escape);
}

TEST_F(WritingInPlace, ColoursEndWithTheirLetters)
{
    type("(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") (10 1 5 0) (40 . 0.5) "
         "(41 . 8) (71 . 1) (1 . \"{\\\\C1;one}\\\\Ptwo\")))\n");
    edit();
    const Imvel::Image seen = painted();
    // top and bottom count like clicks, so the row is turned round, and the mask drops the byte of
    // opacity. 300 to 350 is the first line, 375 to 450 the second, where the red must have ended.
    const auto redIn = [&](int top, int bottom) {
        int red = 0;
        for (int y = top; y < bottom; ++y)
            for (int x = 100; x < 300; ++x)
                red += (seen.row(seen.height() - 1 - y)[x] & 0xFFFFFF) == 0x0000FF;
        return red;
    };
    EXPECT_GT(redIn(300, 350), 10);
    EXPECT_EQ(redIn(375, 450), 0);
    key(zr::Key::Escape);
}

TEST_F(WritingInPlace, PointerAndKeysSelect)
{
    makeParagraphs();
    edit();
    doubleClick({120, 330}); // a word
    // Cutting one leaves the blank and two; pasted at the end it makes twoone. Shift and Home then
    // select the whole line, blank included, for the underline, code \L.
    key('X', Modifier::Control);
    key(zr::Key::End);
    key('V', Modifier::Control);
    key(zr::Key::Home, Modifier::Shift);
    key('U', Modifier::Control);
    click({1000, 700});
    EXPECT_EQ(contents(), "{\\L twoone}");
}

TEST_F(WritingInPlace, AThirdClickSelectsTheParagraphOnlyInItsPlace)
{
    makeParagraphs();
    edit();
    doubleClick({120, 330});
    // This click follows the double one but in another place. If it counted as the third, the
    // paragraph would be selected and the ! would replace it.
    click({700, 330});
    type("!");
    doubleClick({120, 330});
    // Here the third click hits the same place and selects the paragraph, so Right goes to its end
    // and the ? stands behind the !.
    click({120, 330});
    key(zr::Key::Right);
    type("?");
    click({1000, 700});
    EXPECT_EQ(contents(), "one two!?");
}

TEST_F(WritingInPlace, NewLinesFollowUntilAnEmptyOne)
{
    type("TEXT 1,6 .4 0\nfirst\nsecond");
    click({700, 400}); // the next one begins there
    type("third\n\n");
    const auto texts = [&] {
        std::vector<std::string> all;
        for (ZrDbObjectId id(zrdbSpaceOf(database()->modelSpaceId())->first()); id.isValid();
             id = ZrDbObjectId(ZrDbSpace::next(id, true)))
            all.push_back(zr::toUtf8(ZrDbObjectPointer<ZrDbText>(id)->textString()));
        return all;
    };
    EXPECT_EQ(texts(), (std::vector<std::string>{"first", "second", "third"}));
    type("TEXT 1,2 .4 0\nup\ntwo\n");
    // The caret was in a third, empty line. Further on, up is emptied with two Backspaces and
    // removed with Delete, which leaves the caret before two!, so ab makes abtwo!.
    key(zr::Key::Up); // to the line before, and its end
    type("!");
    key(zr::Key::Up);
    for (int i = 0; i < 2; ++i)
        key(zr::Key::Backspace);
    key(zr::Key::Delete); // an empty line goes
    type("ab");
    key(zr::Key::Down);
    type("new");
    // A plain click would begin a new line there, as one did above; with Alt held it goes to the
    // line already written.
    zr::Seat::get().pressKey(zr::Key::Alt);
    click({130, 650}); // back to the line there
    zr::Seat::get().releaseKey(zr::Key::Alt);
    type("?");
    key(zr::Key::Down);
    key(zr::Key::Down);
    type("\n");
    EXPECT_EQ(texts(), (std::vector<std::string>{"first", "second", "third", "?abtwo!", "new"}));
    type("U\n");
    EXPECT_FALSE(hasSaid("too small"));
    type("TEXT 1,2 .0001 0\ndot\n\n");
    EXPECT_TRUE(hasSaid("too small")) << "it was large while it was written";
    type("U\n");
    type("TEXT 1,2 .4 0\nmore\nand");
    said();
    key(zr::Key::Escape); // gives up the line that isn't ended
    EXPECT_TRUE(hasSaid("Given up: and"));
    EXPECT_EQ(texts(), (std::vector<std::string>{"first", "second", "third", "more"}));
    type("TEXT 1,4 .4 0\nlast");
    inApplication([] { // as the bar's button does it
        // finish() is followed by the report of a change, which mustn't begin another line.
        IPE_Editor::editor()->finish();
        IPE_Editor::editor()->hasChanged();
    });
    wait(10);
    EXPECT_FALSE(IPEIsActive()) << "no further line is asked for";
    EXPECT_EQ(texts().back(), "last");
}

TEST_F(WritingInPlace, FieldsInNewLinesFollowTheDrawing)
{
    constexpr int sheet = 3;
    type("TILEMODE 0\nTEXT 1,4 .4 0\nSheet ");
    // The first line gets its field from a menu action, the second from typed code. Renaming the
    // layout and REGEN must turn both into Plan.
    inApplication([] { ZrEdInplaceTextEditor::current()->run(TextAction::FieldFirst + sheet); });
    type("\nof %<\\ZrVar CTAB>%\n\n-LAYOUT Rename Layout1\nPlan\nREGEN\n");
    std::string all;
    ZrDbQuickSpaceIterator walk;
    // TILEMODE 0 led to the sheet, so the texts are in paper space, where contents() doesn't look.
    // Objects of other kinds give a null cast and are passed over.
    for (walk.setSpace(database()->paperSpaceId()); walk.currentStub(); walk.nextStub())
        if (const auto* const text = ZrDbText::cast(walk.impEntity()))
            all += zr::toUtf8(text->textString()) + '\n';
    EXPECT_EQ(all, "Sheet Plan\nof Plan\n");
    type("-LAYOUT Rename Plan\nLayout1\nTILEMODE 1\n");
}

TEST_F(WritingInPlace, TheMenuKnowsSpellingsAndSymbols)
{
    type("(entmake '((0 . \"TEXT\") (10 1 4.7 0) (40 . 0.5) (1 . \"teh end\")))\n");
    edit();
    key(zr::Key::Home);
    // The first suggestion replaces teh. Later the caret is set before the 5, and as the click
    // beside the letters doesn't move it, the degree sign comes between the d and the 5.
    expect(L"menu", 2000); // the best spelling
    click({130, 330}, MouseButton::Right);
    key(zr::Key::End);
    type("5");
    key(zr::Key::Left);
    expect(L"menu", 1000);                 // degrees
    click({900, 700}, MouseButton::Right); // beside the letters: the caret stays
    type("\n");
    EXPECT_EQ(contents(), "the end\u00B05");
}

TEST_F(WritingInPlace, QuestionsAboutLettersGoToTheCommandLine)
{
    constexpr int height = 16, colour = 18, stack = 22, slanted = 90;
    makeParagraphs();
    edit();
    // The right clicks fall into the selected word and must leave it selected, since the height
    // and the colour are meant for it alone.
    doubleClick({120, 330});
    expect(L"menu", height);
    click({120, 330}, MouseButton::Right);
    type("0.75\n");
    EXPECT_TRUE(IPEIsActive());
    expect(L"menu", colour);
    click({120, 330}, MouseButton::Right);
    type("1\n");
    expect(L"menu", height);
    click({120, 330}, MouseButton::Right);
    key(zr::Key::Escape); // gives up the question only
    EXPECT_TRUE(IPEIsActive());
    key(zr::Key::End);
    type(" 1/2");
    key(zr::Key::Left, Modifier::Control | Modifier::Shift);
    key(zr::Key::Left, Modifier::Control | Modifier::Shift);
    expect(L"menu", stack);
    click({120, 330}, MouseButton::Right);
    click({1000, 700});
    EXPECT_EQ(contents(), "{\\H0.75;\\C1;one} two {\\H0.75x;\\S1/2;}");

    edit();
    // The text begins at pixel 100 and a unit has 100 pixels, so a width of 4.2 would put its end
    // at 520; 10 pixels before the end lies the fraction.
    const int end = 100 + static_cast<int>(100 * width()); // a click on the fraction means all of it
    expect(L"menu", slanted);
    click({end - 10, 330}, MouseButton::Right);
    click({1000, 700});
    EXPECT_EQ(contents(), "{\\H0.75;\\C1;one} two {\\H0.75x;\\S1#2;}");
}

TEST_F(WritingInPlace, FindsReplacesAndFormsParagraphs)
{
    constexpr int indents = 35, tabs = 36, centre = 31;
    makeParagraphs();
    edit();
    key('F', Modifier::Control);
    // TWO finds two, whatever the case, and leaves it selected for what is typed next. Replacing o
    // by 0 then turns one to into 0ne t0, in two places.
    type("TWO\n");
    type("to"); // in place of what was found
    key('F', Modifier::Control);
    type("missing\n");
    EXPECT_TRUE(hasSaid("No match"));
    key('H', Modifier::Control);
    type("o\n0\n");
    EXPECT_TRUE(hasSaid("Replaced: 2"));
    // Lengths are stored in text heights, here 0.5. A first line at 1 and the others at 2 give i =
    // (1-2)/0.5 = -2 and l = 2/0.5 = 4; the tabs 4 and 3 are sorted and give t6,8.
    for (const auto& [item, answers] :
         {std::pair{indents, "1\n2\n\n"}, {tabs, "3 x\n"}, {tabs, "4 3\n"}, {centre, ""}}) {
        expect(L"menu", item);
        click({120, 330}, MouseButton::Right);
        type(answers);
    }
    click({1000, 780});
    EXPECT_EQ(contents(), "\\pi-2,l4,r0,t6,8,qc;0ne t0");
    type("U\n");
    EXPECT_EQ(contents(), "one two");
}

TEST_F(WritingInPlace, TheRulerFormsParagraphsAndTheColumn)
{
    makeParagraphs();
    edit();
    // A text height is 50 pixels, so moving the first line by 100 gives i2, and the tab left at
    // 400, which is 300 from the edge, gives t6.
    drag({100, 260}, {200, 262}); // the first line
    drag({350, 271}, {400, 271}); // a new tab
    drag({500, 271}, {500, 271}); // another one
    // Dragged away from the ruler this tab is deleted, which leaves t6 alone.
    drag({500, 271}, {500, 600}); // goes again
    EXPECT_TRUE(IPEIsActive());
    // The edge goes 300 pixels to the left, so the column shrinks from 8 to the 5.0 that group 41
    // shows below.
    drag({925, 300}, {625, 300}); // the column
    click({1000, 780});
    EXPECT_EQ(contents(), "\\pi2,l0,r0,t6,q*;one two");
    cancel();
    type("(rtos (cdr (assoc 41 (entget (entlast)))) 2 1)\n");
    EXPECT_TRUE(hasSaid("5.0"));
    type("TEXTEDIT\n");
    click({220, 330});
    EXPECT_TRUE(IPEIsActive());
    drag({100, 271}, {200, 271});
    key('Z', Modifier::Control); // one step
    key(zr::Key::Escape);        // nothing to lose
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(contents(), "\\pi2,l0,r0,t6,q*;one two");
    click({220, 330});
    doubleClick({625, 300}); // the column fits its lines
    key(zr::Key::Enter, Modifier::Control);
    cancel();
    const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    EXPECT_NEAR(text->width(), 1 + 3.2, 0.5); // with their indent
}

TEST_F(WritingInPlace, CopiesLettersAndTheirLook)
{
    constexpr int pastePlain = 41, matchOnce = 42;
    makeParagraphs();
    edit();
    doubleClick({120, 330});
    key('U', Modifier::Control);
    key('C', Modifier::Control);
    key(zr::Key::End);
    key('V', Modifier::Control);
    type(" ");
    // The plain paste takes the look of the place it lands in, so the underlined first word
    // becomes oneone. matchOnce then carries that look to the word clicked next, and two is
    // underlined like the one behind it.
    expect(L"menu", pastePlain);
    click({120, 330}, MouseButton::Right);
    expect(L"menu", matchOnce);
    click({120, 330}, MouseButton::Right);
    click({480, 330}); // the second word
    click({1000, 780});
    EXPECT_EQ(contents(), "{\\Loneone} {\\Ltwoone }");
}

TEST_F(WritingInPlace, AnnotationsAreMeasuredOnTheSheet)
{
    constexpr int height = 44;
    type("CANNOSCALE 1:2\n");
    makeParagraphs();
    type("CHPROP ALL\n\nA\nY\n\n");
    edit();
    expect(L"menu", height);
    click({120, 330}, MouseButton::Right);
    // The answer is a height on the sheet. At 1:2 one unit there is two in the drawing, so .25 is
    // stored as 0.5.
    type(".25\n");
    click({1000, 780});
    cancel();
    const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    EXPECT_EQ(text->textHeight(), 0.5);
    text->close();
    type("CANNOSCALE 1:1\n");
}

TEST_F(WritingInPlace, TheWholeTextChanges)
{
    constexpr int height = 44, width = 45, spacing = 46, style = 47, middle = 52;
    makeParagraphs();
    edit();
    for (const auto& [item, answer] : {std::pair{height, ".4\n"},
                                       {width, "6\n"},
                                       {spacing, "9\n"},
                                       {spacing, "1.5\n"},
                                       {style, "Standard\n"},
                                       {middle, ""}}) {
        expect(L"menu", item);
        click({120, 330}, MouseButton::Right);
        type(answer);
    }
    click({1000, 780});
    cancel();
    const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    EXPECT_EQ(text->textHeight(), 0.4);
    EXPECT_EQ(text->width(), 6);
    EXPECT_EQ(text->lineSpacingFactor(), 1.5);
    EXPECT_EQ(text->attachment(), ZrDbMText::kMiddleCenter);
}

TEST_F(WritingInPlace, AMaskHidesWhatLiesBehindTheText)
{
    constexpr int mask = 57;
    const TemporaryFolder folder;
    const std::string file = folder / "masked.dxf";
    const auto maskNow = [&] {
        const ZrDbObjectPointer<ZrDbMText> text(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        return text->mask();
    };
    const auto answer = [&](const char* answers) {
        edit();
        expect(L"menu", mask);
        click({120, 330}, MouseButton::Right);
        type(answers);
        click({1000, 780});
        cancel();
    };
    makeParagraphs();
    // The 9 is refused and the colour given before it isn't kept either, so the text still has no
    // mask.
    answer("C\n3\n9\n"); // too wide
    EXPECT_EQ(maskNow(), TextMask());
    answer("C\n3\n2\n");
    const TextMask green{TextMask::Coloured, 2, ZrCmEntityColor::fromIndex(3)};
    EXPECT_EQ(maskNow(), green);
    const Imvel::Image seen = picture();
    const auto colourAt = [&](int x, int y) { return seen.row(seen.height() - 1 - y)[x]; };
    // Both places are 20 pixels away from the text's corner, within the mask; row 200 is 100
    // pixels above the text and outside it.
    EXPECT_EQ(colourAt(110, 280), colourAt(80, 310)); // above the letters, and before them
    EXPECT_NE(colourAt(110, 280), colourAt(110, 200));
    // The mask must survive the way through a DXF file. The new drawing has a view of its own, so
    // the zoom is set again before more clicks follow.
    type("DXFOUT\n" + file + "\n16\n");
    newDrawing();
    type("DXFIN\n" + file + "\n");
    EXPECT_EQ(maskNow(), green);
    type("ZOOM 0,0 12,8\n");
    answer("B\n\n");
    EXPECT_EQ(maskNow().kind, TextMask::AsBackground);
    type("U\n");
    EXPECT_EQ(maskNow(), green);
}

TEST_F(WritingInPlace, KeysForTypists)
{
    makeParagraphs();
    edit();
    key(zr::Key::Home);
    // Insert turns overwriting on, so ON takes the place of on. The second one turns it off, so
    // the blank typed with Alt, U+00A0, pushes the e along instead of replacing it.
    key(zr::Key::Insert);
    type("ON");
    key(zr::Key::Insert);
    key(zr::Key::Space, Modifier::Alt);
    key('A', Modifier::Control);
    constexpr int closingBracket = 221;
    key(closingBracket, Modifier::Control | Modifier::Shift);
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(contents(), "\\pi0,l0,r0,tz,qr;ON\u00A0e two");
}

TEST_F(WritingInPlace, InsertsTheTextOfFiles)
{
    constexpr int import = 28;
    const TemporaryFolder folder;
    const std::string file = folder / "inserted.rtf";
    std::ofstream(file) << "{\\rtf1 {\\b three}\\par four}";
    makeParagraphs();
    edit();
    for (const std::string& name : {file, std::string(folder / "missing.txt")}) {
        key(zr::Key::End);
        expect(L"menu", import);
        click({500, 330}, MouseButton::Right);
        type(name + "\n");
    }
    EXPECT_TRUE(hasSaid("can't be read"));
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_EQ(contents(), "one two{\\fArial|b1|i0|c0|p0;three}\\Pfour");
}

TEST_F(WritingInPlace, PutsTypedWordsRight)
{
    makeParagraphs();
    edit();
    // The blank behind a fraction stacks it, but 1/2/2026 goes on after its 1/2 and must stay as
    // typed.
    type(" 1/2 in 1/2/2026 ");
    set(L"TEXTAUTOCORRECTCAPS", 1);
    type("hELLO ");
    zr::Seat::get().pressKey(zr::Key::CapsLock);
    // With Caps Lock on, hELLO and mCDONALD are put right while iPad and hELLOX stay. The hELLO
    // before was typed without the key and stays too.
    type("hELLO iPad hELLOX mCDONALD ");
    zr::Seat::get().releaseKey(zr::Key::CapsLock);
    click({1000, 780});
    EXPECT_EQ(contents(), "one two {\\H0.75x;\\S1/2;} in 1/2/2026 hELLO Hello iPad hELLOX McDonald ");
    set(L"TEXTAUTOCORRECTCAPS", 0);
}

// The buttons open their menus under the pointer.
TEST_F(WritingInPlace, OffersToTakeBackWhatHasChangedByItself)
{
    constexpr int unstack = 23, stacksNoMore = 40, asTyped = 98;
    constexpr Pixel beside{82, 426}, below{346, 484};
    makeParagraphs();
    edit();
    // The blanks turn 1. into a list and 1/2 into a fraction. stacksNoMore keeps the later 3/4
    // flat, unstack flattens the 1/2, and asTyped gives back the 1. as letters.
    type("\n1. x 1/2 ");
    expect(L"menu", stacksNoMore);
    move(below);
    expect(L"menu", unstack);
    click(below); // it is still there
    type("3/4 y");
    set(L"MTEXTAUTOSTACK", 1);
    expect(L"menu", asTyped);
    move(beside);
    type("z");
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_EQ(contents(), "one two\\P1. x 1/2 3/4 yz");
}

TEST_F(WritingInPlace, ListsAndColumns)
{
    constexpr int bullets = 63, countsLists = 68, threeColumns = 72, form = 79;
    const auto choose = [&](int item, const char* answers = "") {
        expect(L"menu", item);
        click({120, 330}, MouseButton::Right);
        type(answers);
    };
    makeParagraphs();
    edit();
    key('A', Modifier::Control);
    choose(bullets);
    key(zr::Key::End, Modifier::Control);
    type("\nthree\n");
    // Enter goes on with the list in an empty, marked item. With its mark gone that is a plain
    // paragraph, ready for 1. x.
    key(zr::Key::Backspace); // the mark of an empty item
    // This turns the counting off, and the same item turns it on again below. In between 1. and 2.
    // stay letters, without the tab and the indent that the bullets have.
    choose(countsLists);
    key(zr::Key::End, Modifier::Control);
    type("1. x\n2. y");
    choose(countsLists);
    choose(threeColumns);
    // 100 pixels make the columns one unit higher, from 2.17 to 3.17.
    drag({300, 542}, {300, 642}); // all of them get higher
    choose(form, "\n.5\n\n");
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_EQ(contents(),
              "\\pi-3,l3,r0,t3,q*;\u2022\tone two\\P\u2022\tthree\\P\\pi0,l0,r0,tz,q*;1. x\\P2. y");
    cancel();
    const ZrDbObjectPointer<ZrDbMText> text(ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
    EXPECT_EQ(text->columns(), (TextColumns{TextColumns::Static, 3, 2, 0.5, {}}));
    EXPECT_NEAR(text->height(), 2.17 + 1, 0.01);
}

TEST_F(WritingInPlace, TextsAreReadWhereverTheyLie)
{
    const auto viewHeight = [&] { return variable<double>(L"VIEWSIZE"); };
    makeParagraphs();
    type("SCALE ALL\n\n1,5\n.01\nROTATE ALL\n\n1,5\n90\n"); // half a pixel high
    type("TEXTEDIT\nL\n");
    click({103, 303}); // 12 pixels high, and turned to the reader
    EXPECT_TRUE(IPEIsActive());
    type("^");
    key(zr::Key::Enter, Modifier::Control);
    EXPECT_EQ(contents(), "^one two");
    cancel();
    EXPECT_NEAR(viewHeight(), 8, 0.01);
    set(L"MTEXTFIXED", 0); // the view goes there
    type("TEXTEDIT\nL\n");
    // The text is 0.5 * .01 = 0.005 high and the view becomes 24 times as high, 0.12. When the
    // editing ends, the height of 8 has to come back.
    EXPECT_NEAR(viewHeight(), 24 * 0.005, 1e-6);
    type("$");
    key(zr::Key::Enter, Modifier::Control);
    cancel();
    EXPECT_NEAR(viewHeight(), 8, 0.01);
    EXPECT_EQ(contents(), "^one two$");
    set(L"MTEXTFIXED", 2);
}

TEST_F(WritingInPlace, TurnedTextsStayWhereTheyLie)
{
    // Turned by pi, the text runs from x 5 to the left. Turned about its start for reading, it
    // would reach to the right, beyond 5.3.
    type(
        "(entmake '((0 . \"TEXT\") (10 5 5 0) (40 . 0.5) (50 . 3.14159265) (1 . \"A-097\")))\nTEXTEDIT\nL\n");
    for (const ZrGePoint3d& corner : IPE_Editor::editor()->corners())
        EXPECT_LT(corner.x, 5.3) << "not on the neighbour";
    key(zr::Key::Escape);
    cancel();
}

TEST_F(WritingInPlace, ADimensionStaysWhereItMeasures)
{
    const auto inkOfLine = [&] { // above the text
        const Imvel::Image now = picture();
        // Counts around x 5, where the dimension line stands. In 100 rows, a line at least a pixel
        // wide gives 100 or more.
        int ink = 0;
        for (int y = 150; y < 250; ++y)
            for (int x = 490; x < 510; ++x)
                ink += now.row(y)[x] != now.row(0)[0];
        return ink;
    };
    type("DIMTIH 0\n(entmake '((0 . \"DIMENSION\") (70 . 0) (13 2 1 0) (14 3 7 0) (10 5 0 0) (50 . "
         "1.570796)))\n");
    const int line = inkOfLine();
    EXPECT_GE(line, 100);
    type("TEXTEDIT\nL\n");
    ASSERT_TRUE(IPEIsActive());
    EXPECT_EQ(inkOfLine(), line) << "only its text is turned to the reader";
    key(zr::Key::Escape);
    cancel();
}

TEST_F(WritingInPlace, MirroredTextsAreReadLikeOthers)
{
    const auto seenWith = [&](const char* flags) {
        // Group 71 is 2 for backward letters and 4 for letters upside down. In the editor both
        // must look like the plain ones, and erasing everything afterwards keeps each picture to
        // one text.
        type(std::string("(entmake '((0 . \"TEXT\") (10 5 5 0) (40 . 0.5) (1 . \"Rb\") (71 . ") + flags +
             ")))\n");
        type("TEXTEDIT\nL\n");
        const Imvel::Image seen = painted();
        key(zr::Key::Escape);
        cancel();
        type("ERASE ALL \n");
        return seen;
    };
    const Imvel::Image plain = seenWith("0");
    for (const char* const backwardOrUpsideDown : {"2", "4"})
        EXPECT_LT(differentPixels(plain, seenWith(backwardOrUpsideDown)), 5);
}

TEST_F(WritingInPlace, LettersStandBelowOneAnother)
{
    constexpr const char* record = "(100 . \"ZrDbSymbolTableRecord\") (100 . \"ZrDbTextStyleTableRecord\") ";
    // The 4 in group 70 makes the style vertical, so the letters of Down run from 5,7 downwards.
    type(std::string("(entmake '((0 . \"STYLE\") ") + record + "(2 . \"V\") (70 . 4) (3 . \"txt.shx\")))\n");
    type("(entmake '((0 . \"TEXT\") (10 5 7 0) (40 . 0.5) (7 . \"V\") (1 . \"Down\")))\nTEXTEDIT\nL\n");
    // The caret comes before the w that was hit, and End goes behind the n: Do!wn?.
    click({497, 285}); // on the third one
    type("!");
    key(zr::Key::End);
    type("?\n");
    EXPECT_EQ(contents(), "Do!wn?");
}

TEST_F(WritingInPlace, BeginsWhereADoubleClickWas)
{
    makeParagraphs();
    doubleClick({110, 330});
    ASSERT_TRUE(IPEIsActive());
    type("X");
    click({900, 700});
    cancel();
    // TEXTEDIT would have put the caret at the end; here it belongs near the click, 10 pixels into
    // the first word. A missing X fails as well, since npos is greater than 2.
    EXPECT_LE(contents().find('X'), 2u) << contents();
}
