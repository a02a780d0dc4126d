// What drawables learn of the view they are drawn for, and places that they give in terms of the screen.
#include <cmath>
#include <functional>

#include "application/current_drawing.h"
#include "drawcontext/ZrGiContextImp.h"
#include "geometry/boxes.h"
#include "geometry/matrices.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiViewport.h"
#include "gi/ZrGiWorldDraw.h"
#include "modules/graphics/old_strokes.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/Output.h"
#include "support/seen_colours.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrViewportContextColors.h"

namespace
{
class Questioner : public ZrGiDrawable
{
public:
    explicit Questioner(std::function<void(ZrGiViewportDraw&)> ask) : m_ask(std::move(ask)) {}

protected:
    // False says that the drawing is not finished here, which leads to the call for each viewport,
    // where the question is put.
    bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
    void subViewportDraw(ZrGiViewportDraw* draw) override { m_ask(*draw); }

private:
    std::function<void(ZrGiViewportDraw&)> m_ask;
};
} // namespace

class ViewportQuestions : public DrawnObjects
{
protected:
    // Puts the question while a drawable is being drawn, since a ZrGiViewportDraw is at hand just
    // then. The viewport draw is passed by reference and is meant for use within the question.
    void ask(const std::function<void(ZrGiViewportDraw&)>& question)
    {
        int asked = 0;
        inCommand([&] {
            Questioner drawable([&](ZrGiViewportDraw& draw) {
                ++asked;
                question(draw);
            });
            ZrGiContextImp({.mode = kFeedbackMode}).draw(&drawable);
        });
        // Without this count, the expectations inside a question could be skipped unnoticed if the
        // drawable were not drawn.
        EXPECT_EQ(asked, 1);
    }
    // The view from the point (1, 1, 1), with perspective.
    void lookFromTheCorner()
    {
        inCommand([] {
            pview& view = GetCurVP()->settings().view;
            // The length matters as well as the direction: the square root of 3 * 10 * 10, or of
            // 300, is the distance from camera to target that a test below expects.
            view.direction = {10, 10, 10};
            view.centre = {};
            view.mode = ViewMode::Perspective;
            // The fields of the view were written directly, so the transform and the scaling have
            // to be worked out anew from them.
            GetCurVP()->EstablishViewTransform();
            GetCurVP()->RecalculateScaling();
        });
    }
};

TEST_F(ViewportQuestions, AreAnsweredForTheViewAsItIs)
{
    ask([](ZrGiViewportDraw& draw) {
        const ZrGiViewport& viewport = draw.viewport();
        EXPECT_FALSE(viewport.isPerspective());
        EXPECT_TRUE(draw.isValidId(static_cast<unsigned long long>(viewport.viewportId())));
        EXPECT_FALSE(draw.isValidId(100));
        EXPECT_EQ(viewport.viewDir(), ZrGeVector3d::kZAxis);
        ZrGePoint2d pixels, low, high;
        viewport.getNumPixelsInUnitSquare({}, pixels);
        viewport.getViewportDcCorners(low, high);
        // Width in drawing units times pixels per unit gives the width in pixels, here to within
        // one pixel.
        EXPECT_NEAR((high.x - low.x) * pixels.x, GetCurVP()->pixelWidth(), 1);
        // Curves may leave their chords by half a pixel, less by what VIEWRES says; twice as large, by half
        // of it.
        const double allowed = draw.deviation(kDeviationOfCurves, {});
        EXPECT_NEAR(draw.deviation(kDeviationExact, {}) * pixels.x, 0.5, 1e-9);
        // The allowance is the exact one times 100 / percent: at 200 percent it would be half as
        // large.
        EXPECT_NEAR(allowed * GetCurVP()->settings().circleZoomPercent,
                    draw.deviation(kDeviationExact, {}) * 100, 1e-9);
        draw.geometry().pushModelTransform(ZrGeMatrix3d::scaling(2));
        // Deviations are in units of the model, and under a scale of 2 each unit covers twice as
        // many pixels.
        EXPECT_NEAR(draw.deviation(kDeviationOfCurves, {}), allowed / 2, 1e-12);
        draw.geometry().popModelTransform();
    });
    lookFromTheCorner();
    ask([](ZrGiViewportDraw& draw) {
        const ZrGiViewport& viewport = draw.viewport();
        EXPECT_TRUE(viewport.isPerspective());
        ZrGePoint3d camera, target;
        viewport.getCameraLocation(camera);
        viewport.getCameraTarget(target);
        EXPECT_NEAR(camera.distanceTo(target), std::sqrt(300.0), 1e-9);
        ZrGeMatrix3d toEye;
        viewport.getWorldToEyeTransform(toEye);
        ZrGePoint3d place = toEye * ZrGePoint3d(1, 2, 3);
        const ZrGePoint3d before = place;
        EXPECT_TRUE(viewport.doPerspective(place));
        EXPECT_NE(place, before);
        // The camera is at (10, 10, 10) and looks towards the origin, so this point lies behind it
        // and cannot be projected.
        ZrGePoint3d behind = toEye * ZrGePoint3d(20, 20, 20);
        EXPECT_FALSE(viewport.doPerspective(behind));
    });
}

TEST_F(ViewportQuestions, AreasLieWithinTheirEdges)
{
    for (const char* const pattern : {"SOLID", "ANSI31"}) {
        newDrawing();
        type(std::string("CIRCLE 2,3 1.5\nHPNAME ") + pattern + "\nHPSCALE 0.1\nHATCH 2,3\n\n");
        lookFromTheCorner();
        type("REGEN\n");
        // The centre, and four places 1.3 away from it. With a radius of 1.5 they lie 0.2 inside
        // the edge, so a fill that falls short of the edge is noticed.
        for (const ZrGePoint3d place :
             {ZrGePoint3d(2, 3, 0), {3.3, 3, 0}, {0.7, 3, 0}, {2, 4.3, 0}, {2, 1.7, 0}}) {
            ZrGePoint3d seen;
            // Places are given in the world, but the picture is searched in display coordinates,
            // which differ under perspective.
            inApplication([&] { seen = GetCurVP()->cvwtd(place); });
            EXPECT_TRUE(isDrawnNear(seen.x, seen.y)) << pattern << place.x << "," << place.y;
        }
    }
}

TEST_F(ViewportQuestions, PerspectiveIsSeenAtOnce)
{
    type("LINE 0,0 5,3 \nVPOINT 10,-12,10\n");
    const Imvel::Image parallel = picture();
    type("PERSPECTIVE 1\n");
    // Taken without a REGEN in between: the variable alone has to change the picture, and the
    // REGEN below must then add nothing.
    const Imvel::Image seen = picture();
    EXPECT_NE(seen, parallel);
    type("REGEN\n");
    EXPECT_EQ(picture(), seen);
}

// They pass the eye, and go on behind it.
TEST_F(ViewportQuestions, EndlessLinesKeepTheirWay)
{
    type("XLINE 0,-3 1,-3 \nRAY 4,0 4,1 \nLINE 2,-500 2,500 \n");
    lookFromTheCorner();
    for (const char* const look :
         {"REGEN\n", "-LINETYPE L DASHED\n\n\nLTSCALE 10000\nCHPROP ALL  LT DASHED\n\n"}) {
        type(look);
        // The first two places are on the XLINE at y = -3, the third is on the RAY at x = 4, and
        // the last two are on the long LINE at x = 2.
        for (const ZrGePoint3d place :
             {ZrGePoint3d(-4, -3, 0), {1, -3, 0}, {4, 2, 0}, {2, 1, 0}, {2, -5, 0}}) {
            ZrGePoint3d seen;
            inApplication([&] { seen = GetCurVP()->cvwtd(place); });
            EXPECT_TRUE(isDrawnNear(seen.x, seen.y)) << look << place.x << "," << place.y;
        }
    }
}

TEST_F(ViewportQuestions, LetThemDrawInPixels)
{
    const auto drawAt = [&](auto push) {
        newDrawing();
        ZrGePoint2d place; // of the screen, as a part of the drawing
        ask([&](ZrGiViewportDraw& draw) {
            push(draw.geometry());
            const ZrGePoint3d line[] = {{0, 0, 0}, {20, 0, 0}};
            draw.geometry().polyline(2, line);
            draw.geometry().popModelTransform();
            place = GetCurVP()->pixelToDisplay({210, 100});
        });
        return isDrawnNear(place.x, place.y);
    };
    // On the screen the line covers pixels 200 to 220, and 210 is among them. Starting from 150 it
    // ends at 170, and in the world (200, 100) is another place altogether.
    EXPECT_TRUE(
        drawAt([](ZrGiGeometry& g) { g.pushPositionTransform(kPositionOnScreen, ZrGePoint2d(200, 100)); }));
    EXPECT_FALSE(
        drawAt([](ZrGiGeometry& g) { g.pushPositionTransform(kPositionOnScreen, ZrGePoint2d(150, 100)); }));
    EXPECT_FALSE(
        drawAt([](ZrGiGeometry& g) { g.pushPositionTransform(kPositionInWorld, ZrGePoint2d(200, 100)); }));

    ask([](ZrGiViewportDraw& draw) {
        ZrGiGeometry& geometry = draw.geometry();
        ZrGePoint2d pixels;
        draw.viewport().getNumPixelsInUnitSquare({}, pixels);
        // Ten pixels, divided by the pixels in one unit, give the size in drawing units.
        EXPECT_NEAR(geometry.pushScaleTransform(kScaleInPixels, ZrGePoint2d(10, 10))(0, 0), 10 / pixels.x,
                    1e-12);
        geometry.popModelTransform();
        EXPECT_EQ(geometry.pushScaleTransform(kScaleOfViewport, ZrGePoint2d(2, 3))(1, 1),
                  3 * GetCurVP()->pixelHeight());
        geometry.popModelTransform();
    });
    lookFromTheCorner();
    ask([](ZrGiViewportDraw& draw) {
        const ZrGeMatrix3d facing = draw.geometry().pushOrientationTransform(kOrientationToScreen);
        // The Z axis of what is drawn turns towards the viewer, who looks from the direction (1,
        // 1, 1).
        EXPECT_EQ(facing * ZrGeVector3d::kZAxis, ZrGeVector3d(1, 1, 1).normal());
        draw.geometry().popModelTransform();
    });
}

TEST_F(ViewportQuestions, TakeWhatIsGivenAsItIsSeen)
{
    ask([](ZrGiViewportDraw& draw) {
        const ZrGePoint3d square[] = {{1, 1, 0}, {3, 1, 0}, {3, 3, 0}, {1, 3, 0}};
        draw.subEntityTraits().setFillType(kNotFilled);
        draw.geometry().polygonDc(4, square);
        const ZrGePoint3d beside[] = {{5, 1, 0}, {7, 1, 0}, {7, 3, 0}, {5, 3, 0}};
        draw.geometry().polygonEye(4, beside);
    });
    // The middles of the three edges between consecutive points are drawn. The edge from the last
    // point back to the first, with its middle at (1, 2), is not.
    EXPECT_TRUE(isDrawnNear(2, 1) && isDrawnNear(3, 2) && isDrawnNear(2, 3));
    EXPECT_FALSE(isDrawnNear(1, 2)); // it stays open
    // The middle of the second square is painted although the fill type is still kNotFilled.
    EXPECT_EQ(colourAt(6, 2), Seen::white);
}

TEST_F(ViewportQuestions, TellTheColoursThatSuitTheView)
{
    ask([](ZrGiViewportDraw& draw) {
        const ZrGiContextualColors2& user = *draw.viewport().contextualColors();
        EXPECT_EQ(user.gridMajorLines(), 0x694F49u);
        EXPECT_EQ(user.gridAxisLineTintXYZ(), 1u);
        EXPECT_EQ(user.webMeshColor().entityColor().getRGB(), 0xFFFF00u);
    });
    type("-LAYOUT SET Layout1\n");
    // Fetched after the change to the layout, because the current viewport may be a different one
    // by then.
    const ZrGiContextualColors2& onSheet = GetCurVP()->contextColors();
    EXPECT_EQ(onSheet.gridMajorLines(), 0xEAB09Du);
    EXPECT_EQ(onSheet.gridAxisLineTintXYZ(), 0u);

    // Belongs to no viewport, so it answers with fallbacks, until a flag set by hand changes what
    // lightGlyphs() gives.
    ZrViewportContextColors nowhere;
    EXPECT_EQ(nowhere.gridMajorLines(), 0xFFFFFFu);
    EXPECT_EQ(nowhere.gridMajorLineTintXYZ(), 0u);
    EXPECT_EQ(nowhere.lightGlyphs(), 0xFFFFFFu);
    nowhere.setContextFlags(ZrViewportContextColors::AsOnSheets, true);
    EXPECT_EQ(nowhere.lightGlyphs(), 0x0066CCu);
}

TEST_F(ViewportQuestions, TellWhatOfABoxMayBeSeen)
{
    ask([](ZrGiViewportDraw& draw) {
        ZrGiClipBoundary window;
        // Two points stand for opposite corners of a rectangle. The boundary is pushed by its
        // address, so it stays alive until it is popped.
        window.points = {{3, 2}, {8, 4}};
        ZrArray<int> counts;
        ZrArray<ZrGePoint3d> corners;
        draw.geometry().pushClipBoundary(&window);
        // This box ends at x = 2, left of the window that begins at x = 3, so nothing of it is
        // left.
        EXPECT_EQ(zrgiGetClipBoundary(draw, {{0, 0, 0}, {2, 9, 0}}, counts, corners), Zorv::eNull);
        // Here x from 0 to 4 meets 3 to 8, and y from 3 to 9 meets 2 to 4. What remains reaches
        // from (3, 3) to (4, 4).
        EXPECT_EQ(zrgiGetClipBoundary(draw, {{0, 3, 0}, {4, 9, 0}}, counts, corners), Zorv::eOk);
        draw.geometry().popClipBoundary();
        ASSERT_EQ(counts.length(), 1);
        // Comparing the extents leaves open at which corner the outline starts and which way it
        // runs.
        ZrGeBoundBlock3d box;
        for (const ZrGePoint3d& corner : corners)
            box.extend(corner);
        EXPECT_EQ(box.minPoint(), ZrGePoint3d(3, 3, 0));
        EXPECT_EQ(box.maxPoint(), ZrGePoint3d(4, 4, 0));
    });
}
