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
    EXPECT_EQ(shown(), "T||2|4|||");
    type("TEXTEDIT\n2,5.5\n"); // beside the letter
    EXPECT_TRUE(IPEIsActive());
    key(zr::Key::End);
    type("1\t"); // 21, then the cell on its right
    EXPECT_EQ(shown(), "T||21|42|||");
    key(zr::Key::End);
    type("+1\n");   // its formula, then the cell below
    type("x\ty\n"); // the last row ends it
    EXPECT_FALSE(IPEIsActive());
    EXPECT_EQ(shown(), "T||21|43||x|");
    cancel();
    type("U\n");
    EXPECT_EQ(shown(), "T||2|4|||");
    type("TEXTEDIT\n4,6.5\nNew\t5\t"); // in place of what stood there
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "TNew||5|10|||");
    type("TEXTEDIT\n2,5.5\n7\t"); // a number is written anew, words go on
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "TNew||7|14|||");
}

TEST_F(Cells, ShowFormulasWithAllThatFieldsInThemHold)
{
    type("TEXTEDIT\n2,4.5\n=2*%<\\ZrVar USERR1 \\f \"%pr0\">%+1\t");
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "T||2|4|1||");
    type("TEXTEDIT\n2,4.5\n");
    key(zr::Key::End);
    type("+3\t");
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "T||2|4|4||");
}

TEST_F(Cells, OpenAlsoWhereTheirLettersAreHit)
{
    type("TEXTEDIT\n4,6.5\n"); // the stem of the T
    EXPECT_TRUE(IPEIsActive());
    key(zr::Key::End);
    type("op\t"); // Tab keeps it
    key(zr::Key::Escape);
    cancel();
    EXPECT_EQ(shown(), "Top||2|4|||");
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
    EXPECT_EQ(shown(), "T||2|4|a||");
}

TEST_F(Cells, OnLockedLayersStay)
{
    type("-LAYER LO 0 \nTEXTEDIT\n2,4.5\n");
    EXPECT_FALSE(IPEIsActive());
    cancel();
}

// The sum alone would look right.
TEST_F(Cells, TellWhatTheirSumsDontTakeAsMeant)
{
    for (const auto& [formula, sum, isTold] :
         {std::tuple("=SUM(A2:A3)", "21", true), {"=A2*A3", "38", true}, {"=A2*A3/100", "0.3800", false}}) {
        type("TEXTEDIT\n2,4.5\n19 %\t" + std::string(formula) + "\t");
        cancel();
        EXPECT_EQ(shown(), std::string("T||2|4|19 %|") + sum + "|");
        EXPECT_EQ(hasSaid("A3 (19 %)"), isTold) << formula;
        type("U\n");
    }
    const auto make = [&](const std::string& other) {
        type("(entmake '((0 . \"TABLE\") (10 1 7 0) (91 . 3) (92 . 1) (171 . 1) (1 . \"100\") (171 . 1) (1 . "
             "\"" +
             other + "\") (171 . 1) (1 . \"=SUM(A1:A2)\")))\n");
        return said();
    };
    EXPECT_NE(make("65\\\\Pnet").find("A2 (65 net)"), std::string::npos);
    EXPECT_EQ(make("Price 2026").find("A2 ("), std::string::npos) << "a heading";
    type("(setq e (entget (entlast)))\n");
    type("(entmod (subst '(1 . \"5 or 6\") '(1 . \"Price 2026\") e))\n");
    EXPECT_TRUE(hasSaid("A2 (5 or 6)"));
    type("(entmod (entget (entlast)))\n");
    EXPECT_FALSE(hasSaid("A2 (5 or 6)")) << "the user knows";
}
