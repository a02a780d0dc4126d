/*
 * Checks ZrGeNurbCurve3d against curves and points whose answers are known. Several tests build a
 * cubic with sample(), change a copy and hold it against the untouched curve. expectSameShape
 * compares at equal parameters, so a changed curve has to keep its speed as well as its path. The
 * other tests build curves from points, arcs, lines or bare knots and ask for places, slopes and
 * refusals.
 */
#include "geometry/nurbs.h"

#include <cmath>
#include <memory>

namespace
{

// Seven points of degree 3 call for 7 + 3 + 1 = 11 knots. The fourfold 0 and 5 let the curve begin
// and end on its outer points.
ZrGeNurbCurve3d sample(bool rational)
{
    std::vector<double> weights;
    // An empty list makes the curve without weights; otherwise there is one weight for each of the
    // seven points.
    if (rational)
        weights = {1, 2, 0.5, 3, 1, 1, 2};
    return {3,
            ZrGeKnotVector({0, 0, 0, 0, 1, 2, 4, 5, 5, 5, 5}),
            {{0, 0, 0}, {1, 3, 0}, {4, 4, 1}, {6, 0, 2}, {8, -3, 0}, {10, 1, 0}, {12, 0, 1}},
            std::move(weights)};
}

void expectSameShape(const ZrGeNurbCurve3d& changed, const ZrGeNurbCurve3d& curve, const char* how)
{
    for (double t = 0; t <= 5; t += 0.1)
        EXPECT_LT(changed.evalPoint(t).distanceTo(curve.evalPoint(t)), 1e-11) << how << " at " << t;
}

} // namespace

TEST(Splines, HaveAPartOfTheirKnotsToRunAlong)
{
    const std::vector<ZrGePoint3d> points{{0, 0, 0}, {1, 2, 0}, {3, 2, 0}, {5, 0, 0}};
    const auto isValid = [&](std::vector<double> knots) {
        // Four points of degree 3 take eight knots, and the curve runs from the fourth to the
        // fifth. So 0 to 7 leaves the range 3 to 4, but five zeros leave 0 to 0.
        return ZrGeNurbCurve3d::isValid(3, ZrGeKnotVector(std::move(knots)), points, {}, false);
    };
    EXPECT_TRUE(isValid({0, 0, 0, 0, 1, 1, 1, 1}));
    EXPECT_TRUE(isValid({0, 1, 2, 3, 4, 5, 6, 7}));
    EXPECT_FALSE(isValid({0, 0, 0, 0, 0, 1, 1, 1}));
    EXPECT_FALSE(isValid({0, 0, 0, 0, 1e-17, 1, 1, 1}));
    EXPECT_FALSE(isValid({0, 0, 0, 0, 1e-11, 1e-11, 1e-11, 1e-11})); // all of them count as one
}

TEST(Splines, KeepTheirShapeWhenTheyGetMoreToHold)
{
    for (const bool rational : {false, true}) {
        const auto curve = sample(rational);
        auto knots = curve, degree = curve;
        // Each insertion takes away one order of smoothness at 2.5. At three, the degree, the
        // curve is merely continuous there.
        EXPECT_TRUE(knots.insertKnot(2.5));
        EXPECT_TRUE(knots.insertKnot(2.5));
        EXPECT_TRUE(knots.insertKnot(2.5));
        EXPECT_FALSE(knots.insertKnot(2.5)); // the curve would fall apart
        expectSameShape(knots, curve, "knots");
        EXPECT_TRUE(degree.elevateDegree(6));
        expectSameShape(degree, curve, "degree");

        auto part = curve;
        // The parameters are not shifted by the cut, so 3 still means the same point.
        ASSERT_TRUE(part.setInterval({1.5, 4.5}));
        EXPECT_LT(part.evalPoint(3).distanceTo(curve.evalPoint(3)), 1e-11);
        EXPECT_LT(part.startPoint().distanceTo(curve.evalPoint(1.5)), 1e-11);
        EXPECT_EQ(part.knots().multiplicityAt(2), 1); // as smooth as before, also when a point is moved
        auto back = curve;
        // The range stays 0 to 5, so t becomes 5 - t and 1.2 lands on 3.8.
        back.reverse();
        EXPECT_LT(back.evalPoint(1.2).distanceTo(curve.evalPoint(3.8)), 1e-11);
    }
}

TEST(Splines, AnswerLikeOtherCurves)
{
    const auto curve = sample(true);
    // The last step is 4.7, which keeps t + h and t - h inside the range.
    for (double t = 0.05; t < 5; t += 0.31) {
        const auto p = curve.evalPoint(t);
        EXPECT_NEAR(curve.paramOf(p), t, 1e-9);
        const double h = 1e-6;
        const auto slope = (curve.evalPoint(t + h) - curve.evalPoint(t - h)) / (2 * h);
        EXPECT_LT((curve.derivative(t, 1) - slope).length(), 1e-6);
    }
    EXPECT_TRUE(curve.isC1());
}

TEST(Splines, RunThroughTheirPoints)
{
    // The third and fourth points coincide, so one chord has no length and adds nothing to a
    // parameter taken from chords.
    const std::vector<ZrGePoint3d> points{{0, 0, 0}, {2, 1, 0}, {3, 4, 0}, {3, 4, 0}, {6, 4, 1}, {9, 0, 0}};
    for (const auto kind :
         {SplineParameters::Chord, SplineParameters::SquareRootOfChord, SplineParameters::Uniform}) {
        ZrGeNurbCurve3d open, closed;
        ASSERT_TRUE(open.interpolate(points, kind, {0, 1, 0}));
        ASSERT_TRUE(closed.interpolateClosed(points, kind));
        for (const auto& p : points) {
            EXPECT_LT(open.distanceTo(p), 1e-10);
            EXPECT_LT(closed.distanceTo(p), 1e-10);
        }
        EXPECT_TRUE(open.derivative(0, 1).isCodirectionalTo({0, 1, 0}));
        EXPECT_TRUE(open.isC1());
        EXPECT_TRUE(closed.isClosed());
        const auto end = closed.interval().upperBound();
        // Equal derivatives at both ends mean that the closed curve passes its seam without a
        // corner or a change of speed.
        EXPECT_TRUE(closed.derivative(0, 1).isEqualTo(closed.derivative(end, 1), [] {
            ZrGeTol tol;
            tol.setEqualVector(1e-8);
            return tol;
        }()));
    }
    ZrGeNurbCurve3d none;
    EXPECT_FALSE(none.interpolate({{1, 1, 1}, {1, 1, 1}}, SplineParameters::Chord));
    // The square of 1e300 is beyond a double, so lengths taken by squaring become infinite.
    const std::vector<ZrGePoint3d> farApart{{0, 0, 0}, {1e300, 0, 0}, {0, 1e300, 0}};
    EXPECT_FALSE(none.interpolate(farApart, SplineParameters::Chord));
    EXPECT_FALSE(none.interpolateClosed(farApart, SplineParameters::Chord));
}

TEST(Splines, TakeOverCirclesExactly)
{
    const ZrGeCircArc3d arc({1, 2, 3}, {1, 1, 1}, {1, -1, 0}, 4, 0.3, 5);
    const auto spline = ZrGeNurbCurve3d::fromCurve(arc);
    for (double t = 0.3; t <= 5; t += 0.1)
        EXPECT_NEAR(spline.evalPoint(t).distanceTo(arc.center()), 4, 1e-12);
}

// Knots that only say that there might be a corner would make one where somebody moves a point.
TEST(Splines, KeepTheirKnotsWhenTheyAreJoined)
{
    for (const bool isRational : {false, true}) {
        const auto first = sample(isRational);
        const ZrGePoint3d end = first.endPoint();
        // The centre lies 2 above the end and the arc starts 2 below its centre, so it starts
        // where the first curve ends.
        const ZrGeCircArc3d arc(end + ZrGeVector3d(0, 2, 0), {0, 0, 1}, {0, -1, 0}, 2, 0, 2);
        const ZrGeLineSeg3d line(end, end + ZrGeVector3d(3, 1, 0));
        for (const ZrGeCurve3d* const next :
             {static_cast<const ZrGeCurve3d*>(&line), static_cast<const ZrGeCurve3d*>(&arc)}) {
            auto whole = first;
            ASSERT_TRUE(whole.join(ZrGeNurbCurve3d::fromCurve(*next), 1e-9));
            for (int i = 0; i <= 20; ++i) {
                EXPECT_LT(whole.distanceTo(first.evalPoint(i / 4.)), 1e-9);
                const ZrGeInterval range = next->interval();
                EXPECT_LT(whole.distanceTo(next->evalPoint(range.lowerBound() + range.length() * i / 20)),
                          1e-9);
            }
            if (next == &line) {
                // The line has four points once it is raised to degree 3, and its first is shared
                // with the end: 7 + 4 - 1 = 10.
                EXPECT_EQ(whole.points().size(), first.points().size() + 3);
            }
        }
    }
}

// A ring with three points, as old drawings keep it: one knot more than points.
TEST(Splines, GoRoundWhenPeriodic)
{
    // Five points with six knots, where a cubic that isn't periodic would need nine.
    const ZrGeNurbCurve3d ring(3, ZrGeKnotVector({0, 1, 2, 3, 4, 5}),
                               {{5, 0, 0}, {0, 5, 0}, {-5, 0, 0}, {0, -5, 0}, {4, -4, 0}}, {}, true);
    EXPECT_LT(ring.evalPoint(0).distanceTo(ring.evalPoint(5)), 1e-12);
    auto open = ring;
    open.makeNonPeriodic();
    for (double t = 0; t <= 5; t += 0.25)
        EXPECT_LT(open.evalPoint(t).distanceTo(ring.evalPoint(t)), 1e-12);
    EXPECT_TRUE(ring.isC1());
}

// As of an ellipse's arc that another program left.
TEST(Splines, StayWhereTheyAreWithoutLength)
{
    const ZrGePoint3d place(3, 4, 0);
    // All knots are equal, so every span is zero and a plain division by its length would give no
    // number.
    const ZrGeNurbCurve3d dot(1, ZrGeKnotVector({2, 2, 2, 2}), {place, place});
    EXPECT_EQ(dot.evalPoint(2), place);
    EXPECT_EQ(dot.derivative(2, 1), ZrGeVector3d());
}
