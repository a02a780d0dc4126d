/*
 * Checks, pixel by pixel, what a drag shows between two inputs: the band of a line, new curves,
 * wide segments and moved objects. The fixture keeps a picture of the empty window, and most tests
 * count the pixels that differ from it after a move. Input comes as typed text, clicks and pointer
 * moves in pixels, so a band's length can be told from its ends.
 */
#include "modules/dragging/drag_hooks.h"
#include "support/Drafting.h"
#include "support/lines.h"
#include "support/pixels.h"

#include "dragging/dragger.h"
#include "jigs/line_jig.h"

namespace
{
struct Dragging : Drafting {
    // Pixels that differ from the empty window.
    int drawn() { return differentPixels(m_empty, picture()); }
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"CURSORTYPE", 1); // no crosshair
        set(L"DIZUDIVE", 1);   // and no tracking lines
        // Taken after the settings above, so that drawn() counts what the drag adds and nothing
        // else.
        m_empty = picture();
    }
    Imvel::Image m_empty;
};
} // namespace

TEST_F(Dragging, DrawsTheNextLineToThePointer)
{
    type("LINE ");
    click({100, 100});
    move({200, 100});
    EXPECT_EQ(drawn(), 101); // both ends belong to it
    move({300, 100});
    EXPECT_EQ(drawn(), 201) << "the line before is gone";
    type("'PICKBOX 5\n"); // in between, and the drag goes on
    EXPECT_EQ(variable<int>(L"PICKBOX"), 5);
    move({150, 100});
    // From 100 to 150 with both ends is 51 pixels; a rest of the longer bands would add to it.
    EXPECT_EQ(drawn(), 51);
    cancel();
    EXPECT_EQ(drawn(), 0);
    EXPECT_EQ(linesOf(database()), Lines{});
}

TEST_F(Dragging, ShowsNewCurvesInTheirColour)
{
    constexpr std::uint32_t red = 0xFF0000FF;
    type("COLOR 1\nCIRCLE ");
    click({400, 300});
    move({600, 300});
    const Imvel::Image seen = picture();
    // Image rows run against the pointer's y, hence the subtraction. The radius is 200 around x
    // 400, so the circle's left edge is at 200.
    EXPECT_EQ(seen.row(seen.height() - 1 - 300)[200], red); // where nothing leads to the pointer
    cancel();
    type("COLOR BYLAYER\n");
}

TEST_F(Dragging, DrawsNothingWhenTheUserDoesntWantIt)
{
    set(L"DRAGMODE", 0);
    type("LINE ");
    click({100, 100});
    move({200, 100});
    EXPECT_EQ(drawn(), 0);
    click({300, 100});
    type("\n");
    EXPECT_EQ(linesOf(database()).size(), 1u);
    set(L"DRAGMODE", 2);
}

TEST_F(Dragging, SnapsToObjectsUnlessAProgramSwitchesThatOff)
{
    set(L"OSMODE", 1);
    type("LINE ");
    click({100, 100});
    click({300, 100});
    type("\nLINE ");
    click({100, 300});
    zredEnableSnappingDuringDragging(false);
    click({303, 102});
    type("END "); // typed for one point
    click({297, 98});
    zredEnableSnappingDuringDragging(true);
    click({100, 200});
    click({297, 98});
    type("\n");
    const Lines drawn = linesOf(database());
    ASSERT_EQ(drawn.size(), 5u);
    // The first line's end at 300,100 is what the clicks at 297,98 have to find.
    const auto end = drawn[0].to;
    EXPECT_NE(drawn[1].to, end);
    EXPECT_EQ(drawn[2].to, end);
    EXPECT_EQ(drawn[4].to, end);
    set(L"OSMODE", 0);
}

TEST_F(Dragging, DrawsWideSegments)
{
    inCommand([] {
        ZrGePoint3d end;
        LineJig jig({2, 2, 0}, 0, false);
        jig.setStartEndWidth(1, 1);
        jig.getPoint(end);
    });
    move({500, 300});
    EXPECT_GT(drawn(), 10000);
    cancel();
    EXPECT_EQ(drawn(), 0);
}

TEST_F(Dragging, LeadsTheBandToWhereThePointGoes)
{
    set(L"ORTHOMODE", 1);
    set(L"DIZUDIVE", 0); // else a cross marks the point
    type("LINE\n");
    click({100, 100});
    move({300, 140});
    EXPECT_EQ(drawn(), 201) << "straight across";
    cancel();
    set(L"ORTHOMODE", 0);
    set(L"DIZUDIVE", 63);
}

TEST_F(Dragging, KeepsMovedObjectsAtThePointerWhenTheViewChanges)
{
    type("CIRCLE\n");
    click({300, 300});
    type("1\nMOVE\nALL\n\n");
    click({300, 300});
    move({500, 200});
    wheel({500, 200}, 1);
    const Imvel::Image zoomed = picture();
    // One pixel away and back makes the drag work out its place again under the changed view.
    move({501, 200});
    move({500, 200});
    EXPECT_EQ(differentPixels(zoomed, picture()), 0);
}
