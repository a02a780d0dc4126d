/*
 * Compares what the curve classes say about nearest points, lengths, boxes, samples, transformed
 * copies and crossings with values found by plain evaluation or by hand. The first tests mostly
 * draw mixed curves from a generator with a fixed seed, walk over interval() in small steps
 * through evalPoint, and take that walk as the measure. The later ones build curves whose common
 * points are known beforehand and count what ZrGeCurveCurveInt3d finds, in space or seen along a
 * direction. Several repeat their work far from the origin, where fewer digits are left for
 * fractions.
 */
#include "geometry/intersect.h"
#include "geometry/nurbs.h"

#include <cmath>
#include <memory>
#include <numbers>
#include <random>

namespace
{

using Curve = std::unique_ptr<ZrGeCurve3d>;

// The fixed seed makes a failure come back on the next run. A test that makes its own Random
// starts the sequence anew, and a draw that is added or moved changes what the later ones get.
struct Random {
    std::mt19937 engine{7};
    double operator()(double from, double to)
    {
        return std::uniform_real_distribution<double>(from, to)(engine);
    }
    ZrGePoint3d point() { return {(*this)(-10, 10), (*this)(-10, 10), (*this)(-10, 10)}; }
    ZrGeVector3d vector() { return point().asVector(); }
};

// One of each kind, anywhere in space.
std::vector<Curve> someCurves(Random& random, const ZrGeVector3d& place)
{
    std::vector<Curve> curves;
    curves.emplace_back(new ZrGeLineSeg3d(random.point() + place, random.point() + place));
    curves.emplace_back(new ZrGeCircArc3d(random.point() + place, random.vector(), random(1, 8)));
    const auto normal = random.vector();
    curves.emplace_back(new ZrGeCircArc3d(random.point() + place, normal, normal.perpVector(), random(1, 8),
                                          random(-4, 4), random(4, 7)));
    // The plane serves only to turn a random normal into two axes. The first radius, at least 4,
    // always exceeds the second, at most 3, and the sweep stays between 0.5 and 6, less than a
    // full turn.
    const ZrGePlane plane({}, random.vector());
    curves.emplace_back(new ZrGeEllipArc3d(random.point() + place, plane.xAxis(), plane.yAxis(), random(4, 9),
                                           random(0.5, 3), random(-3, 0), random(0.5, 3)));
    std::vector<ZrGePoint3d> corners;
    for (int i = 0; i < 5; ++i)
        corners.push_back(random.point() + place);
    curves.emplace_back(new ZrGePolyline3d(std::move(corners)));
    return curves;
}

// Nothing but evaluation is trusted: a thousand points decide what is right.
double sampledDistance(const ZrGeCurve3d& curve, const ZrGePoint3d& p)
{
    const auto range = curve.interval();
    double best = HUGE_VAL;
    for (int i = 0; i <= 2000; ++i)
        best = std::min(best, curve.evalPoint(range.lowerBound() + range.length() * i / 2000).distanceTo(p));
    return best;
}

// Near 1e7 neighbouring doubles are about 2e-9 apart, so the 1e-7 allowed below is some fifty such
// steps.
const ZrGeVector3d places[] = {{0, 0, 0}, {1e7, -1e7, 0}};

} // namespace

TEST(Curves, FindTheNearestPoint)
{
    Random random;
    for (const auto& place : places)
        for (int round = 0; round < 50; ++round)
            for (const auto& curve : someCurves(random, place)) {
                const auto p = random.point() + place;
                double t = 0;
                const auto nearest = curve->closestPointTo(p, t);
                const double sampled = sampledDistance(*curve, p);
                EXPECT_LE(nearest.distanceTo(p), sampled + 1e-7) << curve->type();
                // The samples miss the nearest place by up to half a step. A side of the polyline
                // is at most 34.6 long and gets 500 of the 2000 steps, 0.07 each, so 0.1 is
                // enough, while an answer that is impossibly near still fails.
                EXPECT_GE(nearest.distanceTo(p), sampled - 0.1) << curve->type();
                EXPECT_LT(curve->evalPoint(t).distanceTo(nearest), 1e-7) << curve->type();
            }
}

TEST(Curves, MeasureAndDivideTheirLength)
{
    Random random;
    for (const auto& curve : someCurves(random, {})) {
        const auto range = curve->interval();
        double sum = 0;
        // Chords fall short of a bend, but hardly: for a full circle of radius 8 cut into 20000
        // pieces the sum lacks about 2e-7, well below the 1e-5 that is allowed.
        auto last = curve->startPoint();
        for (int i = 1; i <= 20000; ++i) {
            const auto next = curve->evalPoint(range.lowerBound() + range.length() * i / 20000);
            sum += last.distanceTo(next);
            last = next;
        }
        EXPECT_NEAR(curve->length(), sum, 1e-5) << curve->type();
        const double t = curve->paramAtLength(range.lowerBound(), sum / 3, true);
        EXPECT_NEAR(curve->length(range.lowerBound(), t), sum / 3, 1e-9) << curve->type();
    }
}

// Rounding there is larger than the precision that is asked for.
TEST(Curves, AreMeasuredFarOut)
{
    // Neighbouring doubles are 128 apart at 1e18, so no sum of lengths settles to a small absolute
    // tolerance. The expected number is the circumference of an ellipse with radii 3 and 1;
    // dividing by the scale makes the check a relative one.
    const double far = 1e18;
    const ZrGeEllipArc3d ellipse({far, far, 0}, {1, 0, 0}, {0, 1, 0}, 3 * far, far);
    EXPECT_NEAR(ellipse.length() / far, 13.3648932205553, 1e-6);
}

TEST(Curves, FitTheirBoxAndTheirSamples)
{
    Random random;
    for (const auto& curve : someCurves(random, {})) {
        ZrGeBoundBlock3d sampled;
        const auto range = curve->interval();
        for (int i = 0; i <= 20000; ++i)
            sampled.extend(curve->evalPoint(range.lowerBound() + range.length() * i / 20000));
        const auto box = curve->orthoBoundBlock();
        EXPECT_LT(box.minPoint().distanceTo(sampled.minPoint()), 1e-5) << curve->type();
        EXPECT_LT(box.maxPoint().distanceTo(sampled.maxPoint()), 1e-5) << curve->type();

        ZrArray<ZrGePoint3d> points;
        ZrArray<double> params;
        curve->getSamplePoints(range.lowerBound(), range.upperBound(), 0.01, points, params);
        // Guards against needless points: on a full circle of radius 8 a chord can span 0.1
        // radians before it strays by 0.01, which makes 63 chords.
        EXPECT_LT(points.length(), 200);
        for (int i = 0; i <= 1000; ++i) {
            const auto p = curve->evalPoint(range.lowerBound() + range.length() * i / 1000);
            // Measured from the curve to the chords, since the sample points alone say nothing
            // about what lies between them. With fewer than two points this stays HUGE_VAL, and
            // the check fails.
            double nearest = HUGE_VAL;
            for (int j = 1; j < points.length(); ++j)
                nearest = std::min(nearest, ZrGeLineSeg3d(points[j - 1], points[j]).distanceTo(p));
            EXPECT_LE(nearest, 0.0101) << curve->type();
        }
    }
}

// A squeezed block: what was a parameter of the arc has to name the same point of the ellipse.
TEST(Curves, KeepTheirParametersUnderAnyTransform)
{
    Random random;
    for (const auto& curve : someCurves(random, {})) {
        ZrGeMatrix3d m;
        // Random axes are in general neither of unit length nor perpendicular, so circles become
        // ellipses. The range below is taken from the original curve, so that its parameters are
        // put to the image unchanged.
        m.setCoordSystem(random.point(), random.vector(), random.vector(), random.vector());
        const Curve image(curve->transformedCopy(m));
        const auto range = curve->interval();
        for (int i = 0; i <= 10; ++i) {
            const double t = range.lowerBound() + range.length() * i / 10;
            EXPECT_LT(image->evalPoint(t).distanceTo(m * curve->evalPoint(t)), 1e-9) << curve->type();
        }
    }
}

TEST(Curves, MeetWhereTheyCross)
{
    const double pi = std::numbers::pi;
    const ZrGeEllipArc3d flat({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, 5, 2),
        tall({0, 0, 0}, {0, 1, 0}, {-1, 0, 0}, 5, 2);
    // Each reaches 5 one way and 2 the other, so they cross where |x| = |y| = 10 / √29, about
    // 1.86, once in each quadrant.
    EXPECT_EQ(ZrGeCurveCurveInt3d(flat, tall).numIntPoints(), 4);
    const ZrGeCircArc3d circle({0, 0, 0}, {0, 0, 1}, 2), above({0, 0, 1}, {0, 0, 1}, 2);
    EXPECT_EQ(ZrGeCurveCurveInt3d(circle, flat).numIntPoints(), 2); // they touch above and below
    EXPECT_EQ(ZrGeCurveCurveInt3d(flat, above).numIntPoints(), 0);
    // In space the circle at z = 1 misses the ellipses, but seen along z it touches the ends of
    // the short axis of tall, at x = 2 and x = -2.
    EXPECT_EQ(ZrGeCurveCurveInt3d(tall, above, {0, 0, 1}).numIntPoints(), 2);

    EXPECT_LE(ZrGeCurveCurveInt3d(flat, flat).numIntPoints(), 1); // they lie on each other

    for (const auto& place : places) {
        const ZrGeCircArc3d half(ZrGePoint3d() + place, {0, 0, 1}, {1, 0, 0}, 5, 0, pi);
        const ZrGeLine3d line(ZrGePoint3d(3, 0, 0) + place, ZrGeVector3d(0, 1, 0));
        const ZrGeCurveCurveInt3d meeting(half, line);
        ASSERT_EQ(meeting.numIntPoints(), 1);
        EXPECT_LT(meeting.intPoint(0).distanceTo(ZrGePoint3d(3, 4, 0) + place), 1e-7);
    }
}

// Outlines of pieces lie on the curves that they were traced from.
TEST(Curves, MeetNowhereWhereTheyLieOnEachOther)
{
    ZrGeNurbCurve3d wave;
    wave.interpolate({{0, 0, 0}, {100, 60, 0}, {200, -40, 0}, {300, 20, 0}, {400, 0, 0}},
                     SplineParameters::Chord);
    ZrGeNurbCurve3d part = wave, across;
    const ZrGeInterval range = wave.interval();
    // Keeps 30 to 80 percent of the range. By chord lengths x = 150 lies at about (117 + 71) /
    // 477, or 39 percent, so the crossing with across is still on the part. The last check thus
    // shows that a real crossing isn't dropped along with the overlaps.
    part.setInterval({range.lowerBound() + range.length() * 0.3, range.upperBound() - range.length() * 0.2});
    across.interpolate({{150, -90, 0}, {160, 0, 0}, {140, 50, 0}, {150, 90, 0}}, SplineParameters::Chord);
    EXPECT_EQ(ZrGeCurveCurveInt3d(wave, part).numIntPoints(), 0);
    EXPECT_EQ(ZrGeCurveCurveInt3d(part, wave, {0, 0, 1}).numIntPoints(), 0);
    EXPECT_EQ(ZrGeCurveCurveInt3d(part, across).numIntPoints(), 1);
}

// Whatever the direction, and where circles begin: rounding must neither lose the place nor double it.
TEST(Curves, MeetOnceWhereTheyTouch)
{
    const double pi = std::numbers::pi, r = 10;
    const ZrGeVector3d up(0, 0, 1);
    for (const ZrGeVector3d& place : {ZrGeVector3d(100, 50, 0), ZrGeVector3d(4512345, 5398765, 0)})
        for (int degrees = 0; degrees < 360; degrees += 10) {
            // Curves that touch part with the square of the way, so a tiny error across becomes a
            // large one along them: for a line at a circle of radius 10, 1e-9 across is √(2 * 10 *
            // 1e-9), or 1.4e-4, along.
            const double angle = degrees * pi / 180, allowed = place.x > 1e6 ? 1e-2 : 1e-6;
            const ZrGeVector3d out(std::cos(angle), std::sin(angle), 0), along = up.crossProduct(out);
            const ZrGePoint3d centre = ZrGePoint3d() + place, touch = centre + out * r;
            ZrGeNurbCurve3d spline;
            spline.interpolate({touch - along * 20 - out * 9, touch - along * 10 - out * 3, touch,
                                touch + along * 10 - out * 3, touch + along * 20 - out * 9},
                               SplineParameters::Chord);
            // They share the point touch and the tangent there. For the segment it is an end, and
            // for the line it is 1000 away from the base point, so neither ends nor far parameters
            // may spoil the count.
            const Curve curves[] = {
                std::make_unique<ZrGeCircArc3d>(centre, up, r),
                std::make_unique<ZrGeCircArc3d>(touch - out * 4, up, 4),
                std::make_unique<ZrGeEllipArc3d>(touch + out * 7, out, along, 7, 3),
                std::make_unique<ZrGeLineSeg3d>(touch, touch + along * 30),
                std::make_unique<ZrGeLine3d>(touch + along * 1000, along),
                std::make_unique<ZrGeNurbCurve3d>(spline),
            };
            for (const auto& first : curves)
                for (const auto& second : curves) {
                    if (first == second ||
                        (first->isKindOf(ZrGe::kLinearEnt3d) && second->isKindOf(ZrGe::kLinearEnt3d)))
                        continue;
                    for (const auto& meetings :
                         {ZrGeCurveCurveInt3d(*first, *second), ZrGeCurveCurveInt3d(*first, *second, up)}) {
                        // Meetings elsewhere aren't judged. Two here would mean that rounding
                        // split the touch, none that it was lost.
                        int there = 0;
                        for (int i = 0; i < meetings.numIntPoints(); ++i)
                            there += meetings.intPoint(i).distanceTo(touch) <= allowed;
                        EXPECT_EQ(there, 1) << first->type() << ' ' << second->type() << " at " << degrees;
                    }
                }
        }
}

TEST(Curves, MeetGuideLinesAsSeenFromAbove)
{
    const ZrGeVector3d up(0, 0, 1);
    const ZrGeCircArc3d circle({50, 50, 7}, up, 40);
    // Only the base point slides away: the line stays at x = 60, which is 10 from the centre and
    // well within the radius of 40. With the circle at z = 7 and the line at z = 0 they meet only
    // in the view along z.
    for (const double away : {0.0, 1e3, 1e7}) {
        const ZrGeCurveCurveInt3d meetings(circle, ZrGeLine3d({60, away, 0}, ZrGeVector3d::kYAxis), up);
        ASSERT_EQ(meetings.numIntPoints(), 2);
        for (int i = 0; i < 2; ++i)
            EXPECT_LT(std::fabs(meetings.intPoint(i).x - 60), 1e-9);
    }
}

// A long line or a flat arc leaves fewer digits for it than the short one that it meets.
TEST(Crossings, AreFoundInWhicheverOrderTheyAreAsked)
{
    std::mt19937 engine{7};
    std::uniform_real_distribution<double> anywhere(-1, 1);
    const ZrGeVector3d z = ZrGeVector3d::kZAxis, x = ZrGeVector3d::kXAxis;
    for (int round = 0; round < 2000; ++round) {
        const ZrGePoint3d meeting(anywhere(engine) * 2e4, anywhere(engine) * 2e4, 0);
        const double turn = 0.01 + 0.1 * (1 + anywhere(engine)), away = 3 * anywhere(engine);
        const ZrGeVector3d way = ZrGeVector3d(x).rotateBy(away, z),
                           other = ZrGeVector3d(x).rotateBy(away + turn, z);
        const ZrGeLineSeg3d line(meeting - way * 35000, meeting + way * 100),
            crossing(meeting - other * 100, meeting + other * 3000);
        const ZrGeVector3d left = z.crossProduct(way), otherLeft = z.crossProduct(other);
        // Both arcs pass the meeting at angle 0, as their reference direction points from the
        // centre to it. The small one reaches 19 to each side (1900 * 0.01). The full circles
        // cross a second time, but at least 38 away, so one point is right.
        const ZrGeCircArc3d flat(meeting + left * 80000, z, -left, 80000, -0.2, 0.001),
            small(meeting + otherLeft * 1900, z, -otherLeft, 1900, -0.01, 0.01);
        for (const auto& [one, two] : {std::pair<const ZrGeCurve3d*, const ZrGeCurve3d*>{&line, &crossing},
                                       {&crossing, &line},
                                       {&flat, &small},
                                       {&small, &flat}}) {
            const ZrGeCurveCurveInt3d found(*one, *two);
            ASSERT_EQ(found.numIntPoints(), 1) << round << ' ' << one->type();
            EXPECT_LT(found.intPoint(0).distanceTo(meeting), 1e-6);
        }
    }
}
