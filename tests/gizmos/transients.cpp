/*
 * Tests the life of transients on the screen: where they appear, what covers them, which viewport
 * or document shows them, and what makes them go. Most tests add small squares through the
 * transient manager or its helpers, then read single pixels and compare them with a known colour.
 * Typed commands change the view, the viewports or the drawing in between, to show what a
 * transient survives. Ownership differs from test to test: usually the test keeps the drawable,
 * and some hand it to a compound or to the drawing. Monitors and reactors are locals, so they are
 * taken out before their test ends.
 */
#include "gizmos/Transients.h"
#include "modules/transients/animations.h"
#include "modules/transients/transient_services.h"

#include "application/current_drawing.h"
#include "database/ZrDbLine.h"
#include "display/ZrDisplay.h"
#include "modules/transients/viewport_compounds.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "requests/ZrEdInputPointManager.h"
#include "transients/ZrCompoundTransient.h"
#include "transients/ZrGiTransientManagerImp.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

TEST_F(Transients, StayAtTheirPixelsUntilTheyEnd)
{
    set(L"FILLMODE", 0); // what the user wants of his drawing
    // Read before the square is added, so that its absence can be recognised later.
    const unsigned empty = colourAt(110, 110);
    auto mark = square(100, 100, red);
    inApplication([&] { AddTransient(mark.get(), kTransientFeedback); });
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    type("ZOOM\n3x\n");
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    // Had the square grown with the zoom, it would cover this pixel.
    EXPECT_EQ(colourAt(130, 110), empty);
    type("REGEN\n");
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    // Destroying the square is enough to take it off the screen; nothing erases it explicitly.
    mark.reset();
    EXPECT_EQ(colourAt(110, 110), empty);
    set(L"FILLMODE", 1);
}

TEST_F(Transients, ShownByAMonitorOutliveItsOwnGraphics)
{
    struct : ZrEdInputPointMonitor {
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint&, ZrEdInputPointMonitorResult&) override
        {
            // The exchange hands the square over once. Later calls pass null, add nothing and
            // don't force another update.
            if (AddTransient(std::exchange(mark, nullptr), kTransientFeedback))
                ZrDisplay::curDisplay()->ForceUpdateDisplay(false);
            return Zorv::eOk;
        }
        ZrGiDrawable* mark = nullptr;
    } monitor;
    const auto mark = square(100, 100, red);
    monitor.mark = mark.get();
    currentInputPointManager()->addPointMonitor(&monitor);
    move({300, 300});
    // A second input point is needed: with it goes what the monitor drew for the first one, and
    // the square must not go along.
    move({301, 300}); // what monitors have drawn themselves goes
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    currentInputPointManager()->removePointMonitor(&monitor);
}

TEST_F(Transients, LieAboveEachOtherByTheirOrder)
{
    auto low = square(100, 100, red), middle = square(105, 105, green), high = square(110, 110, blue);
    const auto above = kTransientTopmost;
    inApplication([&] {
        // The topmost one is added first, so the result can't come from the order of the calls.
        AddTransient(high.get(), above, 140);
        AddTransient(low.get(), above, 130);
        AddTransient(middle.get(), above, 135);
    });
    // Here low and middle overlap and 135 beats 130; at 112 all three do and 140 wins.
    EXPECT_EQ(colourAt(107, 107), 0x00FF00u);
    EXPECT_EQ(colourAt(112, 112), 0xFF0000u);
    inApplication([&] {
        UpdateTransient(low.get()); // it keeps its place
        int order = 135;
        // Number 135 is taken by the middle square, so the search changes order to another number,
        // 128.
        EXPECT_EQ(zrgiGetTransientManager()->getFreeSubDrawingMode(above, order, {}), 2);
        EXPECT_EQ(order, 128);
        EraseTransient(high.get());
    });
    EXPECT_EQ(colourAt(112, 112), 0x00FF00u);
}

TEST_F(Transients, LieBelowTheDrawingOrAboveIt)
{
    type("CIRCLE\n");
    const Pixel centre{110, 689}; // 110 pixels up
    click(centre);
    // Twenty pixels above the centre, so the circle crosses the square at 110, 130.
    click({110, 669});
    const unsigned line = colourAt(110, 130);
    auto low = square(100, 120, red), high = square(100, 120, green);
    // Number 10 puts the square below the objects: the line of the circle stays visible and the
    // fill shows beside it.
    inApplication([&] { AddTransient(low.get(), kTransientAmongObjects, 10); });
    EXPECT_EQ(colourAt(110, 130), line);
    EXPECT_EQ(colourAt(110, 135), 0x0000FFu);
    inApplication([&] {
        EraseTransient(low.get());
        AddTransient(high.get(), kTransientAmongObjects, 200);
    });
    EXPECT_EQ(colourAt(110, 130), 0x00FF00u);
    type("CIRCLE\n");
    click(centre);
    // A radius of 25 takes the new circle through 110, 135, where the square with number 200 has
    // to cover it.
    click({110, 664});
    EXPECT_EQ(colourAt(110, 135), 0x00FF00u); // also when the object comes later
}

TEST_F(Transients, GoTogetherWhereOneOwnsTheOthers)
{
    ZrCompoundTransient all;
    all.addChildTransient(square(0, 0, red));
    all.addChildTransient(square(40, 0, green));
    all.setPosition(kPositionOnScreen, {100, 100});
    auto child = square(200, 200, blue);
    inApplication([&] {
        AddTransient(&all, kTransientFeedback);
        // The child belongs to the compound in lifetime but not in place: it stays at 200, 200 and
        // isn't shifted by 100.
        AddChildTransient(child.get(), &all);
    });
    EXPECT_EQ(colourAt(110, 110), 0x0000FFu);
    EXPECT_EQ(colourAt(150, 110), 0x00FF00u);
    EXPECT_EQ(colourAt(210, 210), 0xFF0000u);
    inApplication([&] {
        // Takes effect on the screen with the update that follows.
        all.enable(false);
        UpdateTransient(&all);
    });
    EXPECT_NE(colourAt(110, 110), 0x0000FFu);
    // Erases the child along with its parent, although nobody names it.
    inApplication([&] { EraseTransient(&all); });
    EXPECT_NE(colourAt(210, 210), 0xFF0000u);
}

TEST_F(Transients, OfProgramsVanishWhenDrawnTwice)
{
    constexpr int stroke = 2147483645;
    const unsigned empty = colourAt(50, 100);
    const auto draw = [&] {
        // The new object is given away here and never deleted by the test.
        inApplication([] {
            AddTransient(new ZrDcGrdrawTransient({10, 100, 0}, {90, 100, 0}, red), kTransientFeedback,
                         stroke);
        });
        return colourAt(50, 100) != empty;
    };
    EXPECT_TRUE(draw());
    // The same stroke at the same order takes away the first one instead of covering it, so draws
    // alternate between shown and gone.
    EXPECT_FALSE(draw());
    EXPECT_TRUE(draw());
    type("VPORTS\n2\nV\n");
    // Each click makes the viewport under it the current one, and the stroke goes there. The
    // answer of draw is of no use here, as it looks at x 50 in the left half.
    for (const int x : {900, 300}) {
        click({x, 400});
        draw();
    }
    EXPECT_NE(colourAt(50, 100), empty); // each viewport has its own
    EXPECT_NE(colourAt(660, 100), empty);
}

TEST_F(Transients, FollowTheUserToAnotherViewport)
{
    const auto first = square(100, 100, red), second = square(100, 100, green);
    struct Listener : IZrGiTransientReactor {
        std::array<const ZrGiDrawable*, 2> ours;
        std::ptrdiff_t erased = 0;
        void onTransientErased(const ZrGiDrawable* which) override
        {
            // Counts just the two squares of this test, because the reactor hears of other
            // transients as well.
            erased += std::ranges::count(ours, which);
        }
    } listener;
    // Filled in before the listener is registered, since the callback reads it.
    listener.ours = {first.get(), second.get()};
    ZrTransientManagerService::getTransientManagerService().addReactor(&listener);
    {
        ZrTransientReplacer replacer(ZrTransientReplacer::kFollows);
        inApplication([&] { replacer.updateEmployee(first.get()); });
        EXPECT_EQ(colourAt(110, 110), 0x0000FFu);
        // The replacer shows one transient at a time: taking the second erases the first, which
        // makes one, and the reset makes two.
        inApplication([&] { replacer.updateEmployee(second.get()); });
        EXPECT_EQ(colourAt(110, 110), 0x00FF00u);
        EXPECT_EQ(listener.erased, 1);
        inApplication([&] { replacer.reset(); });
    }
    EXPECT_EQ(listener.erased, 2);
    EXPECT_NE(colourAt(110, 110), 0x00FF00u);
    ZrTransientManagerService::getTransientManagerService().removeReactor(&listener);
}

TEST_F(Transients, CirclesMayBeWideInPixels)
{
    const unsigned empty = colourAt(134, 100);
    ZrCompoundTransient both;
    both.addChildTransient(
        std::make_unique<ZrDcCircleTransient>(ZrGePoint3d(100, 100, 0), 30, red, ZrCmTransparency(), 11));
    both.addChildTransient(std::make_unique<ZrDcCircleTransient>(ZrGePoint3d(200, 100, 0), 30, green));
    inApplication([&] { AddTransient(&both, kTransientFeedback); });
    EXPECT_EQ(colourAt(133, 100), 0x0000FFu);
    EXPECT_EQ(colourAt(100, 100), empty);
    EXPECT_EQ(colourAt(230, 100), 0x00FF00u);
    // Three pixels outside the thin circle. It would be green if the width of the first circle
    // carried over.
    EXPECT_EQ(colourAt(233, 100), empty); // the next one is thin again
    type("ZOOM\n3x\n");
    // Neither the radius nor the width grows with the zoom.
    EXPECT_EQ(colourAt(133, 100), 0x0000FFu);
}

TEST_F(Transients, LinesMayBeDashed)
{
    constexpr int dashes = 2;
    const TransientPoints points{{100, 100, 0}, {200, 100, 0}}, above{{100, 120, 0}, {200, 120, 0}};
    ZrCompoundTransient both;
    both.addChildTransient(
        std::make_unique<ZrDcPolylineTransient>(points, red, false, 0, ZrCmTransparency(), dashes));
    both.addChildTransient(std::make_unique<ZrDcPolylineTransient>(above, red));
    inApplication([&] { AddTransient(&both, kTransientFeedback); });
    const auto drawn = [&](int y) {
        int pixels = 0;
        // Keeps five pixels away from both ends and looks at 90. The solid line fills them all,
        // the dashed one just a part.
        for (int x = 105; x < 195; ++x)
            pixels += colourAt(x, y) == 0x0000FFu;
        return pixels;
    };
    EXPECT_GT(drawn(100), 10);
    EXPECT_LT(drawn(100), 80);
    EXPECT_EQ(drawn(120), 90);
}

TEST_F(Transients, OwnedByTheDrawingOutliveTheirReplacer)
{
    constexpr int stroke = 2147483645;
    // Released because the drawing owns what is placed at this order. The test must not delete it,
    // nor use it after the erase.
    ZrGiDrawable* const mark = square(100, 100, red).release();
    inApplication([&] {
        ZrTransientReplacer replacer(ZrTransientReplacer::kFollows);
        replacer.setPlace(kTransientFeedback, stroke);
        // The replacer ends with this lambda, and the square has to stay on the screen all the
        // same.
        replacer.updateEmployee(mark);
    });
    EXPECT_EQ(colourAt(110, 110), 0x0000FFu);
    inApplication([&] { EXPECT_TRUE(EraseTransient(mark)); });
    EXPECT_NE(colourAt(110, 110), 0x0000FFu);
}

TEST_F(Transients, LinesInTheWorldMoveWithTheView)
{
    type("ZOOM\nWindow\n0,0\n10,10\n");
    const auto isSeen = [&] {
        // Searches a whole column, because the row of the line depends on the zoom.
        for (int y = 100; y < 700; ++y)
            if (colourAt(400, y) == 0x0000FFu)
                return true;
        return false;
    };
    std::unique_ptr<ZrPolylineTransient> line;
    // The line spans -50 to 50 at height 5, far wider than either view, so just the height decides
    // whether it is seen.
    inApplication([&] { EXPECT_TRUE(addPolylineTransient({{-50, 5, 0}, {50, 5, 0}}, red, 0, line)); });
    EXPECT_TRUE(isSeen());
    type("ZOOM\nWindow\n0,20\n10,30\n");
    EXPECT_FALSE(isSeen());
    type("ZOOM\nWindow\n0,0\n10,10\n");
    // The pointer is moved in, so the line is gone for the caller as well as from the screen.
    inApplication([&] { EXPECT_TRUE(erasePolylineTransient(std::move(line))); });
    EXPECT_FALSE(isSeen());
}

TEST_F(Transients, CountPixelsFromTheCornerOfTheirViewport)
{
    type("VPORTS\n2\nV\n");
    click({600, 300});
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    auto mark = square(100, 100, red);
    inApplication([&] {
        GetCurVP()->windowBounds(x1, y1, x2, y2);
        AddTransient(mark.get(), kTransientFeedback);
    });
    // Stops the test if the left viewport is still current; the corner would then be near 0 and
    // the two checks below would look at the same place.
    ASSERT_GT(x1, 300);
    EXPECT_EQ(colourAt(x1 + 110, y1 + 110), 0xFFu);
    EXPECT_NE(colourAt(110, 110), 0xFFu);
}

TEST_F(Transients, OfTheWholeWindowLieOverAllViewports)
{
    type("VPORTS\n2\nV\n");
    // Runs from one viewport into the other. Its pixels count from the corner of the window, so
    // both 150 and 650 lie on it.
    ZrDcVectorTransient line({100, 200, 0}, {700, 200, 0}, red);
    inApplication([&] {
        EXPECT_TRUE(zrgiGetTransientManager()->addTransient(&line, kTransientFeedback, 0,
                                                            {ZrGiTransientManager::kWholeWindow}));
    });
    EXPECT_EQ(colourAt(150, 200), 0xFFu);
    EXPECT_EQ(colourAt(650, 200), 0xFFu);
    EXPECT_NE(colourAt(90, 200), 0xFFu);

    // Lies wholly in the right half, yet its place is still counted from the window.
    const auto mark = square(640, 300, green);
    inApplication([&] {
        zrgiGetTransientManager()->addTransient(mark.get(), kTransientFeedback, 0,
                                                {ZrGiTransientManager::kWholeWindow});
    });
    EXPECT_EQ(colourAt(650, 310), 0xFF00u);
}

TEST_F(Transients, MayBeSeenWhereTheUserWorksAlone)
{
    type("VPORTS\n2\nV\n");
    const auto mark = square(20, 20, red);
    inApplication([&] { addTransientOfSpace(mark.get(), kTransientFeedback); });
    const auto isSeenIn = [&](int number) {
        int x1 = 0, y1 = 0, x2 = 0, y2 = 0;
        findvport(number)->windowBounds(x1, y1, x2, y2);
        // Ten pixels inside the square, counted from the corner of the viewport asked for.
        return colourAt(x1 + 30, y1 + 30) == 0xFFu;
    };
    // Both numbers are taken before CVPORT changes, so the pairs below keep their order when the
    // current viewport is the other one.
    const int here = GetCurVP()->windowNumber(), there = GetCurVP()->nextVis()->windowNumber();
    const auto seen = [&] { return std::pair(isSeenIn(here), isSeenIn(there)); };
    EXPECT_EQ(seen(), std::pair(true, true));
    // Works on transients that are already shown; the square isn't added again or updated.
    zredSetTransientExclusiveToCvp(true);
    EXPECT_EQ(seen(), std::pair(true, false));
    type("CVPORT " + std::to_string(there) + "\n");
    EXPECT_EQ(seen(), std::pair(false, true));
    // The setting isn't tied to this square, so it is put back before the test ends.
    zredSetTransientExclusiveToCvp(false);
    EXPECT_EQ(seen(), std::pair(true, true));
}

TEST_F(Transients, OfOtherDocumentsWaitForThem)
{
    const ZrApDocument* const first = zrDocManagerPtr()->curDocument();
    type("NEW\n.\n");
    ASSERT_NE(zrDocManagerPtr()->curDocument(), first);
    const auto mark = square(100, 100, red);
    inApplication([&] {
        // Asks for the manager of the first document while another one is current. Adding there
        // succeeds, but nothing may show before that document is back.
        ZrGiTransientManagerImp* const others =
            ZrTransientManagerService::getTransientManagerService().getTransientManager(first);
        ASSERT_TRUE(others);
        EXPECT_TRUE(others->addTransient(mark.get(), kTransientFeedback, 0, {}));
    });
    EXPECT_NE(colourAt(110, 110), 0xFFu);
    type("CLOSE\n");
    ASSERT_EQ(zrDocManagerPtr()->curDocument(), first);
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
}

TEST_F(Transients, OfAnyKindAreForgottenWhenTheyEnd)
{
    struct Mark : ZrGiDrawable {
        std::unique_ptr<ZrDcPolygonTransient> shape = square(100, 100, red);
        // Leaves the drawing to subViewportDraw, which passes it on to the square.
        bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
        void subViewportDraw(ZrGiViewportDraw* draw) override { shape->viewportDraw(draw); }
    };
    auto mark = std::make_unique<Mark>();
    inApplication([&] { AddTransient(mark.get(), kTransientFeedback); });
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    mark.reset();
    // Draws everything again, which would reach the destroyed mark if it were still listed.
    type("REGEN\n");
    EXPECT_NE(colourAt(110, 110), 0xFFu);
}

TEST_F(Transients, PartsThatAreDrawnAloneComeWithTheFirstOne)
{
    struct Alone : ZrGiDrawable {
        ZrGiDrawable* part = nullptr;
        bool subWorldDraw(ZrGiWorldDraw*) override { return false; }
        void subViewportDraw(ZrGiViewportDraw* draw) override { part->viewportDraw(draw); }
    } alone;
    ZrCompoundTransient both;
    both.setPosition(kPositionOnScreen, {100, 100});
    both.addChildTransient(square(0, 0, red));
    both.addChildTransient(square(40, 0, green));
    // Drawn alone, the second part shows nothing.
    alone.part = both.getChildTransients()[1];
    inApplication([&] { AddTransient(&alone, kTransientFeedback); });
    EXPECT_NE(colourAt(150, 110), 0x00FF00u);
    // Drawing the first part brings the second with it, each at its own place within the compound:
    // 100 and 140 across.
    alone.part = both.getChildTransients()[0];
    inApplication([&] { UpdateTransient(&alone); });
    EXPECT_EQ(colourAt(110, 110), 0x0000FFu);
    EXPECT_EQ(colourAt(150, 110), 0x00FF00u);
}

TEST_F(Transients, LeaveTheirLayerTogetherWithLooseStrokes)
{
    auto mark = square(100, 100, red);
    inApplication([&] {
        ZrGiTransientManager* const transients = zrgiGetTransientManager();
        // A loose stroke that is no transient. The erase below names layer 1 of the feedback mode,
        // and both the stroke and the square have to go with it.
        ZrDisplay::curDisplay()->VectorWindowXor(10, 50, 200, 50, kContrastMode);
        transients->addTransient(mark.get(), kTransientFeedback, 1, {});
    });
    const unsigned drawn = colourAt(50, 50);
    inApplication([&] { zrgiGetTransientManager()->eraseTransients(kTransientFeedback, 1, {}); });
    EXPECT_NE(colourAt(50, 50), drawn);
    EXPECT_NE(colourAt(110, 110), 0xFFu);
}

TEST_F(Transients, MayBeEntitiesOfNoDrawing)
{
    type("ZOOM\nWindow\n0,0\n12,8\n");
    // Belongs to no database and reaches beyond both sides of the view, so column 300 is sure to
    // cross it.
    auto line = std::make_unique<ZrDbLine>(ZrGePoint3d(-10, 4, 0), ZrGePoint3d(30, 4, 0));
    line->setColorIndex(1);
    const auto isSeen = [&] {
        const Imvel::Image seen = picture();
        for (int y = 0; y < seen.height(); ++y)
            if ((seen.row(y)[300] & 0xFFFFFF) == 0x0000FF)
                return true;
        return false;
    };
    inApplication([&] { AddTransient(line.get(), kTransientTopmost); });
    EXPECT_TRUE(isSeen());
    // Destroying the entity is enough to remove it, as with other transients.
    line.reset();
    EXPECT_FALSE(isSeen());
}

TEST_F(Transients, AreKeptForEachViewport)
{
    ViewportCompounds all;
    // Laid out to be read as an spolygon further down: two 16-bit numbers, then the points. The
    // count has to match the number of points.
    struct {
        std::int16_t count = 4, unused = 0;
        std::int32_t points[4][2];
    } area;
    inApplication([&] {
        // Without leave to create, an unknown number yields null; so does a class that is no
        // compound.
        EXPECT_FALSE(getTransientForCurVP(2, all, false));
        EXPECT_FALSE(getTransientForCurVP(2, all, true, ZrDbLine::desc()));
        ZrCompoundTransient* const second = getTransientForCurVP(2, all, true);
        // The same number gives the same compound again, and another number gives another one.
        EXPECT_EQ(getTransientForCurVP(2, all, true), second);
        EXPECT_NE(getTransientForCurVP(3, all, true), second);

        const PixelRect view = GetCurVP()->logicalView();
        const ViewScale& scale = GetCurVP()->scale();
        constexpr int pixels[4][2] = {{100, 100}, {120, 100}, {120, 120}, {100, 120}};
        for (int i = 0; i < 4; ++i) {
            // Turns pixels into the logical units of the view: pixels times units per pixel, added
            // to the corner of the view. The cast drops the fraction.
            const double unit = scale.unitsPerDisplay * scale.displayPerPixel;
            area.points[i][0] = view.x1 + static_cast<int>(pixels[i][0] * unit);
            area.points[i][1] = view.y1 + static_cast<int>(pixels[i][1] * unit);
        }
        AddPolygonToTransient(second, reinterpret_cast<const spolygon&>(area), ComplexColor::index(1), 1);
        AddTransient(second, kTransientFeedback);
    });
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    EXPECT_NE(colourAt(90, 110), 0xFFu);
    inApplication([&] {
        deleteTransientForCurVP(2, all);
        // Just the entry for 2 is gone; the one for 3 remains until it is deleted in turn.
        EXPECT_EQ(all.size(), 1u);
        deleteTransientForCurVP(3, all);
    });
    EXPECT_TRUE(all.empty());
    EXPECT_NE(colourAt(110, 110), 0xFFu);
}

TEST_F(Transients, MoveByThemselvesUntilTheyHaveEnded)
{
    struct Walk : IZrGiAnimation {
        std::unique_ptr<ZrTransient> mark;
        int steps = 0;
        bool isOver = false;
        ZrGiDrawable* drawable() override { return mark.get(); }
        // Returns true for steps 1 to 3 and false at the fourth, which ends the animation.
        bool update(unsigned) override { return ++steps < 4; }
        // Sets a flag and deletes nothing, since the walks are locals of the test.
        void destroy() override { isOver = true; }
    } walk, other;
    walk.mark = square(100, 100, red);
    other.mark = square(200, 200, blue);
    inApplication([&] {
        EXPECT_TRUE(ZrGiAnimationManager::start(&walk, 25));
        // One that is already running can't be started again.
        EXPECT_FALSE(ZrGiAnimationManager::start(&walk, 25));
    });
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
    wait(60);
    // At an interval of 25, steps fall due at 25 and 50 within the first 60. By 120 those at 75
    // and 100 have followed, and the fourth is the last.
    EXPECT_EQ(walk.steps, 2);
    wait(60);
    EXPECT_TRUE(walk.isOver);
    EXPECT_NE(colourAt(110, 110), 0xFFu);
    inApplication([&] { EXPECT_TRUE(ZrGiAnimationManager::start(&other, 25)); });
    type("ZOOM\n2x\n");
    EXPECT_TRUE(other.isOver) << "the view has changed";
}

TEST_F(Transients, LieOnNoLayer)
{
    const auto mark = square(100, 100, red);
    inApplication([&] { AddTransient(mark.get(), kTransientTopmost); });
    // Makes a new layer current first, because the current layer can't be frozen, and then freezes
    // layer 0. The square has to survive that and the REGEN.
    type("-LAYER\nM\na\nF\n0\n\nREGEN\n");
    EXPECT_EQ(colourAt(110, 110), 0xFFu);
}
