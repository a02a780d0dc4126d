/*
 * Checks areas in several ways: of curves that cross themselves, of long splines and polylines, of
 * joined figures, and of parts cut from a polygon. Expected values come from formulas, from a fine
 * polyline along the same curve, or from asking point by point what lies inside. Where a curve
 * runs round a region twice, or round two regions in opposite directions, the region has to count
 * once and as positive. Two tests also limit the processor time.
 */
#include "geometry/area.h"
#include "geometry/composite.h"
#include "geometry/intersect.h"
#include "geometry/joined_outlines.h"
#include "geometry/nurbs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <ctime>
#include <numbers>

TEST(Areas, CountEachRegionOnce)
{
    using std::numbers::pi;
    const ZrGeCircArc3d circle({5, 5, 2}, ZrGeVector3d::kZAxis, 3);
    // Two triangles of area 1 that meet at (1,1). They are passed round in opposite directions, so
    // a plain signed sum would give 0.
    const ZrGePolyline3d bowTie({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}, {0, 0, 0}});
    // Goes round a square, and on the way round a smaller one inside it.
    const ZrGePolyline3d innerLoop({{0, 0, 0},
                                    {10, 0, 0},
                                    {10, 10, 0},
                                    {5, 10, 0},
                                    {5, 2, 0},
                                    {8, 2, 0},
                                    {8, 5, 0},
                                    {4, 5, 0},
                                    {4, 10, 0},
                                    {0, 10, 0},
                                    {0, 0, 0}});
    // First the square, then a triangle of area 187.5 that covers most of it. Two slivers of the
    // square stick out, each 10 * 2.5 / 2 = 12.5, which makes the 25 below.
    const ZrGePolyline3d lappedLoops(
        {{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}, {20, 5, 0}, {5, 20, 0}, {0, 0, 0}});
    ZrGeCompositeCurve3d figureEight;
    // Both circles begin and end at the origin, one turning left and one right. Signed areas would
    // give pi - 4 pi instead of 5 pi.
    figureEight.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(1, 0, 0), ZrGeVector3d::kZAxis,
                                                       -ZrGeVector3d::kXAxis, 1, 0, 2 * pi));
    figureEight.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(-2, 0, 0), -ZrGeVector3d::kZAxis,
                                                       ZrGeVector3d::kXAxis, 2, 0, 2 * pi));
    const struct {
        const char* name;
        const ZrGeCurve3d& curve;
        double area;
    } cases[] = {{"circle", circle, 9 * pi},
                 {"bow tie", bowTie, 2},
                 {"figure eight", figureEight, 5 * pi},
                 {"inner loop", innerLoop, 100 - 5},
                 {"lapped loops", lappedLoops, 187.5 + 25}};
    for (const auto& c : cases) {
        const ZrSelfIntersectingCrvAreaCalculation calculation(c.curve);
        EXPECT_NEAR(calculation.area(), c.area, 1e-9 * c.area) << c.name;
        std::vector<ZrGePoint3d> points;
        std::vector<int> counts;
        // The function tells the tolerance for each place; here it is the same everywhere.
        ASSERT_TRUE(calculation.polygonize([](const ZrGePoint3d&) { return 1e-4; }, points, counts))
            << c.name;
        double sum = 0;
        auto next = points.begin();
        for (const int count : counts) {
            std::vector<ZrGePoint2d> loop;
            for (int i = 0; i < count; ++i, ++next)
                loop.emplace_back(next->x, next->y);
            // Absolute values are added, so the sum is right only if the loops don't overlap and
            // none of them is a hole.
            sum += std::fabs(zr::signedArea(loop));
        }
        EXPECT_NEAR(sum, c.area, 1e-3 * c.area) << c.name;
    }
}

// Digits that rounding has spoilt don't get better by looking closer.
TEST(Areas, OfLongSplinesAreFoundAtOnce)
{
    std::vector<ZrGePoint3d> points;
    // One full wave: the half above the axis and the half below cancel out, so the area is 0.
    for (int i = 0; i <= 1000; ++i)
        points.emplace_back(i, 50 * std::sin(i * std::numbers::pi / 500), 0);
    ZrGeNurbCurve3d wave;
    ASSERT_TRUE(wave.interpolate(points, SplineParameters::Chord));
    const ZrGeInterval range = wave.interval();
    const std::clock_t begun = std::clock(); // other programs don't count
    EXPECT_NEAR(wave.area(range.lowerBound(), range.upperBound(), ZrGePlane::kXYPlane), 0, 1e-3);
    EXPECT_LT(std::clock() - begun, CLOCKS_PER_SEC);
}

// At surveyed coordinates, too. One length after the other is found as fast.
TEST(Areas, OfLongOutlinesAreFoundAtOnce)
{
    constexpr int corners = 20000;
    // So far from the origin the products of coordinates are about 2e13, while the area must be
    // right to 0.001.
    const ZrGePoint3d place(4514000, 5399500, 0);
    std::vector<ZrGePoint3d> points;
    for (int i = 0; i <= corners; ++i) {
        const double angle = 2 * std::numbers::pi * i / corners;
        points.push_back(place + ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * 2000);
    }
    const ZrGePolyline3d shore(points);
    const double whole = shore.length();
    std::vector<double> lengths;
    // All sides are equally long, so the length at index i ends at corner i + 1. That is the
    // parameter expected below.
    for (int i = 1; i < corners; ++i)
        lengths.push_back(whole * i / corners);
    const std::clock_t begun = std::clock();
    const double area = shore.area(0, corners, ZrGePlane::kXYPlane);
    const std::vector<double> params = shore.paramsAtLengths(lengths);
    // Both calls share one second of processor time. Walking from the start for each length would
    // take about 2e8 steps.
    EXPECT_LT(std::clock() - begun, CLOCKS_PER_SEC);
    // A regular polygon with n corners has the area n / 2 * r * r * sin(2 pi / n); with r = 2000
    // the constant part is 2e6.
    EXPECT_NEAR(area, corners * 2e6 * std::sin(2 * std::numbers::pi / corners), 1e-3);
    ASSERT_EQ(params.size(), lengths.size());
    for (const int i : {0, 7000, corners - 2})
        EXPECT_NEAR(params[i], i + 1, 1e-3);
}

TEST(Areas, PolygonsThatTouchThemselvesAreNotSimple)
{
    // The last two differ only in the height of one corner: at (2,0) it touches the bottom side,
    // at (2,1) it is clear of it.
    const struct {
        std::vector<ZrGePoint2d> points;
        bool isSimple;
    } cases[] = {
        {{{0, 0}, {4, 0}, {4, 4}, {0, 4}}, true},
        {{{0, 0}, {4, 4}, {4, 0}, {0, 4}}, false},
        {{{0, 0}, {4, 0}, {4, 4}, {2, 0}, {0, 4}}, false}, // a corner on another side
        {{{0, 0}, {4, 0}, {4, 4}, {2, 1}, {0, 4}}, true},
    };
    for (const auto& c : cases)
        EXPECT_EQ(zr::isSimple(c.points), c.isSimple) << c.points[1].x << ' ' << c.points[3].x;
}

TEST(Areas, OutlinesWithADoubledCornerDoNotCrossThemselves)
{
    // The repeated point makes a side without length. It touches both neighbours, which must not
    // pass for a crossing.
    const ZrGePolyline3d closedTwice({{0, 0, 0}, {4, 0, 0}, {4, 4, 0}, {0, 0, 0}, {0, 0, 0}});
    EXPECT_TRUE(selfCrossings(closedTwice).empty());
    // The doubled corner must not hide the real crossing at (2,2), nor make it count twice.
    const ZrGePolyline3d bowTie({{0, 0, 0}, {4, 4, 0}, {4, 4, 0}, {4, 0, 0}, {0, 4, 0}, {0, 0, 0}});
    EXPECT_EQ(selfCrossings(bowTie).size(), 1u);
}

// Two ways out of a crossing there lead on nearly side by side, and are parts of the same curve.
TEST(Areas, OfSplinesThatCrossThemselvesAtSmallAnglesAreWhole)
{
    const std::vector<ZrGePoint3d> cases[] = {{{7.2294, 9.1929, 0},
                                               {9.8836, 7.7544, 0},
                                               {3.9985, 7.4884, 0},
                                               {2.6413, 6.8155, 0},
                                               {9.745, 0.5622, 0},
                                               {6.1088, 9.8681, 0},
                                               {9.3393, 4.1782, 0}},
                                              {{8.6448, 2.0851, 0},
                                               {2.1116, 3.8991, 0},
                                               {4.4461, 9.8477, 0},
                                               {3.1933, 2.3516, 0},
                                               {3.4237, 8.2245, 0},
                                               {1.6002, 1.3398, 0},
                                               {8.2796, 8.0057, 0},
                                               {8.446, 5.1052, 0},
                                               {9.8791, 1.0925, 0},
                                               {9.4907, 7.9983, 0}}};
    for (const std::vector<ZrGePoint3d>& points : cases) {
        ZrGeNurbCurve3d spline;
        ASSERT_TRUE(spline.interpolate(points, SplineParameters::Chord));
        std::vector<ZrGePoint3d> corners;
        constexpr int count = 3000;
        for (int i = 0; i <= count; ++i)
            corners.push_back(
                spline.evalPoint(spline.interval().lowerBound() + spline.interval().length() * i / count));
        // 3000 short chords stand in for the spline. They cross at small angles as well, but as
        // straight lines, and so give a value to compare with.
        const double area = zr::enclosedArea(ZrGePolyline3d(corners), ZrGePlane());
        EXPECT_NEAR(zr::enclosedArea(spline, ZrGePlane()), area, 1e-4 * area) << points.front().x;
    }
}

TEST(Areas, OfFiguresOverEachOtherHaveOneOutline)
{
    const auto box = [](double left, double low, double right, double high) {
        return std::vector<ZrGePoint2d>{{left, low}, {right, low}, {right, high}, {left, high}};
    };
    // The ring's hole runs in the same direction as its outside, so it is a hole by lying inside,
    // not by its direction.
    const zr::FlatFigure ring{box(0, 0, 4, 4), box(1, 1, 3, 3)}, bar{box(2, 1.5, 6, 2.5)},
        stem{box(4, 0, 5, 4)}, dot{box(9, 0, 10, 1)}, inside{box(1.5, 1.5, 2, 2)};
    const struct {
        const char* name;
        std::vector<zr::FlatFigure> figures;
        // The bar has the area 4: 2 of it stick out of the ring, so 16 becomes 18, and 1 lies in
        // the hole, so 4 becomes 3. The stem shares a whole side with the ring, which has to
        // vanish: 16 + 4 in one loop. The empty figure adds nothing.
        std::vector<double> areas; // of its loops
    } cases[] = {{"apart", {ring, {}, dot}, {16, 4, 1}},
                 {"across the rim", {ring, bar}, {18, 3}}, // the hole is smaller by its end
                 {"side by side", {ring, stem}, {20, 4}},
                 {"the same", {ring, ring}, {16, 4}},
                 {"in the hole", {ring, inside}, {16, 4, .25}}};
    for (const auto& [name, figures, expected] : cases) {
        std::vector<double> areas;
        for (const auto& loop : zr::joinedOutlines(figures))
            areas.push_back(std::round(std::fabs(zr::signedArea(loop)) * 1e4) / 1e4);
        // Sorted from large to small, so the order in which the loops come doesn't matter.
        std::ranges::sort(areas, std::greater());
        EXPECT_EQ(areas, expected) << name;
    }
}

// Of a photograph, say, whose corner is cut off by a frame that reaches beyond it.
TEST(Areas, PartsOfAPolygonLieWithinTheirOutlines)
{
    const std::vector<ZrGePoint2d> square{{0, 0}, {1, 0}, {1, 1}, {0, 1}};
    const std::vector<ZrGePoint2d> others[] = {
        {{.2, .2}, {.7, .2}, {.7, .6}},       {{.5, .5}, {1.5, .5}, {1.5, 1.5}, {.5, 1.5}},
        {{.5, .5}, {1, .5}, {1, 1}, {.5, 1}}, {{-1, .3}, {2, .3}, {2, .6}, {-1, .6}},
        {{-1, -1}, {2, -1}, {2, 2}, {-1, 2}}, {{1.5, 0}, {2, 0}, {2, 1}}};
    for (const auto& other : others)
        for (const bool areShared : {true, false}) {
            // With true the parts are what both polygons cover, with false what is left of the
            // square without the other.
            const auto parts = zr::partsOf(square, other, areShared);
            for (int i = 0; i < 900; ++i) {
                // A grid of 30 by 30 places from -0.95 to 1.95. They lie halfway between multiples
                // of 0.1, so none falls on an upright or level side, where inside and outside are
                // hard to tell.
                const ZrGePoint2d place(i % 30 * .1 - .95, i / 30 * .1 - .95);
                const auto around =
                    std::ranges::count_if(parts, [=](const auto& part) { return zr::contains(part, place); });
                // An odd number of outlines round a place means inside. A triangle cut from the
                // middle of the square leaves two outlines, and a place in the triangle is in
                // both, so outside.
                ASSERT_EQ(around % 2 == 1,
                          zr::contains(square, place) && zr::contains(other, place) == areShared)
                    << other[0].x << ' ' << place.x << ' ' << place.y;
            }
        }
}
