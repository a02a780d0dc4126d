// Cells of tables that users write in their place.
#include "support/Drafting.h"

#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "pal/messages.h"
#include "runtime/utf8.h"
#include "texteditor/texteditor.h"

namespace
{
class Cells : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("ZOOM 0,0 12,8\n");
        set(L"IPEMODE", 1);
        // A title above two columns and two rows, each cell 3 by 1.
        type("(entmake '((0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 1 7 0) (91 . 3) "
             "(92 . 2) (281 . 1) (141 . 1.0) (141 . 1.0) (141 . 1.0) (142 . 3.0) (142 . 3.0) (171 . 1) "
             "(175 . 2) (1 . \"T\") (171 . 1) (171 . 1) (1 . \"2\") (171 . 1) (302 . \"=A2*2\") (171 . 1) "
             "(171 . 1)))\n");
    }
    void TearDown() override
    {
        set(L"IPEMODE", 0);
        Drafting::TearDown();
    }
    std::string shown() const // row by row
    {
        const ZrDbObjectPointer<ZrDbTable> table(
            ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first()));
        std::string all;
        for (int i = 0; i < 6; ++i)
            all += zr::toUtf8(table->textString({i / 2, i % 2})) + "|";
        return all;
    }
};
} // namespace

TEST_F(Cells, AreWrittenOneAfterTheOther)
{
    EXPECT_EQ(shown(), "T||2|4.0000|||");
    type("TEXTEDIT\n2,5.5\n"); // beside the letter
    EXPECT_TRUE(IPEIsActive());
    key(zr::Key::End);
    type("1\t"); // 21, then the cell on its right
    EXPECT_EQ(shown(), "T||21|42.0000|||");
    key(zr::Key::End);
    type("+1\n");   // its formula, then the cell below
    type("x\ty\n"); // the last row ends it
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(shown(), "T||21|43.0000||x|");
    cancel();
    type("U\n");
    EXPECT_EQ(shown(), "T||2|4.0000|||");
    type("TEXTEDIT\n4,6.5\nNew\t5\t"); // in place of what stood there
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "TNew||5|10.0000|||");
    type("TEXTEDIT\n2,5.5\n7\t"); // a number is written anew, words go on
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "TNew||7|14.0000|||");
}

TEST_F(Cells, ShowFormulasWithAllThatFieldsInThemHold)
{
    type("TEXTEDIT\n2,4.5\n=2*%<\\ZrVar USERR1 \\f \"%pr0\">%+1\t");
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "T||2|4.0000|1.0000||");
    type("TEXTEDIT\n2,4.5\n");
    key(zr::Key::End);
    type("+3\t");
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "T||2|4.0000|4.0000||");
}

TEST_F(Cells, OpenAlsoWhereTheirLettersAreHit)
{
    type("TEXTEDIT\n4,6.5\n"); // the stem of the T
    EXPECT_TRUE(IPEIsActive());
    key(zr::Key::End);
    type("op\t"); // Tab keeps it
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "Top||2|4.0000|||");
}

TEST_F(Cells, ArrowsLeaveThemWhereTheirTextEnds)
{
    type("TEXTEDIT\n2,4.5\n"); // empty
    type("a");
    key(zr::Key::Left);
    key(zr::Key::Left); // no neighbour there
    EXPECT_TRUE(IPEIsActive());
    key(zr::Key::Right);
    key(zr::Key::Right);
    type("b");
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "T||2|4.0000|a||");
}

TEST_F(Cells, OnLockedLayersStay)
{
    type("-LAYER LO 0 \nTEXTEDIT\n2,4.5\n");
    EXPECT_FALSE(IPEIsActive());
    cancel();
}
