// What a double click on an object starts.
#include "window/double_click.h"

#include "database/open_objects.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbText.h"
#include "notices/editor_notices.h"
#include "selection/shown_lines.h"

namespace
{
// Stands in for the editor of a module: it keeps the place where it was started and counts how
// often it was finished.
struct Editor : ZrDbDoubleClickEdit {
    void startEdit(ZrDbEntity*, ZrGePoint3d place) override { began = place; }
    void finishEdit() override { ++finished; }
    ZrGePoint3d began;
    int finished = 0;
};

struct DoubleClick : ShownLines {
    // Reads the first object of the model space. If there is none, or it is no text, the result is
    // empty.
    std::string text() const
    {
        const ZrDbObjectPointer<ZrDbText> first(zrdbSpaceOf(database()->modelSpaceId())->first());
        return first ? zr::toUtf8(first->textString()) : "";
    }
};
} // namespace

TEST_F(DoubleClick, ChangesATextOfABlock)
{
    // The block has its base at 2,2 and is inserted at 4,4, so all of it moves by 2,2. The letters
    // then begin at 4,4 and the line runs from 4,3 to 6,3, which gives the two places clicked
    // below.
    type("ATTDEF\n\nT1\nName\nHHH\n2,2\n0.5\n0\nLINE 2,1 4,1 \n-BLOCK\nB1\n2,2\nALL\n\n");
    type("-INSERT\nB1\n4,4\n\n\n0\nHHH\n");
    doubleClick(at(4.2, 4.25));
    type("new\n");
    EXPECT_EQ(prompt(), "Command: ");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("new"));
    doubleClick(at(5, 3)); // beside it, on the line
    type("newer\n");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("newer"));
}

TEST_F(DoubleClick, ChangesTheTextWhoseLettersItGrazes)
{
    type("ATTDEF\n\nFIRST\nName\nL\n2,2\n0.5\n0\nATTDEF\n\nLAST\nSheet\nL\n6,2\n0.5\n0\n");
    type("-BLOCK\nB1\n2,2\nALL\n\n-INSERT\nB1\n2,2\n\n\n0\nL\nL\n");
    // The foot of the second letter. Two pixels more lie below it on the screen, outside the
    // letter but still near enough to mean LAST and not FIRST.
    const Pixel letter = at(6.2, 2);
    doubleClick({letter.x, letter.y + 2}); // below its foot
    type("new\n");
    said();
    type("LIST ALL\n\n");
    EXPECT_TRUE(hasSaid("LAST: new"));
}

TEST_F(DoubleClick, ChangesAllTextsOfASymbolBesideTheirLetters)
{
    // ARTICLE is defined as invisible. A click on the line means no text in particular, so both
    // are asked for in turn, the hidden one too.
    type("ATTDEF\n\nNAME\nName\nK1\n2,2\n0.5\n0\nATTDEF\nI\n\nARTICLE\nArticle\n17\n2,4\n0.5\n0\nLINE 2,1 "
         "4,1 \n");
    type("-BLOCK\nRELAY\n2,2\nALL\n\n-INSERT\nRELAY\n4,4\n\n\n0\n\n\n");
    doubleClick(at(5, 3));
    type("K2\n18\n");
    EXPECT_EQ(prompt(), "Command: ");
    said();
    type("LIST ALL\n\n");
    const std::string listed = said();
    EXPECT_NE(listed.find("NAME: K2"), std::string::npos) << listed;
    EXPECT_NE(listed.find("ARTICLE: 18"), std::string::npos) << "though it is hidden";
}

TEST_F(DoubleClick, TellsHowToChangeATextThatIsSelectedWithItsGroup)
{
    type("ERASE ALL \nTEXT 2,2 0.5 0 HHH\n\nLINE 2,1 4,1 \nGROUP ALL \n");
    said();
    // The click selects text and line as a group, so no editing starts. The message names the
    // command that does it, and TEXTEDIT then takes the text by itself.
    doubleClick(at(2.2, 2.25));
    EXPECT_TRUE(hasSaid("TEXTEDIT")) << said();
    EXPECT_EQ(prompt(), "Command: ");
    type("TEXTEDIT\n");
    click(at(2.2, 2.25));
    type("new\n\n");
    EXPECT_EQ(text(), "new");
}

// It would change with it wherever that block stands.
TEST_F(DoubleClick, LeavesTheTextsOfABlockInsideAnotherAlone)
{
    // MODULE stands inside ROOF, and ROOF also has a text of its own, which makes it a reference
    // that could be edited. The click goes to the letters of MODULE.
    type("ATTDEF\n\nSTRING\nString\nHHH\n2,2\n0.5\n0\n-BLOCK\nMODULE\n2,2\nALL\n\n");
    type("-INSERT\nMODULE\n2,2\n\n\n0\nHHH\n");
    type("ATTDEF\n\nHOUSE\nHouse\nHHH\n2,4\n0.5\n0\n-BLOCK\nROOF\n2,2\nALL\n\n");
    type("-INSERT\nROOF\n2,2\n\n\n0\nHHH\n");
    doubleClick(at(2.2, 2.25));
    EXPECT_TRUE(hasSaid("belongs to a block inside"));
    EXPECT_EQ(prompt(), "Command: ");
    // Group -2 leads to the first object in the block ROOF, and the next one is the attribute of
    // MODULE, which must read as before.
    type("(cdr (assoc 1 (entget (entnext (cdr (assoc -2 (tblsearch \"BLOCK\" \"ROOF\")))))))\n");
    EXPECT_TRUE(hasSaid("\"HHH\""));
}

TEST_F(DoubleClick, ChangesATextAtThePrompt)
{
    type("TEXT 2,2 0.5 0\nline\n\n");
    const Pixel letter = at(2.2, 2.2);
    set(L"DBLCLKEDIT", 0);
    // With the setting at 0, a double click starts nothing.
    doubleClick(letter);
    EXPECT_EQ(prompt(), "Command: ");
    set(L"DBLCLKEDIT", 1);
    cancel();
    doubleClick(letter);
    type("other\n");
    EXPECT_EQ(text(), "other");
    EXPECT_EQ(prompt(), "Command: ") << "one text, and no question for more";
    zredSendBeginDoubleClick({2.2, 2.2, 0}); // nothing is picked: the first click has ended another text
    type("next\n");
    EXPECT_EQ(text(), "next");
}

TEST_F(DoubleClick, ChangesACellAlsoAnEmptyOne)
{
    // One row of two cells, each 3 wide, begins at 1,7. The place 5,6.5 is in the second cell,
    // which covers x from 4 to 7. Neither cell has a text at first, so the group 1 found
    // afterwards is the new one.
    type("(entmake '((0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 1 7 0) (91 . 1) "
         "(92 . 2) (142 . 3.0) (142 . 3.0) (171 . 1) (171 . 1)))\n");
    doubleClick(at(5, 6.5));
    type("new\n");
    type("(cdr (assoc 1 (entget (entlast))))\n");
    EXPECT_TRUE(hasSaid("\"new\""));
}

TEST_F(DoubleClick, GoesToTheEditorOfAModule)
{
    Editor editor;
    // Hangs the editor on the class of all lines, not on one object. It must be taken off again
    // below, because the editor ends with the test.
    ZrDbLine::desc()->addX(ZrDbDoubleClickEdit::desc(), &editor);
    type("UCS 1,0\n\nLINE 0,0 10,0 \n");
    doubleClick(at(5, 0));
    // The user's origin is at 1,0, so the world's 5,0 is 4,0 to the user.
    EXPECT_NEAR(editor.began.x, 4, 0.1) << "in the user's system";
    EXPECT_EQ(editor.finished, 0);
    // The editing lasts until another command begins; only then is the editor told to finish.
    type("REGEN\n");
    EXPECT_EQ(editor.finished, 1);
    ZrDbLine::desc()->delX(ZrDbDoubleClickEdit::desc());
    type("UCS W\n");
}

TEST_F(DoubleClick, WorksOnSheets)
{
    addSheetViewport();
    type("-LAYOUT S Layout1\nTEXT 6,2 0.5 0\nline\n\n");
    doubleClick(at(6.2, 2.2));
    EXPECT_TRUE(hasSaid("TEXTEDIT"));
    cancel();
    // On the frame, the double click opens the viewport over the whole window and edits nothing.
    doubleClick(at(1, 2)); // the frame of the viewport
    EXPECT_EQ(variable<int>(L"VPMAXIMIZEDSTATE"), 1);
}
