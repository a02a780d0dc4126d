// Cells of a table that the user points at and picks.
#include "modules/texts/cell_references.h"
#include "support/Drafting.h"

#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "pal/messages.h"
#include "selection/table_cells.h"
#include "winemu/clipboard.h"

namespace
{
// Builds a small table with typed commands, then drives it with clicks, drags and keys to check
// which cells count as picked and what commands do to them. A cell can be picked once the table
// itself is, so a click on the border comes first. Results are read from two sides: shown() gives
// the texts in the database, isMarked() the highlighting on the screen.
class PickedCells : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("ZOOM 0,0 12,8\n"); // 100 pixels a unit
        // The corner at 1,7 in a view 8 units high puts the table's top at pixel (8 - 7) * 100 =
        // 100. With rows 1 unit high and columns 3 wide, {500, 350} falls in row 2, column 1, the
        // cell "d". Group 175 spreads the title over both columns.
        type("(entmake '((0 . \"TABLE\") (100 . \"ZrDbEntity\") (100 . \"ZrDbTable\") (10 1 7 0) (91 . 3) "
             "(92 . 2) (281 . 1) (141 . 1.0) (141 . 1.0) (141 . 1.0) (142 . 3.0) (142 . 3.0) (171 . 1) "
             "(175 . 2) (1 . \"T\") (171 . 1) (171 . 1) (1 . \"a\") (171 . 1) (1 . \"b\") (171 . 1) "
             "(1 . \"c\") (171 . 1) (1 . \"d\")))\n");
        // Takes the first object in model space, so nothing may be drawn before the table.
        m_table = ZrDbObjectId(zrdbSpaceOf(database()->modelSpaceId())->first());
    }
    // Goes row by row: i = 3 is row 1, column 1. The cell hidden under the title adds an empty
    // piece, hence "T||".
    ZrString shown() const
    {
        const ZrDbObjectPointer<ZrDbTable> table(m_table);
        ZrString all;
        for (int i = 0; i < 6; ++i)
            all += table->textString({i / 2, i % 2}) + L"|";
        return all;
    }
    bool isMarked(int row, int column) const
    {
        const std::int64_t key = segmentKey(m_table);
        const long long marker = ZrDbObjectPointer<ZrDbTable>(m_table)->markerOf({row, column});
        return ZrDisplay::curDisplay()->SubSegmentIsHighlighted(segmentOf(m_table), 1, &key, marker, -1);
    }
    ZrDbObjectId m_table;
};
} // namespace

TEST_F(PickedCells, AreFoundInFormulas)
{
    ZrArray<ZrCell> cells;
    EXPECT_TRUE(getCellReferences(L"=SUM(A2:B3)/(B2-A3)", m_table, cells));
    // B2 and A3 already lie within A2:B3 and are not counted twice.
    EXPECT_EQ(cells.length(), 4);
    EXPECT_TRUE(cells.contains({2, 1}));
    EXPECT_FALSE(getCellReferences(L"=2*3", m_table, cells));
}

TEST_F(PickedCells, AreEmptiedAndWritten)
{
    click({200, 250}); // nothing is picked: a window begins
    cancel();
    EXPECT_FALSE(selectedCells());
    click({100, 250}); // the border
    click({200, 250});
    ASSERT_TRUE(selectedCells());
    EXPECT_EQ(selectedCells()->range, (ZrCellRange{{1, 0}, {1, 0}}));
    EXPECT_TRUE(isMarked(1, 0));
    key(zr::Key::Right);
    key(zr::Key::Down);
    EXPECT_EQ(selectedCells()->range, (ZrCellRange{{2, 1}, {2, 1}}));
    EXPECT_FALSE(isMarked(1, 0));
    EXPECT_TRUE(isMarked(2, 1));
    key(zr::Key::Delete);
    EXPECT_EQ(shown(), L"T||a|b|c||");
    type("U\n");
    EXPECT_EQ(shown(), L"T||a|b|c|d|");
    click({100, 250});
    drag({200, 250}, {500, 350});
    // With cells picked, ERASE empties them and the table stays.
    type("ERASE\n");
    EXPECT_EQ(shown(), L"T||||||");
    EXPECT_FALSE(m_table.isErased());
    type("U\n");
    click({100, 250});
    drag({200, 250}, {500, 350});
    type("CUTCLIP\n");
    EXPECT_EQ(shown(), L"T||||||");
    EXPECT_EQ(zr::textOnClipboard(), L"a\tb\nc\td");
    type("U\n");
    click({100, 250});
    click({200, 150}); // the title, which covers both columns
    EXPECT_EQ(selectedCells()->range, (ZrCellRange{{0, 0}, {0, 1}}));
    type("TEXTEDIT\nnew\n\n");
    EXPECT_EQ(shown(), L"new||a|b|c|d|");
    cancel();
    click({100, 250});
    cancel();
    EXPECT_FALSE(selectedCells());
}

TEST_F(PickedCells, StandOutUnderThePointer)
{
    type("PREVIEWFILTER 0\n");
    move({250, 215}); // "a"
    wait(1000);
    EXPECT_TRUE(isMarked(1, 0));
    EXPECT_FALSE(isMarked(1, 1));
    move({300, 300}); // a line: the whole table
    wait(1000);
    EXPECT_TRUE(ZrDisplay::curDisplay()->SegmentIsHighlighted(segmentOf(m_table)));
    // The checks above don't end the test when they fail, so the setting is changed back in any
    // case.
    type("PREVIEWFILTER 7\n");
}

TEST_F(PickedCells, StayPickedUntilAnotherCommandOrProgramNamesObjects)
{
    click({100, 250});
    click({200, 250});
    key(zr::Key::Delete);
    click({500, 250});
    key(zr::Key::Delete);
    key(zr::Key::Delete); // once too often
    EXPECT_EQ(shown(), L"T||||c|d|");
    EXPECT_FALSE(m_table.isErased());

    click({200, 350});
    type("LINE 1,1 2,2 \n");
    cancel();
    // Were "c" still picked after LINE, this would empty it instead of asking for objects.
    type("ERASE\n"); // asks
    cancel();
    click({100, 250});
    click({200, 350});
    // The program names its own object, the newest one, so the picked "c" must keep its text.
    type("(command \"_ERASE\" (entlast) \"\")\n");
    EXPECT_EQ(shown(), L"T||||c|d|");
}
