/*
 * Checks trimmedOffset, which makes parallels of a planar curve and leaves out what comes too near
 * to it. A positive distance lies to the left of the curve's direction as seen against the normal,
 * so it is inside an outline that runs counterclockwise, and a negative one is to the right.
 * Results are judged by the number of curves, by lengths and points worked out by hand, or by
 * samples that worstError measures back to the source. Some tests at the end cover pieces handed
 * out as raw pointers and offsets that are themselves offset again.
 */
#include "geometry/area.h"
#include "geometry/composite.h"
#include "geometry/nurbs.h"
#include "geometry/offset.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace
{

using Curves = std::vector<std::unique_ptr<ZrGeCurve3d>>;

double lengthOf(const Curves& curves)
{
    // No curves give 0, which is what the tests expect where nothing is left.
    double sum = 0;
    for (const auto& curve : curves)
        sum += curve->length(curve->interval().lowerBound(), curve->interval().upperBound());
    return sum;
}

// Between the windings of an open curve its offsets lie nearer to the back of the next one.
bool isBehind(const ZrGeCurve3d& source, const ZrGePoint3d& p, double distance)
{
    double place = 0;
    const ZrGeVector3d way = p - source.closestPointTo(p, place);
    // Up crossed with the tangent points to the left, so the dot product is positive for points at
    // the left of the curve. Times the distance it is negative when p lies on the side that wasn't
    // asked for. Closed curves get no such exemption.
    return !source.isClosed() &&
           ZrGeVector3d::kZAxis.crossProduct(source.derivative(place, 1)).dotProduct(way) * distance < 0;
}

// How far the samples are from being exactly the distance away.
double worstError(const ZrGeCurve3d& source, const Curves& offsets, double distance)
{
    // Without offsets this stays 0 and looks perfect, so a caller that needs a result has to check
    // the number of curves as well.
    double worst = 0;
    for (const auto& curve : offsets)
        for (int i = 0; i <= 200; ++i) {
            const auto range = curve->interval();
            const auto p = curve->evalPoint(range.lowerBound() + range.length() * i / 200);
            if (!isBehind(source, p, distance))
                worst = std::max(worst, std::fabs(source.distanceTo(p) - std::fabs(distance)));
        }
    return worst;
}

} // namespace

TEST(Offsets, OfASquare)
{
    using std::numbers::pi;
    const ZrGePolyline3d square({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}, {0, 10, 0}, {0, 0, 0}});
    // Outside at 1 the four sides stay 10 long. Fillets add four quarter circles, 2π together,
    // chamfers four slants of √2, and extended corners make a square of side 12. Inside at 1 a
    // square of side 8 is left, and at 6 nothing, since the middle is only 5 from the sides.
    const struct {
        ZrGe::OffsetCrvExtType corners;
        double distance, length; // 0: nothing is left
    } cases[] = {
        {ZrGe::kFillet, -1, 40 + 2 * pi},
        {ZrGe::kChamfer, -1, 40 + 4 * std::numbers::sqrt2},
        {ZrGe::kExtend, -1, 48},
        {ZrGe::kFillet, 1, 32},
        {ZrGe::kExtend, 1, 32},
        {ZrGe::kFillet, 6, 0},
        {ZrGe::kExtend, 6, 0},
        {ZrGe::kFillet, NAN, 0},
    };
    for (const auto& c : cases) {
        const auto offsets = trimmedOffset(square, c.distance, ZrGeVector3d::kZAxis, c.corners);
        EXPECT_NEAR(lengthOf(offsets), c.length, 1e-6) << c.corners << ' ' << c.distance;
        ASSERT_EQ(offsets.size(), c.length > 0 ? 1u : 0u);
        for (const auto& offset : offsets)
            EXPECT_TRUE(offset->isClosed());
    }
}

// Of two arcs of radius 2, and with the line below them. Parallels go on round the same centers.
TEST(Offsets, OfAPointedArchArePointed)
{
    using std::numbers::pi;
    const ZrGeVector3d x = ZrGeVector3d::kXAxis, z = ZrGeVector3d::kZAxis;
    ZrGeCompositeCurve3d arch;
    arch.append(std::make_unique<ZrGeLineSeg3d>(ZrGePoint3d(-1, 0, 0), ZrGePoint3d(1, 0, 0)));
    arch.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(-1, 0, 0), z, x, 2, 0, pi / 3));
    arch.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(1, 0, 0), z, x, 2, 2 * pi / 3, pi));
    const auto offsets = trimmedOffset(arch, -0.5, z, ZrGe::kExtend);
    ASSERT_EQ(offsets.size(), 1U);
    // The arcs go on as circles of radius 2.5 about (-1, 0) and (1, 0). They meet on the axis, 1
    // beside both centres, so the tip is at √(2.5² - 1), about 2.29.
    EXPECT_TRUE(offsets[0]->isOn({0, std::sqrt(2.5 * 2.5 - 1), 0}));
    // Where the same circles meet the lower line, moved down to y = -0.5: √(6.25 - 0.25) - 1,
    // about 1.45.
    const double foot = std::sqrt(2.5 * 2.5 - 0.5 * 0.5) - 1;
    EXPECT_TRUE(offsets[0]->isOn({foot, -0.5, 0}));
    EXPECT_TRUE(offsets[0]->isOn({-foot, -0.5, 0}));
}

namespace
{
// What three circles leave free between them that touch each other. Its corners run out to nothing. With a
// hair more or less of each, as files round them.
ZrGeCompositeCurve3d paneBetween(const double (&radii)[3], const ZrGeVector3d& place, double hair)
{
    const auto [a, b, c] = radii;
    // The first two centres lie a + b apart on the X axis, and the third follows from its
    // distances a + c and b + c to them. With three radii of 1, x is (4 + 4 - 4) / 4 = 1 and y is
    // √3.
    const double x = ((a + b) * (a + b) + (a + c) * (a + c) - (b + c) * (b + c)) / (2 * (a + b));
    const ZrGePoint3d centres[] = {ZrGePoint3d() + place, ZrGePoint3d(a + b, 0, 0) + place,
                                   ZrGePoint3d(x, std::sqrt((a + c) * (a + c) - x * x), 0) + place};
    const auto towards = [&](int from, int to) {
        return centres[from] + (centres[to] - centres[from]).normal() * radii[from];
    };
    ZrGeCompositeCurve3d pane;
    for (int i = 0; i < 3; ++i) {
        const int before = (i + 2) % 3, next = (i + 1) % 3;
        // The end of one arc and the start of the next come from the same call with the same
        // arguments, so they are equal to the last digit and the outline has no gaps.
        const ZrGePoint3d start = towards(before, i), end = towards(i, next);
        const ZrGeVector3d out = (start - centres[i]).normal() + (end - centres[i]).normal();
        // The arc goes through its middle point, halfway between the directions to both ends. Only
        // this point is moved by the hair, inwards on the first circle and outwards on the third,
        // so the ends still fit together.
        pane.append(std::make_unique<ZrGeCircArc3d>(
            start, centres[i] + out.normal() * (radii[i] * (1 + (i - 1) * hair)), end));
    }
    return pane;
}
} // namespace

TEST(Offsets, OfPanesWithTipsAreClosedAndOnTheirSide)
{
    const ZrGeVector3d z = ZrGeVector3d::kZAxis;
    const ZrGePlane ground;
    std::mt19937 engine{1};
    std::uniform_real_distribution<double> any(30, 300);
    for (int round = 0; round < 40; ++round) {
        // The hair goes through 0, 1e-7, 2e-7 and 3e-7. Each third round begins at x = 0 and each
        // second one at y = 0.
        const double radii[] = {any(engine), any(engine), any(engine)}, hair = round % 4 * 1e-7;
        const ZrGeVector3d place(any(engine) * (round % 3), any(engine) * (round % 2), 0);
        const ZrGeCompositeCurve3d pane = paneBetween(radii, place, hair);
        const double area = zr::enclosedArea(pane, ground);
        for (const double distance : {-1., 1., 7.})
            for (const auto corners : {ZrGe::kFillet, ZrGe::kExtend, ZrGe::kChamfer}) {
                const auto offsets = trimmedOffset(pane, distance, z, corners);
                if (distance > 1 && offsets.empty())
                    continue; // none is left of a small one
                ASSERT_EQ(offsets.size(), 1U) << round << ' ' << distance << ' ' << corners;
                EXPECT_LT(offsets[0]->startPoint().distanceTo(offsets[0]->endPoint()), 1e-5);
                // The pane runs counterclockwise, so a positive distance must make it smaller and
                // a negative one larger.
                EXPECT_EQ(zr::enclosedArea(*offsets[0], ground) < area, distance > 0);
            }
        for (int i = 0; i < 3; ++i) {
            const ZrGeCurve3d& side = pane.curveAt(i);
            // At a tip both sides have the same tangent, which points into the pane. Going 5 back
            // along it leads outside, where the tip itself is the nearest place, hence -5.
            const ZrGeVector3d inwards = side.derivative(side.interval().lowerBound(), 1).normal();
            EXPECT_NEAR(signedDistance(pane, side.startPoint() - inwards * 5, z), -5, 1e-6)
                << round << ' ' << i;
        }
    }
}

// Two kites whose tips touch. Below them the outline goes by on one side, and above them it comes back.
TEST(Offsets, KnowTheirSideWhereAnOutlineTouchesItself)
{
    const ZrGePolyline3d kites(
        {{0, 0, 0}, {-5, 9, 0}, {-9, 5, 0}, {0, 0, 0}, {9, 5, 0}, {5, 9, 0}, {0, 0, 0}});
    // Both kites run counterclockwise, so outside is negative. The nearest place is the origin,
    // where four sides meet, and one of them alone could give the wrong sign.
    EXPECT_DOUBLE_EQ(signedDistance(kites, {0, -3, 0}, ZrGeVector3d::kZAxis), -3);
}

// Corners that were overshot, in one go or two, a slit, and a side drawn to and fro: what leads there and
// back is gone round on the side where it lies, and nothing is left of it on the other one.
TEST(Offsets, GoRoundWaysThereAndBack)
{
    using std::numbers::pi;
    const ZrGeVector3d z = ZrGeVector3d::kZAxis;
    // The plate is 10 by 10, so 32 and 48 are the plain results. In the first row the overshoot
    // ends at x = 10.5: the parallel goes round it for 150 degrees, 5π/6, until it meets x = 11 at
    // a height of √0.75, and the straight parts are 46.5 less that height. The second spike stands
    // out by 2, which adds a half circle, π. The slit is 4 deep: inside, its two sides and the
    // half circle about its end make 36 + π.
    const struct {
        std::vector<ZrGePoint3d> atTheRight;
        double inside, outside;
    } cases[] = {
        {{{10.5, 0, 0}, {10, 0, 0}, {10, 10, 0}}, 32, 46.5 + 5 * pi / 6 - std::sqrt(0.75)},
        {{{10, 0, 0}, {10, 11, 0}, {10, 12, 0}, {10, 10, 0}}, 32, 48 + pi},
        {{{10, 0, 0}, {10, 5, 0}, {6, 5, 0}, {10, 5, 0}, {10, 10, 0}}, 36 + pi, 48},
        {{{10, 0, 0}, {10, 6, 0}, {10, 4, 0}, {10, 10, 0}}, 32, 48},
    };
    for (const auto& c : cases)
        for (const bool isReversed : {false, true}) {
            std::vector<ZrGePoint3d> corners = c.atTheRight;
            corners.insert(corners.begin(), {0, 0, 0});
            corners.insert(corners.end(), {{0, 10, 0}, {0, 0, 0}});
            if (isReversed)
                std::ranges::reverse(corners);
            // Reversed corners run clockwise, which swaps left and right. The sign goes along with
            // them, so the same lengths are expected in both directions.
            const ZrGePolyline3d plate(corners);
            const double inwards = isReversed ? -1 : 1;
            for (const auto& [distance, length] :
                 {std::pair(inwards, c.inside), std::pair(-inwards, c.outside)}) {
                const auto offsets = trimmedOffset(plate, distance, z, ZrGe::kExtend);
                ASSERT_EQ(offsets.size(), 1U) << c.inside << ' ' << distance;
                EXPECT_TRUE(offsets[0]->isClosed());
                EXPECT_NEAR(lengthOf(offsets), length, 1e-9);
            }
            // The first point is just above the slit of the third row, and the second just below
            // the overshoot of the first: both are next to ways that are gone there and back,
            // where the nearest side alone can mislead.
            EXPECT_GT(signedDistance(plate, {8, 5.1, 0}, z) * inwards, 0);
            EXPECT_LT(signedDistance(plate, {10.2, -0.1, 0}, z) * inwards, 0);
        }
}

// As customers' files have them: a hair is between both, and far from the origin few digits are left.
TEST(Offsets, StayWholeWhereCornersLieThereTwice)
{
    for (const ZrGeVector3d& place : {ZrGeVector3d(), ZrGeVector3d(4512345, 5398765, 0)})
        for (const double hair : {1e-9, 1e-7, 1e-6, 1e-5})
            for (int degrees = 0; degrees < 90; degrees += 15) {
                const double angle = degrees * std::numbers::pi / 180;
                const ZrGeVector3d u(std::cos(angle), std::sin(angle), 0), v(-u.y, u.x, 0);
                std::vector<ZrGePoint3d> corners;
                for (const auto& [x, y] : {std::pair{0.0, 0.0},
                                           {50.0, 0.0},
                                           {50.0, hair},
                                           {50.0, 30.0},
                                           {50 - hair, 30.0},
                                           {0.0, 30.0},
                                           {0.0, 0.0}})
                    corners.push_back(ZrGePoint3d() + place + u * x + v * y);
                const ZrGePolyline3d plate(corners);
                // The plate is 50 by 30, turned by the angle. Inside at 1 it is 48 by 28, which
                // makes 152, and outside 52 by 32, which makes 168. The hair must not show beyond
                // 1e-3.
                for (const auto& [distance, length] : {std::pair{1.0, 152.0}, {-1.0, 168.0}}) {
                    const auto offsets = trimmedOffset(plate, distance, ZrGeVector3d::kZAxis, ZrGe::kExtend);
                    ASSERT_EQ(offsets.size(), 1u) << place.x << ' ' << hair << ' ' << degrees;
                    EXPECT_NEAR(lengthOf(offsets), length, 1e-3);
                    EXPECT_LT(offsets[0]->startPoint().distanceTo(offsets[0]->endPoint()), 1e-4);
                }
            }
}

// The end of an arc lies on its radius, not quite where its rounded coordinates say: the next piece begins
// there with a tiny step across.
TEST(Offsets, GoOnSmoothlyWhereCoordinatesOfAnArcWereRounded)
{
    const ZrGeVector3d ahead = ZrGeVector3d::kXAxis, up = ZrGeVector3d::kZAxis;
    for (const double step : {1e-6, 1e-4, 4e-3})
        for (const char next : {'-', '(', ' '}) {
            ZrGeCompositeCurve3d track;
            const ZrGePoint3d end(0, -step, 0);
            // Ends at the origin heading along X. Then comes the step down, across the direction
            // of travel, and after it an arc, a line or nothing.
            track.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(0, 25, 0), up, ahead, 25, -2,
                                                         -std::numbers::pi / 2));
            track.append(std::make_unique<ZrGeLineSeg3d>(ZrGePoint3d(), end));
            if (next == '(')
                track.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(0, 40 - step, 0), up, ahead, 40,
                                                             -std::numbers::pi / 2, -1));
            else if (next == '-')
                track.append(std::make_unique<ZrGeLineSeg3d>(end, end + ahead * 10));
            for (const double distance : {1.0, -1.0}) {
                const auto offsets = trimmedOffset(track, distance, up, ZrGe::kExtend);
                ASSERT_EQ(offsets.size(), 1u) << step << next;
                EXPECT_LT(worstError(track, offsets, distance), 2 * step + 1e-6) << step << next;
                // When the track ends with the step, the parallel has to end beside the end of the
                // arc, as if the step weren't there.
                if (next == ' ') {
                    EXPECT_LT(offsets[0]->endPoint().distanceTo({0, distance, 0}), 1e-6) << step;
                }
            }
        }
}

TEST(Offsets, KeepTheirDistanceFromAnything)
{
    std::mt19937 engine{3};
    std::uniform_real_distribution<double> anywhere(-10, 10);
    for (int round = 0; round < 60; ++round) {
        const ZrGeVector3d place(round % 2 ? 1e6 : 0, 0, 0);
        std::vector<ZrGePoint3d> points;
        for (int i = 0; i < 7; ++i)
            points.push_back(ZrGePoint3d(anywhere(engine), anywhere(engine), 0) + place);
        // Each third source is closed by its first point. The sides may cross each other at
        // random, so there is no length to expect, and only the distance of what is left is
        // checked.
        if (round % 3 == 0)
            points.push_back(points[0]);
        const ZrGePolyline3d source(points);
        for (const double distance : {0.3, -0.3, 2.0, -2.0})
            EXPECT_LT(worstError(source, trimmedOffset(source, distance, ZrGeVector3d::kZAxis, ZrGe::kFillet),
                                 distance),
                      1e-5)
                << round << ' ' << distance;
    }
}

// Scrolls: a bar's other side lies nearer to the next winding than to its own one.
TEST(Offsets, GoOnBetweenWindings)
{
    const ZrGePolyline3d square({{0, 0, 0},
                                 {0, 300, 0},
                                 {-100, 300, 0},
                                 {-100, 100, 0},
                                 {-20, 100, 0},
                                 {-20, 200, 0},
                                 {-60, 200, 0}});
    std::vector<ZrGePoint3d> points;
    for (int i = 0; i <= 50; ++i) {
        // Two and a half turns counterclockwise, with the radius shrinking from 70 to 12. A
        // parallel 20 outwards thus lies only about 3.2 from the next winding, which is why
        // worstError has to know the back of a curve.
        const double angle = i * std::numbers::pi / 10, radius = 70 - 1.16 * i; // 23.2 a winding
        points.emplace_back(radius * std::cos(angle), radius * std::sin(angle), 0);
    }
    ZrGeNurbCurve3d scroll;
    ASSERT_TRUE(scroll.interpolate(points, SplineParameters::Chord));
    const double turns = 5 * std::numbers::pi;
    // The first source is 820 long and turns left at five right angles. A parallel at 15 gains or
    // loses 30 at each: 820 + 150 = 970 and 820 - 150 = 670. The scroll turns by 5π altogether,
    // and outside its parallel gains the distance times that.
    const struct {
        const ZrGeCurve3d& source;
        double distance, length;
    } cases[] = {{square, -15, 970},
                 {square, 15, 670},
                 {scroll, -11, scroll.length() + 11 * turns},
                 {scroll, -20, scroll.length() + 20 * turns}};
    for (const auto& c : cases) {
        const auto offsets = trimmedOffset(c.source, c.distance, ZrGeVector3d::kZAxis, ZrGe::kExtend);
        ASSERT_EQ(offsets.size(), 1u) << c.distance;
        EXPECT_NEAR(lengthOf(offsets), c.length, 0.01 * c.length) << c.distance;
    }
}

// The inner windings of a scroll lie closer together: the parallel ends before it runs into them.
TEST(Offsets, KeepTheLongPartOfAScrollWhoseMiddleIsTooNarrow)
{
    ZrGeCompositeCurve3d scroll;
    double from = 0;
    // The half circles end on the X axis at 40, 6, 34, 11, 29, 15, 25 and 18, after a start at 0.
    // The gaps between windings shrink inwards from 6 over 5 and 4 to 3, so a distance of 3, half
    // of the widest gap, is already too much for the inner ones.
    for (const double step : {40, -34, 28, -23, 18, -14, 10, -7}) {
        const double radius = std::fabs(step) / 2;
        scroll.append(std::make_unique<ZrGeCircArc3d>(
            ZrGePoint3d(from + step / 2, 0, 0), -ZrGeVector3d::kZAxis,
            step > 0 ? -ZrGeVector3d::kXAxis : ZrGeVector3d::kXAxis, radius, 0, std::numbers::pi));
        from += step;
    }
    const struct {
        double distance, longest;
    } cases[] = {{-3, 174.4}, {-3.1, 172.7}, {-3.5, 169.6}, {3.1, 327.7}, {3.5, 335.9}};
    for (const auto& c : cases) {
        double longest = 0;
        // Shorter remains may come along, so the number of curves isn't checked, only the longest.
        // With none at all it stays 0 and fails.
        for (const auto& each : trimmedOffset(scroll, c.distance, ZrGeVector3d::kZAxis, ZrGe::kExtend))
            longest = std::max(longest, each->length());
        EXPECT_NEAR(longest, c.longest, 0.1) << c.distance;
    }
}

TEST(Offsets, OfBendsTighterThanTheDistance)
{
    // Two lines joined by an arc of radius 1: inside it an offset of 2 leaves only where the lines cross.
    ZrGeCompositeCurve3d bend;
    bend.append(std::make_unique<ZrGeLineSeg3d>(ZrGePoint3d(-10, 0, 0), ZrGePoint3d(0, 0, 0)));
    bend.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(0, 1, 0), ZrGeVector3d::kZAxis,
                                                -ZrGeVector3d::kYAxis, 1, 0, std::numbers::pi / 2));
    bend.append(std::make_unique<ZrGeLineSeg3d>(ZrGePoint3d(1, 1, 0), ZrGePoint3d(1, 10, 0)));
    const auto offsets = trimmedOffset(bend, 2, ZrGeVector3d::kZAxis, ZrGe::kFillet);
    ASSERT_EQ(offsets.size(), 1u);
    // The parallels are y = 2, from x = -10 to -1, and x = -1, from y = 2 to 10. The arc leaves
    // nothing, as its radius of 1 is less than 2.
    EXPECT_NEAR(lengthOf(offsets), 9 + 8, 1e-9);
    EXPECT_TRUE(offsets[0]->isOn({-1, 2, 0}));
    EXPECT_LT(worstError(bend, offsets, 2), 1e-9);
}

TEST(Offsets, OfSplines)
{
    std::vector<ZrGePoint3d> points;
    for (int i = 0; i < 9; ++i)
        points.emplace_back(i * 2.0, i % 2 ? 3.0 : -3.0, 0);
    ZrGeNurbCurve3d wave;
    ASSERT_TRUE(wave.interpolate(points, SplineParameters::Chord));
    // At 1.5 the narrow bends of the wave may part the result, so neither the number of curves nor
    // their length is fixed here.
    for (const double distance : {0.2, -0.2, 1.5}) {
        const auto offsets = trimmedOffset(wave, distance, ZrGeVector3d::kZAxis, ZrGe::kFillet);
        EXPECT_FALSE(offsets.empty());
        EXPECT_LT(worstError(wave, offsets, distance), 1e-5) << distance;
    }
}

// JOIN makes one spline of a half ellipse and the lines below it.
TEST(Offsets, OfSplinesWithCorners)
{
    ZrGeNurbCurve3d arch = ZrGeNurbCurve3d::fromCurve(ZrGeEllipArc3d(
        ZrGePoint3d(), ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, 40, 20, 0, std::numbers::pi));
    const ZrGePolyline3d below({{-40, 0, 0}, {-40, -25, 0}, {40, -25, 0}, {40, 0, 0}});
    // The half ellipse ends at (-40, 0), where the lines begin, and they lead back to its start at
    // (40, 0). The closed outline runs counterclockwise, so -3 lies outside.
    ASSERT_TRUE(arch.join(ZrGeNurbCurve3d::fromCurve(below), 1e-6));
    for (const double distance : {-3.0, 3.0}) {
        const auto offsets = trimmedOffset(arch, distance, ZrGeVector3d::kZAxis, ZrGe::kFillet);
        ASSERT_EQ(offsets.size(), 1U) << distance;
        EXPECT_LT(worstError(arch, offsets, distance), 1e-5) << distance;
    }
    const auto sharp = trimmedOffset(arch, -3, ZrGeVector3d::kZAxis, ZrGe::kExtend);
    ASSERT_EQ(sharp.size(), 1U);
    // The lower right corner (40, -25), moved by 3 both ways and not rounded.
    EXPECT_TRUE(sharp[0]->isOn({43, -28, 0}));
}

// Where the offsets of two fingertips of a glove meet, a speck is left that is too short to tell how it is
// bent. Only at some places: rounding decides.
TEST(Offsets, LeaveNoSpecksBetweenFingertips)
{
    const ZrGeVector3d left = -ZrGeVector3d::kXAxis, up = ZrGeVector3d::kYAxis;
    for (int x = 2900; x < 2960; ++x) {
        // Runs from the left end over the top to the right one. The first tip spans x to x + 22
        // and the second x + 22 to x + 46, so they join in the notch between them. The whole glove
        // runs clockwise, which makes the positive distance the outer side.
        const auto tip = [&](double middle, double width) {
            return ZrGeNurbCurve3d::fromCurve(
                ZrGeEllipArc3d({x + middle, 137.75, 0}, left, up, width, width * 1.1, 0, std::numbers::pi));
        };
        ZrGeNurbCurve3d glove = tip(11, 11);
        ASSERT_TRUE(glove.join(tip(34, 12), 1e-6));
        const double end = x + 46.0, start = x;
        const ZrGePolyline3d below({{end, 137.75, 0}, {end, 0, 0}, {start, 0, 0}, {start, 137.75, 0}});
        ASSERT_TRUE(glove.join(ZrGeNurbCurve3d::fromCurve(below), 1e-6));
        const auto offsets = trimmedOffset(glove, 4, ZrGeVector3d::kZAxis, ZrGe::kExtend);
        ASSERT_EQ(offsets.size(), 1U) << x;
        // Measured with rounded corners, since extended ones lie farther from the outline than the
        // distance and would count as errors.
        EXPECT_LT(worstError(glove, trimmedOffset(glove, 4, ZrGeVector3d::kZAxis, ZrGe::kFillet), 4), 1e-5)
            << x;
    }
}

// Of a polyline with a corner twice in one place, in a block that was stretched: a piece of no length lies
// between two bent sides, or after the last one.
TEST(Offsets, OfSplinesWhoseCornersLieThereTwice)
{
    const auto side = [](double middle, double end) {
        ZrGeNurbCurve3d bow;
        bow.interpolate({{end, -10, 0}, {middle, 0, 0}, {end, 10, 0}}, SplineParameters::Chord);
        return bow;
    };
    const auto dotAt = [](double y) {
        // A spline of degree 1 with both control points in one place: it has a parameter range,
        // but no length and no direction.
        const ZrGePoint3d place(0, y, 0);
        return ZrGeNurbCurve3d(1, ZrGeKnotVector({0, 0, 1, 1}), {place, place});
    };
    ZrGeNurbCurve3d leaf = side(6, 0), back = side(-5, 0);
    back.reverse();
    // The order matters, as join goes on from the end of leaf: up the right side, a dot at the
    // top, down the left side, and a dot at the bottom, where the outline closes.
    for (const ZrGeNurbCurve3d& next : {dotAt(10), back, dotAt(-10)})
        ASSERT_TRUE(leaf.join(next, 1e-6));
    for (const double distance : {-1, 1}) {
        const auto offsets = trimmedOffset(leaf, distance, ZrGeVector3d::kZAxis, ZrGe::kFillet);
        ASSERT_EQ(offsets.size(), 1U) << distance;
        EXPECT_LT(offsets[0]->startPoint().distanceTo(offsets[0]->endPoint()), 1e-5) << distance;
        EXPECT_LT(worstError(leaf, offsets, distance), 1e-5) << distance;
    }
}

// Bent sides go on straight.
TEST(Offsets, KeepCornersOfBentSides)
{
    ZrGeNurbCurve3d arch = ZrGeNurbCurve3d::fromCurve(ZrGeEllipArc3d(
        ZrGePoint3d(), ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, 40, 20, 0, std::numbers::pi));
    ASSERT_TRUE(arch.join(
        ZrGeNurbCurve3d::fromCurve(ZrGeLineSeg3d(ZrGePoint3d(-40, 0, 0), ZrGePoint3d(40, 0, 0))), 1e-6));
    const auto sharp = trimmedOffset(arch, -3, ZrGeVector3d::kZAxis, ZrGe::kExtend);
    ASSERT_EQ(sharp.size(), 1U);
    // At (40, 0) the ellipse runs straight up, so its parallel goes on straight down along x = 43
    // until it meets the lower side at y = -3.
    EXPECT_TRUE(sharp[0]->isOn({43, -3, 0}));
    EXPECT_TRUE(sharp[0]->isOn({-43, -3, 0}));
}

// The foot of an L is too low for the distance, and cuts the corner off within its arc.
TEST(Offsets, KeepCornersThatAreCutOff)
{
    std::vector<ZrGePoint3d> corners{{0, 0, 0},   {10, 0, 0}, {10, 10, 0}, {20, 10, 0},
                                     {20, -5, 0}, {0, -5, 0}, {0, 0, 0}};
    for (const double distance : {-3.0, 3.0}) {
        const auto offsets =
            trimmedOffset(ZrGePolyline3d(corners), distance, ZrGeVector3d::kZAxis, ZrGe::kExtend);
        ASSERT_EQ(offsets.size(), 1U) << distance;
        // The foot is 5 high, and a distance of 3 from both sides would need 6, so it vanishes.
        // The upright part, 10 by 15, leaves 4 by 9. Its inner corner is at (13, -2), farther than
        // 3 from the corner (10, 0) of the source, but it must neither be rounded nor lost.
        EXPECT_NEAR(lengthOf(offsets), 2 * (4 + 9), 1e-9) << distance;
        // The outline runs clockwise first, with -3 inside. Turned round for the second pass, it
        // has +3 inside, so both give the same.
        std::ranges::reverse(corners);
    }
}

// The corner at the tip of a narrow slot would go on across the whole panel, and part it.
TEST(Offsets, DontPartPanelsAtTheTipsOfSlots)
{
    const std::vector<ZrGePoint3d> panel{{0, 0, 0},     {1000, 0, 0},  {1000, 600, 0}, {520, 600, 0},
                                         {500, 300, 0}, {480, 600, 0}, {0, 600, 0},    {0, 0, 0}};
    // The slot narrows by 20 over 300 on each side, so extended parallels would meet 20 * √(20² +
    // 300²) / 20, about 300.7, below the tip. The tip is only 300 above the lower edge, so that
    // corner would reach through it. The error below shows that the parallel stays at 20 instead.
    const auto offsets = trimmedOffset(ZrGePolyline3d(panel), 20, ZrGeVector3d::kZAxis, ZrGe::kExtend);
    ASSERT_EQ(offsets.size(), 1U);
    EXPECT_LT(worstError(ZrGePolyline3d(panel), offsets, 20), 1e-6);
}

namespace
{
// Two rows of houses, back to back.
std::vector<ZrGePoint2d> stepsAround(std::mt19937& engine)
{
    std::uniform_int_distribution<int> any(1, 40);
    std::vector<ZrGePoint2d> top, bottom;
    double x = 0;
    for (int i = 0; i < 8; ++i) {
        // Steps of a quarter unit from 0.25 to 10, so some are much shorter than the distances and
        // some are longer.
        const double next = x + any(engine) / 4.0, above = any(engine) / 4.0, below = -any(engine) / 4.0;
        top.insert(top.end(), {{x, above}, {next, above}});
        bottom.insert(bottom.end(), {{x, below}, {next, below}});
        x = next;
    }
    // The lower row from left to right, then the upper one backwards: the outline runs
    // counterclockwise, and a positive distance lies inside.
    bottom.insert(bottom.end(), top.rbegin(), top.rend());
    return bottom;
}

bool isInside(const std::vector<ZrGePoint2d>& outline, ZrGePoint2d p)
{
    bool inside = false;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const ZrGePoint2d a = outline[i], b = outline[(i + 1) % outline.size()];
        // Counts the sides that a ray towards larger x crosses; an odd number means inside.
        // Comparing both ends with the same > counts a corner on the ray once and skips level
        // sides, for which the division would be by zero.
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * ((p.y - a.y) / (b.y - a.y)))
            inside = !inside;
    }
    return inside;
}

// The larger of both ways, along X and along Y: a square about the point just touches the outline.
double squareTo(const std::vector<ZrGePoint2d>& outline, ZrGePoint2d p)
{
    double least = INFINITY;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const ZrGePoint2d a = outline[i], b = outline[(i + 1) % outline.size()];
        // Clamping to the box about a side gives the nearest place only because the sides are
        // parallel to the axes. From (6, 0) to the side between (0, 3) and (4, 3) the ways are 2
        // and 3, so the square reaches 3. Extended right corners are exactly as far away as this
        // measure says.
        const double x = p.x - std::clamp(p.x, std::min(a.x, b.x), std::max(a.x, b.x));
        const double y = p.y - std::clamp(p.y, std::min(a.y, b.y), std::max(a.y, b.y));
        least = std::min(least, std::max(std::fabs(x), std::fabs(y)));
    }
    return least;
}
} // namespace

// However many of them are shorter than the distance.
TEST(Offsets, OfStepsAreSteps)
{
    std::mt19937 engine{5};
    std::uniform_real_distribution<double> anywhere(-25, 100);
    for (int round = 0; round < 60; ++round) {
        const std::vector<ZrGePoint2d> outline = stepsAround(engine);
        ZrGeMatrix3d place = ZrGeMatrix3d::rotation(0.7 * (round % 3), ZrGeVector3d::kZAxis);
        std::vector<ZrGePoint3d> corners;
        for (const ZrGePoint2d& each : outline)
            corners.push_back(place * ZrGePoint3d(each.x, each.y, 0));
        corners.push_back(corners[0]);
        // From here on it turns results back, so that they can be compared with the unturned
        // outline.
        place.invert();
        for (const double distance : {-12.3, -3.3, -1.1, 0.6, 1.7}) {
            std::vector<std::vector<ZrGePoint2d>> made;
            for (const auto& offset :
                 trimmedOffset(ZrGePolyline3d(corners), distance, ZrGeVector3d::kZAxis, ZrGe::kExtend)) {
                ASSERT_LT(offset->startPoint().distanceTo(offset->endPoint()), 1e-6)
                    << round << ' ' << distance;
                auto& points = made.emplace_back();
                for (const auto& piece : piecesOf(*offset)) {
                    ASSERT_TRUE(piece->isKindOf(ZrGe::kLineSeg3d)) << round << ' ' << distance;
                    const ZrGePoint3d start = place * piece->startPoint();
                    points.emplace_back(start.x, start.y);
                }
            }
            for (int i = 0; i < 400; ++i) {
                const ZrGePoint2d p(anywhere(engine), anywhere(engine) / 2);
                const double away = squareTo(outline, p);
                // So close to the border rounding decides on which side a point is.
                if (std::fabs(away - std::fabs(distance)) < 1e-3)
                    continue;
                const bool isFar = away > std::fabs(distance), isWithin = isInside(outline, p);
                const auto around =
                    std::ranges::count_if(made, [&](const auto& each) { return isInside(each, p); });
                // Inside, points must be within the outline and far enough from it. Outside, the
                // parallel encloses the outline together with all that is near. An odd count
                // allows for holes: a point in one lies within two curves and counts as outside.
                EXPECT_EQ(around % 2 == 1, distance > 0 ? isWithin && isFar : isWithin || !isFar)
                    << round << ' ' << distance << ": " << p.x << ' ' << p.y;
            }
        }
    }
}

// Three rooms in a row, with passages that are too narrow.
TEST(Offsets, FallApartIntoClosedOnes)
{
    const ZrGePolyline3d rooms({{0, 0, 0},   {10, 0, 0}, {10, 4, 0},  {14, 4, 0},  {14, 0, 0},  {24, 0, 0},
                                {24, 4, 0},  {28, 4, 0}, {28, 0, 0},  {38, 0, 0},  {38, 10, 0}, {28, 10, 0},
                                {28, 6, 0},  {24, 6, 0}, {24, 10, 0}, {14, 10, 0}, {14, 6, 0},  {10, 6, 0},
                                {10, 10, 0}, {0, 10, 0}, {0, 0, 0}});
    for (const auto corners : {ZrGe::kFillet, ZrGe::kExtend}) {
        // The passages are 2 high, and 1.5 from both sides would need 3, so they vanish and the
        // three rooms remain apart.
        const auto offsets = trimmedOffset(rooms, 1.5, ZrGeVector3d::kZAxis, corners);
        EXPECT_EQ(offsets.size(), 3U);
        for (const auto& each : offsets)
            EXPECT_TRUE(each->isClosed());
    }
}

// Arcs that were fitted to a curve go on into each other nearly smoothly.
TEST(Offsets, StayClosedWhereBendsGoOnNearlySmoothly)
{
    for (const double kink : {1e-8, 1e-6, 1e-5, 1e-4, 5e-4, 1e-3, 1e-2}) {
        ZrGeCompositeCurve3d lens; // of two halves that are a little flatter than half circles, or rounder
        // Each half goes through a point that is too low or too high by the kink, which turns the
        // corners at both ends by about twice the kink, outwards for the flatter halves and
        // inwards for the rounder ones.
        for (const double flat : {1 - kink, 1 + kink}) {
            lens = {};
            lens.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(10, 0, 0), ZrGePoint3d(0, 10 * flat, 0),
                                                        ZrGePoint3d(-10, 0, 0)));
            lens.append(std::make_unique<ZrGeCircArc3d>(ZrGePoint3d(-10, 0, 0), ZrGePoint3d(0, -10 * flat, 0),
                                                        ZrGePoint3d(10, 0, 0)));
            for (const double distance : {-6., 6.})
                for (const auto corners : {ZrGe::kFillet, ZrGe::kExtend}) {
                    const auto offsets = trimmedOffset(lens, distance, ZrGeVector3d::kZAxis, corners);
                    ASSERT_EQ(offsets.size(), 1U) << kink << ' ' << flat << ' ' << distance;
                    EXPECT_LT(offsets[0]->startPoint().distanceTo(offsets[0]->endPoint()), 7e-6)
                        << kink << ' ' << flat << ' ' << distance;
                }
        }
    }
}

// Edges of roads have a point each half meter, a centimeter off, in coordinates of a country.
TEST(Offsets, OfSurveyedLinesAreInOnePiece)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> error(-0.01, 0.01);
    for (const ZrGeVector3d& place : {ZrGeVector3d(0, 0, 0), ZrGeVector3d(468500, 5432100, 0)}) {
        ZrGeCompositeCurve3d edge;
        ZrGePoint3d last = ZrGePoint3d(0, 0, 0) + place;
        for (int i = 1; i < 400; ++i) {
            // Neighbouring points may differ by 0.02 across on a way of 0.5, a slope of 0.04. At a
            // distance of 50 such a turn shifts the parallel by about 2, four times the length of
            // a segment, so many pieces overlap or run backwards before they are trimmed.
            const double x = i / 2.;
            const ZrGePoint3d next =
                ZrGePoint3d(x + error(random), 30 * std::sin(x / 200) + error(random), 0) + place;
            edge.append(std::make_unique<ZrGeLineSeg3d>(last, next));
            last = next;
        }
        for (const double distance : {-50., -20., 3.5, 20., 50.})
            EXPECT_EQ(trimmedOffset(edge, distance, ZrGeVector3d::kZAxis, ZrGe::kExtend).size(), 1U)
                << place.x << ' ' << distance;
    }
}

TEST(Offsets, BelongToTheCallerWhenAskedOfTheCurve)
{
    const ZrGeLineSeg3d source(ZrGePoint3d(0, 0, 0), ZrGePoint3d(10, 0, 0));
    ZrArray<ZrGeCurve3d*> curves;
    source.getTrimmedOffset(2, ZrGeVector3d::kZAxis, curves, ZrGe::kExtend);
    ASSERT_EQ(curves.length(), 1);
    // The array holds plain pointers and doesn't delete them, so the caller takes each one over.
    // The size is checked first, as there is nothing to take from an empty one.
    const std::unique_ptr<ZrGeCurve3d> owned(curves[0]);
    EXPECT_TRUE(owned->startPoint().isEqualTo({0, 2, 0}));
}

TEST(Chains, ComeApartIntoTheirPieces)
{
    const ZrGePolyline3d corner({{0, 0, 0}, {10, 0, 0}, {10, 10, 0}});
    // Each side takes one unit of the parameter, so the range begins in the middle of the first
    // side, at (5, 0), and ends in the middle of the second, at (10, 5).
    const ZrGeInterval range(0.5, 1.5);
    ZrArray<ZrGeCurve3d*> pieces;
    ZrArray<int> isNew;
    ASSERT_TRUE(corner.explode(pieces, isNew, &range));
    ASSERT_EQ(pieces.length(), 2);
    const std::unique_ptr<ZrGeCurve3d> first(pieces[0]), second(pieces[1]);
    EXPECT_TRUE(first->startPoint().isEqualTo({5, 0, 0}));
    EXPECT_TRUE(second->endPoint().isEqualTo({10, 5, 0}));
    EXPECT_FALSE(first->explode(pieces, isNew));
}

// Each is made of pieces that come near enough, and the next one of no more than those need.
TEST(Offsets, OfOffsetsDontGrow)
{
    ZrGeNurbCurve3d curve;
    curve.interpolate({{5, 5, 0}, {8, 7, 0}, {1, 2, 0}, {8, 3, 0}}, SplineParameters::Chord);
    const double whole = curve.length();
    for (const double distance : {-5, 5}) {
        const auto offsets = trimmedOffset(curve, distance, ZrGeVector3d::kZAxis, ZrGe::kFillet);
        ASSERT_EQ(offsets.size(), 1U) << distance;
        // The second pass starts from the result of the first and goes back by the same distance.
        // Bends that were trimmed away on the first pass don't return, so the curve ends up
        // shorter than it was.
        curve = ZrGeNurbCurve3d::fromCurve(*offsets[0]);
        EXPECT_LT(curve.points().size(), 3000U) << distance;
    }
    EXPECT_LT(curve.length(), whole);
}

// Where an offset is offset on its hollow side rounding leaves something.
TEST(Offsets, OfOffsetsLeaveNoDots)
{
    std::mt19937 random(1);
    std::uniform_real_distribution<double> radius(3, 10), share(0.5, 4.75);
    for (int round = 0; round < 40; ++round) {
        std::vector<ZrGePoint3d> points;
        const int corners = 4 + round % 5;
        for (int i = 0; i < corners; ++i) {
            // The points go round the origin counterclockwise at random distances, so positive
            // offsets shrink the shape. Odd rounds close it by repeating the first point.
            const double angle = 2 * std::numbers::pi * i / corners, far = radius(random);
            points.emplace_back(far * std::cos(angle), far * std::sin(angle), 0);
        }
        if (round % 2)
            points.push_back(points.front());
        ZrGeNurbCurve3d curve;
        curve.interpolate(points, SplineParameters::Chord);
        for (int i = 0; i < 3; ++i) {
            const double distance = share(random);
            const auto offsets = trimmedOffset(curve, distance, ZrGeVector3d::kZAxis, ZrGe::kFillet);
            for (const auto& each : offsets)
                EXPECT_GT(each->length(), 1e-6) << round << ' ' << distance;
            // The three distances can add up to more than the shape is wide, so it may vanish
            // early, and then there is no first curve to go on with.
            if (offsets.empty())
                break;
            curve = ZrGeNurbCurve3d::fromCurve(*offsets[0]);
        }
    }
}
