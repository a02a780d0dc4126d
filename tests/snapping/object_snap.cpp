/*
 * Checks object snaps, tracking and polar ways from the outside: a test draws by typed commands,
 * moves and clicks at pixels, and then reads back the line that was drawn, the messages or the
 * picture. Most tests start a LINE, so the end of the last line is the place that was taken.
 * System variables such as OSMODE are shared by what follows, which is why tests that change them
 * set them back. Many tables pair a click that is slightly off with the exact place expected;
 * where nothing should be taken, the click itself comes back within a pixel.
 */
#include "support/lines.h"
#include "support/seen_colours.h"

#include "application/current_drawing.h"
#include "database/clone/cloner.h"
#include "database/curves/snap_points.h"
#include "database/open_objects.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/curves3d.h"
#include "pal/messages.h"
#include "requests/DocumentInput.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "runtime/ZrPoint.h"
#include "scripting/application_input.h"
#include "viewports/ZrViewport.h"

#include <algorithm>
#include <cmath>

namespace
{
// The helper takes the last line in the drawing, so it needs at least one. If a command adds no
// segment, it gives the end of an older line, and a comparison may then speak about the wrong
// object.
struct ObjectSnap : DrawnObjects {
    // Where the line drawn last ends.
    PlainPoint end() { return linesOf(database()).back().to; }
};
} // namespace

TEST_F(ObjectSnap, TakesTheBestPointOfWhatLiesUnderTheAperture)
{
    // A circle and an attribute become a block that is inserted at (4, 4). The attribute sits at
    // (0.2, 0.1) in the block, so its own insertion point ends up at (4.2, 4.1), beside that of
    // the block.
    constexpr const char* numberedWell =
        "CIRCLE 0,0 "
        "0.1\nATTDEF\n\nNO\n\nW1\n0.2,0.1\n0.3\n0\n-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n4,4\n1\n1\n0\n\n";
    // The mask starts at (3, 0) with sides of 4 and 2, so it covers x from 3 to 7 on the line at y
    // = 1. What is drawn later lies on top: line before mask hides that stretch, mask before line
    // doesn't. A click at 6 then finds nothing, while one at 8 still finds the end at 9. The
    // strings must outlive the table, which keeps bare pointers into them.
    const std::string mask = "(entmake '((0 . \"WIPEOUT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbWipeout\") "
                             "(10 3.0 0.0) (11 4.0 0.0) (12 0.0 2.0) (13 1.0 1.0)))\n",
                      line = "LINE 1,1 9,1 \n", hidden = line + mask, shown = mask + line,
                      symbol = "-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n0,0\n1\n1\n0\n",
                      label =
                          line +
                          "(entmake '((0 . \"MTEXT\") (100 . \"ZrDbEntity\") (100 . \"ZrDbMText\") "
                          "(10 4.0 2.0) (40 . 1) (41 . 9) (1 . \"ROOM 7\") (90 . 1) (63 . 2) (45 . 1.5)))\n",
                      hiddenIn = hidden + symbol, shownIn = shown + symbol;
    // The lines begin at (3, 8), which is what PER is measured from. Places in blocks are expected
    // after scaling and turning: the end at (2, 0), doubled, turned by 90 degrees and put at (3,
    // 3), is (3, 7). For the array with 2 rows and 3 columns, spaced 2 and 3, the last copy starts
    // at (7, 3) and ends at (8, 3).
    const struct {
        const char* drawn;
        const char* snap; // typed before the click; else OSMODE
        int running;
        // Clicks are placed so that one candidate clearly wins. For QUA the click lies a little
        // above the 45 degree point of the circle, so the top at (6, 7) is nearer than the right
        // side. The centre of gravity of the triangle is the mean of its corners, (11/3, 2).
        double x, y; // the click
        double atX, atY;
    } cases[] = {
        {"LINE 1,1 9,1 \n", "MID", 0, 8, 1, 5, 1},
        {"LINE 1,1 9,1 \nCHPROP L\n\nLT DASHED\nS 8\n\n", "MID", 0, 5, 1, 5, 1}, // a gap
        {"LINE 1,1 9,1 \n", "_end", 0, 4, 1, 1, 1},
        {"LINE 1,1 9,1 \n", "PER", 0, 6, 1, 3, 1},      // from 3,8
        {"LINE 1,1 9,1 \n", "MID\nEND", 0, 8, 1, 9, 1}, // the first by mistake
        {"LINE 1,1 9,1 \n", "", 1, 8, 1, 9, 1},
        {"LINE 1,1 9,1 \n", "", 1 + 0x4000, 8, 1, 8, 1},       // switched off
        {"LINE 1,1 9,1 \n", "NONE", 1, 8, 1, 8, 1},            // for this point
        {"LINE 1,1 9,1 \n", "", 1 + 2 + 0x200, 7, 1, 7, 1},    // both others are out of reach
        {"LINE 1,1 9,1 \n", "", 1 + 2 + 0x200, 5.05, 1, 5, 1}, // this one isn't
        {"LINE 1,1 9,1 \nLINE 5,0 5,4 \n", "INT", 0, 5.04, 1.04, 5, 1},
        {"CIRCLE 6,5 2\n", "CEN", 0, 8, 5, 6, 5},
        {"CIRCLE 6,5 2\n", "QUA", 0, 6 + std::sqrt(2), 5 + std::sqrt(2) + .05, 6, 7},
        {"CIRCLE 6,5 2\n", "end,cen", 0, 6, 3, 6, 5},
        {"PLINE 1,1 5,1 5,4 C\n", "MID", 0, 5, 2, 5, 2.5},
        {"POINT 4,4\n", "NOD", 0, 4.02, 4, 4, 4},
        {"LINE 0,0 2,0 \n-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n3,3\n2\n2\n90\n", "END", 0, 3, 6, 3,
         7}, // inside a block
        {"LINE 0,0 2,0 \n-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n3,3\n2\n2\n90\n", "INS", 0, 3, 6, 3, 3},
        {"LINE 0,0 2,0 \n-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n6,3\n-1\n1\n0\n", "END", 0, 4.3, 3, 4, 3},
        {"CIRCLE 0,0 1\n-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n5,3\n2\n1\n0\n", "QUA", 0, 6.9, 3.3, 7, 3},
        {"LINE 0,0 1,0 \n-BLOCK\nb\n0,0\nALL\n\nMINSERT\nb\n1,1\n1\n1\n0\n2\n3\n2\n3\n", "END", 0, 7.8, 3, 8,
         3}, // of the last copy
        {"PLINE 3.268,3 A CE 5,4 6.732,5 \n-BLOCK\nslot\n0,0\nALL\n\n-INSERT\nslot\n0,0\n1\n1\n0\n", "QUA", 0,
         6.95, 3.6, 7, 4}, // where the block's axes lead
        {"PLINE 1,1 5,1 5,4 \n", "INT", 0, 4.95, 1.05, 5, 1},
        {"PLINE 1,1 5,1 5,1.5 \n", "MID", 0, 4.7, 1, 3, 1}, // of the segment under the pointer
        {"SOLID 1,1 5,1 1,4 5,4\n\n", "END", 0, 4.5, 1, 5, 1},
        {"3DFACE 1,1 5,1 5,4 1,4\n\n", "MID", 0, 5, 3, 5, 2.5},
        {"TEXT 4,4 1 0 H\n\n", "INS", 0, 4.4, 4.5, 4, 4},
        {"PLINE 1,1 5,1 5,4 C\n", "GCE", 0, 3, 1, 11. / 3, 2},
        {numberedWell, "INS", 0, 4, 4, 4, 4},
        {numberedWell, "INS", 0, 4.3, 4.2, 4.2, 4.1}, // its number
        {hidden.c_str(), "", 1, 6, 1, 6, 1},
        {hidden.c_str(), "", 1, 8, 1, 9, 1},
        {label.c_str(), "", 1, 6, 1, 6, 1},
        {shown.c_str(), "", 1, 6, 1, 9, 1},
        {hiddenIn.c_str(), "", 1, 6, 1, 6, 1},
        {shownIn.c_str(), "", 1, 6, 1, 9, 1},
    };
    for (const auto& c : cases) {
        // Blocks are made of ALL, so objects left from the case before would get into them.
        newDrawing();
        set(L"OSMODE", c.running);
        type(c.drawn);
        type("LINE 3,8 ");
        // A typed snap goes in at the open prompt for the next point, where it overrides the
        // running modes for that point.
        if (*c.snap)
            type(c.snap + std::string("\n"));
        // Worked out after the drawing commands, so that the pixel fits the view in which the
        // click happens.
        const Pixel place = pixelOf(c.x, c.y);
        move(place);
        click(place);
        type("\n");
        // A click that takes nothing lands on a whole pixel, not on the very numbers of the table,
        // hence this tolerance.
        constexpr double pixel = 0.03;
        EXPECT_NEAR(end().x, c.atX, pixel) << c.drawn << c.snap;
        EXPECT_NEAR(end().y, c.atY, pixel) << c.drawn << c.snap;
    }
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, TakesOfAThickObjectTheEndThatLiesNearerToTheUser)
{
    set(L"OSMODE", 1);
    // The thickness gives the line a second end at height 2 above the one at 0. It goes back to 0
    // at once, so that the lines drawn later have one end each.
    type("THICKNESS 2\nLINE 1,1 5,1 \nTHICKNESS 0\n");
    for (const double elevation : {0., 2.}) {
        set(L"ELEVATION", elevation);
        // With the elevation at 0 the lower end is expected, with 2 the upper one, although both
        // lie on the same pixel.
        type("LINE 3,8\n");
        click(pixelOf(4.9, 1));
        type("\n");
        EXPECT_EQ(end(), (PlainPoint{5, 1, elevation}));
    }
    set(L"ELEVATION", 0);
    set(L"OSMODE", 4133);
}

// Of places behind each other.
TEST_F(ObjectSnap, TakesTheOneThatIsSeen)
{
    // The places are asked for by a program, without a pointer. In the third case the walls cross
    // at (25, 5) but are 5 and 8 high, so the upper end of their common edge is at height 5. In
    // the last one the second outline had three straight segments, which must come back as three
    // lines.
    const struct {
        const char *drawn, *view, *asked, *found;
    } cases[] = {
        // a bar about its axis: both corners are equally far from the user's plane
        {"BOX 0,0,-25 1000,100,25\n", "ZOOM E\n", "(osnap '(0 0 0) \"END\")", "(0.0 0.0 25.0)"},
        // the corner at the back lies on the same pixel, but behind the faces
        {"BOX 0,0,0 10,10,10\n", "-VIEW SWISO\nZOOM E\nVSCURRENT H\n",
         "(osnap (trans '(0 0 10) 0 1) \"END\")", "(0.0 0.0 10.0)"},
        // the lower one ends within the higher one
        {"THICKNESS 5\nPLINE 20,0 30,10 \nTHICKNESS 8\nPLINE 20,10 30,0 \nTHICKNESS 0\n",
         "VPOINT 1,-2,1\nZOOM E\n", "(osnap '(25 5 5) \"INT\")", "(25.0 5.0 5.0)"},
        // joined outlines are one spline with corners, until somebody takes it apart
        {"SPLINE 0,50 50,70 150,50 200,60\n\nPLINE 200,60 300,0 0,0 0,50\n\nJOIN ALL \n", "ZOOM E\n",
         "(osnap '(300 0 0) \"END\")", "(300.0 0.0 0.0)"},
        {"SPLINE 0,50 50,70 150,50 200,60\n\nPLINE 200,60 300,0 0,0 0,50\n\nJOIN ALL \nEXPLODE ALL \n",
         "ZOOM E\n", "(sslength (ssget \"_X\" '((0 . \"LINE\"))))", "3"},
    };
    for (const auto& c : cases) {
        newDrawing();
        type(std::string(c.drawn) + c.view);
        // Takes away what the drawing commands have said, so that the search below sees the answer
        // alone.
        said();
        type(std::string(c.asked) + "\n");
        EXPECT_TRUE(hasSaid(c.found)) << c.drawn;
    }
}

// Lower corners and middles of upright edges lie just below the upper ones, and nearer to the user's plane.
TEST_F(ObjectSnap, ClicksStayOnTopWhereFacesHide)
{
    // The two boxes try different ties. In the first the lower corners lie on the user's plane
    // itself and the upper ones 3 above; in the second both lie 1 away from it.
    const struct {
        int running;
        const char* drawn;
        double top;
    } cases[] = {{1, "BOX 2,2,0 8,6,3\n", 3}, {1 + 2, "BOX 2,2,-1 8,6,1\n", 1}};
    for (const auto& c : cases) {
        newDrawing();
        set(L"OSMODE", c.running);
        type(std::string(c.drawn) + "VSCURRENT H\n");
        for (const double beside : {0., 0.2, 0.5})
            for (const PlainPoint corner : {PlainPoint{2, 2}, {8, 2}, {8, 6}, {2, 6}}) {
                type("LINE 0,0,9\n");
                // The shift goes towards the inside of the box, to the right for the corners at 2
                // and to the left for those at 8, so the pointer is over the top face.
                click(pixelOf(corner.x + (corner.x < 5 ? beside : -beside), corner.y));
                type("\n");
                EXPECT_EQ(end(), (PlainPoint{corner.x, corner.y, c.top})) << c.drawn << beside;
                // The new line ends in the corner that was just tested; left there, its own end
                // could be taken by the next click and hide a wrong answer.
                type("ERASE L \n");
            }
    }
    newDrawing();
    set(L"OSMODE", 2); // the middle of the upright edge lies right under the pointer
    type("BOX 2,2,0 8,6,3\nVSCURRENT H\nLINE 0,0,9\n");
    click(pixelOf(2, 2));
    type("\n");
    // The visible middle nearest to the pointer is (2, 4, 3), 2 away along the left edge; the one
    // of the front edge, (5, 2, 3), is 3 away.
    EXPECT_EQ(end(), (PlainPoint{2, 4, 3}));
    set(L"OSMODE", 4133);
}

// Whoever measured from a wall had got the end of the beam within it.
TEST_F(ObjectSnap, EndsEdgesWhereTheyRunIntoFacesThatHideTheRest)
{
    // The beam runs to 6.1, but the wall begins at 6, so the last tenth is within the wall. Where
    // faces hide, the edge has to end at 6; in the style called 2 it shows through, and 6.1 is
    // right.
    const char *const wall = "BOX 6,-2,0 6.4,2,3\nBOX 0,0,2 6.1,.3,2.3\n", *const iso = "-VIEW SWISO\n";
    // The arc lies around (3, -4) with radius 5 and ends inside the wall at (7, -1). At the wall's
    // face, x = 6, it is 3 beside its centre and so 4 above it, which gives (6, 0).
    const std::string bent = "BOX 6,-2,0 7.5,2,3\nARC C 3,-4,1 7,-1,1 0,0,1\n";
    const struct {
        std::string drawn;
        const char *view, *style;
        // The place to aim at is given in space, the shift after it in pixels. A shift of -5 shows
        // that the place is also taken from nearby. For the round walls the expected x comes from
        // the outer radius at y = 0.3: 4 - 0.09 = 3.91 for the circle, and 2.5 squared less 0.09 =
        // 6.16 for the ring.
        ZrGePoint3d at;
        int beside; // pixels
        ZrGePoint3d found;
    } cases[] = {
        {wall, iso, "H", {6, 0, 2.3}, 0, {6, 0, 2.3}},
        {wall, iso, "H", {6, 0, 2.3}, -5, {6, 0, 2.3}},
        {wall, iso, "H", {1, 0, 2.3}, 0, {0, 0, 2.3}},
        {wall, "PLAN \n", "C", {6, 0, 2.3}, 0, {6, 0, 2.3}}, // the wall's top ends in the same place
        {wall, iso, "2", {6, 0, 2.3}, 0, {6.1, 0, 2.3}},
        // it comes out again
        {"BOX 4,-2,0 4.4,2,3\nBOX 0,0,2 9,.3,2.3\n", iso, "H", {4, 0, 2.3}, 0, {4, 0, 2.3}},
        {"BOX 4,-2,0 4.4,2,3\nBOX 0,0,2 9,.3,2.3\n", iso, "H", {8.9, 0, 2.3}, 0, {9, 0, 2.3}},
        {"THICKNESS 3\nLINE 6,-2 6,2 \nTHICKNESS 0\nLINE 0,0,1 6.1,0,1 \n",
         iso,
         "H",
         {6, 0, 1},
         0,
         {6, 0, 1}},
        {"CYLINDER 6,0,0 2 3\nLINE 0,0,1 5,0,1 \n", iso, "H", {4, 0, 1}, 0, {4, 0, 1}},
        {bent, iso, "H", {6, 0, 1}, 0, {6, 0, 1}},
        {bent, iso, "2", {6, 0, 1}, 0, {7, -1, 1}},
        {"BOX 6,-2,0 7.5,2,3\nPLINE 7,-1 A CE 3,-4 0,0 \nMOVE L \n0,0\n0,0,1\n",
         iso,
         "C",
         {6, 0, 1},
         -5,
         {6, 0, 1}},
        // walls that rise from a circle and a ring
        {"THICKNESS 3\nCIRCLE 8,0 2\nTHICKNESS 0\nLINE 0,0.3,1 7,0.3,1 \n",
         iso,
         "H",
         {8 - std::sqrt(3.91), 0.3, 1},
         0,
         {8 - std::sqrt(3.91), 0.3, 1}},
        {"THICKNESS 3\nDONUT 3 5 8,0 \nTHICKNESS 0\nLINE 0,0.3,1 5.9,0.3,1 \n",
         "PLAN \n",
         "H",
         {8 - std::sqrt(6.16), 0.3, 1},
         0,
         {8 - std::sqrt(6.16), 0.3, 1}},
    };
    for (const auto& c : cases) {
        newDrawing();
        set(L"OSMODE", 1);
        // The zoom by .8 leaves a margin, so that places at the edge of the drawing can be clicked
        // too.
        type(c.drawn + c.view + "ZOOM E\nZOOM .8X\nVSCURRENT " + c.style + "\nLINE 0,0,9\n");
        // Pixels are found from flat coordinates, so the place in space goes through the view
        // first. That must come after the view and zoom commands, which change where it appears.
        const ZrGePoint3d seen = GetCurVP()->cvwtd(c.at);
        Pixel place = pixelOf(seen.x, seen.y);
        place.x += c.beside;
        click(place);
        type("\n");
        const PlainPoint found{c.found.x, c.found.y, c.found.z};
        EXPECT_EQ(end(), found) << c.drawn << c.view << c.style << c.beside;
    }
    set(L"OSMODE", 4133);
}

// Its sides are no arcs: the hidden end of the line had been taken.
TEST_F(ObjectSnap, EndsEdgesAtRoundWallsOfChangingWidth)
{
    set(L"OSMODE", 1);
    // The width grows from .4 to 1.6 along the half circle, so halfway, where the line arrives, it
    // is 1. With radius 5 around (8, 0) the outer side is there at 8 - 5.5 = 2.5, while the line
    // itself goes on to 3.
    type("THICKNESS 3\nPLINE 8,5 W .4 1.6 A CE 8,0 8,-5 \nTHICKNESS 0\nLINE 0,0,1 3,0,1 \n-VIEW SWISO\n"
         "ZOOM E\nVSCURRENT H\nLINE 0,0,9\n");
    const ZrGePoint3d seen = GetCurVP()->cvwtd({2.5, 0, 1});
    click(pixelOf(seen.x, seen.y));
    type("\n");
    EXPECT_NEAR(end().x, 2.5, 1e-7);
    set(L"OSMODE", 4133);
}

// A body knows all its corners. One at its back, or within a wall, may lie nearer in the picture.
TEST_F(ObjectSnap, TakesSeenCornersAndMiddlesInSpace)
{
    set(L"OSMODE", 0);
    // The ordinary snaps are off here, so a place can come from the 3DOSMODE modes alone.
    type("BOX 6,-2,0 6.4,2,3\nBOX 0,0,2 6.1,.3,2.3\n-VIEW SWISO\nZOOM E\nVSCURRENT H\n");
    const struct {
        int running;
        ZrGePoint3d at;
        // In the second case the pointer is far back on the edge, and the place where the beam
        // enters the wall is still expected. The middle in the third is that of the whole edge,
        // 6.1 / 2 = 3.05, not of the part that is seen.
        PlainPoint found;
    } cases[] = {
        {2, {6, 0, 2.3}, {6, 0, 2.3}}, {2, {3.5, 0, 2.3}, {6, 0, 2.3}}, {4, {5.9, 0, 2.3}, {3.05, 0, 2.3}}};
    for (const auto& c : cases) {
        set(L"3DOSMODE", c.running);
        type("LINE 0,0,9\n");
        const ZrGePoint3d seen = GetCurVP()->cvwtd(c.at);
        click(pixelOf(seen.x, seen.y));
        type("\n");
        EXPECT_EQ(end(), c.found) << c.running;
        type("ERASE L \n");
    }
    set(L"3DOSMODE", 0);
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, LeavesOutWhatIsCutAway)
{
    // The block is clipped to the rectangle from (0, 0) to (4, 3). The second string clips the
    // view in front at 0, which takes away what lies higher than the ground.
    const std::string block = "-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n0,0\n1\n1\n0\nXCLIP L \nN\nR\n0,0\n4,3\n",
                      top = "DVIEW\n\nCL\nF\n0\n\n";
    const struct {
        std::string drawn;
        int running;
        // A line from 1 to 5 keeps its middle at 3, since that lies within the clip; the one to 9
        // has it at 5 and offers nothing. The short slanted line would cross the long one at 4.1,
        // just outside, so the click at 3.95 stays.
        PlainPoint click, found;
    } cases[] = {
        {"LINE 1,1 5,1 \n" + block, 1, {3.9, 1}, {3.9, 1}}, // neither the end outside nor the one far away
        {"LINE 1,1 5,1 \n" + block, 1, {1.4, 1}, {1, 1}},
        {"LINE 1,1 5,1 \n" + block, 2, {3.9, 1}, {3, 1}},
        {"LINE 1,1 9,1 \n" + block, 2, {3.9, 1}, {3.9, 1}},
        {"LINE 1,1 5,1 \nLINE 3.9,.9 4.3,1.1 \n" + block, 0x20, {3.95, 1}, {3.95, 1}},
        {"BOX 2,2,0 6,6,4\n" + top + "VSCURRENT H\n", 1, {2.1, 2}, {2, 2, 0}},
        {"LINE 2,2,0 2,2,4 \n" + top, 1, {2, 2}, {2, 2, 0}},
    };
    for (const auto& c : cases) {
        newDrawing();
        set(L"OSMODE", c.running);
        type(c.drawn + "LINE 0,0,9\n");
        const ZrGePoint3d seen = GetCurVP()->cvltd({c.click.x, c.click.y, 0});
        click(pixelOf(seen.x, seen.y));
        type("\n");
        constexpr double pixel = 0.03;
        EXPECT_NEAR(end().x, c.found.x, pixel) << c.drawn;
        // The height tells the two ends of an upright edge apart: the upper one at 4 is cut away,
        // so 0 has to come back.
        EXPECT_NEAR(end().z, c.found.z, pixel) << c.drawn;
    }
    set(L"3DOSMODE", 2); // corners in space
    set(L"OSMODE", 0);
    newDrawing();
    // The same corner again, now through the snaps for bodies, which must obey the clipping as
    // well.
    type("BOX 2,2,0 6,6,4\n" + top + "LINE 0,0,9\n");
    const ZrGePoint3d seen = GetCurVP()->cvltd({2, 2, 0});
    click(pixelOf(seen.x, seen.y));
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{2, 2, 0}));
    set(L"3DOSMODE", 0);
    set(L"OSMODE", 4133);
}

// Whatever the view shows there, or hides.
TEST_F(ObjectSnap, TakesTheCornerNextToATypedPlaceInAllViews)
{
    // In these views some of the corners are hidden by the box or fall close to other ones in the
    // picture. UCS W after the preset view makes the typed numbers count in the world.
    for (const char* const view : {"PLAN \n", "-VIEW SWISO\nZOOM E\nUCS W\n", "VPOINT -1,-2,1.5\nZOOM E\n"})
        for (const char* const style : {"2", "H"})
            for (const char* const size : {"1X", ".83X", ".61X"}) {
                newDrawing();
                type(std::string("BOX 0,0,0 10,10,10\n") + view + "ZOOM " + size + "\nVSCURRENT " + style +
                     "\n");
                for (const PlainPoint corner : {PlainPoint{0, 0, 0}, {10, 10, 0}, {10, 0, 0}, {0, 0, 10}}) {
                    const std::string place = std::to_string(corner.x) + ',' + std::to_string(corner.y) +
                                              ',' + std::to_string(corner.z);
                    // The typed place is the corner itself, so neither style nor zoom may lead to
                    // another one. The line comes from (5, 5, 50), well away from the box.
                    type("LINE 5,5,50 _end " + place + "\n\n");
                    EXPECT_EQ(end(), corner) << view << style << size << place;
                    type("ERASE L \n");
                }
            }
}

TEST_F(ObjectSnap, SeesTheModelThroughTheViewportsOfASheet)
{
    set(L"OSMODE", 1);
    type("LINE 0,0 10,5 \n");
    set(L"TILEMODE", 0);
    // The view shows the model at a tenth with its origin at (3, 2.5), so the end at (10, 5)
    // appears at (4, 3) on the sheet.
    addSheetViewport();
    type("LINE 6,6\n");
    click(pixelOf(3.98, 3.02)); // a tenth of the model's size, around 3,2.5
    // Read while the command still runs, and compared without its height.
    const ZrGePoint3d place = lastInputPoint();
    type("\n");
    EXPECT_EQ((PlainPoint{place.x, place.y}), (PlainPoint{4, 3}));
    // At three tenths the line passes (4.8, 3.4), which is 1.8 and 0.9 from the origin's place.
    // The click is on the line, but the end would be at (6, 4), and a point that isn't shown must
    // not attract it.
    type("MSPACE\nZOOM 3X\nPSPACE\nLINE 6,6\n"); // the end lies outside of the frame now
    click(pixelOf(4.8, 3.4));
    EXPECT_NEAR(lastInputPoint().x, 4.8, 0.02);
    // The new frame is an outline with its upper right part, from (4, 4) to (7, 7), left out. The
    // window is 10 wide in a frame of 6, so the end of the line falls at (5.8, 6.5), inside that
    // notch, while the click at 3.8 is still within the outline.
    type("\nERASE ALL \nPLINE 1,0 7,0 7,4 4,4 4,7 1,7 C\nMVIEW O L\nMSPACE\nZOOM W 2,-5 12,5\nPSPACE\nLINE "
         "6,6\n");
    click(pixelOf(3.8, 5.5)); // or in the notch of its outline
    EXPECT_NEAR(lastInputPoint().x, 3.8, 0.02);
    type("\n");
    set(L"TILEMODE", 1);
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, FindsTypedPlacesFarFromTheView)
{
    // The view shows x from 0 to 3, so the three lines lie outside of it, the last more than a
    // million times its width away.
    type("ZOOM W 0,0 3,2\n");
    for (const std::string there : {"90", "98765", "4567890"}) {
        // The typed place is a thousandth beside the start of the line. The answer has to be the
        // start itself, to four decimals.
        type("LINE " + there + ",0 @2,0 \nID END " + there + ".001,0\n");
        EXPECT_TRUE(hasSaid("X = " + there + ".0000 "));
    }
}

// In millimetres of a national grid.
TEST_F(ObjectSnap, FindsPlacesOnCurvesOfSlopesFarFromTheOrigin)
{
    // The user's axes are slanted in space. Near 5.7e9 neighbouring doubles are about a millionth
    // apart, so little room is left for rounding. (7300, 1000) is the leftmost place of the circle
    // with radius 700 around (8000, 1000), and it must come back to four decimals.
    type("UCS 3 4500000000,5700000000,0 4500024000,5700018000,0 4499989200,5700014400,24000\nPLAN C\n"
         "ZOOM C 8500,1500 5000\nCIRCLE 8000,1000 700\nLINE NEA 7300,1000 7000,900 \nLIST L \n"
         "UCS W\nPLAN W\n");
    EXPECT_TRUE(hasSaid("From: X=7300.0000  Y=1000.0000"));
}

TEST_F(ObjectSnap, RemembersCentresOfWhatThePointerHasPassed)
{
    type("ARC C 6,4 8,4 4,4\nLINE 1,8\n");
    // The arc runs above its centre from (8, 4) to (4, 4), so nothing of it lies under this click,
    // and the centre isn't offered yet.
    click(pixelOf(6.05, 4));
    EXPECT_NE(end(), (PlainPoint{6, 4}));
    // Within LINE this takes back the segment and leaves the command waiting for the same point
    // again.
    type("U\n");
    // Passing the arc's end at (8, 4) is what makes its centre known; the same click as before
    // then takes it.
    move(pixelOf(8, 4));
    move(pixelOf(6.05, 4));
    click(pixelOf(6.05, 4));
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{6, 4}));
}

TEST_F(ObjectSnap, FindsTheMiddlesOfCirclesAroundThePointer)
{
    type("CIRCLE 6,4 2\nLINE 1,8\n");
    // Unlike the arc above, a whole circle gives its centre without being passed first.
    click(pixelOf(6.05, 4));
    EXPECT_EQ(end(), (PlainPoint{6, 4}));
    type("U\n");
    set(L"OSMODE", 1); // ends alone
    click(pixelOf(6.05, 4));
    type("\n");
    EXPECT_NE(end(), (PlainPoint{6, 4}));
    set(L"OSMODE", 4133);
    // The circle is picked by (8, 4), a place on its outline, and put on a layer of its own.
    type("-LAYER N UNSEEN\n\nCHPROP 8,4  LA UNSEEN\n\n");
    // Switched off or frozen, the layer hides the circle, and a centre of something unseen must
    // not be taken.
    for (const std::string hidden : {"OFF", "F"}) {
        type("-LAYER " + hidden + " UNSEEN\n\nLINE 1,8\n");
        click(pixelOf(6.05, 4));
        type("\n");
        EXPECT_NE(end(), (PlainPoint{6, 4})) << hidden;
    }
    set(L"OSMODE", 4133);
}

// Bolts had been drawn some pixels beside the holes of plates that are symbols.
TEST_F(ObjectSnap, FindsTheMiddlesOfCirclesInSymbolsAroundThePointer)
{
    // The hole's centre (1, 0) is doubled and turned by 90 degrees to (0, 2) in the plate, and the
    // plate at (6, 2) brings it to (6, 4). The search has to carry the place through both levels.
    type("CIRCLE 1,0 1\n-BLOCK\nHOLE\n0,0 L \n-INSERT\nHOLE\n0,0 2 2 90\n-BLOCK\nPLATE\n0,0 L \n"
         "-INSERT\nPLATE\n6,2 1 1 0\n");
    type("LINE 1,8\n");
    click(pixelOf(6.05, 4));
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{6, 4}));
}

TEST_F(ObjectSnap, WaitsForTheOtherEndOfALine)
{
    // The first click names an object, not yet a place: where the line touches it or stands square
    // on it follows from the second point. The table therefore holds both ends of the finished
    // line.
    const struct {
        const char* drawn;
        const char* snap;
        double x, y;
        const char* otherSnap;
        double otherX, otherY;
        // For the crossing tangent the circles have radius 1 and centres 4 apart. The touching
        // points lie 2 * 1 / 4 = 0.5 beside the centres along x and so the root of 0.75 along y,
        // above the one and below the other.
        PlainLine line;
    } cases[] = {
        {"CIRCLE 4,4 3\n", "TAN", 7, 4, "NONE", 7, 1, {{7, 4}, {7, 1}}},
        {"CIRCLE 4,4 1\nCIRCLE 10,4 1\n", "TAN", 4.1, 5, "TAN", 9.8, 5, {{4, 5}, {10, 5}}}, // outside both
        {"CIRCLE 4,4 1\nCIRCLE 8,4 1\n",
         "TAN",
         4.4,
         4.9,
         "TAN",
         7.6,
         3.1, // between them
         {{4.5, 4 + std::sqrt(.75)}, {7.5, 4 - std::sqrt(.75)}}},
        {"CIRCLE 2,2 0.5\nCIRCLE 4,2 0.5\n-BLOCK\nWHEELS\n0,0\nALL\n\n-INSERT\nWHEELS\n0,0 2 2 0\n",
         "TAN",
         4.4,
         4.9,
         "TAN",
         7.6,
         3.1, // in a symbol
         {{4.5, 4 + std::sqrt(.75)}, {7.5, 4 - std::sqrt(.75)}}},
        {"CIRCLE 4,4 1\nCIRCLE 8,4 1\n", "PER", 5, 4, "PER", 7, 4.1, {{5, 4}, {7, 4}}},
        {"LINE 1,1 9,1 \nCIRCLE 5,5 2\n", "PER", 5, 1, "TAN", 7, 5, {{7, 1}, {7, 5}}},
    };
    set(L"OSMODE", 0);
    for (const auto& c : cases) {
        newDrawing();
        type(c.drawn);
        type(std::string("LINE\n") + c.snap + "\n");
        click(pixelOf(c.x, c.y));
        type(c.otherSnap + std::string("\n"));
        move(pixelOf(c.otherX, c.otherY));
        click(pixelOf(c.otherX, c.otherY));
        type("\n");
        // Both ends are read after the command is over, as the first one moves once the second is
        // known.
        const PlainLine line = linesOf(database()).back();
        constexpr double pixel = 0.02;
        EXPECT_NEAR(line.from.x, c.line.from.x, pixel) << c.drawn << c.snap;
        EXPECT_NEAR(line.from.y, c.line.from.y, pixel) << c.drawn << c.snap;
        EXPECT_NEAR(line.to.x, c.line.to.x, pixel) << c.drawn << c.snap;
        EXPECT_NEAR(line.to.y, c.line.to.y, pixel) << c.drawn << c.snap;
    }
    set(L"OSMODE", 4133);
}

// With PER chosen for all points nobody could begin at a corner.
TEST_F(ObjectSnap, CertainPlacesCountMoreThanThoseThatTheNextPointDecides)
{
    set(L"OSMODE", 1 + 128);
    // END and PER run together. The click is near the end at (9, 1), which is certain at once, so
    // it wins over a foot that waits for the next point.
    type("LINE 1,1 9,1 \nLINE\n");
    click(pixelOf(8.95, 1));
    type("5,8\n\n");
    EXPECT_EQ(linesOf(database()).back().from, (PlainPoint{9, 1}));
    type("LINE\n"); // along the first one
    click(pixelOf(4, 1));
    // The next point lies on the line itself, so no square way leads there, and the start stays
    // where the click was, at 4.
    type("9,1\n\n");
    EXPECT_NEAR(linesOf(database()).back().from.x, 4, 0.02);
    set(L"OSMODE", 4 + 256);
    // Centre and tangent run together, and the click is on the wheel's outline. Seen from (8, 5)
    // the touching point is about 0.04999 above or below the centre; a start at the centre would
    // give 0.
    type("CIRCLE 5,5 0.05\nLINE\n"); // a belt round a small wheel
    click(pixelOf(5.05, 5));
    type("8,5\n\n");
    EXPECT_NEAR(std::abs(linesOf(database()).back().from.y - 5), 0.05, 1e-4);
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, FindsBothSidesOfARingWhereverItBegins)
{
    for (int degrees = 0; degrees < 360; degrees += 5) {
        const double way = degrees * M_PI / 180;
        const ZrGeVector3d out(std::cos(way), std::sin(way), 0), along(-out.y, out.x, 0);
        const ZrGePoint3d centre(7.3 * degrees, 3.1, 0), start = centre + out * 10;
        // The ring begins and ends in the direction of out, so its seam moves with the degrees.
        const ZrGeCircArc3d ring(centre, {0, 0, 1}, out, 10, 0, 2 * M_PI);
        ZrArray<ZrGePoint3d> square, touching;
        // From outside along the seam's direction the feet are the near and the far side of the
        // ring, the near one being the seam itself.
        zr::snapPoints(ring, zr::SnapPerpendicular, start, centre + out * 50, square);
        // From a place on the tangent in the seam there are two touching points, one of them again
        // the seam. With the two feet that makes four, whatever rounding does to the angle there.
        zr::snapPoints(ring, zr::SnapTangent, start, start + along * 20, touching);
        EXPECT_EQ(square.length() + touching.length(), 4) << degrees;
    }
}

TEST_F(ObjectSnap, TellsFromWhereTheFirstPlaceOfACommandIsSeen)
{
    // The point (3, 8) belongs to this command, so PER needs nothing from before and no remark is
    // due.
    type("LINE 1,1 9,1 \nPOINT 3,8\nLINE 3,8 PER 6,1 \n");
    EXPECT_FALSE(hasSaid("as seen from"));
    // These ask for their first point with PER, so the last point is what it is seen from, and the
    // user is told. The shifts by @0,0 leave the line where it is for the next round.
    for (const char* const command : {"POINT PER 6,1\n", "MOVE ALL  PER 6,1 @0,0\n",
                                      "STRETCH C 0,0 9,9  PER 6,1 @0,0\n", "DIST PER 6,1 9,9\n"}) {
        type("ID 4,8\n");
        // Asking for an empty text reads away earlier messages, so that the remark can't come from
        // the command before.
        hasSaid("");
        type(command);
        EXPECT_TRUE(hasSaid("as seen from the last point, 4.0000,8.0000.")) << command;
    }
}

// Walls had begun at the foot of the point before.
TEST_F(ObjectSnap, WallsAndPathsLeaveALineWhereTheirNextPlaceWants)
{
    // ID leaves (8, 8) as the last point, whose foot would be (8, 1). The first point has to wait
    // for (3, 4) and become (3, 1). The wall is justified so that one of its lines runs through
    // the points.
    for (const char* const command : {"PLINE", "MLINE J T", "3DPOLY"}) {
        newDrawing();
        type("LINE 1,1 9,1 \nID 8,8\n" + std::string(command) + " PER 6,1 3,4 5,4 \nEXPLODE L \n");
        const Lines lines = linesOf(database());
        // EXPLODE leaves several lines in no promised order, so the wanted segment is looked for
        // among them.
        EXPECT_NE(std::ranges::find(lines, PlainLine{{3, 1}, {3, 4}}), lines.end()) << command;
    }
    said();
    // The wall is 0.2 wide and centred on its path, so a corner lies 0.1 beside the foot, at 3 -
    // 0.1 = 2.9.
    type("POLYSOLID J C W 0.2 PER 6,1 3,4 \nLIST L \n");
    EXPECT_TRUE(hasSaid("X=2.9000  Y=1.0000"));
}

// Who has chosen PER for all points doesn't mean the foot as seen from where he was before.
TEST_F(ObjectSnap, RunningSnapsDontCountFromTheCommandBefore)
{
    type("LINE 1,1 9,1 \n");
    set(L"OSMODE", 128);
    // The last point (3, 8) comes from ID, not from DIST. A running PER must not use it, so the
    // click stays at 6 and doesn't move to the foot at 3.
    type("ID 3,8\nDIST\n");
    click(pixelOf(6, 1));
    EXPECT_NEAR(lastPoint().x, 6, 0.02);
    // The first part finishes the DIST that is still open. The next one is given (4, 8) as its own
    // point, and now the foot at 4 is right.
    type("4,8\nDIST 4,8\n");
    click(pixelOf(6, 1));
    EXPECT_NEAR(lastPoint().x, 4, 1e-9);
    type("ID 4,8\nUCS 3 4,8\n"); // his own point, though it is the same
    click(pixelOf(6, 1));
    EXPECT_NEAR(lastPoint().x, 4, 1e-9);
    // A program that asks without a base point gets the click as it is. ID then repeats the stored
    // point, so that it can be read as the last point.
    type("\nUCS W\nID 3,8\n(setq from (getpoint))\n"); // nor from there, in a program
    click(pixelOf(6, 1));
    type("ID !from\n");
    EXPECT_NEAR(lastPoint().x, 6, 0.02);
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, LinesOnASheetTouchWhatItsViewShows)
{
    type("CIRCLE -10,0 5\nCIRCLE 10,0 5\nLINE -10,-5,0 10,5,20 \n");
    set(L"TILEMODE", 0);
    addSheetViewport();
    // At a tenth, with the origin at (3, 2.5), the circles have radius 0.5 around (2, 2.5) and (4,
    // 2.5). Their upper common tangent is y = 3 and touches the second at (4, 3).
    type("LINE\nTAN\n2.1,2.99\nTAN\n3.9,2.99\n\n");
    EXPECT_NEAR(lastPoint().x, 4, 1e-9);
    EXPECT_NEAR(lastPoint().y, 3, 1e-9);
    // The rising line appears from (2, 2) to (4, 3). From (2, 3.5) the foot lies 0.3 of the way
    // along it, at (2.6, 2.3). The height is left out, since square is meant on the sheet.
    type("LINE\n2,3.5\nPER\n2.6,2.3\n\n"); // square to the picture of what rises
    EXPECT_NEAR(lastPoint().x, 2.6, 1e-9);
    EXPECT_NEAR(lastPoint().y, 2.3, 1e-9);
    set(L"TILEMODE", 1);
    // The angle has a cosine of 0.6, so the tilted circle with radius 5 is seen 3 high, as high as
    // the ellipse beside it. At a tenth that puts the common tangent at 2.5 + 0.3 = 2.8.
    type("ERASE ALL \nELLIPSE C -10,0 @8,0 3\nUCS X 53.13010235415598\nCIRCLE 10,0 5\nUCS W\n");
    set(L"TILEMODE", 0);
    type("LINE\nTAN\n2.1,2.797\nTAN\n3.9,2.793\n\n"); // an ellipse, and a circle that is seen as one
    EXPECT_NEAR(lastPoint().x, 4, 1e-6);
    EXPECT_NEAR(lastPoint().y, 2.8, 1e-9);
    set(L"TILEMODE", 1);
    // The curve's top is at (-10, 5), as high as the circle's, so the tangent is level again at y
    // = 3.
    type("ERASE ALL \nSPLINE -15,0 -10,5 -5,0 \nCIRCLE 10,0 5\n");
    set(L"TILEMODE", 0);
    type("LINE\nTAN\n2.1,2.99\nTAN\n3.9,2.99\n\n");
    EXPECT_NEAR(lastPoint().x, 4, 1e-6);
    EXPECT_NEAR(lastPoint().y, 3, 1e-9);
    set(L"TILEMODE", 1);
}

TEST_F(ObjectSnap, CountsMoreThanOrthoAndTracking)
{
    type("LINE 1,1 9,3 \n");
    for (const int ortho : {0, 1}) {
        set(L"ORTHOMODE", ortho);
        // From (3, 8) the end at (9, 3) lies on neither axis, so ortho would miss it; the object
        // snap has to win with both settings.
        type("LINE 3,8\n");
        click(pixelOf(9.02, 3.02));
        type("\n");
        EXPECT_EQ(end(), (PlainPoint{9, 3}));
    }
    set(L"ORTHOMODE", 0);
}

TEST_F(ObjectSnap, LeavesThePointerOnStraightWays)
{
    constexpr int tracks = 63, marksOnly = 1;
    // Four pixels below the level way through (2, 2): near enough for a way to pull, yet clearly
    // off it. Pixel rows count upwards here.
    const Pixel place = [&] {
        Pixel p = pixelOf(8, 2);
        return Pixel{p.x, p.y - 4};
    }();
    for (const int aids : {tracks, marksOnly}) {
        set(L"DIZUDIVE", aids);
        type("LINE 2,2\n");
        move(place);
        click(place);
        type("\n");
        // With tracks the height is exactly 2; with marks alone the pointer's own height remains.
        EXPECT_EQ(end().y == 2, aids == tracks) << end().y;
        type("U\n");
    }
    set(L"DIZUDIVE", tracks);
}

TEST_F(ObjectSnap, TracksFromPlacesOnWhichThePointerRested)
{
    // The time in milliseconds after which a place counts as rested upon. The last case waits half
    // as long and has to leave the click alone.
    constexpr int rest = 100;
    const struct {
        int ortho, wait;
        // The line rises by 1 in 4, so its extension from (9, 1) reaches 1.5 at x = 11. In the
        // ortho case the pointer is 6 across and 1 down from (3, 8), so the way is level at 8 and
        // ends above the rested place, at 9.
        double x, y, atX, atY;
    } cases[] = {
        {0, rest, 9.05, 5, 9, 5},       // above the end of the line
        {0, rest, 9.05, 8.05, 9, 8},    // and straight across from the last point
        {1, rest, 9.05, 7, 9, 8},       // which ortho wants from further away
        {0, rest, 11, 1.52, 11, 1.5},   // where the line would go on
        {0, rest / 2, 9.05, 5, 9.05, 5} // it didn't rest there
    };
    type("LINE 1,-1 9,1 \n");
    for (const auto& c : cases) {
        set(L"ORTHOMODE", c.ortho);
        type("LINE 3,8\n");
        move(pixelOf(9, 1));
        wait(c.wait);
        // Leaves the end before aiming, so that the place is one to track from and not simply the
        // one under the pointer.
        move(pixelOf(9, 2));
        move(pixelOf(c.x, c.y));
        click(pixelOf(c.x, c.y));
        type("\n");
        constexpr double pixel = 0.02;
        EXPECT_NEAR(end().x, c.atX, pixel) << c.x << ' ' << c.y;
        EXPECT_NEAR(end().y, c.atY, pixel) << c.x << ' ' << c.y;
        // Undoes the finished line, whose end would otherwise be a further place to snap to in the
        // next case.
        type("U\n");
    }
    set(L"ORTHOMODE", 0);
}

TEST_F(ObjectSnap, FollowsHowObjectsWouldGoOn)
{
    constexpr int extension = 0x1000, parallel = 0x2000, crossing = 0x20, rest = 100;
    // The table gives where the pointer rests, where it clicks and what is expected. In the third
    // case the line rises by 1 in 3 and, going on from (4, 2), meets x = 10 at 4. In the fourth
    // crossings aren't chosen, so the extension alone pulls the click to (5.515, 2.505). For the
    // parallel a line through (3, 8) takes the direction (3, 1).
    const struct {
        const char* drawn;
        int running;
        double restX, restY, x, y, atX, atY;
    } cases[] = {
        {"ARC 6,2 7,3 8,2\n", extension, 8, 2, 7.02, 1.05, 7.0197986, 1.000196},
        {"LINE 6,2 9,3 \n", parallel, 7.5, 2.5, 6, 9.04, 6.012, 9.004},
        {"LINE 1,1 4,2 \nLINE 10,1 10,8 \n", extension + crossing, 4, 2, 10.05, 4.05, 10, 4},
        {"LINE 1,1 4,2 \nLINE 9,1 7,2 \n", extension, 4, 2, 5.5, 2.55, 5.515, 2.505},
    };
    // Running modes and words typed for one point have to lead to the same places.
    for (const bool isAsked : {false, true})
        for (const auto& c : cases) {
            newDrawing();
            set(L"OSMODE", isAsked ? 0 : c.running);
            type(c.drawn);
            type("LINE 3,8\n");
            // The case with crossings needs both words, as it looks for the place where the
            // extension meets the other line.
            if (isAsked)
                type(c.running & parallel ? "_par\n" : c.running & crossing ? "_ext,_int\n" : "_ext\n");
            move(pixelOf(c.restX, c.restY));
            wait(rest);
            move(pixelOf(c.restX, c.restY + 1));
            move(pixelOf(c.x, c.y));
            click(pixelOf(c.x, c.y));
            type("\n");
            constexpr double pixel = 0.02;
            EXPECT_NEAR(end().x, c.atX, pixel) << c.drawn << isAsked;
            EXPECT_NEAR(end().y, c.atY, pixel) << c.drawn << isAsked;
        }
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, FollowsPerpendicularsAndTangentsOnWhichThePointerRested)
{
    constexpr int perpendicular = 0x80, tangent = 0x100;
    // From (2, 6) a tangent to the circle with radius 2, 4 away, rises at 30 degrees, since 2 / 4
    // is the sine of that angle. This is its slope.
    const double slope = 1 / std::sqrt(3);
    // From (2, 6) the foot on the first line is (3.4, 3.2). The way there goes down 2 for 1
    // across, and further on it passes (4.4, 1.2), which is expected. The tangent touches at x = 5
    // and is followed on to x = 7.
    const struct {
        const char* drawn;
        int running;
        double restX, restY, x, y, atX, atY;
    } cases[] = {
        {"LINE 1,2 9,6 \n", perpendicular, 3.5, 3.25, 4.45, 1.22, 4.4, 1.2},
        {"CIRCLE 6,6 2\n", tangent, 5, 6 + 3 * slope, 7, 6.05 + 5 * slope, 7, 6 + 5 * slope},
    };
    set(L"DIZUDIVE", 0x10 + 1);
    for (const auto& c : cases) {
        newDrawing();
        type(c.drawn);
        set(L"OSMODE", c.running);
        type("LINE 2,6\n");
        move(pixelOf(c.restX, c.restY));
        wait(100);
        // A step aside before the aim, so that the click lies on the path beyond the place and not
        // on the object.
        move(pixelOf(c.restX + 1, c.restY + 1));
        move(pixelOf(c.x, c.y));
        click(pixelOf(c.x, c.y));
        type("\n");
        constexpr double pixel = 0.03;
        EXPECT_NEAR(end().x, c.atX, pixel) << c.drawn;
        EXPECT_NEAR(end().y, c.atY, pixel) << c.drawn;
    }
    set(L"OSMODE", 4133);
    set(L"DIZUDIVE", 63);
}

TEST_F(ObjectSnap, LetsAPlaceGoWhenThePointerRestsThereAgain)
{
    type("LINE 1,1 9,1 \nLINE 3,8\n");
    // The first rest takes up the end at (9, 1), the second lets it go. The click beside x = 9
    // must then stay where it is.
    for (int times = 0; times < 2; ++times) {
        move(pixelOf(9, 1));
        wait(100);
        move(pixelOf(6, 4.5));
    }
    click(pixelOf(9.05, 5));
    type("\n");
    EXPECT_GT(end().x, 9.01);
}

TEST_F(ObjectSnap, StepsThroughThePlacesWithTheTabKey)
{
    constexpr int ends = 1, middles = 2;
    // From 3.5 the middle at 5 is nearest, then the end at 1, then the one at 9. The first Tab
    // starts with the nearest, so it changes nothing to see; the fourth comes round to it again.
    const struct {
        int times;
        double x;
    } cases[] = {{0, 5}, {1, 5}, {2, 1}, {3, 9}, {4, 5}};
    set(L"OSMODE", ends + middles);
    type("LINE 1,1 9,1 \n");
    for (const auto& c : cases) {
        type("LINE 3,8\n");
        move(pixelOf(3.5, 1));
        for (int i = 0; i < c.times; ++i)
            key(zr::Key::Tab);
        click(pixelOf(3.5, 1));
        type("\n");
        EXPECT_EQ(end(), (PlainPoint{c.x, 1})) << c.times;
        type("U\n");
    }
    type("LINE 3,8\n");
    move(pixelOf(3.5, 1));
    key(zr::Key::Tab);
    key(zr::Key::Tab);
    // Moving drops the choice made with Tab, which was the end at 1; from 6.5 the middle is
    // nearest.
    move(pixelOf(6.5, 1)); // the nearest counts again
    click(pixelOf(6.5, 1));
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{5, 1}));
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, IsChosenByWords)
{
    // The modes add up, as 4 + 8 for centre and node. A wrong word asks again, so the text after
    // the line break answers the second prompt. The order matters: Escape leaves the 256 of the
    // case before, and an empty answer clears it.
    const struct {
        const char* typed;
        int modes;
    } cases[] = {{"end,mid", 3},       {"_cen+nod", 12}, {"OFF", 0},    {"en\nint", 32}, // too short
                 {"end;mid\nqua", 16}, {"tan", 256},     {"\x1B", 256}, {"", 0}};
    for (const auto& c : cases) {
        type(std::string("-OSNAP ") + c.typed + "\n");
        EXPECT_EQ(variable<int>(L"OSMODE"), c.modes) << c.typed;
    }
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, AsksAgainWhereNothingIs)
{
    type("LINE 1,1 9,1 \nLINE 3,8 MID\n");
    // Nothing is under this click, so a message names the missing middle, and the command still
    // waits for its point.
    click(pixelOf(3, 4));
    EXPECT_TRUE(hasSaid("midpoint"));
    EXPECT_EQ(linesOf(database()).size(), 1u);
    click(pixelOf(3, 4)); // it was for one point
    EXPECT_EQ(linesOf(database()).size(), 2u);
    cancel();
}

TEST_F(ObjectSnap, GivesOneCoordinateOfAPoint)
{
    type("LINE 1,1 9,1 \nLINE 3,8 .x\nEND\n");
    // From the end at (9, 1) just the x is kept. The point typed next gives the rest, so its 0 is
    // ignored and (9, 4) comes out.
    click(pixelOf(8, 1));
    type("0,4\n\n");
    EXPECT_EQ(linesOf(database()).back(), (PlainLine{{3, 8}, {9, 4}}));
}

TEST_F(ObjectSnap, ShowsWhereThePointGoes)
{
    type("LINE 1,1 9,1 \n");
    const Pixel pointer = pixelOf(8, 1);
    // Counts the pixels in the marker's colour. The mask leaves out the top byte, which doesn't
    // belong to the colour.
    const auto green = [&] {
        const Imvel::Image now = picture();
        int count = 0;
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x)
                count += (now.row(y)[x] & 0xFFFFFF) == 0x019801;
        return count;
    };
    type("LINE\n");
    move(pointer);
    EXPECT_GT(green(), 20) << "also for the first point";
    type("3,8\n");
    move(pointer);
    EXPECT_GT(green(), 20);
    // Nothing is near (5, 5), so the marker must go; below it must also go when the command is
    // cancelled over a place.
    move(pixelOf(5, 5));
    EXPECT_EQ(green(), 0);
    move(pointer);
    cancel();
    EXPECT_EQ(green(), 0);
}

TEST_F(ObjectSnap, CrossesThePlaceOnAWayUnlessTheWayIsHidden)
{
    constexpr int polar = 0x8, hidesPolar = 2;
    set(L"DIZUDIVE", polar);
    for (const int path : {0, hidesPolar}) {
        set(L"TRACKPATH", path);
        type("LINE 3,3\n");
        // The level way through (3, 3) takes the point to (8, 3), and its cross is drawn there,
        // apart from the cursor.
        move(pixelOf(8, 2.95)); // the cursor below the way
        const Pixel place = pixelOf(8, 3);
        const Imvel::Image now = picture();
        // Rows of the picture run down while pixels of the view count up, so the row is turned
        // round.
        const int row = now.height() - 1 - place.y; // from below
        int drawn = 0;                              // aside of the cursor and the new line
        // A block 2 to 5 pixels aside in both directions misses level and upright lines through
        // the place, so a slanted cross shows up in it. It is compared with the background 40
        // pixels further off.
        for (int y = 2; y < 6; ++y)
            for (int x = 2; x < 6; ++x)
                drawn += now.row(row + y)[place.x + x] != now.row(row + 40)[place.x + 40];
        EXPECT_EQ(drawn > 0, path != hidesPolar);
        cancel();
    }
    set(L"TRACKPATH", 0);
    set(L"DIZUDIVE", 63);
}

TEST_F(ObjectSnap, TakesCornersBehindTheFaceUnderThePointerOnlyIfTheUserWantsThem)
{
    set(L"OSMODE", 1);
    type("BOX\n0,0,0\n5,5,0\n5\nVPOINT\n1,-2,1.5\nZOOM\nE\n");
    const ZrGePoint3d seen = GetCurVP()->cvltd({0, 5, 0});
    // Moving first to a place 4 pixels aside puts the pointer over the face that hides the corner.
    const Pixel corner = pixelOf(seen.x, seen.y), beside = {corner.x + 4, corner.y + 4};
    // With 1 the hidden corner is taken. The 2 added in the second round leaves out what lies
    // behind, and the point stays on the face, high above the ground.
    for (const int option : {1, 3}) {
        set(L"OSOPTIONS", option);
        type("LINE\n");
        move(beside);
        click(corner);
        type("@1,0\n\n");
        const PlainPoint from = linesOf(database()).back().from;
        if (option == 1)
            EXPECT_EQ(from, (PlainPoint{0, 5, 0}));
        else
            EXPECT_GT(from.z, 3); // on the face, not at its far corner
    }
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, LeadsLinesFromAFaceDownToLowerOnes)
{
    set(L"OSMODE", 1);
    type("BOX\n0,0,0\n2,2,0\n5\nBOX\n9,0,0\n11,2,0\n3\nVPOINT\n-1,-2,1.5\nZOOM\nE\n");
    // Moves over the face beside the corner before the click, as a hand would, so that the face
    // has its chance to hold the point.
    const auto clickCorner = [&](const ZrGePoint3d& corner) {
        const ZrGePoint3d seen = GetCurVP()->cvltd(corner);
        const Pixel there = pixelOf(seen.x, seen.y);
        move({there.x + 2, there.y + 2});
        click(there);
    };
    type("LINE\n");
    clickCorner({0, 0, 5});
    clickCorner({9, 0, 3});
    type("\n");
    // The first point is 5 high. The second has to be the lower box's own corner at 3, not a place
    // at the height of the face where the line began.
    EXPECT_EQ(linesOf(database()).back().to, (PlainPoint{9, 0, 3}));
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, NamesThePlaceWhenThePointerStaysThere)
{
    constexpr int all = 63, namesNothing = 1;
    // Gives the picture after the pointer has stood still for that long. It is taken before the
    // command is cancelled, and each call starts from the same state, so whole pictures can be
    // compared.
    const auto seenAfter = [&](int aids, int milliseconds) {
        set(L"DIZUDIVE", aids);
        type("LINE 3,8\n");
        move(pixelOf(5, 1));
        wait(milliseconds);
        const Imvel::Image now = picture();
        cancel();
        return now;
    };
    set(L"OSMODE", 2);
    type("LINE 1,1 9,1 \n");
    // The picture for comparison has waited the longer time but has the naming switched off, so it
    // shows the marker alone.
    const Imvel::Image plain = seenAfter(namesNothing, 700);
    // After 300 milliseconds nothing is named yet; after 700 the picture has to differ.
    EXPECT_EQ(seenAfter(all - 16, 300), plain); // without the cross of a place that is taken
    EXPECT_NE(seenAfter(all - 16, 700), plain);
    set(L"DIZUDIVE", all);
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, HoldsThePointerOverAMarker)
{
    constexpr int all = 63, magnet = 4;
    type("LINE 1,1 9,1 \n");
    for (const int aids : {all, all - magnet}) {
        set(L"DIZUDIVE", aids);
        type("LINE 3,8\n");
        move(pixelOf(8.97, 1.02));
        move(pixelOf(8.96, 1.03));
        // Nothing has been clicked: this is where the pointer itself counts as being. With the
        // magnet it is exactly the line's end, without it the place beside.
        const ZrGePoint3d held = documentInput()->drawingPoint.numbers();
        EXPECT_EQ((held == ZrGePoint3d(9, 1, 0)), aids == all) << held.x << ' ' << held.y;
        cancel();
    }
    set(L"DIZUDIVE", all);
}

TEST_F(ObjectSnap, ServesAllThatAskForPoints)
{
    const auto clickAt = [this](double x, double y) {
        move(pixelOf(x, y));
        click(pixelOf(x, y));
    };
    newDrawing();
    // The arc leaves the end of the line at (6, 1) in its direction and ends at (6, 6), so it is a
    // half circle around (6, 3.5) with radius 2.5. The click is on its outermost place.
    type("L 1,1 6,1\n\nARC\n\n6,6\nL _cen\n"); // the arc goes on from the line
    clickAt(8.5, 3.5);
    type("1,3.5\n\n");
    const PlainLine fromCentre = linesOf(database()).back();
    EXPECT_NEAR(fromCentre.from.x, 6, 1e-9);
    EXPECT_NEAR(fromCentre.from.y, 3.5, 1e-9);

    newDrawing();
    // The line of length 2 is doubled and turned upright at (5, 2), so its end is (5, 6). From (1,
    // 1) that is 4 and 5 away, and the root of 41 is 6.403124. OSMODE is changed while LINE is
    // waiting.
    type("LINE 0,0 2,0\n\n-BLOCK A\n0,0 _l\n\n-INSERT A\n5,2 2\n1\n90\n");
    type("LINE 1,1 'OSMODE 1\n");
    clickAt(5, 5.9);
    type("\n");
    EXPECT_NEAR(std::hypot(end().x - 1, end().y - 1), 6.403124, 1e-6);

    newDrawing();
    type("LINE 1,1 9,1\n\n");
    double distance = 0;
    // The request stays open until the lines below answer it, and the result is written through
    // the pointer, so distance has to live that long. The middle (5, 1) is 4 from (5, 5).
    inCommand([&] { zredGetDist(nullptr, L"How far? ", &distance); });
    type("_mid\n");
    clickAt(8, 1);
    type("5,5\n");
    EXPECT_NEAR(distance, 4, 1e-9);
}

TEST_F(ObjectSnap, CrossesTwoObjectsThatAreShownOneByOne)
{
    set(L"OSMODE", 0);
    type("LINE 1,1 4,1 \nLINE 6,2 6,5 \nLINE 1,7 INT\n");
    // No crossing is here, so the first object is kept and the prompt asks for the second. Drawn
    // longer, y = 1 and x = 6 meet in (6, 1).
    click(pixelOf(2, 1));
    EXPECT_NE(prompt().find("and "), std::string::npos);
    click(pixelOf(6, 4));
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{6, 1})) << "where they would meet if they were longer";
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, MeasuresTypedDistancesAlongThePathThatThePointerFollows)
{
    constexpr int rest = 100;
    type("LINE 1,1 9,1 \nLINE 3,8\n");
    move(pixelOf(9, 1));
    wait(rest);
    move(pixelOf(9, 2));
    // The pointer follows the upright way from the end at (9, 1), so 2.5 is counted from there and
    // gives (9, 3.5).
    move(pixelOf(9.05, 5));
    type("2.5\n\n");
    EXPECT_EQ(end(), (PlainPoint{9, 3.5}));
    type("LINE 3,8\n");
    move(pixelOf(3, 5));
    type("2\n\n");
    EXPECT_EQ(end(), (PlainPoint{3, 6})) << "else from the last point";

    newDrawing();
    type("ARC 6,2 7,3 8,2\nLINE 3,8\n");
    move(pixelOf(8, 2));
    wait(rest);
    move(pixelOf(8, 1));
    move(pixelOf(7.02, 1.02));
    // The arc has radius 1 around (7, 2). From its end at (8, 2) a length of pi goes half round,
    // through the bottom, to its start at (6, 2).
    type("3.14159265358979\n\n");
    EXPECT_EQ(end(), (PlainPoint{6, 2})) << "round the rest of the circle";
}

TEST_F(ObjectSnap, CountsPolarAnglesFromTheLastSegment)
{
    set(L"POLARMODE", 1);
    // The segment goes up at 45 degrees, and a right angle from it leads down at 45 degrees. On
    // that way through (3, 3) x and y add up to 6.
    type("LINE 1,1 3,3\n"); // the way on leads to the lower right
    const Pixel beside = pixelOf(5.05, 1);
    move(beside);
    click(beside);
    type("\n");
    EXPECT_NEAR(end().x + end().y, 6, 1e-9);
    set(L"POLARMODE", 0);
}

TEST_F(ObjectSnap, KeepsToAnglesAndStepsOfPolarTracking)
{
    // Settings carry over from one case to the next, so the order counts. With steps of 2 the 5.2
    // from (1, 1) becomes 6, which is x = 7. Then 0.53 radians, about 30.4 degrees, is drawn to
    // the added 30, and once POLARMODE drops the 4 it stays.
    const struct {
        const char* setUp;
        double x, y, atX, atY;
    } cases[] = {
        {"SNAPTYPE 1\nSNAPMODE 1\nPOLARDIST 2\n", 6.2, 1.02, 7, 1},
        {"SNAPMODE 0\nPOLARDIST 0\nPOLARMODE 4\nPOLARADDANG 30\n", 1 + 4 * std::cos(0.53),
         1 + 4 * std::sin(0.53), 4.4625, 2.9990},
        {"POLARMODE 0\n", 1 + 4 * std::cos(0.53), 1 + 4 * std::sin(0.53), 4.4513, 3.0222},
    };
    for (const auto& c : cases) {
        type(c.setUp);
        type("LINE 1,1\n");
        move(pixelOf(c.x, c.y));
        click(pixelOf(c.x, c.y));
        type("\n");
        // Tighter than elsewhere, since the last two cases differ by just 0.011 in x.
        constexpr double pixel = 0.008;
        EXPECT_NEAR(end().x, c.atX, pixel) << c.setUp;
        EXPECT_NEAR(end().y, c.atY, pixel) << c.setUp;
        type("ERASE L \n");
    }
    type("SNAPTYPE 0\nPOLARADDANG .\n");
}

TEST_F(ObjectSnap, TellsWatchersHowThePointCameAbout)
{
    struct Watcher : ZrEdInputPointMonitor {
        int history = 0, objects = 0, ways = 0;
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint& input,
                                            ZrEdInputPointMonitorResult&) override
        {
            // Other bits of the history are masked out, so that the cases can be compared with
            // these three alone.
            constexpr int here =
                PointHistory::ObjectSnapped | PointHistory::PolarTracked | PointHistory::ObjectTracked;
            history = input.history() & here;
            objects = input.keyPointEntities().length();
            ways = input.alignmentPaths().length();
            return Zorv::eOk;
        }
    } watcher;
    type("LINE 1,1 9,1 \nLINE 5,0 5,3 \n");
    // Added after the drawing commands, so the watcher sees the moves of the line below.
    currentInputPointManager()->addPointMonitor(&watcher);
    const struct {
        // The first place is the crossing of both lines, so two objects take part; the second is
        // on the level way from (3, 8), with one path and no object; the third is near nothing.
        double x, y;
        int history, objects, ways;
    } cases[] = {{5.03, 1.03, PointHistory::ObjectSnapped, 2, 0},
                 {8, 8.02, PointHistory::PolarTracked, 0, 1},
                 {8, 6, 0, 0, 0}};
    type("LINE 3,8\n");
    for (const auto& c : cases) {
        move(pixelOf(c.x, c.y));
        EXPECT_EQ(watcher.history, c.history) << c.x;
        EXPECT_EQ(watcher.objects, c.objects) << c.x;
        EXPECT_EQ(watcher.ways, c.ways) << c.x;
    }
    cancel();
    // The watcher lives in this function, so it has to be taken out before it ends, or the manager
    // would keep a pointer to nothing.
    currentInputPointManager()->removePointMonitor(&watcher);
}

TEST_F(ObjectSnap, FindsLinesOfHatchesWhereTheUserWantsThat)
{
    set(L"OSMODE", 1);
    type("PLINE 2,2 6,2 6,6 2,6 C\n-HATCH P\nU\n0\n1\nN\n4,4\n\nERASE 2,3.5 \n");
    for (const int isWanted : {0, 1}) {
        type("OSNAPHATCH " + std::to_string(isWanted) + "\nLINE 9,1\n");
        // The second click is one row higher, so the end of the line from the first round can't be
        // mistaken for that of the hatch.
        click(pixelOf(5.95, 3.05 + isWanted)); // away from the line before
        type("\n");
        // The hatch lines lie on whole numbers, so a taken end has no remainder in y.
        const double off = end().y - std::round(end().y);
        EXPECT_EQ(end().x == 6 && std::abs(off) < 1e-9, isWanted == 1) << end().x << ',' << end().y;
    }
    type("OSNAPHATCH 0\n");
    set(L"OSMODE", 4133);
}

// As parcels in maps have one.
TEST_F(ObjectSnap, FindsCornersOfFilledAreasWithABorder)
{
    set(L"OSMODE", 1);
    type("PLINE 2,2 6,2 6,6 2,6 C\n-HATCH P\nSOLID\nN\n4,4\n\nERASE 2,3.5 \n");
    const ZrDbObjectIdArray all = zr::entitiesOf(database()->modelSpaceId());
    // The outline has been erased, and the filled area was drawn last, so it is the last object of
    // the model.
    const ZrDbObjectId area = all[all.length() - 1];
    for (const bool hasBorder : {false, true}) {
        {
            // The inner block closes the area before REGEN and the click need it, as it is open
            // for writing here.
            const ZrDbObjectPointer<ZrDbHatch> hatch(area, ZrDb::kForWrite);
            ASSERT_TRUE(hatch);
            hatch->impHatch()->hasBorder = hasBorder;
        }
        type("REGEN\nLINE 9,1\n");
        click(pixelOf(5.95, 5.95));
        type("\n");
        EXPECT_EQ(end().x == 6 && end().y == 6, hasBorder) << end().x << ',' << end().y;
        type("ERASE L\n\n");
    }
    set(L"OSMODE", 4133);
}

TEST_F(ObjectSnap, TakesTypedPlacesToObjectsWhereTheUserWantsThat)
{
    // With 0 running snaps also take typed places, with 2 they don't, and with 1 a snap typed for
    // the point still counts. The point between two others is (5.48, 4.48), close to the line's
    // end, and has to stay as calculated.
    const struct {
        int osnapcoord;
        const char* typed;
        PlainPoint end;
    } cases[] = {{2, "5.48,4.48", {5.48, 4.48}},
                 {0, "5.48,4.48", {5.5, 4.5}},
                 {1, "_end 5.48,4.48", {5.5, 4.5}},
                 {0, "_non 5.48,4.48", {5.48, 4.48}},
                 {0, "m2p 5.48,2 5.48,6.96", {5.48, 4.48}}};
    type("LINE 5.5,4.5 8,8 \nOSMODE 1\n");
    for (const auto& c : cases) {
        type("OSNAPCOORD " + std::to_string(c.osnapcoord) + "\nLINE 1,1 " + c.typed + "\n\n");
        EXPECT_EQ(end(), c.end) << c.osnapcoord << ' ' << c.typed;
        type("ERASE L \n");
    }
    // A snap typed for the point finds nothing at (1, 7), so the command must ask again and not
    // start there.
    type("OSNAPCOORD 2\nOSMODE 4133\nLINE _end 1,7\n");
    EXPECT_EQ(prompt(), "First point: ") << "nothing is there";
}

TEST_F(ObjectSnap, CountsFromABasePointUntilThePointIsGiven)
{
    type("LINE 0,0 FROM 1,1\n");
    // Moving while the offset is awaited must not change the base. The point is then (1, 1) + (2,
    // 2), and the next @1,0 counts from that point, not from the base.
    move(pixelOf(6, 6)); // as long as the user thinks
    move(pixelOf(7, 5));
    type("@2,2 @1,0 \n");
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {3, 3}}, {{3, 3}, {4, 3}}}));
}

// Back along the line that it comes from, and past an end that lies askew.
TEST_F(ObjectSnap, TypedLengthsGoTowardsThePointer)
{
    set(L"OSMODE", 1);
    for (const bool ortho : {true, false}) {
        set(L"ORTHOMODE", ortho);
        type("ERASE ALL \nLINE 2,1 2,7 \nLINE 2,7\n");
        // The pointer is below the last point on the line that ends there, so 2 goes back down
        // from 7 to 5.
        move(pixelOf(2, 6));
        type("2\n\n");
        EXPECT_NEAR(end().y, 5, 1e-4);
    }
    set(L"ORTHOMODE", 1);
    type("LINE 7,3 9,3 \nLINE 2,2\n");
    // The pointer is next to the end at (7, 3), which lies askew from (2, 2). Ortho decides the
    // direction, so the length of 4 leads level to (6, 2).
    move(pixelOf(7, 2.95));
    type("4\n\n");
    EXPECT_EQ(end(), (PlainPoint{6, 2}));
}

// Resting there brings ways through it, which meet the line beside it nearer to the pointer.
TEST_F(ObjectSnap, CornersStayWhereTheUserAims)
{
    set(L"OSMODE", 1 + 0x20);
    type("PLINE 5,3 9,3 9,6 C\nLINE 4.998,1 4.998,5 \nLINE 0,0\n");
    Pixel p = pixelOf(5, 3);
    // Two pixels to the left and one up, so the line at 4.998 runs between the pointer and the
    // corner.
    p = {p.x - 2, p.y + 1};
    move(p);
    // Long enough for the place to be taken up for tracking, which adds ways through it that could
    // compete with the corner.
    wait(1000);
    click(p);
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{5, 3}));
    type("CIRCLE 9,3 0.005\n"); // smaller than a pixel, such as a post in a plan of fields
    // Tried from both sides, as the tiny circle crosses the edges right beside the corner, and
    // those crossings lie nearer or further depending on the side.
    for (const int beside : {-2, 2}) {
        type("LINE 0,0\n");
        p = pixelOf(9, 3);
        click({p.x + beside, p.y - beside});
        type("\n");
        EXPECT_EQ(end(), (PlainPoint{9, 3})) << beside;
    }
}
