/*
 * Checks how commands, mouse, trackpad, keys and module calls change the view of the current
 * viewport, in a window that is normally 1200 by 800 pixels. A test sends input through the
 * fixture's base class and then compares the view, a system variable, the picture or the printed
 * text with expected values. Steps within a test build on one another: a case usually starts from
 * the view that the case before it left, so moving or dropping one changes the numbers expected
 * after it. In typed commands a blank acts as Enter just as a line end does, so a trailing blank
 * before a line end gives the empty answer that ends a command.
 */
#include "database/coordinates.h"
#include "host/application.h"
#include "modules/views/viewport_info.h"
#include "modules/views/viewport_services.h"
#include "support/Drafting.h"
#include "support/own_home.h"
#include "support/pixels.h"

#include <array>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbHeader.h"
#include "geometry/corners.h"
#include "graphics/window.h"
#include "modules/views/view_services.h"
#include "pal/messages.h"
#include "viewports/view_scale.h"
#include "viewports/view_setup.h"
#include "viewports/viewport_info.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"
#include "views/zoom.h"
#include "window/view_change.h"
#include "window/zoom_requests.h"
#include "window/ZrApViewImp.h"

class Zoom : public Drafting
{
protected:
    // The base class has to be set up first, since the line is drawn by typing into the running
    // program.
    void SetUp() override
    {
        Drafting::SetUp();
        // Its box of 30 by 20 has the same 3:2 shape as the window, so extents fill it both ways.
        // The centre 15,10 and the height 20.15 expected in many tests come from this line.
        type("LINE\n0,0\n30,20\n\n");
    }
    // Compares with the view as the current viewport has it at this moment. The text in after is
    // shown on failure to tell which step went wrong. Tests that place the pointer pass a coarser
    // tolerance, as they can only be as exact as a pixel.
    void expectView(double height, double x, double y, const std::string& after, double tolerance = 1e-6)
    {
        const pview view = GetCurVP()->to_pview();
        EXPECT_NEAR(view.height, height, tolerance) << after;
        EXPECT_NEAR(view.centre.x, x, tolerance) << after;
        EXPECT_NEAR(view.centre.y, y, tolerance) << after;
    }
};

TEST_F(Zoom, ShowsWhatIsAskedFor)
{
    // The rows run in order and share one drawing, so "2x", "P" and the empty centre mean
    // something only after the row before. A window is widened to 3:2: from 0,0 to 10,5 the width
    // decides, and 10 / 1.5 gives a height of 20 / 3. The limits are 12 by 9, where the height
    // decides: 9 * (1 + 6 / 800) = 9.0675.
    const struct {
        const char* typed;
        double height, x, y;
    } cases[] = {
        {"ZOOM\nE\n", 20.15, 15, 10},   // three pixels of 800 round the drawing
        {"ZOOM\n2x\n", 10.075, 15, 10}, // of what is seen
        {"ZOOM\nP\n", 20.15, 15, 10},
        {"ZOOM\n0,0\n10,5\n", 20. / 3, 5, 2.5},
        {"ZOOM\nW\n10,10\n0,0\n", 10, 5, 5},
        {"ZOOM\n2\n", 4.5, 5, 5}, // of the limits, which are 9 high
        {"ZOOM\nC\n1,2\n3\n", 3, 1, 2},
        {"ZOOM\nC\n\n0.5x\n", 6, 1, 2},
        {"ZOOM\nL\n0,0\n2\n", 2, 1.5, 1},
        {"ZOOM\nnonsense\n1x\n", 2, 1.5, 1},
        {"-PAN\n10,0\n\n", 2, -8.5, 1},
        {"ZOOM\nS\n0.5x\n", 4, -8.5, 1},
        {"ERASE\nALL\n\nZOOM\nE\n", 9.0675, 6, 4.5}, // nothing is drawn: the limits
        {"ZOOM\nW\n3,3\n3,3\n0,0\n6,8\n", 8, 3, 4},  // one point is no window
    };
    for (const auto& [typed, height, x, y] : cases) {
        type(typed);
        expectView(height, x, y, typed);
    }
}

TEST_F(Zoom, FindsEarlierViewsAgain)
{
    // Leaves three views with heights 8, 4 and 2 to walk through, all centred on 1,1.
    type("ZOOM\nC\n1,1\n8\nZOOM\n2x\nZOOM\n2x\n");
    // The second step forward from 2 finds nothing ahead and leaves the view as it is. The last
    // row zooms within a running LINE, and 2 becomes 1.
    for (const auto& [typed, height] : {std::pair("VIEWBACK\n", 4.),
                                        {"VIEWBACK\n", 8.},
                                        {"VIEWFORWARD\n", 4.},
                                        {"VIEWFORWARD\n", 2.},
                                        {"VIEWFORWARD\n", 2.},
                                        {"LINE\n1,1\n'ZOOM\n2x\n2,2\n\n", 1.}}) {
        type(typed);
        expectView(height, 1, 1, typed);
    }
    // More zooms than are remembered: the steps back that follow must end at the twentieth, not at
    // the first view.
    for (int i = 0; i < 25; ++i)
        type("ZOOM\n0.5x\n");
    for (int i = 0; i < 19; ++i) {
        // Empties what has been printed, so that the check below sees the answer to this one step
        // alone.
        said();
        type("VIEWBACK\n");
        EXPECT_FALSE(hasSaid("There is no earlier view.")) << i;
    }
    type("VIEWBACK\n");
    EXPECT_TRUE(hasSaid("There is no earlier view."));
}

TEST_F(Zoom, WalksOnFromWhereItWasTakenBackTo)
{
    // The circle bounds what U can take back later: however many view changes in a row it undoes,
    // it ends at the height of 4 that was seen when the circle was drawn.
    type("ZOOM C 1,1 8\nZOOM 2x\nCIRCLE 1,1 1\nZOOM 2x\n");
    // ZOOM P leaves nothing ahead, so VIEWFORWARD stays at 4, whereas VIEWBACK can be walked
    // forward again. A zoom undone by U is not offered ahead either: the last VIEWFORWARD stays at
    // 4 instead of going to 2.
    for (const auto& [typed, height] : {std::pair("ZOOM P\n", 4.),
                                        {"VIEWFORWARD\n", 4.},
                                        {"VIEWBACK\n", 8.},
                                        {"VIEWFORWARD\n", 4.},
                                        {"ZOOM 2x\nU\n", 4.},
                                        {"VIEWBACK\n", 8.},
                                        {"VIEWFORWARD\n", 4.},
                                        {"VIEWFORWARD\n", 4.}}) {
        type(typed);
        expectView(height, 1, 1, typed);
    }
}

TEST_F(Zoom, ShrinksThePictureFromFarAway)
{
    // REGEN makes the kept picture fit the extents, so the test starts from a known one. The text
    // it prints is dropped before the zooms that must do without regenerating.
    type("ZOOM E\nREGEN\n");
    said();
    type("ZOOM 0.01x\nZOOM C 18,12 5\n");
    EXPECT_FALSE(hasSaid("Regenerating"));
    const Imvel::Image seen = picture();
    // The line passes through 18,12, which is now the middle of the window, so it must cross row
    // 400 near column 600. Column 650 serves as background: with a slope of 2/3 the line is some
    // 33 rows away there.
    const auto* const middle = seen.row(400);
    EXPECT_TRUE(std::any_of(middle + 595, middle + 605, [&](auto pixel) { return pixel != middle[650]; }));
    // Picking must work as well in a picture that was only scaled: the click selects the line, and
    // ERASE takes the selection without asking.
    click({600, 400});
    type("ERASE\n");
    EXPECT_TRUE(hasSaid("1 found"));
    type("U\n");

    // An endless line has no ends that a kept picture could hold, so going a hundred times farther
    // away needs a new one.
    type("XLINE 0,0 3,2 \nZOOM E\nREGEN\n"); // it is kept no farther than the picture goes
    said();
    type("ZOOM 0.01x\n");
    EXPECT_TRUE(hasSaid("Regenerating"));
}

// The picture is drawn anew once the wheel rests, and says so below what was asked.
TEST_F(Zoom, AsksAgainBehindWhatItSays)
{
    // PLINE is left waiting for its next point, so there is a question that the message could push
    // away.
    type("TEXT 0,0 100 0 LX 1\n\nZOOM E\nPLINE\n1,1\n");
    const std::string asked = prompt();
    said();
    for (int i = 0; i < 15; ++i)
        wheel({600, 400}, 1);
    // Long enough for the wheel to count as resting; before that no new picture is due.
    wait(1100);
    EXPECT_TRUE(hasSaid("Regenerating"));
    EXPECT_EQ(prompt(), asked);
}

TEST_F(Zoom, MeasuresTheDrawingAnew)
{
    // The new line is smaller than the erased one, so the extents in the header must shrink. They
    // would still reach to 30,20 if they were only ever extended.
    type("ERASE ALL \nLINE 1,1 3,2 \nZOOM E\n");
    EXPECT_EQ(activeHeader()->extmax(), ZrGePoint3d(3, 2, 0));
    EXPECT_EQ(activeHeader()->extmin(), ZrGePoint3d(1, 1, 0));
}

// Whoever has drawn beyond the window wants to see it while he goes on.
TEST_F(Zoom, ShowsAPolylineThatIsBeingDrawn)
{
    type("PLINE\n0,0\n3000,0\n'ZOOM\nE\n");
    // The polyline is 3000 wide and flat, so the width of the view decides, and it is the height
    // times the aspect ratio.
    const double width = GetCurVP()->to_pview().height * GetCurVP()->settings().aspectRatio;
    EXPECT_GT(width, 3000);
    EXPECT_LT(width, 3500);
    // The finished polyline is erased, and the view must return to the first line, about 20 high.
    // A height above 50 would mean that the points of the polyline still count.
    type("0,10\n\nERASE\nL\n\nZOOM\nE\n"); // a finished one counts no longer
    EXPECT_LT(GetCurVP()->to_pview().height, 50);
}

TEST_F(Zoom, ShowsMarksOfPointsWhole)
{
    // The points are 100 apart. Marks that reach 10 beyond them at both ends make 120, and the
    // margin comes on top.
    type("POINT 0,0\nPOINT 0,100\nPDMODE 34\nPDSIZE 10\nZOOM E\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 120);
    // A negative PDSIZE is a percentage of the window's height, so the marks grow with the view
    // that has to hold them: h = 100 + 2 * 0.1 * h gives 125, not 120.
    type("PDSIZE -10\nZOOM E\n");
    EXPECT_GT(variable<double>(L"VIEWSIZE"), 124);
    // Plain dots take no room, which leaves 100 and the margin, 100.75.
    type("PDMODE 0\nZOOM E\n");
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 102);
}

// From above a flat drawing lies where it does without perspective.
TEST_F(Zoom, SeesTheSameInPerspective)
{
    type("ZOOM C 12,4 16\n");
    // Gives the pixels at which both ends of the line appear after the typed commands. Whole
    // pixels can be compared exactly between parallel and perspective views, where heights alone
    // would not show a shift.
    const auto seen = [this](const char* typed) { // pixels
        type(typed);
        const ZrGePoint3d start = GetCurVP()->cvwtd({0, 0, 0}), end = GetCurVP()->cvwtd({30, 20, 0});
        const ZrPoint<int> from = GetCurVP()->displayToPixel({start.x, start.y});
        const ZrPoint<int> to = GetCurVP()->displayToPixel({end.x, end.y});
        return std::array{from.x, from.y, to.x, to.y};
    };
    // The order matters, since each call starts from the view of the one before: height 16, then
    // 8, then 8 moved aside.
    const auto whole = seen(""), near = seen("ZOOM 2x\n"), aside = seen("-PAN 1,0 \n");
    // Two steps back undo the pan and the zoom, so perspective is switched on at the first of the
    // three views, and the same steps are then repeated.
    EXPECT_EQ(seen("ZOOM P\nZOOM P\nPERSPECTIVE 1\n"), whole);
    EXPECT_EQ(seen("ZOOM 2x\n"), near);
    EXPECT_EQ(seen("-PAN 1,0 \n"), aside);
    type("PERSPECTIVE 0\n");
    expectView(8, 11, 4, "PERSPECTIVE 0");

    // The eye stands outside of what it looks at.
    type("LINE 30,0,0 30,0,20 \nVPOINT 1,-1,1\n");
    // Tests the free ends of both lines. Being inside the window is not enough, because a point
    // behind the eye can also be projected to coordinates within it.
    const auto expectAll = [&](const char* typed) {
        type(typed);
        const ViewProjection& projection = GetCurVP()->projection();
        const DisplayRect& window = GetCurVP()->scale().window;
        for (const ZrGePoint3d& corner :
             {ZrGePoint3d(0, 0, 0), ZrGePoint3d(30, 20, 0), ZrGePoint3d(30, 0, 20)}) {
            const ZrGePoint3d place = projection.toDisplay(corner);
            EXPECT_TRUE(!projection.isBehindEye(corner) &&
                        window.contains({place.x, place.y, place.x, place.y}))
                << typed << corner.x << ' ' << corner.z;
        }
    };
    // The zoom by 4x loses part of the drawing first, so that ZOOM E has something to do. The
    // named views must show all by themselves.
    for (const char* const typed :
         {"PERSPECTIVE 1\n", "ZOOM 4x\nZOOM E\n", "-VIEW FRONT\n", "-VIEW TOP\n", "-VIEW NEISO\n"})
        expectAll(typed);

    // A longer lens shows less from the same place.
    const ZrGePoint3d eye = GetCurVP()->projection().eye();
    // The default lens of 50 is replaced by one of 100, so half as much is seen while the eye
    // keeps its place. ZOOM P must bring the lens back as well.
    const double height = variable<double>(L"VIEWSIZE");
    type("LENSLENGTH 100\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height / 2, 1e-9);
    EXPECT_TRUE(GetCurVP()->projection().eye().isEqualTo(eye));
    type("ZOOM P\n");
    EXPECT_NEAR(variable<double>(L"LENSLENGTH"), 50, 1e-9);

    // Also where the view before was seen in a narrower viewport.
    const ZrGePoint3d before = GetCurVP()->projection().eye();
    type("-VPORTS 2 V\n");
    EXPECT_TRUE(GetCurVP()->projection().eye().isEqualTo(before)) << "it may stand in a room";
    // The zoom is recorded in the narrow viewport but taken back in the full window. The eye must
    // return to its old place although the shape of the viewport has changed in between.
    type("ZOOM 0.5x\n-VPORTS SI\nZOOM P\n");
    EXPECT_TRUE(GetCurVP()->projection().eye().isEqualTo(before));
}

// The eye comes nearer, and what stands before or behind its target had slipped aside.
TEST_F(Zoom, CentresOnAPlaceAtAnyDepthInPerspective)
{
    // The place used below lies 6 above the ground, so it is not at the depth of the target in
    // this slanting view.
    type("VPOINT 1,-2,1\nPERSPECTIVE 1\n");
    // Absolute heights, nearer and farther, and a relative one: changing the height moves the eye,
    // so the centre has to be found for the new eye position.
    for (const char* const height : {"8\n", "3\n", "20\n", "2x\n"}) {
        type(std::string("ZOOM C 20,15,6 ") + height);
        const pview& view = GetCurVP()->settings().view;
        // Projected with the view as it is after the zoom, so the place must appear exactly in the
        // middle for the new eye.
        const ZrGePoint3d place = GetCurVP()->projection().toDisplay(ZrGePoint3d(20, 15, 6));
        EXPECT_NEAR(place.x, view.centre.x, 1e-9) << height;
        EXPECT_NEAR(place.y, view.centre.y, 1e-9) << height;
    }
}

// The box round a diagonal has corners where nothing is.
TEST_F(Zoom, FillsSlantingViews)
{
    newDrawing();
    type("LINE 0,0,0 1,1,0 \nLINE 9,9,0 10,10,0 \n-VIEW SWISO\n");
    // Seen from the southwest at an elevation of 35.26 degrees, the diagonal of 14.14 is
    // foreshortened to 8.16 high. The empty corners 10,0 and 0,10 of the box would lie 14.14 apart
    // sideways and ask for 14.14 / 1.5 = 9.43, beyond the tolerance of 2 percent.
    const double length = 10 * std::sqrt(2) * std::sin(std::atan(std::sqrt(0.5))); // it stands upright
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), length, 0.02 * length);
    type("ZOOM 0.5x\nZOOM E\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), length, 0.02 * length);
}

// With the north of the world slanting in the picture, as surveyors and builders turn their plans.
TEST_F(Zoom, FillsTurnedPlans)
{
    // In the turned view the rectangle of 90 by 60 has just the shape of the window. The line of
    // the fixture lies within it, so it does not change the result.
    type("UCS Z 30\nPLAN C\nPLINE 0,0 90,0 90,60 0,60 C\n");
    const auto fills = [this] {
        type("ZOOM E\n");
        const double height = variable<double>(L"VIEWSIZE");
        // With the margin 60.45 is expected. The upright box in world axes is 107.9 by 97.0 and
        // could not give less than 63.
        return height > 60 && height < 63;
    };
    EXPECT_TRUE(fills());
    // The same outline within a block must be measured by its contents, not by the corners of a
    // box round the block.
    type("-BLOCK PLAN\n0,0\nALL\n\n-INSERT PLAN\n0,0 1 1 0\n");
    EXPECT_TRUE(fills());
    // The long line is on a layer that is switched off. Layer 0 is made current again first, and
    // what cannot be seen must not count.
    type("-LAYER M HIDDEN\n\nLINE 0,0 0,200 \n-LAYER S 0 OFF HIDDEN\n\n");
    EXPECT_TRUE(fills());
    type("UCS W\nPLAN W\nUCS Z 30\nPLAN C\n"); // which shows all
    EXPECT_LT(variable<double>(L"VIEWSIZE"), 63);
}

TEST_F(Zoom, FindsSinglePointsInTurnedPlans)
{
    type("UCS Z 30\nPLAN C\n");
    for (int i = 1; i <= 20; ++i) { // rounded another way once they are turned
        // Large coordinates with many digits, so that turning them there and back is likely to
        // leave a tiny difference.
        const std::string place = std::to_string(i * 41234.567) + "," + std::to_string(i * 37654.321);
        type("ERASE ALL \nPOINT " + place + "\nZOOM E\n");
        // A single point has no size and gets a view 1 high. The comparison is exact: a rounding
        // difference taken for a box would give another height.
        EXPECT_EQ(variable<double>(L"VIEWSIZE"), 1) << place;
    }
}

// Labels of radii had been cut off: they would lie elsewhere if the dimension itself were turned.
TEST_F(Zoom, ShowsAllOfDimensionsInTurnedPlansAndSymbols)
{
    for (const std::string turned :
         {"UCS Z 115\nPLAN C\n", "-BLOCK SIZE\n0,0\nALL\n\n-INSERT SIZE\n0,0 1 1 115\n"}) {
        // Builds the drawing afresh for each measurement, so that neither the first line nor the
        // previous dimension counts. The argument is typed after the dimension is made and before
        // anything is turned.
        const auto heightOf = [&](const std::string& radius) {
            newDrawing();
            type("(entmake '((0 . \"DIMENSION\") (70 . 4) (10 9 5.5 0) (15 10.2 5.5 0)))\n" + radius +
                 turned + "ZOOM E\n");
            return variable<double>(L"VIEWSIZE");
        };
        // Exploded, the dimension consists of plain lines and text whose extents are known
        // directly; the whole dimension must need the same height.
        EXPECT_NEAR(heightOf(""), heightOf("EXPLODE ALL\n\n"), 1e-6) << turned;
    }
}

// Corners of what is seen are no places of the drawing.
TEST_F(Zoom, TakesCornersWhereTheUserClicks)
{
    constexpr double pixel = 0.01;
    set(L"OSMODE", 1);
    for (const char* const typed : {"ZOOM\n", "ZOOM\nW\n", "-VIEW\nW\nPart\n"}) {
        type("ZOOM\nC\n0,0\n8\n");
        type(typed);
        // One pixel is 0.01 here, so the clicks are 0.04,0.04 and 3.04,2.04: height 2 and centre
        // 1.54,1.04. A snap to 0,0 would give 2.04 and 1.52,1.02.
        click({604, 396}); // beside the end of the line at 0,0
        click({904, 196});
        // This command only stores the window under a name, so it has to be restored before the
        // view can be compared.
        if (typed[0] == '-')
            type("-VIEW\nR\nPart\n");
        expectView(2, 1.54, 1.04, typed, pixel);
    }
}

TEST_F(Zoom, LeavesLockedViewsAlone)
{
    type("LAYOUT S Layout1\nMSPACE\nZOOM C 2,2 0.5xp\n");
    const pview view = GetCurVP()->to_pview();
    const ViewportSettings& frame = GetCurVP()->settings();
    // At 0.5xp one unit of the drawing is half a unit on the sheet, so the view is twice as high
    // as its frame.
    EXPECT_NEAR(view.height, 2 * (frame.upperRight.y - frame.lowerLeft.y), 1e-6);
    // The lock is set from the sheet, then the viewport is entered again. Command, module call and
    // wheel must all leave the view as it is.
    type("PSPACE\n-VPORTS LOCK ON ALL \nMSPACE\nVIEWBACK\n");
    inApplication([] { zredZoomAuto(ZoomAuto::Window, 0, 0, 1, 1); });
    expectView(view.height, 2, 2, "locked");
    said();
    wheel({600, 400}, 1);
    expectView(view.height, 2, 2, "locked");
    EXPECT_EQ(said(), "") << "the user may be typing";
}

// Zooms in a row are one step for U.
TEST_F(Zoom, IsTakenBack)
{
    const pview before = GetCurVP()->to_pview();
    // U must go back past both zooms to the view before them, and REDO must bring both again:
    // 20.15 / 2 = 10.075.
    type("ZOOM\nE\nZOOM\n2x\nU\n");
    expectView(before.height, before.centre.x, before.centre.y, "U");
    type("REDO\n");
    expectView(10.075, 15, 10, "REDO");
    // The circle ends the row of zooms, so that U takes back the last one only.
    type("CIRCLE 1,1 1\nZOOM 2x\n");
    said();
    type("U\n");
    EXPECT_FALSE(hasSaid("Regenerating")) << "the kept picture serves again";
}

// Wheel and middle button. The window is 1200 by 800 pixels.
TEST_F(Zoom, FollowsThePointer)
{
    constexpr double pixel = 0.01;
    const std::string line = "LINE\n1,1\n2,2\n\n"; // else U takes all zooms before it too
    type("ZOOM\nC\n0,0\n8\n" + line);
    // One notch changes the height by a factor of 1.6, here from 8 to 5.
    wheel({600, 400}, 1);
    expectView(5, 0, 0, "closer", pixel);
    // At the corner any error in keeping the place under the pointer is largest, so coming back
    // would show it.
    wheel({1199, 0}, 2);
    wheel({1199, 0}, -2);
    expectView(5, 0, 0, "there and back", pixel);
    // The pointer is 300 right of and 200 above the middle, at 1.875,1.25. At the new height that
    // is an offset of 3,2, so the centre becomes -1.125,-0.75.
    wheel({900, 200}, -1);
    expectView(8, -1.125, -0.75, "the place under the pointer stays", pixel);
    // The wheel has to come to rest before U can take all its turns back as one step.
    wait(1000);
    type("U\n");
    expectView(8, 0, 0, "U");

    // The picture follows the pointer, so the centre goes the other way: 100 pixels to the right
    // move it by -1.
    drag({600, 400}, {700, 400}, MouseButton::Middle);
    expectView(8, -1, 0, "drag", pixel);
    type(line);
    wheel({600, 400}, 1);
    type(line + "U\n"); // only the line
    EXPECT_NEAR(GetCurVP()->to_pview().height, 5, pixel);
    type("U\n");
    expectView(8, -1, 0, "U after U", pixel);

    Driver& user = host().driver();
    // Control has to be down before the button is pressed. The view then moves by steps as long as
    // the button is held, here by 0.2 in each of two.
    user.hold(zr::Key::Control);
    user.press({600, 400}, MouseButton::Middle);
    user.move({700, 400});
    wait(120);
    expectView(8, -1.4, 0, "it goes on by itself, here twice", pixel);
    user.lift({700, 400}, MouseButton::Middle);
    user.release(zr::Key::Control);
    wait(120);
    expectView(8, -1.4, 0, "until the button is up", pixel);
}

TEST_F(Zoom, PansWhileTheSpaceBarIsHeld)
{
    constexpr double pixel = 0.01;
    type("ZOOM C 0,0 8\n");
    Driver& user = host().driver();
    move({600, 400});
    user.hold(zr::Key::Space);
    // The key has to be held for a while before it pans instead of typing a blank.
    wait(300);
    user.hold(zr::Key::Space); // as keys repeat
    move({700, 400});
    user.release(zr::Key::Space);
    move({900, 400});
    expectView(8, -1, 0, "held", pixel);
    // The blank must not also reach the command line, where it would repeat the last command.
    EXPECT_EQ(prompt(), "Command: ");

    user.hold(zr::Key::Space);
    wait(300);
    key(zr::Key::Escape); // the release may have gone to another program
    move({700, 400});
    expectView(8, -1, 0, "ended by a key", pixel);
    user.release(zr::Key::Space);

    type("ZOOM");
    // The next characters come before the key is up, so it must count as the blank between ZOOM
    // and 2x.
    user.hold(zr::Key::Space);
    type("2x");
    user.release(zr::Key::Space); // late, as fast fingers do
    type("\n");
    expectView(4, -1, 0, "typed", pixel);

    set(L"SPACEPAN", 0);
    user.hold(zr::Key::Space);
    wait(300);
    // With SPACEPAN off the key repeats the last command, so another question appears although it
    // is still held.
    EXPECT_NE(prompt(), "Command: ") << "it answers at once";
    user.release(zr::Key::Space);
    set(L"SPACEPAN", 1);
}

TEST_F(Zoom, TakesTheViewAlongWithASelectionWindow)
{
    constexpr double pixel = 0.01;
    type("ZOOM C 0,0 8\n");
    press({600, 100});
    move({900, 300});
    wait(600); // a drag, no click
    expectView(8, 0, 0, "inside", pixel);
    // Ten pixels beyond the right edge. The view moves on by 0.2 per step while the pointer stays
    // there, and stops once it is inside again.
    move({1210, 300});
    wait(100);
    expectView(8, 0.4, 0, "two steps to the right", pixel);
    move({900, 300});
    wait(100);
    expectView(8, 0.4, 0, "back inside", pixel);
    move({900, 810});
    wait(50);
    expectView(8, 0.4, -0.2, "down", pixel);
    lift({900, 810});
    wait(100);
    expectView(8, 0.4, -0.2, "until the button is up", pixel);
}

// As hosts hand over what two fingers do.
TEST_F(Zoom, FollowsATrackpad)
{
    struct {
        int x = 600, y = 400;
        unsigned flags = 0;
        double right = 0, down = 0;
        int device = 4;
    } event;
    constexpr unsigned scroll = 10836, pinch = 10837, otherWay = 0x80000;
    const auto send = [&](unsigned message, unsigned long long wParam, long long lParam) {
        // The numbers are copied, but lParam can be the address of event, which has to live until
        // the message is handled. The wait lets that happen before the test looks at the view or
        // changes the event.
        host().driver().then([=] {
            long long result = 0;
            ZrApViewImp::getImp(curView())->routeMessage(nullptr, message, wParam, lParam, result);
        });
        wait(0);
    };
    const auto sendEvent = [&] { send(scroll, 0, reinterpret_cast<long long>(&event)); };
    constexpr double pixel = 0.01;
    type("ZOOM\nC\n0,0\n8\n");
    // The height is 8, so 100 to the right moves the centre by 1 and 50 upwards by 0.5.
    event.right = 100;
    event.down = -50;
    sendEvent();
    expectView(8, 1, 0.5, "pan", pixel);
    event.flags = otherWay;
    // With this flag the vertical movement zooms instead of panning.
    event.down = 100;
    sendEvent();
    const double closer = GetCurVP()->to_pview().height;
    EXPECT_NEAR(closer, 8 / 2.012, pixel);    // ZOOMFACTOR 60
    // The high word of wParam is -1 as a signed 16-bit number. In lParam the row 400 is in the
    // high word and the column 600 in the low one.
    send(pinch, 0xFFFF0000, 400 << 16 | 600); // one back: by a little only
    EXPECT_GT(GetCurVP()->to_pview().height, closer);
    EXPECT_LT(GetCurVP()->to_pview().height, closer * 1.2);
}

TEST_F(Zoom, GoesFromScaleToScaleOnASheet)
{
    addSheetViewport();
    set(L"TILEMODE", 0);
    type("MSPACE\nZOOM 1XP\n");
    const auto wheelTo = [&](int notches) {
        wheel({600, 400}, notches);
        return variable<double>(L"CANNOSCALEVALUE");
    };
    // On a sheet the wheel goes to the next scale of the list rather than by a factor of 1.6: from
    // 1 to 0.5, which doubles the height from 3 to 6.
    EXPECT_EQ(wheelTo(-1), 0.5);
    EXPECT_NEAR(GetCurVP()->to_pview().height, 6, 1e-6); // 3 units high
    EXPECT_EQ(wheelTo(1), 1);
    EXPECT_NEAR(GetCurVP()->to_pview().height, 3, 1e-6);
    const Pixel side{250, 600}; // in the view, beside its middle
    // Pixels of the display count their rows from the bottom, those of the mouse from the top,
    // hence 799 minus the row.
    const auto underPointer = [&] { return GetCurVP()->pixelToDisplay({side.x, 799 - side.y}); };
    const ZrGePoint2d place = underPointer();
    wheel(side, 1);
    EXPECT_LT(underPointer().distanceTo(place), 0.01);
    wheel(side, -1);
    type("CANNOSCALE 100:1\n");
    // There is no larger scale to go to, so the last one stays.
    EXPECT_EQ(wheelTo(1), 100) << "the largest one";
    type("ZOOM 1XP\nCANNOSCALE 1:1\n");
    set(L"ANNOSCALEZOOM", 0);
    // With ANNOSCALEZOOM off the scale stays at 1 and the usual factor applies: 3 / 1.6 = 1.875.
    EXPECT_EQ(wheelTo(1), 1);
    EXPECT_NEAR(GetCurVP()->to_pview().height, 3 / 1.6, 1e-6);
    set(L"ANNOSCALEZOOM", 1);
}

TEST_F(Zoom, TakesTheBoxThatIsMovedOverAllOfTheDrawing)
{
    constexpr double pixel = 0.05;
    type("ZOOM C 10,10 8\nZOOM D\n");
    move({600, 400});
    key(zr::Key::Enter);
    // The box keeps the height of 8 and follows the pointer, which is at the middle of all that is
    // shown, 15,10.
    expectView(8, 15, 10, "moved", pixel);
    type("ZOOM P\n");
    expectView(8, 10, 10, "P", pixel);

    type("ZOOM D\n");
    move({600, 400});
    // The box is 12 wide, so its left side stays at 9. The pointer moves 40 pixels, from 15 to 14,
    // which halves the width to 14 - 9 = 5 and gives 10 in all, or 10 / 1.5 high.
    click({600, 400}); // from here on its left side stays, the pointer is in the middle
    move({560, 400});
    key(zr::Key::Enter);
    expectView(10 / 1.5, 14, 10, "resized", pixel);
    const pview view = GetCurVP()->to_pview();

    type("ZOOM D\n");
    move({600, 400});
    key(zr::Key::Escape);
    EXPECT_EQ(GetCurVP()->to_pview().height, view.height);
}

TEST_F(Zoom, KeepsThePictureWhenTheWindowChangesItsSize)
{
    type("LINE 0,0 10,5 \nZOOM E\n");
    for (const Pixel size : {Pixel{600, 400}, Pixel{1200, 800}}) {
        host().driver().then([&] { host().windows().resize(size.x, size.y); });
        // The resize refers to size by reference, so it has to be done before the loop goes on.
        wait(1);
        const Imvel::Image kept = picture();
        ASSERT_EQ(kept.width(), size.x);
        // A newly drawn picture is the measure: the one kept through the resize may differ only in
        // a few pixels along the line.
        type("REGEN\n");
        EXPECT_LT(differentPixels(kept, picture()), size.x) << "not just the steps of the line differ";
    }
}

TEST_F(Zoom, ServesModules)
{
    type("ZOOM C 1,2 10\n");
    inApplication([&] {
        calc_newview(1);
        expectView(10 + 6 * 10. / 800, 1, 2, "three pixels on each side");
        // Sets the height back by hand, past the margin just added, so that the next call has a
        // round value to store.
        GetCurVP()->settings().view.height = 10;
        pview before;
        extendCurrentView(before);
        expectView(20.15, 15, 10, "extended");
        EXPECT_EQ(before.height, 10);
        restoreCurrentView(before);
        expectView(10, 1, 2, "restored");
        // Starts from the current view, so only the height differs. The view already holds the
        // whole drawing, and extending must then leave it alone.
        ViewChange far;
        far.view.height = 100;
        far.showUnrecorded();
        extendCurrentView(before);
        expectView(100, 1, 2, "never closer");
    });
    type("ERASE ALL \n");
    inApplication([] {
        double corner[4];
        // An empty drawing has no extents, and the result says so.
        EXPECT_FALSE(getextfast(&corner[0], &corner[1], &corner[2], &corner[3]));
    });
}

TEST_F(Zoom, EndsWithWhatIsKeptWhileNothingCanBeDrawnAnew)
{
    // The open LINE with ZOOM inside it keeps the program from regenerating, so zooming and
    // panning have to make do with the picture that is there.
    type("ZOOM C 15,10 8\nREGEN\nLINE 1,1 'ZOOM\n");
    said();
    for (int i = 0; i < 20; ++i)
        wheel({600, 400}, -1);
    drag({300, 400}, {900, 400}, MouseButton::Middle);
    EXPECT_EQ(said(), "");
    const ViewScale& scale = GetCurVP()->scale();
    EXPECT_GT(scale.window.height(), 8);
    // The window has to fit into the kept sheet in both directions, so the narrower one limits it;
    // a width divided by 1.5 is the height that belongs to it.
    EXPECT_GE(scale.window.height(), 0.99 * std::min(scale.sheet.height(), scale.sheet.width() / 1.5));
    cancel();
}

TEST_F(Zoom, IsToldToApplications)
{
    type("ZOOM C 1,2 10\n");
    inApplication([] {
        ZREDVIEWPORTINFO info;
        ASSERT_TRUE(zredGetCurrentViewportData(&info));
        EXPECT_EQ(info.number, 2);
        EXPECT_EQ(info.height, 10);
        EXPECT_NEAR(info.xMax - info.xMin, 15, 0.1);
        EXPECT_EQ(info.pixelHeight, 800);
        EXPECT_NEAR(info.pixelsPerUnit[1], 80, 0.2);
        ZrGePoint3d corners[4];
        ASSERT_TRUE(zredGetViewportBoundsInWCS(corners[0], corners[1], corners[2], corners[3]));
        // The view is 15 by 10 round 1,2. The corners come as lower left, upper right and upper
        // left, not in the order round the rectangle.
        EXPECT_LT(corners[0].distanceTo({-6.5, -3, 0}), 0.1);
        EXPECT_LT(corners[1].distanceTo({8.5, 7, 0}), 0.1);
        EXPECT_LT(corners[2].distanceTo({-6.5, 7, 0}), 0.1);
        EXPECT_FALSE(zredGetViewportData(nullptr, &info));
    });
}

TEST_F(Zoom, FollowsThePointerWhileAButtonIsHeld)
{
    constexpr double pixel = 0.01;
    // The empty answer starts zooming by dragging. One pixel is 0.025 here, which the numbers for
    // panning below rest on.
    type("ZOOM C 15,10 20\nZOOM\n\n");
    drag({600, 600}, {600, 200});
    expectView(10, 15, 10, "up by half of the window", pixel);
    drag({600, 200}, {600, 600});
    expectView(20, 15, 10, "and down", pixel);
    drag({600, 400}, {640, 400}, MouseButton::Middle);
    expectView(20, 14, 10, "the middle button pans", pixel);
    key(zr::Key::Enter);
    drag({600, 600}, {600, 200}); // a window at the prompt
    cancel();
    expectView(20, 14, 10, "ended", pixel);

    type("PAN\n");
    // Down by 80 pixels, so the centre goes up by 80 * 0.025 = 2.
    drag({600, 400}, {600, 480});
    key(zr::Key::Escape);
    expectView(20, 14, 12, "PAN", pixel);
    type("ZOOM P\n");
    expectView(20, 14, 10, "P", pixel);
}

TEST_F(Zoom, FollowsRequestsOfPrograms)
{
    type("ZOOM C 6,4 8\n");
    const auto request = [&](const std::function<void(CPkZoom&)>& ask) {
        inApplication([&] { ask(*GetPkZoomObj(GetCurVP())); });
        // No request may be left pending once the application's call has ended.
        EXPECT_FALSE(check_zoom()); // the waiting command has carried it out
    };
    request([](CPkZoom& zoom) { zoom.ZorvZoom({300, 200, 900, 600}); }); // the middle half
    expectView(4, 6, 4, "a window", 0.02);
    request([](CPkZoom& zoom) { zoom.ZorvPan({-1, 0}); });
    expectView(4, 7, 4, "to the right", 0.02);
    // Far more than the sheet allows, so the movement has to stop at its left edge. The sign works
    // the other way round than in the call above.
    request([](CPkZoom& zoom) { zoom.ZorvPanLogical(-2000000000, 0); }); // ends with the sheet
    EXPECT_NEAR(GetCurVP()->scale().window.xMin, GetCurVP()->scale().sheet.xMin, 0.01);
    // Rows count from the bottom here: 0 to 400 is the lower half of a view from 2 to 6, so the
    // middle becomes 3.
    inCommand([] { pkzoom(0, 0, 600, 400); });
    expectView(2, GetCurVP()->to_pview().centre.x, 3, "at once", 0.02);
}

TEST_F(Zoom, EndsWithTheKeptPictureWhereTheUserWantsNoRegeneration)
{
    type("ZOOM C 6,4 8\nRTREGENAUTO 0\n");
    // Many more notches than are needed to reach the edge of the kept picture; without
    // regenerating the view has to stop there.
    for (int i = 0; i < 200; ++i)
        wheel({600, 400}, -1);
    const ViewScale& scale = GetCurVP()->scale();
    EXPECT_NEAR(scale.window.height(), scale.sheet.height(), scale.sheet.height() / 100);
    type("RTREGENAUTO 1\n");
}

TEST_F(Zoom, ReturnsToViewsWithNames)
{
    // The name is stored in capitals and asked for in small letters, which must find the same
    // view.
    type("ZOOM C 3,4 5\n-VIEW S HERE\n-VIEW W PART\n0,0 15,10\nZOOM E\n-VIEW R here\n");
    expectView(5, 3, 4, "restored");
    type("UCS 2,2 \n-VIEW S TURNED\nUCS W\n-VIEW R TURNED\n");
    EXPECT_EQ(csps->origin().x, 2);
    // This view was stored in world coordinates, so restoring it must also leave the turned system
    // behind.
    type("-VIEW R PART\n");
    EXPECT_EQ(csps->origin().x, 0);
    expectView(10, 7.5, 5, "the window");
    type("-VIEW R TURNED\nZOOM 2x\nUCS W\n");
    inApplication([] { zrInternalZoomPrevious(); });
    EXPECT_EQ(csps->origin().x, 2) << "its coordinate system";
    type("UCS W\n-VIEW F\n");
    EXPECT_EQ(GetCurVP()->to_pview().direction, ZrGeVector3d(0, -1, 0));
    // From the front the line is flat and its width decides: 30 plus six of 1200 pixels is 30.15,
    // and divided by 1.5 that is 20.1.
    expectView(20.1, 15, 0, "the line from the front", 0.01);
    type("-VIEW O\n\n");
    expectView(20.15, 15, 10, "from above", 0.01);
    said();
    type("-VIEW ?\nP*\n");
    EXPECT_TRUE(hasSaid("PART"));
    // Answering No keeps the stored view. Otherwise the view from above, 20.15 high, would come
    // back.
    type("-VIEW S PART\nNo\n\n-VIEW R PART\n");
    expectView(10, 7.5, 5, "not replaced");
    type("-VIEW D P*\n-VIEW R PART\n");
    EXPECT_TRUE(hasSaid("no such"));
}

TEST_F(Zoom, ShowsAllAtOnceInPerspective)
{
    type("ERASE ALL \nBOX 0,0 10,8 27\nPERSPECTIVE 1\n"); // a tower, whose roof comes close to the eye
    for (const char* const typed :
         {"-VIEW SWISO\nZOOM 4x\nZOOM E\n", "-VIEW TOP\n", "ZOOM E\n", "ZOOM 3x\nZOOM O ALL \n"}) {
        type(typed);
        const pview view = GetCurVP()->to_pview();
        // Start values that any corner replaces, so the range of the projected box needs no
        // special first step.
        double left = HUGE_VAL, right = -HUGE_VAL, low = HUGE_VAL, high = -HUGE_VAL;
        for (const ZrGePoint3d& corner : zr::cornersOf({0, 0, 0}, {10, 8, 27})) {
            EXPECT_FALSE(GetCurVP()->projection().isBehindEye(corner)) << typed;
            const ZrGePoint3d seen = GetCurVP()->cvwtd(corner);
            left = std::min(left, seen.x), right = std::max(right, seen.x);
            low = std::min(low, seen.y), high = std::max(high, seen.y);
        }
        // One ZOOM E must fit exactly, although moving the eye also changes how large near and far
        // corners look.
        EXPECT_NEAR(high - low, view.height, 0.02 * view.height) << typed;
        EXPECT_NEAR((low + high) / 2, view.centre.y, 0.01 * view.height) << typed;
        EXPECT_NEAR((left + right) / 2, view.centre.x, 0.01 * view.height) << typed;
    }
}

TEST_F(Zoom, CountsWhatAPlaneCutsOff)
{
    type("ERASE ALL \nBOX -5,-5 5,5 10\n-VIEW SWISO\nDVIEW ALL \nCL F 0\n\n");
    // The plane goes through the target and cuts the box, but the corners before it must still
    // count for the size of the view.
    const double height = variable<double>(L"VIEWSIZE");
    for (const char* const typed : {"PERSPECTIVE 1\n", "ZOOM E\n"}) {
        type(typed);
        EXPECT_NEAR(variable<double>(L"VIEWSIZE"), height, height / 2) << typed;
    }
}

// However near the eye comes to the target, what lies far behind that looks small: the eye had gone into it.
TEST_F(Zoom, ShowsAllAlsoFarBehindTheTarget)
{
    // The circle lies 56 units beyond the target, so its size in the picture hardly depends on how
    // near the eye is to the target.
    type("ERASE ALL \nCIRCLE 6,60 5\nDVIEW ALL \nPO 6,4,0 6,-12,6 D 20 \n");
    type("ZOOM E\n");
    EXPECT_NEAR(variable<double>(L"VIEWSIZE"), 10, 5);
}

TEST_F(Zoom, MovesEyeAndTarget)
{
    const auto view = [] { return GetCurVP()->to_pview(); };
    // The direction leads from the target to the eye and its length is the distance, so both
    // together fix where the eye stands.
    const auto isAt = [&](const ZrGePoint3d& target, const ZrGeVector3d& direction) {
        EXPECT_TRUE(view().target.isEqualTo(target));
        EXPECT_TRUE(view().direction.isEqualTo(direction));
    };
    const pview before = view();
    type("DVIEW ALL \nPO 4,2,0 4,-1,4 ");
    isAt({4, 2, 0}, {0, -3, 4});
    type("CA 0 0 D 10 "); // from the right
    isAt({4, 2, 0}, {10, 0, 0});
    EXPECT_TRUE(view().mode & ViewMode::Perspective);
    const double height = view().height;
    type("Z 25 ");
    EXPECT_NEAR(view().height, 2 * height, 1e-6) << "half the lens shows twice as much";
    // The eye at 14,2 now looks along the Y axis from the same distance of 10, which puts the
    // target at 14,12.
    type("TA 0 90 "); // the eye stays at 14,2
    isAt({14, 12, 0}, {0, -10, 0});
    type("O CL F 1 PA 0,0 1,0 ");
    isAt({13, 12, 0}, {0, -10, 0});
    EXPECT_TRUE(view().mode & ViewMode::FrontClipping);
    // The four U take back PA, CL, O and TA, but not the lens or the distance set before them.
    type("U U U U TW 30 \n");
    EXPECT_NEAR(view().twist, std::acos(-1) / 6, 1e-9);
    isAt({4, 2, 0}, {10, 0, 0});
    type("DVIEW ALL \nTW 60 ");
    // Cancelling must drop the whole command, so the twist stays at the 30 degrees of the one
    // before.
    cancel();
    EXPECT_NEAR(view().twist, std::acos(-1) / 6, 1e-9);
    type("ZOOM P\nZOOM P\n");
    EXPECT_TRUE(isPviewIdentical(view(), before));
    type("LINE 0,0,0 5,5,-10 \nDVIEW ALL \nPO 5,3,0 5,3,10 D 8 \n");
    isAt({5, 3, 0}, {0, 0, 8}); // not amid what is drawn
    // An empty answer keeps the distance that PO has just set, 10.
    type("DVIEW ALL \nPO 5,3,0 5,3,10 D \n\n");
    isAt({5, 3, 0}, {0, 0, 10});
}

// A house is cut above its floor, however high it is. Turning moves the target, and the question tells where.
TEST_F(Zoom, CutsWhereTheTargetThatIsKnownTells)
{
    // Takes the part of the question that names the target, up to the word that starts the rest.
    const auto cutFrom = [&] {
        const std::string asked = prompt();
        return asked.substr(0, asked.find(" toward"));
    };
    type("ERASE ALL \nBOX 0,0 10,8 3\nZOOM E\nDVIEW ALL \nCL F ");
    EXPECT_EQ(cutFrom(), "Plane, from the target at 0.0000,0.0000,0.0000");
    type("1.2 ");
    const pview cut = GetCurVP()->to_pview();
    EXPECT_TRUE(cut.target.isEqualTo({0, 0, 0}));
    EXPECT_NEAR(cut.frontClip, 1.2, 1e-9);
    // Turning takes the middle of the box, 5,4,1.5, as the new target, and the question must name
    // that one.
    type("CA 0 -90 CL B ");
    EXPECT_EQ(cutFrom(), "Plane, from the target at 5.0000,4.0000,1.5000");
    // Ends the cut with 0, then takes back the cut and the turn, so the old target must be named
    // again.
    type("0 U U CL F ");
    EXPECT_EQ(cutFrom(), "Plane, from the target at 0.0000,0.0000,0.0000");
    type("1.2 \n");
}

TEST_F(Zoom, LooksFromAnywhere)
{
    type("VPOINT 1,-1,1\n");
    EXPECT_TRUE(GetCurVP()->to_pview().direction.isParallelTo({1, -1, 1}));
    type("UCS O 20,3000\nVPOINT 1,-1,1\n");
    EXPECT_TRUE(GetCurVP()->to_pview().direction.isParallelTo({1, -1, 1})) << "from the user's origin";
    type("UCS W\nUCS Z 90\nPLAN\n\n");
    // After a turn by 90 degrees the user's Y axis points along -X of the world; it must stand
    // upright in the picture.
    const ZrGeVector3d up = GetCurVP()->cvwtdv({-1, 0, 0}); // the user's Y axis
    EXPECT_NEAR(up.x, 0, 1e-9);
    EXPECT_GT(up.y, 0);
    type("PLAN W\n");
    EXPECT_GT(GetCurVP()->cvwtdv({0, 1, 0}).y, 0);
    // With WORLDVIEW on, the direction is meant in world axes even though the user's system is
    // tilted.
    type("UCS X 90\nWORLDVIEW 1\nVPOINT 0,0,1\n");
    EXPECT_TRUE(GetCurVP()->to_pview().direction.normal().isEqualTo({0, 0, 1}));
    EXPECT_FALSE(isUcsWorld()) << "the user's axes stay";
    type("WORLDVIEW 0\nVPOINT 0,0,1\n");
    EXPECT_FALSE(GetCurVP()->to_pview().direction.normal().isEqualTo({0, 0, 1}));
    type("VPOINT 1,2,3\n");
    EXPECT_NEAR(GetCurVP()->cvwtdv(csps->zAxis()).x, 0, 1e-9) << "his Z axis stands upright";
    type("UCS W\nVPOINT R 90 0 ");
    EXPECT_TRUE(GetCurVP()->to_pview().direction.normal().isEqualTo({0, 1, 0}));
    type("VPOINT\n\n");
    // Half of 160 pixels stands for 45 degrees above the ground, so the sideways and upward parts
    // are equal, the square root of 0.5 each.
    click({680, 400}); // half of the way to the horizon, which is a fifth of 800 pixels
    const ZrGeVector3d picked = GetCurVP()->to_pview().direction.normal();
    EXPECT_NEAR(picked.x, std::sqrt(0.5), 0.01);
    EXPECT_NEAR(picked.z, std::sqrt(0.5), 0.01);
}
