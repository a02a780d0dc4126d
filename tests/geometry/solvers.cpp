/*
 * Exercises solvers that start from a guess, or from a handful of points, and hand their results
 * back through reference or pointer arguments. For fillets and tangents the curve parameters go in
 * as picks that choose among several solutions. Success is reported apart from the geometry, so
 * the tests look at it before they use the result.
 */
#include "geometry/curves2d.h"
#include "geometry/minimum.h"
#include "geometry/util.h"

#include <gtest/gtest.h>

#include <cmath>
#include <memory>
#include <numbers>

using std::numbers::pi;

TEST(Fillets, TouchBothCurvesNearThePicks)
{
    const ZrGeLineSeg2d across({-10, 0}, {10, 0}), up({0, -10}, {0, 10});
    const ZrGeCircArc2d circle({0, 0}, 5);
    ZrGeNurbCurve3d wave;
    ASSERT_TRUE(wave.interpolate({{-10, 3, 0}, {-5, 6, 0}, {0, 3, 0}, {5, 6, 0}, {10, 3, 0}},
                                 SplineParameters::Chord));
    const ZrGeNurbCurve2d spline(wave);
    const struct {
        // The members are references, yet the parallel line built inside the table stays alive as
        // long as cases, because brace initialisation of an aggregate extends the life of such
        // temporaries.
        const ZrGeCurve2d &first, &second;
        double radius, t1, t2;
        bool exists;
    } cases[] = {
        {across, up, 2, 0.9, 0.9, true},
        {across, up, 2, 0.1, 0.9, true},
        {across, circle, 1, 0.8, pi / 8, true},
        {spline, up, 0.5, wave.interval().upperBound() * 0.6, 0.9, true},
        {across, ZrGeLineSeg2d({-10, 5}, {10, 5}), 2, 0.5, 0.5, false},
        {across, up, -1, 0.5, 0.5, false},
    };
    for (const auto& c : cases) {
        ZrGeCircArc2d arc;
        // Copies, since set replaces the picks with the parameters of the contact points, which
        // the checks below evaluate.
        double t1 = c.t1, t2 = c.t2;
        bool success = false;
        arc.set(c.first, c.second, c.radius, t1, t2, success);
        ASSERT_EQ(success, c.exists);
        if (!success)
            continue;
        EXPECT_LT((arc.startPoint() - c.first.evalPoint(t1)).length(), 1e-8);
        EXPECT_LT((arc.endPoint() - c.second.evalPoint(t2)).length(), 1e-8);
        // Being at distance radius from the whole curve, not just from the contact point, shows
        // that the circle touches without crossing.
        EXPECT_NEAR(c.first.distanceTo(arc.center()), c.radius, 1e-8);
        EXPECT_NEAR(c.second.distanceTo(arc.center()), c.radius, 1e-8);
        EXPECT_LT(arc.endAng() - arc.startAng(), pi);
    }
    ZrGeCircArc2d corner;
    // Parameter 0.1 on across is (-8,0) and 0.9 on up is (0,8), so the fillet belongs in the upper
    // left quarter.
    double t1 = 0.1, t2 = 0.9;
    bool success = false;
    corner.set(across, up, 2, t1, t2, success);
    EXPECT_NEAR(corner.center().x, -2, 1e-12); // of the four the one at the picks
    EXPECT_NEAR(corner.center().y, 2, 1e-12);
}

TEST(Tangents, TouchBothCurvesNearThePicks)
{
    const ZrGeCircArc3d left({0, 0, 0}, ZrGeVector3d::kZAxis, ZrGeVector3d::kXAxis, 2, 0, 2 * pi);
    const ZrGeCircArc3d right({10, 0, 0}, ZrGeVector3d::kZAxis, ZrGeVector3d::kXAxis, 2, 0, 2 * pi);
    const struct {
        double t1, t2, length, startY, endY;
    } cases[] = {
        {1.5, 1.5, 10, 2, 2},
        {4.7, 4.7, 10, -2, -2},
        {1, 4.2, std::sqrt(84), 1.83303, -1.83303}, // across: between
    };
    for (const auto& c : cases) {
        double t1 = c.t1, t2 = c.t2;
        ZrGeLineSeg3d line;
        ASSERT_TRUE(ZrGeUtil::tangentToCurves(left, right, t1, t2, line));
        EXPECT_NEAR(line.length(), c.length, 1e-9);
        EXPECT_NEAR(line.startPoint().y, c.startY, 1e-5);
        EXPECT_NEAR(line.endPoint().y, c.endY, 1e-5);
    }
    double t1 = 0, t2 = 0;
    ZrGeLineSeg3d line;
    // Concentric circles of radius 2 and 1 have no common tangent, whatever the picks.
    EXPECT_FALSE(
        ZrGeUtil::tangentToCurves(left, ZrGeCircArc3d({0, 0, 0}, ZrGeVector3d::kZAxis, 1), t1, t2, line));
}

TEST(EndTangents, ComeFromTheSmoothestCurveThroughThePoints)
{
    ZrGeVector3d tangent;
    ZrDbGeUtils::calculateEndTangent({0, 0, 0}, {1, 0, 0}, {3, 0, 0}, {4, 0, 0}, tangent);
    EXPECT_TRUE(tangent.isEqualTo({1, 0, 0}));
    // Points of an arc: the tangent stands nearly upright on the radius.
    const auto on = [](double angle) { return ZrGePoint3d(std::cos(angle), std::sin(angle), 0); };
    // The result belongs to the first point: at angle 0 the arc runs along (0,1), while at the
    // last point x would be near -0.39.
    ZrDbGeUtils::calculateEndTangent(on(0), on(0.1), on(0.25), on(0.4), tangent);
    EXPECT_NEAR(tangent.x, 0, 1e-3);
    EXPECT_NEAR(tangent.y, 1, 1e-2);
}

TEST(Points, LieOnALineOrAPlane)
{
    ZrGeLine3d line;
    ZrGePlane plane;
    // The first two points coincide and the last lies between others, so a direction can't be
    // taken from the first pair. In flat the first three are collinear, and only the fourth fixes
    // the plane.
    const ZrArray<ZrGePoint3d> inLine{{1, 1, 1}, {1, 1, 1}, {3, 3, 3}, {2, 2, 2}},
        flat{{0, 0, 5}, {1, 0, 5}, {2, 0, 5}, {0, 3, 5}},
        anywhere{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}};
    EXPECT_TRUE(ZrGeUtil::getLineFromPoints(inLine, line));
    EXPECT_TRUE(line.isOn({7, 7, 7}));
    EXPECT_FALSE(ZrGeUtil::getLineFromPoints(flat, line));
    EXPECT_TRUE(ZrGeUtil::getPlaneFromPoints(flat, plane));
    EXPECT_TRUE(plane.isOn({9, 9, 5}));
    // Collinear points lie on endless planes, so none is chosen.
    EXPECT_FALSE(ZrGeUtil::getPlaneFromPoints(inLine, plane));
    EXPECT_FALSE(ZrGeUtil::getPlaneFromPoints(anywhere, plane));
}

TEST(Minimum, IsFoundAlongABentValley)
{
    // Variables count from 1, so place[0] is a guard that must keep its 7. The value is 24.2 at
    // the start (-1.2, 1) and 0 at the minimum (1, 1).
    const auto valley = [](void*, double* x) {
        return 100 * (x[2] - x[1] * x[1]) * (x[2] - x[1] * x[1]) + (1 - x[1]) * (1 - x[1]);
    };
    const auto slope = [](void*, double* x, double* gradient) {
        gradient[1] = -400 * x[1] * (x[2] - x[1] * x[1]) - 2 * (1 - x[1]);
        gradient[2] = 200 * (x[2] - x[1] * x[1]);
    };
    double place[] = {7, -1.2, 1}, value = 0;
    int iterations = 0;
    EXPECT_EQ(mvfmin(place, 2, 1e-12, &iterations, &value, valley, nullptr, slope, nullptr, nullptr), 0);
    EXPECT_EQ(place[0], 7) << "no variable";
    EXPECT_NEAR(place[1], 1, 1e-5);
    EXPECT_NEAR(place[2], 1, 1e-5);
    EXPECT_NEAR(value, 0, 1e-9);
}

TEST(Minimum, SearchEndsWhereThereIsNone)
{
    // This function falls without limit and its slope stays 1, so no point can satisfy a test for
    // a vanishing gradient. The search has to stop with -2 instead of 0.
    const auto plane = [](void*, double* x) { return x[1]; };
    const auto slope = [](void*, double*, double* gradient) { gradient[1] = 1; };
    double place[] = {0, 0}, value = 0;
    int iterations = 0;
    EXPECT_EQ(mvfmin(place, 1, 1e-9, &iterations, &value, plane, nullptr, slope, nullptr, [] { return 1; }),
              -2);
}
