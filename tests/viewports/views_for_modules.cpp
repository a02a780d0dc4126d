// Views in space as modules use them: the program's own renderer makes them.
#include "modules/views/viewport_services.h"
#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbSpace.h"
#include "gi/colour.h"
#include "gi/ZrGiDrawable.h"
#include "gi/ZrGiWorldDraw.h"
#include "graphics/window.h"
#include "imaging/ZrGiImageBGRA32.h"
#include "modules/views/view_grid.h"
#include "modules/views/view_icon.h"
#include "modules/views/ZrVisualStyleSet.h"
#include "pal/Seat.h"
#include "viewports/graphics_view.h"
#include "viewports/view_parameters.h"
#include "viewports/view_thumbnails.h"
#include "viewports/ZrViewport.h"

namespace
{
// The edges start reversed, so the first pixel that matches replaces all four. If none matches,
// left stays 1, right stays 0 and filled stays 0.
struct Share { // how much of a picture has a colour, in shares of its size
    double left = 1, right = 0, bottom = 1, top = 0, filled = 0;
};

template <class Wanted> Share seen(const ZrGiImageBGRA32& image, Wanted isWanted)
{
    Share found;
    // The sizes are kept as double so that the divisions below give fractions; whole numbers would
    // be cut to 0 or 1.
    const double width = image.width(), height = image.height();
    for (unsigned y = 0; y < image.height(); ++y)
        for (unsigned x = 0; x < image.width(); ++x) {
            // Rows follow each other without gaps, so the pixel's place is y * width + x, worked
            // out in size_t.
            if (!isWanted(image.image()[std::size_t{y} * image.width() + x]))
                continue;
            found.left = std::min(found.left, x / width);
            found.right = std::max(found.right, (x + 1) / width);
            // Row 0 is the top one, so heights are turned round. In a picture 100 high, row 0
            // reaches from 0.99 to 1.
            found.bottom = std::min(found.bottom, 1 - (y + 1) / height);
            found.top = std::max(found.top, 1 - y / height);
            found.filled += 1 / (width * height);
        }
    return found;
}

struct GreenLine : ZrGiDrawable {
    GreenLine(const ZrGePoint3d& from, const ZrGePoint3d& to) : ends{from, to} {}
    bool subWorldDraw(ZrGiWorldDraw* draw) override
    {
        // The colour comes before the line, because traits hold for the geometry that follows
        // them. 3 is green in the colour index.
        draw->subEntityTraits().setColor(3);
        draw->geometry().polyline(2, ends);
        return true;
    }
    ZrGePoint3d ends[2];
};

bool isRed(const ZrGiPixelBGRA32& p)
{
    // Shading darkens a red face, so any red above 100 will do, as long as green and blue stay
    // low.
    return p.red > 100 && p.green < 60 && p.blue < 60;
}

struct ViewsForModules : Drafting {
    // Two red squares of 10 by 10 lie above one another, at heights 0 and -5. From above the upper
    // one covers the lower, so together they fill 100 square units.
    void draw() { type("COLOR 1\n3DFACE 0,0 10,0 10,10 0,10 \n3DFACE 0,0,-5 10,0,-5 10,10,-5 0,10,-5 \n"); }
    ZrGsGraphicsKernel& kernel() { return *ZrGsManager::kernelFor(visualStyleNamed(curDwg, L"Shaded")); }
    static ZrViewParameters fromAbove(double height)
    {
        ZrViewParameters camera;
        camera.target = {5, 5, 0};
        camera.eye = {5, 5, 30};
        camera.up = {0, 1, 0};
        // Both sizes are set alike, but the tests below show that the height decides: a picture
        // twice as wide as high shows twice the width.
        camera.fieldWidth = camera.fieldHeight = height;
        return camera;
    }
};
} // namespace

TEST_F(ViewsForModules, BelongToViewportsThatShowFaces)
{
    draw();
    type("ZOOM C 5,5 20\n");
    // The flat style has no view of this kind. It comes with VSCURRENT and goes again when the
    // flat style returns below.
    EXPECT_FALSE(GetCurVP()->gsView());
    type("VSCURRENT S\n");
    ZrGsView* const view = GetCurVP()->gsView();
    ASSERT_TRUE(view);
    EXPECT_TRUE(VsUtil::is3DViewport(GetCurVP()));
    EXPECT_NEAR(view->camera().fieldHeight, 20, 1e-9);

    ZrGiImageBGRA32 image(0, 0, nullptr);
    // ASSERT_TRUE inside a lambda leaves only the lambda, so the test itself goes on after a
    // failure here.
    inApplication([&] { ASSERT_TRUE(view->getSnapShot(image)); });
    const Share face = seen(image, isRed);
    // A square of 10 in a field 20 high takes up half the height.
    EXPECT_NEAR(face.top - face.bottom, 0.5, 0.02);
    EXPECT_EQ(static_cast<int>(image.width()), GetCurVP()->pixelWidth());

    // Another camera, for a picture alone.
    inApplication([&] {
        // Twice the field height halves the face in both directions, which leaves a quarter of its
        // area.
        view->setCamera(fromAbove(40));
        ASSERT_TRUE(view->getSnapShot(image));
    });
    EXPECT_NEAR(seen(image, isRed).filled, face.filled / 4, 0.01);

    // What lies over the drawing there goes with the view.
    GreenLine mark({0, 0, 0}, {10, 10, 0});
    // Here a pixel is a word with red in its lowest byte and green in the next. Green must exceed
    // red by more than 100, so white and grey don't count.
    const auto greenPixels = [&] {
        const Imvel::Image window = picture();
        int count = 0;
        for (int y = 0; y < window.height(); ++y)
            count += static_cast<int>(std::count_if(window.row(y), window.row(y) + window.width(),
                                                    [](auto p) { return (p >> 8 & 255) > 100 + (p & 255); }));
        return count;
    };
    std::unique_ptr<ZrGsModel> model;
    inApplication([&] {
        model = view->createModel(ZrGsModel::Sprites, 0, true);
        EXPECT_TRUE(view->add(&mark, *model));
    });
    EXPECT_GT(greenPixels(), 50);
    type("VSCURRENT 2\n");
    EXPECT_FALSE(GetCurVP()->gsView());
    EXPECT_EQ(greenPixels(), 0);
    // The caller owns the model, and here it outlives the view it was made from.
    inApplication([&] { model.reset(); });
}

TEST_F(ViewsForModules, ShowFoundObjectsInOneColour)
{
    // With the middle at x = 5, the box from 0 to 4 lies in the left half and the circle from 6 to
    // 10 in the right one. The icon is off so that it adds no colour of its own.
    type("UCSICON OFF\nCOLOR 3\nBOX 0,0,0 4,4,0 4\nCIRCLE 8,2 2\nZOOM C 5,2 12\n");
    std::vector<ZrDbObjectId> objects;
    inApplication([&] {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId());
        // The box was drawn first, so objects[0] is the box and objects[1] the circle.
        for (ZrDbBlockTableRecordIterator each(space->space(), true, true); !each.done(); each.step())
            objects.push_back(each.getEntityId());
    });
    using Colours = std::pair<std::string, std::string>; // of the box and of the circle
    const auto shown = [&] {
        const Imvel::Image window = picture();
        // Looks through a band of columns over the full height. The answer can be empty, one
        // colour or "redgreen", so a half in which both appear fails the comparison too.
        const auto colourIn = [&](int from, int to) {
            bool isRed = false, isGreen = false;
            for (int y = 0; y < window.height(); ++y)
                for (int x = from; x < to; ++x) {
                    const int red = window.row(y)[x] & 255, green = window.row(y)[x] >> 8 & 255;
                    isRed |= red > green + 100;
                    isGreen |= green > red + 100;
                }
            return std::string(isRed ? "red" : "") + (isGreen ? "green" : "");
        };
        return Colours(colourIn(0, window.width() / 2), colourIn(window.width() / 2, window.width()));
    };
    for (const char* const style : {"2dWireframe", "Shaded"}) {
        SCOPED_TRACE(style);
        type(std::string("VSCURRENT O ") + style + "\n");
        EXPECT_EQ(shown(), Colours("green", "green"));
        // The set is held by pointer so that it can end in the middle of the round: its end gives
        // the objects their own colours back.
        auto found = std::make_unique<ZrVisualStyleSet>();
        inApplication([&] { EXPECT_TRUE(found->Init({objects[0]}, 1)); });
        EXPECT_EQ(shown(), Colours("red", "green"));
        // The new list takes the place of the old one, so the box turns green again without a call
        // of its own.
        inApplication([&] { found->replace({objects[1]}); });
        EXPECT_EQ(shown(), Colours("green", "red"));
        inApplication([&] { found.reset(); });
        EXPECT_EQ(shown(), Colours("green", "green"));
    }
}

TEST_F(ViewsForModules, TakePicturesOffScreen)
{
    draw();
    std::unique_ptr<ZrGsView> view;
    std::unique_ptr<ZrGsModel> model, above;
    ZrGiImageBGRA32 image(0, 0, nullptr);
    // The line lies at -20, below both faces, so the shaded style hides it from an eye above.
    GreenLine mark({1, 5, -20}, {9, 5, -20});
    inApplication([&] {
        view = kernel().createOffScreenView();
        // The corners belong to the picture: 0 to 199 and 0 to 99 make 200 by 100 pixels.
        view->setViewport({0, 0, 199, 99});
        view->setCamera(fromAbove(20));
        view->setVisualStyle(visualStyleNamed(curDwg, L"Shaded"));
        model = view->createModel(ZrGsModel::Main, 0, true);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId());
        // The space is open only until this lambda ends, yet the pictures taken later still show
        // it and its changes.
        EXPECT_TRUE(view->add(&*space, *model));
        EXPECT_TRUE(view->add(&mark, *model)); // behind the faces
    });
    const auto take = [&] { inApplication([&] { ASSERT_TRUE(view->getSnapShot(image)); }); };
    const auto isGreen = [](const ZrGiPixelBGRA32& p) { return p.green == 255 && !p.red; };
    take();
    EXPECT_EQ(image.width(), 200u);
    // The field is 20 high and 40 wide, which is 800 square units; the faces cover 100 of them.
    EXPECT_NEAR(seen(image, isRed).filled, 0.125, 0.01);
    EXPECT_EQ(seen(image, isGreen).filled, 0);

    // One face is erased and the other moves to x = 5 to 15. The picture shows -15 to 25, so the
    // face now begins at 20 / 40 = 0.5. The line isn't in the drawing and stays at 1 to 9, so its
    // part up to 5 comes into sight.
    type("ERASE 5,0 \nMOVE ALL  0,0 5,0\n"); // it follows the drawing
    take();
    EXPECT_NEAR(seen(image, isRed).left, 0.5, 0.02);
    EXPECT_GT(seen(image, isGreen).filled, 0);
    inApplication([&] {
        view->setVisualStyle({});
        above = view->createModel(ZrGsModel::Topmost, 0, true);
        view->add(&mark, *above);
        // The model is taken out of the view before it is destroyed, as at the end of the other
        // tests with a view of their own.
        view->removeModel(*model);
        model.reset();
    });
    take();
    EXPECT_EQ(seen(image, isRed).filled, 0);
    // The line is 8 units long in a field 40 wide. Nothing covers it now, so all of that 0.2 is
    // seen.
    EXPECT_NEAR(seen(image, isGreen).right - seen(image, isGreen).left, 0.2, 0.02);
    inApplication([&] {
        view->removeModel(*above);
        above.reset();
        view.reset();
    });
}

TEST_F(ViewsForModules, TakeWholePicturesAfterAnInterruptedOne)
{
    std::string zigzag = "LINE";
    // The 150 points swing between two corners, so 149 lines lie on one diagonal: much to draw,
    // though little of the picture is filled.
    for (int i = 0; i < 150; ++i)
        zigzag += i % 2 ? " 0,10" : " 10,0";
    type("COLOR 1\n" + zigzag + "\n\n");
    inApplication([&] {
        ZrGiImageBGRA32 image(0, 0, nullptr);
        const std::unique_ptr<ZrGsView> view = kernel().createOffScreenView();
        const std::unique_ptr<ZrGsModel> model = view->createModel(ZrGsModel::Main, 0, true);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId());
        view->add(&*space, *model);
        view->setCamera(fromAbove(20));
        ASSERT_TRUE(view->getSnapShot(image));
        const double filled = seen(image, isRed).filled;
        EXPECT_GT(filled, 0);
        view->setCamera(fromAbove(1)); // its curves need more pieces
        // Escape is already waiting and the clock has moved on when the next picture starts, so
        // that picture is given up and the call returns false.
        zr::Seat::get().typeKey(zr::Key::Escape);
        zr::Seat::get().moveClock(1000);
        EXPECT_FALSE(view->getSnapShot(image));
        view->setCamera(fromAbove(20));
        ASSERT_TRUE(view->getSnapShot(image));
        // The same camera must give exactly the same share as before. Anything left over from the
        // interrupted picture would change it.
        EXPECT_EQ(seen(image, isRed).filled, filled);
        view->removeModel(*model);
    });
}

TEST_F(ViewsForModules, LetLowerModelsShineThroughUpperOnes)
{
    type("COLOR 1\n3DFACE 0,0 5,0 5,10 0,10 \n");
    inApplication([&] {
        ZrGiImageBGRA32 image(0, 0, nullptr);
        const std::unique_ptr<ZrGsView> view = kernel().createOffScreenView();
        const std::unique_ptr<ZrGsModel> model = view->createModel(ZrGsModel::Main, 0, true),
                                         above = view->createModel(ZrGsModel::Topmost, 0, true);
        const ZrDbObjectPointer<ZrDbBlockTableRecord> space(curDwg->modelSpaceId());
        // The face belongs to no database and lives on the stack. It is declared after the models
        // and so destroyed before them, which is why the models leave the view while it still
        // exists.
        ZrDbFace green({0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0});
        green.setColorIndex(3);
        view->add(&*space, *model);
        view->add(&green, *above);
        view->setViewport({0, 0, 99, 99});
        view->setCamera(fromAbove(20));
        view->setVisualStyle(visualStyleNamed(curDwg, L"X-Ray"));
        ASSERT_TRUE(view->getSnapShot(image));
        // The star belongs to row alone; the other two are copies of pixels. Row 50 starts at 50 *
        // 100, and 5 pixels make a unit from x = -5 on. Column 35 is about x = 2, where red lies
        // below the green, and column 65 about x = 8, where green is alone.
        const ZrGiPixelBGRA32 *const row = image.image() + 5000, overRed = row[35], beside = row[65];
        // Blue is subtracted so that a lighter shade alone doesn't count as more red.
        EXPECT_GT(overRed.red - overRed.blue, beside.red - beside.blue + 20);
        view->removeModel(*above);
        view->removeModel(*model);
    });
}

TEST_F(ViewsForModules, ShowDocumentsInSmall)
{
    draw();
    type("ZOOM C 5,5 20\nVSCURRENT S\n");
    const double shape = GetCurVP()->settings().aspectRatio;
    // The document is remembered because the new drawing becomes the current one; its picture is
    // then taken from behind.
    ZrApDocument* const first = document();
    inApplication([&] {
        const Imvel::Image face =
            generateThumbnailBitmap(100, 100, {ZrDbObjectId(zrdbSpaceOf(curDwg->modelSpaceId())->last())});
        EXPECT_EQ(face.width(), 100);
    });
    newDrawing();
    inApplication([&] {
        const Imvel::Image small = capturePreviewImage(first, 100, 100);
        EXPECT_EQ(small.width(), 100);
        // The width is used up fully and the height follows from the shape of the viewport, give
        // or take the rounding.
        EXPECT_NEAR(small.height(), 100 / shape, 2);
        // The mask keeps green and blue, which must both be 0. The pixel is in the middle, at 5,5
        // on the face.
        EXPECT_EQ(small.row(small.height() / 2)[50] & 0xFFFF00, 0u) << "red";
        EXPECT_GT(small.row(small.height() / 2)[50] & 255, 100u);
        // No width, no document or no objects give an empty image instead of a failure.
        EXPECT_TRUE(capturePreviewImage(first, 0, 100).isEmpty());
        EXPECT_TRUE(capturePreviewImage(nullptr, 100, 100).isEmpty());
        EXPECT_TRUE(generateThumbnailBitmap(100, 100, {}).isEmpty());
        // The old picture is taken away first, so one that can be decoded afterwards must come
        // from this call.
        curDwg->setThumbnail({});
        zredGeneratePreviewBitmaps();
        EXPECT_FALSE(zr::decodePng(curDwg->thumbnail()).isEmpty());
    });
}

TEST_F(ViewsForModules, ShowAGrid)
{
    constexpr ZrCmEntityColor red(255, 0, 0), green(0, 255, 0), blue(0, 0, 255);
    ZrGiDrawable* made = nullptr;
    ASSERT_EQ(zrgsiMakeGrid(nullptr, {5, 5, 0}, ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis,
                            ZrGeVector3d::kZAxis, {-4, -4}, {4, 4}, {2, -2}, {}, 0, 0, 2, 2, true, true, true,
                            red, green, blue, 0, 0, 0, made),
              0);
    // The grid is handed over to the caller. Being declared before the view and the model, it also
    // outlives them.
    const std::unique_ptr<ZrGiDrawable> grid(made);
    std::unique_ptr<ZrGsView> view;
    std::unique_ptr<ZrGsModel> model;
    ZrGiImageBGRA32 image(0, 0, nullptr);
    inApplication([&] {
        view = kernel().createOffScreenView();
        view->setViewport({0, 0, 199, 199});
        model = view->createModel(ZrGsModel::Main, 0, true);
        view->add(grid.get(), *model);
    });
    const auto columns = [&](double height, auto isWanted) { // beside the middle row
        inApplication([&] {
            view->setCamera(fromAbove(height));
            // Which lines the grid draws depends on the field height, so the model is told that it
            // changed before each picture.
            model->onModified(grid.get(), nullptr);
            ASSERT_TRUE(view->getSnapShot(image));
        });
        // The middle row runs along a line of the grid. Four rows away, at 20 pixels to the unit,
        // only the upright lines are crossed.
        const auto* const row = image.image() + std::size_t{image.height() / 2 - 4} * image.width();
        return std::count_if(row, row + image.width(), isWanted);
    };
    const auto isGreen = [](const ZrGiPixelBGRA32& p) { return p.green == 255 && !p.red; };
    const auto isBlue = [](const ZrGiPixelBGRA32& p) { return p.blue == 255 && !p.red; };
    // Four red, four green and one blue column make nine, one for each whole step from -4 to 4.
    EXPECT_EQ(columns(10, isRed), 4);
    EXPECT_EQ(columns(10, isGreen), 4);
    EXPECT_EQ(columns(10, isBlue), 1) << "above the origin";
    // 200 pixels now show 200 units, so the nine lines would stand one pixel apart.
    EXPECT_EQ(columns(200, isRed) + columns(200, isGreen), 4) << "all would run together";
    inApplication([&] {
        view->removeModel(*model);
        model.reset();
        view.reset();
    });
}

TEST_F(ViewsForModules, ShowAnIcon)
{
    ZrGiDrawable* made = nullptr;
    // The axes are turned by a quarter: X points along the world's Y, and Y along its negative X.
    ASSERT_EQ(zrgsiMakeIcon(nullptr, {5, 5, 0}, ZrGeVector3d::kYAxis, -ZrGeVector3d::kXAxis,
                            ZrGeVector3d::kZAxis, true, made),
              0);
    const std::unique_ptr<ZrGiDrawable> icon(made);
    inApplication([&] {
        ZrGiImageBGRA32 image(0, 0, nullptr);
        const std::unique_ptr<ZrGsView> view = kernel().createOffScreenView();
        const std::unique_ptr<ZrGsModel> model = view->createModel(ZrGsModel::Topmost, 0, true);
        view->add(icon.get(), *model);
        view->setViewport({0, 0, 399, 399});
        view->setVisualStyle(visualStyleNamed(curDwg, L"Shaded"));
        view->setCamera(fromAbove(10));
        ASSERT_TRUE(view->getSnapShot(image));
        const Share atOrigin = seen(image, isRed);
        // The camera looks at 5,5, the origin of the icon, so that point is at 0.5. A red axis
        // that starts there and reaches above 0.55 points upwards.
        EXPECT_NEAR(atOrigin.left, 0.5, 0.05) << "X points up";
        EXPECT_GT(atOrigin.top, 0.55);
        ZrViewParameters aside = fromAbove(10);
        // The picture now shows x from 45 to 55, and the origin at 5 is far outside it.
        aside.eye.x = aside.target.x = 50;
        view->setCamera(aside);
        // The icon's place depends on the camera, so the model has to hear of the change.
        model->onModified(icon.get(), nullptr);
        ASSERT_TRUE(view->getSnapShot(image));
        EXPECT_LT(seen(image, isRed).right, 0.2) << "in the corner";
        view->removeModel(*model);
    });
}
