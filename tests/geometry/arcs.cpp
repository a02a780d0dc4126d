/*
 * Turns splines into chains of circular arcs with arcsAlong and checks what such a chain promises:
 * it stays within the tolerance, has few pieces, and bends without corners. A spline that was made
 * from an arc must come back as that one arc. Distances are measured from points of the spline to
 * the chain, with a little more than the tolerance allowed.
 */
#include "geometry/arcs.h"
#include "geometry/nurbs.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

TEST(ArcsAlong, FollowCurvesWithoutCornersOfTheirOwn)
{
    ZrGeNurbCurve3d wave;
    ASSERT_TRUE(wave.interpolate({{0, 0, 0}, {30, 40, 0}, {80, 45, 0}, {120, -20, 0}, {200, 0, 0}},
                                 SplineParameters::Chord));
    const double tolerance = 0.01;
    const ZrGeCompositeCurve3d arcs = zr::arcsAlong(wave, ZrGeVector3d::kZAxis, tolerance);
    for (int i = 0; i <= 500; ++i)
        EXPECT_LT(arcs.distanceTo(wave.evalPoint(wave.interval().upperBound() * i / 500)), 1.1 * tolerance);
    EXPECT_LT(arcs.numCurves(), 100);
    for (int i = 1; i < arcs.numCurves(); ++i) {
        const ZrGeCurve3d &before = arcs.curveAt(i - 1), &after = arcs.curveAt(i);
        EXPECT_EQ(after.type(), ZrGe::kCircArc3d) << i;
        // Compares the direction in which one piece ends with the one in which the next begins. A
        // product within 1e-9 of 1 means an angle below about 0.00005 radians.
        const ZrGeVector3d in = before.derivative(before.interval().upperBound(), 1).normal(),
                           out = after.derivative(after.interval().lowerBound(), 1).normal();
        EXPECT_NEAR(in.dotProduct(out), 1, 1e-9) << i;
    }
}

// Offsets of splines are such curves: machines had got thousands of tiny arcs.
TEST(ArcsAlong, CountWhatTheShapeNeedsNotThePiecesOfTheCurve)
{
    std::vector<ZrGePoint3d> places;
    for (int i = 0; i <= 400; ++i)
        places.emplace_back(i / 4.0, 10 * std::sin(i / 40.0), 0);
    ZrGeNurbCurve3d wave;
    ASSERT_TRUE(wave.interpolate(places, SplineParameters::Chord));
    const ZrGeCompositeCurve3d arcs = zr::arcsAlong(wave, ZrGeVector3d::kZAxis, 0.01);
    EXPECT_LT(arcs.numCurves(), 60);
    for (const ZrGePoint3d& place : places)
        EXPECT_LT(arcs.distanceTo(place), 0.011);
}

TEST(ArcsAlong, FindArcsAgainThatBecameSplines)
{
    for (const double side : {1.0, -1.0}) {
        // With side -1 the arc runs clockwise as seen along the axis that arcsAlong gets. It
        // sweeps about 4.4 radians, more than a half circle, and must still be one piece.
        const ZrGeCircArc3d arc({5, 5, 0}, ZrGeVector3d::kZAxis * side, ZrGeVector3d::kXAxis, 40, 0.3,
                                1.5 * std::numbers::pi);
        const auto arcs = zr::arcsAlong(ZrGeNurbCurve3d::fromCurve(arc), ZrGeVector3d::kZAxis, 0.01);
        ASSERT_EQ(arcs.numCurves(), 1) << side;
        EXPECT_NEAR(dynamic_cast<const ZrGeCircArc3d&>(arcs.curveAt(0)).radius(), 40, 1e-6);
        EXPECT_LT(arcs.endPoint().distanceTo(arc.endPoint()), 1e-9);
    }
}
