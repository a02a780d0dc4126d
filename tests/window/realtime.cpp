/*
 * Holds the button down in the interactive pan, zoom and orbit commands and reads the view of the
 * current viewport afterwards. Drags are given in pixels, and the expected values come from
 * turning them into drawing units or angles. A choice in the right-click menu is announced with
 * expect before the click that opens the menu. Leaving the command and going back with ZOOM
 * Previous belong to what is checked.
 */
#include "support/Drafting.h"
#include "support/lines.h"

#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

#include "application/current_drawing.h"
#include "pal/messages.h"
#include "views/zoom.h"

#include <cmath>

TEST_F(Drafting, FollowsThePointerWhileTheButtonIsHeld)
{
    type("ZOOM Window 0,0 8,6\n");
    const ZrGePoint2d before = GetCurVP()->settings().view.centre;
    // Drawing units per pixel: the height of the view in units over its height in pixels. The drag
    // of 100 pixels to the right pulls the drawing along, so the centre goes 100 of these to the
    // left.
    const double unit = variable<double>(L"VIEWSIZE") / GetCurVP()->pixelHeight();
    type("RTPAN\n");
    EXPECT_TRUE(windlocked());
    drag({600, 400}, {700, 400});
    EXPECT_FALSE(zredMonitorQnlDragging(true));
    expect(L"menu", 32794); // exit
    click({600, 400}, MouseButton::Right);
    EXPECT_FALSE(windlocked());
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, before.x - 100 * unit, unit);
    const Imvel::Image after = picture();
    move({600, 400});
    EXPECT_EQ(picture(), after) << "the cross is where the pointer is";
    // One step back undoes the whole pan, however many moves the drag consisted of.
    type("ZOOM Previous\n");
    EXPECT_NEAR(GetCurVP()->settings().view.centre.x, before.x, 1e-9);
}

TEST_F(Drafting, ShowsAWindowThatIsDrawnMeanwhile)
{
    type("ZOOM Center 0,0 8\nRTPAN\n"); // 100 pixels a unit
    expect(L"menu", 32799);
    click({600, 400}, MouseButton::Right);
    // 300 by 200 pixels are 3 by 2 units here. The drag starts at the centre 0,0, so the window it
    // draws is 2 high and its middle has x = 1.5.
    drag({600, 400}, {900, 200});
    EXPECT_NEAR(GetCurVP()->to_pview().height, 2, 0.01);
    EXPECT_NEAR(GetCurVP()->to_pview().centre.x, 1.5, 0.01);
    drag({600, 400}, {700, 400}); // pans again
    EXPECT_NEAR(GetCurVP()->to_pview().height, 2, 0.01);
    expect(L"menu", 32800);
    click({600, 400}, MouseButton::Right);
    EXPECT_NEAR(GetCurVP()->to_pview().height, 8, 0.01);
}

TEST_F(Drafting, TurnsTheViewWhileTheButtonIsHeld)
{
    const auto from = [] { return GetCurVP()->to_pview().direction.normal(); };
    type("BOX 0,0,0 4,4,0 4\nVSCURRENT Conceptual\n3DORBIT\n");
    drag({600, 400}, {600, 300}); // an eighth of the window up: 22.5 degrees
    // The view began from straight above, 0,0,1. Tilted by 22.5 degrees it comes from about
    // 0,-0.383,0.924.
    EXPECT_TRUE(from().isEqualTo({0, -std::sin(M_PI / 8), std::cos(M_PI / 8)}))
        << from().x << ' ' << from().y << ' ' << from().z;
    const double height = from().z;
    drag({600, 400}, {900, 400}); // half a turn
    EXPECT_NEAR(from().z, height, 1e-6) << "the Z axis stays upright";
    // At 22.5 degrees for 100 pixels, these two drags ask for about 88 and 176 degrees, more than
    // the way to a pole, so the tilt has to stop there.
    drag({600, 400}, {600, 790});
    drag({600, 10}, {600, 790});
    EXPECT_GE(std::abs(from().z), 0.99) << "no farther than the pole";
    cancel();
    type("ZOOM Previous\n");
    EXPECT_NEAR(from().z, 1, 1e-9);
}

TEST_F(Drafting, TurnsAboutWhatIsInTheWindow)
{
    // The first box lies 900 units from the origin and the window holds little more than that box.
    // Turning about the origin, or about the middle of both boxes, would swing it out of sight.
    type("BOX 900,0 904,4 4\nBOX 0,900,300 4,904,304 -VIEW SWISO\nZOOM W 898,-2 906,6\n3DORBIT\n");
    drag({600, 400}, {900, 400});
    key(zr::Key::Escape);
    // The middle of the box, in the coordinates of the view, so that it can be compared with the
    // view's centre.
    const ZrGePoint3d seen = GetCurVP()->cvwtd({902, 2, 2});
    const pview view = GetCurVP()->to_pview();
    EXPECT_LT(view.centre.distanceTo({seen.x, seen.y}), view.height / 2);
}

TEST_F(Drafting, TurnsTheViewWhileACommandWaits)
{
    // The apostrophe starts the orbit inside LINE, which keeps its first point and goes on with
    // 5,0 after Escape.
    type("BOX 0,0,0 4,4,0 4\nVSCURRENT Conceptual\nLINE 0,0\n'3DORBITTRANSPARENT\n");
    drag({600, 400}, {600, 300});
    key(zr::Key::Escape);
    EXPECT_NEAR(GetCurVP()->to_pview().direction.normal().z, std::cos(M_PI / 8), 1e-9);
    type("5,0\n\n");
    EXPECT_EQ(linesOf(database()), (Lines{{{0, 0}, {5, 0}}}));
    type("DIST 0,0\n'-VIEW FRONT\n");
    EXPECT_NEAR(GetCurVP()->to_pview().direction.normal().y, -1, 1e-9);
}
