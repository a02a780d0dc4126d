/*
 * Calls the functions through which programs steer views and ask about them, and checks the effect
 * in camera values or on the painted picture. Typed commands set up the drawing and the visual
 * style, the functions run inside inApplication, and the picture is mostly judged by counting
 * pixels of pure magenta. Objects that draw themselves do so only when a picture is made, so what
 * they record can be read only after that. Viewport 99 stands for one that does not exist.
 */
#include "modules/graphics/graphics_functions.h"

#include "application/current_drawing.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiWorldDraw.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "modules/graphics/highlight.h"
#include "modules/graphics/linetype_elaboration.h"
#include "modules/graphics/QnIntCanvasImageRenderer.h"
#include "modules/graphics/ShareZR.h"
#include "support/Drafting.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/graphics_view.h"
#include "viewports/view_parameters.h"
#include "viewports/ZrViewport.h"

#include <cmath>
#include <numbers>

namespace
{
struct GraphicsFunctions : Drafting {
    int here() { return variable<int>(L"CVPORT"); }
    // Makes a new picture and counts the pixels that match exactly and are opaque; blended ones at
    // edges are left out. Tests that compare areas therefore allow for some difference.
    int count(std::uint32_t colour) // 0x00BBGGRR
    {
        const Imvel::Image seen = painted();
        int found = 0;
        for (int y = 0; y < seen.height(); ++y)
            found +=
                static_cast<int>(std::count(seen.row(y), seen.row(y) + seen.width(), 0xFF000000 | colour));
        return found;
    }
};
// Red and blue are equal here, so the value reads the same in either byte order.
constexpr std::uint32_t magenta = 0xFF00FF;

// The size is read whenever the square is drawn, so a change shows only after the views have been
// told to draw it again.
struct Square : ZrGiDrawable {
    explicit Square(double size) : size(size) {}
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        const ZrGePoint3d corners[] = {{0, 0, 0}, {size, 0, 0}, {size, size, 0}, {0, size, 0}};
        fillPolygon(*draw, 4, corners, ZrCmEntityColor(255, 0, 255));
        return true;
    }
    double size;
};
} // namespace

TEST_F(GraphicsFunctions, MoveTheCameraOfAViewport)
{
    type("BOX 0,0,0 1,2,3\nZOOM C 0,0,0 10\n");
    // The flat view has no 3D view behind it; the visual style set next brings one.
    EXPECT_FALSE(zrgsGetCurrent3dZrGsView(here()));
    type("VSCURRENT C\n");
    inApplication([&] {
        ZrGsView* const view = zrgsGetCurrent3dZrGsView(here());
        ASSERT_TRUE(view);
        std::vector<ZrGsGraphicsKernel*> kernels;
        EXPECT_TRUE(zrgsGetActiveGraphicsKernels(kernels));
        ZrViewParameters camera = view->camera();
        camera.target = {1, 2, 3};
        // The eye is 10 to the side of the target along X, so the view looks along negative X with
        // Y upwards.
        camera.eye = {11, 2, 3};
        camera.up = {0, 1, 0}; // lying on the side
        camera.fieldHeight = 4;
        camera.fieldWidth = 1;
        view->setCamera(camera);
        // Hands the camera from the view to the viewport, whose settings are read below.
        EXPECT_TRUE(zrgsSetViewParameters(here(), view));
        EXPECT_FALSE(zredIsZrGsViewBeingSet(view));
        EXPECT_FALSE(zrgsSetViewParameters(99, view));

        // Turns a world point into coordinates of the display, in which the target is the origin.
        const auto isSeenAt = [](const ZrGePoint3d& world, double x, double y) {
            const ZrGePoint3d seen = GetCurVP()->cvwtd(world);
            return std::hypot(seen.x - x, seen.y - y) < 1e-9;
        };
        EXPECT_TRUE(isSeenAt({1, 2, 3}, 0, 0));
        EXPECT_TRUE(isSeenAt({1, 3, 3}, 0, 1));
        // To the right is direction times up: (-1,0,0) x (0,1,0) = (0,0,-1). A step along Z
        // therefore appears one unit to the left.
        EXPECT_TRUE(isSeenAt({1, 2, 4}, -1, 0));
        EXPECT_NEAR(GetCurVP()->settings().view.height, 4, 1e-9);
        // Fills the same view from the viewport, which shows that nothing was lost on the way
        // there and back.
        EXPECT_TRUE(zrgsGetViewParameters(here(), view)); // there and back
        EXPECT_TRUE(view->camera().up.isEqualTo({0, 1, 0}));
        EXPECT_NEAR(view->camera().fieldHeight, 4, 1e-9);

        const auto limits = zrgsCreate2DViewLimitManager(here());
        EXPECT_TRUE(limits->testView({1, 2, 3}, 3));
        // Either value alone can rule a view out: first a size of 1e9, then a place that far from
        // the box.
        EXPECT_FALSE(limits->testView({1, 2, 3}, 1e9));
        EXPECT_FALSE(limits->testView({1e9, 1e9, 1e9}, 3));

        ZrGeVector3d direction, up;
        zrgsGetOrthoViewParameters(here(), ZrDb::kViewFront, direction, up);
        // The direction leads from the model to the eye: the front is seen from negative Y, with Z
        // upwards.
        EXPECT_TRUE(direction.isEqualTo({0, -1, 0}) && up.isEqualTo({0, 0, 1}));
        EXPECT_TRUE(zrgsSetView2D(here()));
        EXPECT_FALSE(zrgsGetCurrent3dZrGsView(here()));
    });
}

TEST_F(GraphicsFunctions, LookAtAllOfTheModel)
{
    ZrViewParameters home;
    type("ZOOM C 0,0 10\nVSCURRENT C\n");
    const auto isFound = [&] {
        bool found = false;
        inApplication([&] { found = zrgsGetDefaultHomeView(zrgsGetCurrent3dZrGsView(here()), home); });
        return found;
    };
    ASSERT_TRUE(isFound());
    // With nothing to fit, the height of the present view is taken, which is the 10 given to ZOOM.
    EXPECT_NEAR(home.fieldHeight, 10, 1e-9) << "of an empty drawing";
    type("BOX 4,4,0 6,6,0 1\n");
    ASSERT_TRUE(isFound());
    EXPECT_TRUE(home.target.isEqualTo({5, 5, 0.5}));
    // The box measures 2 by 2 by 1, so its diagonal is the root of 4 + 4 + 1.
    EXPECT_NEAR(home.fieldHeight, 3, 1e-9) << "its diagonal";
    EXPECT_GT(home.fieldWidth, 3);
    // The eye stands at negative X and Y and above the model.
    EXPECT_TRUE((home.eye - home.target).isCodirectionalTo({-1, -1, 1}));
    EXPECT_FALSE(zrgsGetDefaultHomeView(nullptr, home));
}

TEST_F(GraphicsFunctions, TellWhatShowsAnObject)
{
    // Layer 0 becomes red, and the circle, which is given no colour of its own, is expected to
    // show it.
    type("-LAYER C 1 0\n\n");
    ZrDbObjectId circle;
    inApplication([&] {
        std::vector<std::unique_ptr<ZrDbEntity>> given;
        double centre[3] = {1, 0, 0};
        EXPECT_TRUE(ShareZR::uc2wc(centre, centre, false));
        given.push_back(std::make_unique<ZrDbCircle>(ZrGePoint3d(centre[0], centre[1], centre[2]),
                                                     ZrGeVector3d::kZAxis, 2));
        // The pointer has to be taken before the list is moved away, and the id read after
        // appending, which is when the circle gets one.
        const ZrDbEntity* const drawn = given.back().get();
        EXPECT_EQ(ShareZR::appendEntities(std::move(given)), Zorv::eOk);
        circle = drawn->objectId();
    });
    double length = 0;
    inApplication([&] {
        // The circle comes as short straight lines. With radius 2 their lengths add up to a little
        // less than 4 pi, hence the tolerance.
        for (const SpaceLine& each : RecordGeometryData(circle, here())) {
            length += each.from.distanceTo(each.to);
            EXPECT_EQ(each.colour, 0xFF0000u);
        }
        EXPECT_TRUE(RecordGeometryData({}, here()).empty());
    });
    EXPECT_NEAR(length, 4 * std::numbers::pi, 0.05);
}

TEST_F(GraphicsFunctions, ShowPicturesAndTakeThem)
{
    constexpr int side = 20;
    // Without the icon of the coordinate system nothing but the test's own objects can add to the
    // count or cover them.
    type("UCSICON OFF\nZOOM C 5,5 10\n");
    const std::vector<ZrGiPixelBGRA32> pixels(side * side, {255, 0, 255, 255});
    const ZrGiImageBGRA32 image(side, side, pixels.data());
    inApplication([&] {
        EXPECT_TRUE(zrgsDisplayImage(here(), 100, 100, image));
        EXPECT_FALSE(zrgsDisplayImage(99, 100, 100, image));
        EXPECT_FALSE(zrgsDisplayImage(here(), 100, 100, {0, 0, nullptr}));
    });
    // The picture is shown pixel for pixel, whatever the zoom: 20 by 20 gives 400.
    EXPECT_EQ(count(magenta), side * side);
    inApplication([&] { EXPECT_TRUE(zrgsRemoveAnonymousGraphics(0)); });
    EXPECT_EQ(count(magenta), 0);

    // SOLID takes its corners in a zigzag, so these make a full square. It reaches from the centre
    // of the view to its upper edge.
    type("COLOR 6\nSOLID 5,5 10,5 5,10 10,10  \n");
    inApplication([&] {
        const auto shot = zrgsGetScreenShot(here());
        int width = 0, height = 0, depth = 0;
        ASSERT_TRUE(shot && shot->getSize(width, height, depth));
        EXPECT_EQ(width, GetCurVP()->pixelWidth());
        const auto pixel = [&](int x, int y) {
            return *static_cast<const std::uint32_t*>(shot->getScanline(x, y)) & 0xFFFFFF;
        };
        // Rows count from the top. A quarter down lies at Y = 7.5, inside the square, and three
        // quarters down at 2.5, below it.
        EXPECT_EQ(pixel(width / 2 + 9, height / 4), magenta);
        EXPECT_NE(pixel(width / 2 + 9, height * 3 / 4), magenta);
        // Columns end at width - 1, so this one is already outside.
        EXPECT_FALSE(shot->getScanline(width, 0));
        EXPECT_FALSE(zrgsGetScreenShot(99));
    });
}

TEST_F(GraphicsFunctions, TellViewsWhatHasChanged)
{
    Square square(1);
    type("UCSICON OFF\nZOOM C 5,5 20\n");
    inApplication([&] {
        // In the flat view there is no model to get, and nobody who shows the square could be told
        // of a change.
        EXPECT_FALSE(zrgsGetGsModel(kTransientIn3d, 0, here()));
        EXPECT_FALSE(zrgsDrawableModified(&square, nullptr));
    });
    type("VSCURRENT W\n");
    ZrGsModel* model = nullptr;
    inApplication([&] {
        model = zrgsGetGsModel(kTransientIn3d, 0, here());
        ASSERT_TRUE(model);
        // The model goes on drawing from this very object, so the square has to outlive its use
        // there.
        model->onAdded(&square, nullptr);
    });
    const int small = count(magenta);
    EXPECT_GT(small, 0);
    inApplication([&] {
        square.size = 2;
        EXPECT_TRUE(zrgsDrawableModified(&square, nullptr));
        std::vector<ZrGsGraphicsKernel*> kernels;
        ASSERT_TRUE(zrgsGetActiveGraphicsKernels(kernels));
        EXPECT_TRUE(zrgsDrawableCached(kernels[0], &square));
    });
    // Twice the side gives four times the area; the tolerance of one small square takes up the
    // rounding at the edges.
    EXPECT_NEAR(count(magenta), 4 * small, small);
    inApplication([&] {
        EXPECT_TRUE(zrgsDrawableErased(&square, nullptr));
        std::vector<ZrGsGraphicsKernel*> kernels;
        zrgsGetActiveGraphicsKernels(kernels);
        EXPECT_FALSE(zrgsDrawableCached(kernels[0], &square));
    });
    EXPECT_EQ(count(magenta), 0);
}

TEST_F(GraphicsFunctions, TellObjectsWhereTheyAreDrawn)
{
    struct Inner : ZrGiDrawable {
        // The answer false asks for subViewportDraw, which is where the path and the view can be
        // recorded.
        bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
        void subViewportDraw(ZrGiViewportDraw* draw) override
        {
            path = zrgsGetDrawablePath(*draw);
            view = zrgsViewViewport(draw);
        }
        std::vector<ZrGiDrawable*> path;
        const ZrGsView* view = nullptr;
    } inner;
    struct Outer : ZrGiDrawable {
        explicit Outer(Inner& inner) : inner(inner) {}
        // Drawing one object from within another is what makes the path two long, with the outer
        // one first.
        bool subWorldDraw(ZrGiWorldDraw* draw) override { return draw->geometry().draw(&inner); }
        Inner& inner;
    } outer(inner);
    type("VSCURRENT W\n");
    inApplication([&] { zrgiGetTransientManager()->addTransient(&outer, kTransientTopmost, 0, {}); });
    // Nothing is recorded before a picture is made.
    painted();
    EXPECT_EQ(inner.path, (std::vector<ZrGiDrawable*>{&outer, &inner}));
    EXPECT_EQ(inner.view, zrgsGetCurrent3dZrGsView(here()));
    // Both objects are local, so the manager must let go of them before the test ends.
    inApplication([&] { zrgiGetTransientManager()->eraseTransient(&outer, {}); });
}

TEST_F(GraphicsFunctions, DrawSingleObjectsAnew)
{
    type("UCSICON OFF\nZOOM C 5,0 10\n-LINETYPE L GAS_LINE\n\n\nCELTYPE GAS_LINE\nCOLOR 6\n"
         "LINE 0,0 10,0 \n");
    const ZrDbObjectId line(zrdbSpaceOf(database()->modelSpaceId())->first());
    const int whole = count(magenta);
    inApplication([&] {
        // The switch counts while the line is regenerated, not while it is painted: it is on again
        // before the next count, and the letters are still missing.
        zredSetDrawComplexShape(false);
        EXPECT_EQ(zrgiRegen(line), Zorv::eOk);
        zredSetDrawComplexShape(true);
        EXPECT_NE(zrgiRegen({}), Zorv::eOk);
    });
    const int plain = count(magenta);
    EXPECT_LT(plain, whole * 3 / 4) << "its letters have gone";
    // The dashes have to remain, so a line that vanished altogether would fail here.
    EXPECT_GT(plain, whole / 4);
    inApplication([&] { zrgiRegen(line); });
    EXPECT_EQ(count(magenta), whole);
}

TEST_F(GraphicsFunctions, TellWhatIsPaintedAnew)
{
    ZrGePoint3d least, most;
    inApplication([&] { zrgsReComputeVS(&least, &most); });
    const pview& seen = GetCurVP()->to_pview();
    // The corners must enclose at least what is seen around the origin. For X half the height is
    // enough, as long as the view is no narrower than high.
    EXPECT_LE(least.y, -seen.height / 2);
    EXPECT_GE(most.x, seen.height / 2);

    // From here on painted and count are locals that hide the fixture's methods of the same names.
    int painted = 0;
    // Both corners belong to the rectangle: 0 to 9 by 0 to 4 is 50 pixels. The lambda captures
    // nothing, so that it can be passed as a plain function, and gets its counter through data.
    const auto count = [](void* data, int x1, int y1, int x2, int y2) {
        *static_cast<int*>(data) += (x2 - x1 + 1) * (y2 - y1 + 1);
    };
    inApplication([&] { EXPECT_TRUE(zrgsSetCustomUpdateMethod(count, &painted)); });
    type("LINE 0,0 9,9 \n");
    picture();
    EXPECT_GT(std::exchange(painted, 0), 0);
    inApplication([&] {
        zrgsSendNeedsResize();
        zrgsSetCustomUpdateMethod(nullptr, nullptr);
    });
    // Starts again from zero, so that only calls made after the method was taken away would show.
    painted = 0;
    type("LINE 0,0 9,8 \n");
    picture();
    EXPECT_EQ(painted, 0);
}

TEST_F(GraphicsFunctions, LetKernelsAskTheProgram)
{
    // Registering hands over the host at once, through setHost. The member's nullptr is set before
    // the constructor body runs and so can't overwrite it.
    struct Kernel : ZrGsGraphicsKernel {
        Kernel() { ZrGsManager::registerKernel(this); }
        ~Kernel() override { ZrGsManager::unregisterKernel(this); }
        bool shows(ZrDbObjectId) const override { return false; }
        std::unique_ptr<ZrGsView> createView(ZrViewport&) override { return nullptr; }
        void setHost(IZrGsHost* given) override { host = given; }
        IZrGsHost* host = nullptr;
    } const kernel;
    ASSERT_TRUE(kernel.host);
    inApplication([&] {
        resbuf value;
        EXPECT_EQ(kernel.host->getVar(L"CVPORT", &value), ListStatus::Normal);
        EXPECT_EQ(value.value.shortValue, here());
        // The text is filled beforehand, so the check below proves that a failed search empties
        // it.
        wchar_t text[4] = L"abc";
        EXPECT_NE(kernel.host->findFile(L"no such file", text, 4), ListStatus::Normal);
        EXPECT_EQ(*text, 0);
        EXPECT_FALSE(kernel.host->isPlotting());
    });
}

TEST_F(GraphicsFunctions, DrawPicturesThatComeAsFiles)
{
    struct Icon : ZrGiDrawable {
        bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
        void subViewportDraw(ZrGiViewportDraw* draw) override
        {
            // The two points are opposite corners, 20 wide and 10 high, in the same proportion as
            // the picture of 2 by 1 pixels.
            status = picture.renderImageOnCanvasFromBuffer(draw, {0, 10, 0}, {20, 0, 0});
        }
        QnIntCanvasImageRenderer picture{zr::encodePng(Imvel::Image(2, 1, 0xFF000000 | magenta))};
        QnIntCanvasImageRenderer::Status status = QnIntCanvasImageRenderer::NotDrawn;
    } icon;
    type("UCSICON OFF\nZOOM C 10,5 20\n");
    inApplication([&] { zrgiGetTransientManager()->addTransient(&icon, kTransientTopmost, 0, {}); });
    // The view is 20 units high, so unit is the pixels to one of them. At a height of 400 it is
    // 20, and 200 square units cover 80000 pixels, give or take 2000. Counting paints the icon,
    // which sets the status checked next.
    const int shown = count(magenta), unit = pictureHeight() / 20;
    EXPECT_EQ(icon.status, QnIntCanvasImageRenderer::Drawn);
    EXPECT_NEAR(shown, 200 * unit * unit, 100 * unit);
    icon.picture = QnIntCanvasImageRenderer("no picture");
    // Replacing the picture alone isn't noticed by the views; they have to be told before the next
    // count.
    inApplication([&] { zrgsDrawableModified(&icon, nullptr); });
    EXPECT_EQ(count(magenta), 0);
    EXPECT_EQ(icon.status, QnIntCanvasImageRenderer::NoPicture);
}
