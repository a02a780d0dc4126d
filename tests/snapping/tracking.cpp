// How the pointer is led beside what is drawn, and where perpendiculars begin.
#include "modules/snapping/snap_services.h"
#include "modules/views/mode_queries.h"
#include "support/CurveDrafting.h"
#include "support/lines.h"

#include "database/custom_snaps.h"
#include "database/ZrDbFullSubentPath.h"
#include "geometry/classic_transforms.h"
#include "host/application.h"
#include "pal/messages.h"
#include "requests/input_records.h"
#include "requests/last_point.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "snapping/TrackingPoints.h"
#include "snapping/ZrEdImpliedRelationshipService.h"

namespace
{
// Drives commands with typed text and pointer moves, then reads the result from the drawing.
// TearDown puts back only the variables it lists, so tests that change others, such as TILEMODE,
// OSNAPZ or 3DOSMODE, set those back themselves.
struct Tracking : CurveDrafting {
    // The far end of the newest line. The drawing must hold a line by then, so tests finish the
    // command or drag before asking.
    PlainPoint end() { return linesOf(database()).back().to; }
    void restAt(double x, double y)
    {
        moveTo(x, y);
        // Moving there isn't enough for most places to be taken: the pointer has to stay a while.
        wait(100);
    }
    void TearDown() override
    {
        // Some tests end with a command still open, so that is ended before the variables change.
        cancel();
        set(L"OSMODE", 4133);
        set(L"DIZUDIVE", 63);
        set(L"ORTHOMODE", 0);
        set(L"POLARMODE", 0);
        set(L"SNAPTYPE", 0);
        set(L"POLARDIST", 0);
        CurveDrafting::TearDown();
    }
};
} // namespace

TEST_F(Tracking, LeavesTypedAnglesAsTheyAre)
{
    // With the pointer at 0, left of the start at 10,5, a distance led by it would end at 7,5. The
    // typed <0 has to win and lead right to 13,5.
    for (const double x : {0.0, 20.0}) {
        type("LINE 10,5 ");
        moveTo(x, 5);
        type("<0 3 \n");
        EXPECT_EQ(end(), (PlainPoint{13, 5})) << "pointer at " << x;
    }
}

TEST_F(Tracking, LeadsTypedDistancesAlongTheWayThatIsSeenBesideAnEnd)
{
    type("LINE 10,5.08 10,9 \nLINE 2,5 ");
    // The pointer is between the level way at y 5 and the end at 5.08. Aiming at the end would put
    // y near 5.03 after 3 units; the level way keeps it at 5.
    moveTo(10, 5.04);
    type("3 \n");
    EXPECT_EQ(end(), (PlainPoint{5, 5}));
    type("LINE 2,5 ");
    clickAt(10, 5.04);
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{10, 5.08})) << "a click means the end";
}

TEST_F(Tracking, LeadsTypedDistancesAndGridPicks)
{
    set(L"ORTHOMODE", 1);
    type("PLINE 1,1\n");
    // From 1,1 the pointer is 8 across and 1 up, so ortho leads right and 8 ends at 9,1. Next it
    // is 0.5 across and 6 up, so 4 leads up to 9,5.
    moveTo(9, 2);
    type("8\n");
    moveTo(9.5, 7);
    type("4\n_c\n");
    EXPECT_EQ(drawn(), "closed 1,1 9,1 9,5\n");
    set(L"ORTHOMODE", 0);

    newDrawing();
    set(L"OSMODE", 0);
    type("SNAP 2\n-TEXT\n");
    // On a grid of 2, 2.7 is nearer to 2 than to 4, and 3.2 nearer to 4 than to 2.
    clickAt(2.7, 3.2);
    const ZrGePoint3d place = lastInputPoint();
    type("1 0\nAB\n\n");
    EXPECT_EQ((PlainPoint{place.x, place.y}), (PlainPoint{2, 4}));
    type("SNAP OFF\n");
}

TEST_F(Tracking, DropsPerpendicularsFromWhatStaysBesideADraggedGrip)
{
    constexpr int perpendicular = 0x80;
    set(L"OSMODE", perpendicular);
    for (const auto& [y, expected] : {std::pair{1.2, 1.}, {4.8, 5.}}) {
        newDrawing();
        type("LINE 11,0 11,8 \nLINE 1,1 6,5 \n");
        // Halfway between 1,1 and 6,5, so this picks the second line; the next click takes hold of
        // its grip at 6,5, and the last one drops it on the upright line. There y 1 is level with
        // the end that stays, and y 5 with the place the grip came from.
        clickAt(3.5, 3);
        clickAt(6, 5);
        clickAt(11, y);
        EXPECT_EQ(end(), (PlainPoint{11, expected})) << "from the other end, or from where the grip was";
    }
}

TEST_F(Tracking, TakesThePlaceAtOnceWhereALineGoesOn)
{
    set(L"OSMODE", 1);
    set(L"DIZUDIVE", 0x10);
    type("LINE 3,1 9,1 \n");
    for (const char* const command : {"LINE\n", "XLINE\n"}) {
        type(command);
        clickAt(9, 1);
        // A tenth of what restAt waits, so a place found here was taken without resting. Only LINE
        // takes it, though XLINE begins at the same end.
        wait(10);
        const std::size_t taken = currentTrackingPoints()->places().size();
        EXPECT_EQ(taken, std::string(command) == "LINE\n" ? 1u : 0u) << command;
        cancel();
    }
}

TEST_F(Tracking, CarriesPlacesFromAViewportToItsSheet)
{
    set(L"OSMODE", 1);
    type("LINE 0,0 10,5 \n");
    set(L"TILEMODE", 0);
    // The viewport is 3 high around 3,2.5 and shows 30 units of the model, a scale of a tenth. The
    // model's 10,5 is therefore seen on the sheet at 3 + 1, 2.5 + 0.5, which is 4,3.
    type("ERASE ALL \nMVIEW 1,1 5,4\nMSPACE\nZOOM C 0,0 30\n");
    const auto place = [] {
        const auto all = currentTrackingPoints()->places();
        // Anything but exactly one place gives -1,-1, so a lost place or a second one fails the
        // comparison too.
        return all.size() == 1 ? PlainPoint{all[0].x, all[0].y} : PlainPoint{-1, -1};
    };
    EXPECT_TRUE(zrcoreDizudiveMarkerPointAdd({10, 5, 0}));
    type("PSPACE\nLINE\n");
    moveTo(8, 8);
    EXPECT_EQ(place(), (PlainPoint{4, 3})) << "a mark";
    cancel();

    // The same change of space, but now in the middle of a command and with a place taken by
    // resting.
    type("MSPACE\nLINE 0,10\n");
    restAt(10, 5);
    EXPECT_EQ(place(), (PlainPoint{10, 5}));
    SwitchToPaperSpace();
    moveTo(3, 2);
    EXPECT_EQ(place(), (PlainPoint{4, 3})) << "where the pointer rested";
    cancel();
    set(L"TILEMODE", 1);
}

TEST_F(Tracking, GoesOnAroundACircleAsFarAsTheArcItself)
{
    set(L"OSMODE", 0x1000);
    set(L"SNAPTYPE", 1);
    type("SNAPMODE 1\nPOLARDIST 1\nARC C 6,4 8,4 6,6\nLINE 1,8\n");
    restAt(6, 6);
    moveTo(5, 6);
    const double angle = 5.2; // more than half a turn away from the end
    // The arc has radius 2 and ends a quarter turn round, at 1.571. From there to 5.2 is 3.629
    // radians, or 7.26 along the circle, which steps of 1 bring to 7.
    moveTo(6 + 2 * std::cos(angle), 4 + 2 * std::sin(angle));
    clickAt(6 + 2 * std::cos(angle), 4 + 2 * std::sin(angle));
    type("\n");
    // atan2 gives -pi to pi, so a full turn is added before the end's quarter turn is taken off;
    // fmod then leaves the angle travelled from the end, between 0 and a full turn.
    const double along = std::fmod(std::atan2(end().y - 4, end().x - 6) + 2 * M_PI - M_PI / 2, 2 * M_PI);
    EXPECT_NEAR(along * 2, 7, 1e-9) << "in steps, counted from its end";
    type("SNAPMODE 0\n");
}

TEST_F(Tracking, CountsAnglesFromTheSegmentOrTheLineBefore)
{
    set(L"POLARMODE", 1);
    set(L"DIZUDIVE", 0x8 + 1);
    set(L"OSMODE", 1);
    type("PLINE 1,1 3,3\n");
    // The segment climbs at 45 degrees, so the way square to it through 3,3 is where x + y is 6.
    // The pointer is at 6.05, close enough to be drawn onto it.
    moveTo(5.05, 1);
    clickAt(5.05, 1);
    const ZrGePoint3d next = lastInputPoint();
    EXPECT_NEAR(next.x + next.y, 6, 1e-9);
    type("\n");

    newDrawing();
    type("LINE 1,1 3,3 \nLINE\n");
    // A new LINE has no segment of its own yet; starting on the end of the line before has to give
    // it that line's direction.
    clickAt(3, 3);
    moveTo(5.05, 1);
    clickAt(5.05, 1);
    type("\n");
    EXPECT_NEAR(end().x + end().y, 6, 1e-9);
}

TEST_F(Tracking, StandsLevelWithPlacesAboveTheWay)
{
    set(L"OSMODE", 1);
    type("LINE 6,4,3 9,6,3 \n-VPOINT 1,-1,1\nZOOM E\n");
    // Turns a place in the world into where the turned view shows it, since the pointer moves in
    // the picture and not in the model.
    const auto seen = [&](double x, double y, double z) {
        const ZrGePoint3d place = GetCurVP()->cvwtd({x, y, z});
        return ZrGePoint2d(place.x, place.y);
    };
    type("LINE 2,4\n");
    // The raised end, and the point straight below it in the plane where the new line is drawn.
    // The answer must be level with the first but lie at z 0.
    const ZrGePoint2d rest = seen(6, 4, 3), below = seen(6, 4, 0);
    restAt(rest.x, rest.y);
    moveTo((rest.x + below.x) / 2, below.y);
    moveTo(below.x, below.y);
    clickAt(below.x, below.y);
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{6, 4, 0}));
}

TEST_F(Tracking, HidesTheMarkerWhereAFilterHasMovedThePoint)
{
    struct Mover : ZrEdInputPointFilter {
        bool marks = false;
        Zorv::ErrorStatus processInputPoint(const ZrEdInputPoint& input,
                                            ZrEdInputPointFilterResult& output) override
        {
            // Handing back the very same point still counts as moving it, so whether the marker
            // shows depends on the flag alone.
            output.setNewPoint(input.computedPoint());
            output.setDisplayOsnapGlyph(marks);
            return Zorv::eOk;
        }
    } mover;
    type("LINE 1,1 9,1 \n");
    // The filter is a local known by its address: changing marks reaches it at once, and it has to
    // be revoked before the test returns.
    currentInputPointManager()->registerPointFilter(&mover);
    const auto shows = [&](bool marks) {
        mover.marks = marks;
        type("LINE\n");
        moveTo(9, 1);
        const Imvel::Image now = picture();
        int green = 0;
        for (int y = 0; y < now.height(); ++y)
            for (int x = 0; x < now.width(); ++x)
                green += (now.row(y)[x] & 0xFFFFFF) == 0x019801;
        cancel();
        return green > 20;
    };
    EXPECT_TRUE(shows(true));
    EXPECT_FALSE(shows(false));
    currentInputPointManager()->revokePointFilter();
}

TEST_F(Tracking, FindsPlacesInSpaceAs3DOSMODESays)
{
    enum { None = 1, Vertex = 2, Middle = 4 };
    const struct {
        int modes;
        const char* typed;
        double x, y, atX, atY;
    } cases[] = {{Vertex, "", 4.5, 1, 5, 1},
                 {Middle, "", 4.5, 1, 3, 1},
                 {Vertex + None, "", 4.5, 1, 4.5, 1},
                 {Vertex + None, "zmid", 4.5, 1, 3, 1}}; // for one point
    set(L"OSMODE", 0);
    type("3DPOLY 1,1 5,1 5,4 \n");
    // The click at 4.5,1 is on the edge from 1,1 to 5,1, whose corner is at 5 and middle at 3.
    // Adding None switches the chosen modes off and leaves 4.5, yet a typed zmid still works.
    for (const auto& c : cases) {
        set(L"3DOSMODE", c.modes);
        type("LINE 3,8\n");
        // An Enter alone would end the LINE command before the click.
        if (*c.typed)
            type(c.typed + std::string("\n"));
        clickAt(c.x, c.y);
        type("\n");
        constexpr double pixel = 0.02;
        EXPECT_NEAR(end().x, c.atX, pixel) << c.modes << c.typed;
        EXPECT_NEAR(end().y, c.atY, pixel) << c.modes << c.typed;
    }
    // 3DOSMODE is still 5 from the last case: a mode is chosen, but None is set as well, and that
    // reads as off.
    EXPECT_EQ(is3DOsnapModeOn(), 0);
    set(L"3DOSMODE", 0);
}

TEST_F(Tracking, TellsModulesWhatThePointerFollowsAndMeets)
{
    struct Watcher : ZrEdInputPointMonitor {
        int containers = 0;
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint&, ZrEdInputPointMonitorResult&) override
        {
            // A new path for each call, so the 0 expected later can't be the count left from the
            // end at 9,1.
            ZrDbFullSubentPath path;
            zredGetCurrentOsnapCandidate(nullptr, path);
            containers = path.objectIds().length();
            return Zorv::eOk;
        }
    } watcher;
    type("LINE 1,1 9,1 \nLINE 5,0 5,3 \nCIRCLE 8,6 1\nLINE 3,8\n");
    currentInputPointManager()->addPointMonitor(&watcher);
    moveTo(9, 1);
    EXPECT_EQ(watcher.containers, 1);
    int modes = 0, history = 0;
    // Level with the start at 3,8 and away from everything drawn: there is a way to follow but
    // nothing to snap to.
    moveTo(7, 8);
    EXPECT_EQ(watcher.containers, 0);
    EXPECT_EQ(zredGetCurrentDizuDiveModes(modes, history), Zorv::eOk);
    EXPECT_EQ(history, PointHistory::PolarTracked);
    cancel();
    currentInputPointManager()->removePointMonitor(&watcher);
    ZrArray<ZrDbObjectId> found;
    // Both lines pass through 5,1; the circle around 8,6 doesn't reach it.
    inCommand([&] { zredGetEntitiesAtPoint({5, 1, 0}, found); });
    EXPECT_EQ(found.length(), 2);
    EXPECT_TRUE(zredGetImpliedRelationshipService(document(), true));
}

TEST_F(Tracking, ShowsTheWordsOfThoseWhoWatchThePointer)
{
    struct Watcher : ZrEdInputPointMonitor {
        Zorv::ErrorStatus monitorInputPoint(const ZrEdInputPoint&,
                                            ZrEdInputPointMonitorResult& output) override
        {
            output.setAdditionalTooltipString(L"Here");
            return Zorv::eOk;
        }
    } watcher;
    const auto seen = [&] {
        type("LINE\n");
        moveTo(4, 4);
        const Imvel::Image now = picture();
        cancel();
        return now;
    };
    const Imvel::Image plain = seen();
    currentInputPointManager()->addPointMonitor(&watcher);
    EXPECT_NE(seen(), plain);
    currentInputPointManager()->removePointMonitor(&watcher);
    // With the watcher gone the picture must match the first one exactly, which also shows that
    // the difference came from its words and not from drawing twice.
    EXPECT_EQ(seen(), plain);
}

TEST_F(Tracking, TakesPlacesAtOnceWhileShiftIsHeldWhereTheUserWantsThat)
{
    enum { TakesWithShift = 8 };
    const auto taken = [] { return currentTrackingPoints()->places().size(); };
    set(L"OSMODE", 1);
    set(L"POLARMODE", TakesWithShift);
    type("LINE 1,1 9,1 \nLINE 3,6\n");
    restAt(9, 1);
    EXPECT_EQ(taken(), 0u) << "resting isn't enough";
    host().driver().hold(zr::Key::Shift);
    moveTo(9, 1.02);
    EXPECT_EQ(taken(), 1u);
    // Four positions on the level way from 3,6 add one place between them, not one each.
    for (const double x : {5., 5.5, 6., 6.5})
        moveTo(x, 6);
    EXPECT_EQ(taken(), 2u) << "where the way begins that it follows, once";
    host().driver().release(zr::Key::Shift);
}

TEST_F(Tracking, TakesAPlaceAgainOnlyAfterThePointerHasLeftIt)
{
    set(L"OSMODE", 1);
    set(L"DIZUDIVE", 0x10);
    type("LINE 3,1 9,1 \nXLINE 1,7\n");
    const auto taken = [] { return currentTrackingPoints()->places().size(); };
    restAt(9, 1);
    EXPECT_EQ(taken(), 1u);
    moveTo(6, 5);
    // Coming back to a taken place and resting there gives it up again. A shift of 0.02 still
    // belongs to that rest and takes nothing; only after going off to 6,5 does the next rest count
    // anew.
    restAt(9, 1);
    EXPECT_EQ(taken(), 0u) << "let go";
    restAt(9.02, 1.02);
    EXPECT_EQ(taken(), 0u) << "while it still rests there";
    moveTo(6, 5);
    restAt(9, 1);
    EXPECT_EQ(taken(), 1u);
}

TEST_F(Tracking, TakesTheCentreOfASmallHoleAlsoWhereThePointerHasRested)
{
    constexpr double pixel = 0.02;
    type("CIRCLE 2,2 0.05\nCIRCLE 6,2 0.05\n");
    for (const double restsAt : {6., 2.}) { // there, or on another one in its row
        type("POINT\n");
        restAt(restsAt, 2);
        // 0.04 from the centre, inside a hole of radius 0.05. Both resting places share y 2, so a
        // way along the row also runs through this point, and the centre has to win over it.
        clickAt(6 + 2 * pixel, 2);
        cancel();
        EXPECT_EQ(lastInputPoint(), ZrGePoint3d(6, 2, 0)) << restsAt;
    }
}

TEST_F(Tracking, LeadsSquareAwayFromTheMiddleOfAnEdge)
{
    constexpr int middleAndPerpendicular = 0x82;
    set(L"OSMODE", middleAndPerpendicular);
    set(L"DIZUDIVE", 0x10);
    type("LINE 1,1 5,4 \nLINE 10,1\n");
    restAt(3, 2.5);
    // From the middle at 3,2.5 this is 1.48 left and 2.02 up. Along the edge's direction 4,3 that
    // makes -5.92 + 6.06, so the pointer is only about 0.03 off the square way.
    moveTo(1.52, 4.52);
    clickAt(1.52, 4.52);
    type("\n");
    EXPECT_NEAR((end().x - 3) * 4 + (end().y - 2.5) * 3, 0, 1e-9);
    // Rules out a point that is square to the edge only because it fell back to the middle.
    EXPECT_GT(end().y, 4);
}

TEST_F(Tracking, BeginsOnASheetAtWhatItsViewportsShow)
{
    type("LINE 0,0 10,0 \nCIRCLE 0,10 4\n");
    set(L"TILEMODE", 0);
    type("ERASE ALL \n");
    addSheetViewport(); // a tenth of the model's size, around 3,2.5
    set(L"OSMODE", 0x1000);
    type("LINE 6,6\n");
    // The model's line ends at 10,0, seen here at 4,2.5. Its continuation keeps y at 2.5, while x
    // is free and so is compared with itself.
    restAt(4, 2.5);
    moveTo(6, 2.52);
    clickAt(6, 2.52);
    const ZrGePoint3d beyond = lastInputPoint();
    EXPECT_EQ((PlainPoint{beyond.x, beyond.y}), (PlainPoint{beyond.x, 2.5})) << "as the line would go on";
    set(L"OSMODE", 4);
    // The circle around 0,10 appears around 3,3.5 with radius 0.4. Its edge is touched first, then
    // the click lands 0.03 from the centre.
    moveTo(3.4, 3.5); // the circle's edge
    moveTo(3.03, 3.5);
    clickAt(3.03, 3.5);
    const ZrGePoint3d centre = lastInputPoint();
    EXPECT_EQ((PlainPoint{centre.x, centre.y}), (PlainPoint{3, 3.5}));
    cancel();
    set(L"TILEMODE", 1);
}

TEST_F(Tracking, ComeBackToTheQuestionForTheOtherCorner)
{
    // The 1,1 answers what FROM asks in between. It must not be taken as the corner itself, so the
    // command still waits for one.
    type("ZOOM W 0,0 FROM 1,1\n");
    EXPECT_EQ(prompt(), "Other corner: ");
}

TEST_F(Tracking, LeadsAwayFromTheBaseOfAnOffset)
{
    set(L"OSMODE", 0);
    set(L"DIZUDIVE", 0x10);
    type("LINE 1,1 FROM\n5,5\n");
    // Only 0.03 above the level way through the base 5,5, so y has to come out as exactly 5.
    moveTo(8, 5.03);
    clickAt(8, 5.03);
    EXPECT_TRUE(currentTrackingPoints()->places().empty()) << "for this point alone";
    type("\n");
    EXPECT_NEAR(end().x, 8, 0.02);
    EXPECT_EQ(end().y, 5);
}

TEST_F(Tracking, GoesWhereTypedOffsetsLead)
{
    set(L"OSMODE", 0);
    // Each offset counts from the place before: 2,2, then 5,2, then 5,6, then 6,6. The empty Enter
    // after the last ends the tracking and hands 6,6 to LINE; the one after that ends the line.
    type("LINE 0,0 TK\n2,2\n@3,0\n@0,4\n@1,0\n\n\n");
    EXPECT_EQ(end(), (PlainPoint{6, 6}));
}

TEST_F(Tracking, ConvertsPlacesOfWhatIsBeingDrawn)
{
    // Used by nothing below by name: while it exists, its move of 3,4 applies to what is
    // converted, so 1,1 becomes 4,5 in the same array.
    const ModelTransform moved(toFlagmat(ZrGeMatrix3d::translation({3, 4, 0})));
    double place[] = {1, 1, 0};
    zredCvent2l(place);
    EXPECT_EQ((PlainPoint{place[0], place[1]}), (PlainPoint{4, 5}));
}

TEST_F(Tracking, SleepsWhileThePointerRests)
{
    type("LINE 1,1 ");
    move({500, 300});
    // Lets the short timers started by the move run out before the next one is looked at.
    wait(2000);
    const auto nextTimer = [] { return zr::Seat::get().untilNextTimer(); };
    // A negative answer means no timer at all. Otherwise waiting just past the one that is left
    // lets it fire, and the next must be more than 5000 away.
    if (const int untilSaving = nextTimer(); untilSaving >= 0)
        wait(untilSaving + 1);
    EXPECT_TRUE(nextTimer() < 0 || nextTimer() > 5000) << "only automatic saving looks at the clock";
}

TEST_F(Tracking, LeadsOnInLineWithDimensions)
{
    constexpr int extension = 0x1000;
    set(L"OSMODE", extension);
    type("(entmake '((0 . \"DIMENSION\") (70 . 0) (10 1 5 0) (13 1 2 0) (14 5 2 0)))\n"
         "(entmake '((0 . \"DIMENSION\") (70 . 131) (10 2 6 0) (15 3 7 0) (11 7 8 0)))\nLINE 11,1\n");
    restAt(1.5, 5);
    // Still the same dimension line, at y 5. Its neighbours at 5 + 0.38 and 5 - 0.38 must not be
    // added a second time.
    restAt(1.6, 5); // once
    const auto places = currentTrackingPoints()->places();
    ASSERT_EQ(places.size(), 3u);
    EXPECT_NEAR(places[0].y, 5.38, 1e-9) << "as far apart as DIMDLI says";
    EXPECT_NEAR(places[1].y, 4.62, 1e-9);
    clickAt(9, 4.65);
    EXPECT_NEAR(lastInputPoint().y, 4.62, 1e-9);
    type("\nLINE 11,1\n");
    // On the line through 2,6 and 3,7, which climbs one for one. It reaches the text's height of 8
    // at x 4 and bends there towards 7,8.
    restAt(2.5, 6.5);
    ASSERT_EQ(currentTrackingPoints()->places().size(), 1u);
    EXPECT_EQ(currentTrackingPoints()->places()[0], ZrGePoint3d(4, 8, 0))
        << "where its line bends to the text";
}

TEST_F(Tracking, StaysInTheUsersPlaneWhereSnapsDo)
{
    set(L"OSNAPZ", 1);
    type("LINE 2,2,9 6,2,9 \nLINE 1,6\n");
    // This end is at z 9, but the way led from it has to stay in the plane of the new line, at z
    // 0.
    restAt(6, 2);
    clickAt(8, 2);
    type("\n");
    set(L"OSNAPZ", 0);
    EXPECT_EQ(end().z, 0);
}

TEST_F(Tracking, TakesTheCornerThatADimensionMeasures)
{
    set(L"OSMODE", 1);
    // The dimension's own lines begin a little below the corners it measures. A click there still
    // has to give the corner at 2,3.
    type("LINE 2,3 6,3 \n(entmake '((0 . \"DIMENSION\") (70 . 0) (10 2 1 0) (13 2 3 0) (14 6 3 0)))\nLINE "
         "9,6 ");
    clickAt(2.02, 2.95); // nearer to where its line begins
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{2, 3}));
}

// Its digits and arrowheads, 1 long here, are nothing to measure from.
TEST_F(Tracking, TakesTheLineOfADimensionThatLiesUnderThePointer)
{
    const std::string length =
        "(entmake '((0 . \"DIMENSION\") (70 . 0) (10 2 2 0) (13 2 7 0) (14 12 8 0)))\n";
    const std::string radius = "(entmake '((0 . \"DIMENSION\") (70 . 4) (10 2 2 0) (15 12 2 0)))\n";
    const std::string note =
        "(entmake '((0 . \"MULTILEADER\") (300 . \"CONTEXT_DATA{\") (10 9 7 0) (41 . 1.0) (140 . 1.0) (290 . "
        "1) "
        "(304 . \"Door\") (12 9 7 0) (13 1 0 0) (302 . \"LEADER{\") (290 . 1) (291 . 1) (10 7 7 0) (11 1 0 "
        "0) "
        "(304 . \"LEADER_LINE{\") (10 2 2 0) (305 . \"}\") (303 . \"}\") (301 . \"}\")))\n";
    // The new line starts at 9,6, so its foot is at 9,2 on the level lines and at 12,6 on the
    // upright one. On the note's leader, where x equals y, it is 7.5,7.5, past the leader's end at
    // 7,7. The middle between 2 and 12 is 7.
    const struct {
        std::string drawn;
        const char* snap;
        PlainPoint click, found;
    } cases[] = {{note, "PER", {5, 5}, {7.5, 7.5}},
                 {note, "END", {4, 4}, {2, 2}},
                 {length, "PER", {8, 2}, {9, 2}},
                 {length, "PER", {12, 4}, {12, 6}},
                 {"LINE 2,2 2,7 \n" + length, "PER", {2, 3}, {2, 6}}, // a wall, all of it covered
                 {length, "END", {5, 2}, {2, 2}},
                 {length, "END", {2.5, 2}, {2, 2}}, // on an arrowhead
                 {length, "END", {12, 3}, {12, 2}},
                 {length, "MID", {4, 2}, {7, 2}},
                 {length, "NEA", {12, 2.5}, {12, 2.5}},
                 {radius, "PER", {4, 2}, {9, 2}},
                 {radius, "MID", {4, 2}, {7, 2}},
                 {length + "-BLOCK\nb\n0,0\nALL\n\n-INSERT\nb\n0,0\n1\n1\n0\n", "PER", {8, 2}, {9, 2}}};
    for (const auto& c : cases) {
        newDrawing();
        // The sizes are set before the dimension is made, and in a new drawing for each case, so
        // nothing from an earlier row can be snapped to.
        type("DIMASZ 1\nDIMTAD 1\n" + c.drawn + "LINE 9,6 " + c.snap + "\n");
        clickAt(c.click.x, c.click.y);
        type("\n");
        constexpr double pixel = 0.03;
        EXPECT_NEAR(end().x, c.found.x, pixel) << c.drawn << c.snap;
        EXPECT_NEAR(end().y, c.found.y, pixel) << c.drawn << c.snap;
    }
}

TEST_F(Tracking, LeadsBeyondAnEndOnlyToCrossingsWhereThoseAreAskedFor)
{
    type("LINE 2,2 6,2 \nLINE 10,1 10,5 \nLINE 1,6\n");
    restAt(6, 2);
    type("INT\n");
    // On the continuation of the first line, but nothing crosses it here. The pick is refused and
    // LINE asks again, so INT has to be typed once more for the next point, where the upright line
    // at x 10 does cross.
    clickAt(8, 2);
    EXPECT_NE(said().find("Nothing to snap to there (intersection)"), std::string::npos);
    type("INT\n");
    clickAt(10, 2);
    type("\n");
    EXPECT_EQ(end(), (PlainPoint{10, 2}));
}
