/*
 * Checks the grid by counting the pixels that differ from a picture taken without it, or by
 * comparing single pixels at computed places. Commands are typed as a user would, so each expected
 * number follows from the zoom height, the window's size and the grid's unit. A test that changes
 * the view, the space or the objects in a way that matters takes the empty picture anew before it
 * turns the grid on.
 */
#include "support/Drafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include "imaging/image.h"
#include "variables/system_variables.h"

// The window is 1200 by 800 pixels.
class Grid : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        type("VPCONTROL\n0\n");    // the label would cover dots
        type("ZOOM\nC\n6,4\n7\n"); // limits 12 x 9
        // Taken last, since the label and the zoom would otherwise count as differences.
        m_empty = picture();
    }

    int drawn() { return differentPixels(m_empty, picture()); }

    Imvel::Image m_empty;
};

TEST_F(Grid, FollowsItsSettingsAndTheView)
{
    constexpr int F7 = 118;
    type("GRIDSTYLE\n1\nGRIDDISPLAY\n0\nGRIDUNIT\n1,1\n");
    key(F7);
    // 7 units fill 800 pixels, so the width shows 10.5 units, from 0.75 to 11.25: 11 columns in 7
    // rows, with one pixel for each dot.
    EXPECT_EQ(drawn(), 77); // 7 rows
    type("ZOOM\nC\n0,0\n7\n");
    // The view now spans -5.25 to 5.25 by -3.5 to 3.5, and the limits begin at 0,0, which leaves x
    // from 0 to 5 and y from 0 to 3.
    EXPECT_EQ(drawn(), 6 * 4); // no dots beyond the limits
    type("GRIDDISPLAY\n1\n");
    EXPECT_EQ(drawn(), 11 * 7);
    said();
    type("ZOOM\nC\n0,0\n270\n");
    // 270 units in 800 pixels put the dots less than 3 pixels apart.
    EXPECT_EQ(drawn(), 0); // they would run together
    EXPECT_TRUE(hasSaid("too close together"));
    type("REDRAW\n");
    drawn();
    EXPECT_FALSE(hasSaid("too close together")) << "once is enough";
    type("GRIDDISPLAY\n3\nGRIDMAJOR\n10\n");
    // The view reaches 202.5 units to each side and 135 up and down, so multiples of 10 run from
    // -200 to 200 and from -130 to 130.
    EXPECT_EQ(drawn(), 41 * 27); // every tenth one

    type("GRIDSTYLE\n0\nGRIDDISPLAY\n1\nZOOM\nC\n6,4\n7\n");
    // 11 upright lines of 800 pixels and 7 level ones of 1200; their 77 crossings would be counted
    // twice.
    EXPECT_EQ(drawn(), 11 * 800 + 7 * 1200 - 77);
    key(F7);
    EXPECT_EQ(drawn(), 0);
}

// The window is 1200 by 800 pixels.
TEST_F(Grid, HasDotsWhereTheUserWantsThem)
{
    constexpr int onSheets = 4;
    type("TILEMODE 0\nERASE ALL \nGRIDDISPLAY 1\nGRIDUNIT 1,1\n");
    m_empty = picture();
    type("GRID ON\n");
    const int lines = drawn();
    set(L"GRIDSTYLE", 1); // of the model
    EXPECT_EQ(drawn(), lines);
    set(L"GRIDSTYLE", onSheets);
    EXPECT_LT(drawn(), lines / 10);
    set(L"GRIDSTYLE", 0);
}

TEST_F(Grid, FramesTheLimitsAndColoursAxes)
{
    set(L"GRIDDISPLAY", 2);
    type("GRIDUNIT 1,1 GRIDMAJOR 5 LIMITS -2,-2 4,4 ZOOM C 0,0 8 ERASE ALL \n"); // 100 pixels a unit
    m_empty = picture();
    type("GRID ON\n");
    const Imvel::Image shown = picture();
    const auto at = [&](double x, double y) {
        // Rows count from below, so a larger y is a higher row; 0,0 is at column 600, row 400.
        return shown.row(static_cast<int>(400 + y * 100))[static_cast<int>(600 + x * 100)];
    };
    const auto paper = m_empty.row(10)[10];
    // With a major line at every fifth unit, x = 1 is a minor line and x = 0 a major one. The
    // samples lie half a unit off the crossing lines, so that they hit one line each.
    const auto minor = at(1, -0.5), major = at(0, -0.5), xAxis = at(1.5, 0), yAxis = at(0, 1.5);
    EXPECT_NE(minor, paper);
    EXPECT_NE(major, minor);
    EXPECT_EQ(at(-0.5, 0), major) << "only half of an axis is coloured";
    EXPECT_NE(xAxis, major);
    EXPECT_NE(xAxis, yAxis);
    // 4 is no multiple of 5, so the major colour here can come only from the edge of the limits.
    EXPECT_EQ(at(4, 2.5), major) << "the frame";
    EXPECT_EQ(at(4.5, 0), paper);

    type("ZOOM C 0,0 800\n");
    EXPECT_GT(drawn(), 4 * 5) << "it never coarsens until nothing is left";
    said();
    type("GRIDUNIT 1,10000000\n");
    picture();
    EXPECT_TRUE(hasSaid("differs too much"));
    type("GRID OFF\n");
}

TEST_F(Grid, StaysBelowObjectsThatAreDrawnAnew)
{
    type("GRIDDISPLAY 1 GRIDUNIT 1,1 ZOOM C 0,0 8 ERASE ALL \n"); // 100 pixels a unit
    type("PLINE -2,0.1 W 1 1 2,0.1 \nLINE -2,3.5 2,3.5 \nGRID ON\n");
    // The band is 1 unit wide around y = 0.1. Column 700 is x = 1, where a grid line passes
    // beneath it, and column 750 is x = 1.5, between two lines.
    const auto onBand = [&] { return std::pair(shownPixel(700, 410), shownPixel(750, 410)); };
    const auto before = onBand();
    EXPECT_EQ(before.first, before.second);
    // The point -2,0.6 lies on the band's upper edge, half its width above 0.1; the new colour
    // makes it be drawn again over a grid that is already there.
    type("CHPROP -2,0.6 \nC 1 \n");
    const auto after = onBand();
    EXPECT_NE(after.second, before.second);
    EXPECT_EQ(after.first, after.second) << "a line of the grid crosses it";
    type("GRID OFF\n");
}

TEST_F(Grid, IsThereOnceWhenItsSpaceIsSeenAgain)
{
    addSheetViewport();
    type("GRIDUNIT 1,1 GRIDDISPLAY 1 GRID ON TILEMODE 0 MSPACE GRID ON PSPACE\n");
    const Imvel::Image before = picture();
    type("TILEMODE 1 TILEMODE 0\n");
    EXPECT_EQ(differentPixels(before, picture()), 0) << "lines over others are darker";
    type("TILEMODE 1 GRID OFF\n");
}

TEST_F(Grid, ReachesTowardsTheHorizon)
{
    constexpr int groundEnds = 650; // rows, from below
    set(L"GRIDDISPLAY", 3);
    type("GRIDUNIT 1,1 -VPOINT 4,3,1 ZOOM C 0,0,0 10 PERSPECTIVE 1 ERASE ALL \n");
    m_empty = picture();
    type("GRID ON\n");
    const Imvel::Image shown = picture();
    EXPECT_GT(differentPixels(m_empty, shown, 0, 200), 1000) << "the foreground";
    EXPECT_GT(differentPixels(m_empty, shown, 400, 500), 1000);
    EXPECT_EQ(differentPixels(m_empty, shown, groundEnds), 0) << "the sky";
    type("GRID OFF PERSPECTIVE 0\n");
}

// One side of a cube is drawn on at a time; its edges rise by 30 degrees, or go straight up.
TEST_F(Grid, LiesOnTheSideOfTheCubeThatIsDrawnOn)
{
    type("GRIDDISPLAY 1 GRIDUNIT 1,1 ZOOM C 0,0 8 ERASE ALL \n"); // 100 pixels a unit
    m_empty = picture();
    type("SNAPSTYL 1 GRID ON\n");
    const struct {
        int side;
        bool risesLeft, risesRight;
    } cases[] = {{0, true, false}, {1, true, true}, {2, false, true}};
    for (const auto& [side, left, right] : cases) {
        set(L"SNAPISOPAIR", side);
        const Imvel::Image shown = picture();
        const auto hasLineAt = [&](double x, double y) {
            const auto row = static_cast<int>(400 + y * 100), column = static_cast<int>(600 + x * 100);
            // Two rows of tolerance on either side take up rounding; parallel lines are 100 pixels
            // apart, so no neighbour is caught.
            for (int i = row - 2; i <= row + 2; ++i)
                if (shown.row(i)[column] != m_empty.row(i)[column])
                    return true;
            return false;
        };
        // 1.5 units along an edge that rises by 30 degrees is 1.299 across and 0.75 up. That is
        // midway between the upright lines at 0.866 and 1.732, so these cannot be mistaken for it.
        EXPECT_EQ(hasLineAt(-1.299, 0.75), left) << side;
        EXPECT_EQ(hasLineAt(1.299, 0.75), right) << side;
    }
    type("SNAPSTYL 0 GRID OFF\n");
}
