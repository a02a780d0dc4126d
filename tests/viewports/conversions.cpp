/*
 * Checks how a viewport turns pixels, display points and world points into one another, how it
 * takes a new view, and what camera can be read from it. Each test builds a pview with viewFrom,
 * adjusts single fields where it has to, and lets showing() make a viewport of 800 by 400 pixels
 * from it. The window bounds are set before the view, so that SetupView already finds the shape of
 * the window. Conversions are tested there and back, which catches errors that cancel out in one
 * direction alone.
 */
#include "viewports/ZrViewport.h"

#include "graphics/window.h"
#include "runtime/ZrPoint.h"
#include "support/Drafting.h"
#include "viewports/view_parameters.h"
#include "viewports/ViewProjection.h"

#include <numbers>

namespace
{
constexpr int width = 800;
// The bounds include their last pixel, hence 799 and 399 in showing(). The ratio of 2 returns
// below as a field 20 wide for a view 10 high.
constexpr int height = 400;

pview viewFrom(const ZrGeVector3d& direction, double twist = 0, short mode = 0)
{
    pview view;
    view.height = 10;
    view.centre = {3, -2};
    view.direction = direction;
    view.target = {5, 6, 1};
    view.twist = twist;
    view.mode = mode;
    return view;
}

ZrViewport showing(const pview& view)
{
    ZrViewport viewport;
    viewport.SetWindowBounds(0, 0, width - 1, height - 1);
    viewport.SetupView(view);
    return viewport;
}

using Viewport = Drafting; // for the usual settings
} // namespace

TEST_F(Viewport, FindsThePointUnderAPixel)
{
    pview ofNationalGrid = viewFrom({-1, -1, 1}); // in millimetres
    ofNationalGrid.target = {};
    ofNationalGrid.height = 10'000;
    // With the target at the origin, the display point of this far place becomes the centre of the
    // view. The round trip then has to hold with coordinates in the billions.
    const ZrGePoint3d seen = showing(ofNationalGrid).cvwtd({4.5e9, 5.7e9, 0});
    ofNationalGrid.centre = {seen.x, seen.y};
    const pview views[] = {viewFrom({0, 0, 1}),       viewFrom({0, 0, 1}, 1),
                           viewFrom({1, -2, 3}, 0.3), viewFrom({10, -20, 30}, 0.3, ViewMode::Perspective),
                           viewFrom({0, 0, -1}),      ofNationalGrid};
    for (const pview& view : views) {
        const ZrViewport viewport = showing(view);
        for (const ZrPoint<int> pixel : {ZrPoint<int>{0, 0}, {width - 1, height - 1}, {123, 321}}) {
            // The pixel is projected onto the plane z = 0 of the local system. From there it has
            // to come back to the same whole pixel, not just to a near one.
            const ZrGePoint3d local = viewport.cvuvtl(viewport.pixelToDisplay(pixel));
            EXPECT_NEAR(local.z, 0, 1e-9);
            const ZrGePoint3d display = viewport.cvltd(local);
            EXPECT_EQ(viewport.displayToPixel({display.x, display.y}), pixel);
        }
    }
}

TEST_F(Viewport, TurnsWorldPointsIntoThePicture)
{
    constexpr double quarter = std::numbers::pi / 2;
    // From the front, for example, x stays to the right, z points up and y leads away from the
    // eye: 1,2,3 becomes 1,3,-2.
    const struct {
        pview view;
        ZrGeVector3d fromTarget, display;
    } cases[] = {
        {viewFrom({0, 0, 1}), {1, 2, 3}, {1, 2, 3}},
        {viewFrom({0, 0, 1}, quarter), {1, 0, 0}, {0, 1, 0}}, // the picture turns against the clock
        {viewFrom({0, -1, 0}), {1, 2, 3}, {1, 3, -2}},        // from the front
        {viewFrom({1, 0, 0}), {1, 2, 3}, {2, 3, 1}},          // from the right
    };
    for (const auto& [view, fromTarget, display] : cases) {
        const ZrViewport viewport = showing(view);
        const ZrGePoint3d world = view.target + fromTarget;
        EXPECT_TRUE(viewport.cvwtd(world).isEqualTo(ZrGePoint3d() + display));
        EXPECT_TRUE(viewport.cvdtw(ZrGePoint3d() + display).isEqualTo(world));
    }
}

TEST_F(Viewport, KeepsItsPictureWhileZoomAndPanStayOnTheSheet)
{
    pview view = viewFrom({0, 0, 1});
    ZrViewport viewport = showing(view);
    const ZrGePoint2d place(4, -1);
    const auto before = viewport.cvdtsc(place);

    view.centre.x += 5; // farther the sheet may end, if a drawing is open
    view.height /= 1000;
    EXPECT_TRUE(viewport.SetupView(view));
    // SetupView returns true as long as the sheet still serves. The same display point then keeps
    // its place on it, though the view is now 0.01 high.
    EXPECT_EQ(viewport.cvdtsc(place), before);
    view.twist = 0.1;
    EXPECT_FALSE(viewport.SetupView(view));
    view.centre.x += 1e6;
    EXPECT_FALSE(viewport.SetupView(view));
    const PixelRect shown = viewport.logicalView();
    EXPECT_GE(shown.x1, 0);
    EXPECT_NEAR(static_cast<double>(shown.width()) / shown.height(), 2, 1e-3);
}

TEST_F(Viewport, IsACamera)
{
    pview view = viewFrom({0, 0, 2}, 0, ViewMode::FrontClipping);
    view.lensLength = 0;
    const ZrViewParameters camera = ZrViewParameters::extract(showing(view));
    // Seen from above, the centre 3,-2 is simply added to the target 5,6,1.
    EXPECT_EQ(camera.target, ZrGePoint3d(8, 4, 1));
    // The field is 20 by 10, so its diagonal is 10 * sqrt(5), or 22.36. Times 50 / 42 that is
    // 26.62 above the target, whatever the length of the direction.
    EXPECT_NEAR(camera.eye.z, 1 + std::sqrt(5) * 50 * 10 / 42, 1e-9);
    EXPECT_EQ(camera.up, ZrGeVector3d::kYAxis);
    EXPECT_EQ(camera.fieldWidth, 20);
    EXPECT_NEAR(camera.frontClip, camera.eye.z - 1, 1e-9);

    const ZrViewParameters turned = ZrViewParameters::extract(showing(viewFrom({1, -2, 3}, 0.3)));
    EXPECT_NEAR(turned.up.dotProduct(turned.eye - turned.target), 0, 1e-9);
    EXPECT_FALSE(turned.isFrontClipped);
}
