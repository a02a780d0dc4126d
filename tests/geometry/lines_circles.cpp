/*
 * Checks helpers for bulges, lines and circles against figures that can be worked out by hand,
 * partly at the origin and again at map coordinates. Most helpers hand their results back through
 * reference arguments, but after intconic the point is read from ix and iy, so it has to be read
 * before the next call.
 */
#include "geometry/lines_circles.h"
#include "geometry/bulges.h"
#include "geometry/curves3d.h"

#include <cmath>

namespace
{

// Drawings lie at map coordinates too; results must keep their digits there.
const ZrGeVector3d places[] = {{0, 0, 0}, {3e6, -5e6, 0}};

// For a circle x2 holds the radius, not a coordinate.
int_ent circle(double x, double y, double radius)
{
    int_ent edge;
    edge.kind = EdgeKind::Circle;
    edge.x1 = x, edge.y1 = y, edge.x2 = radius;
    return edge;
}

} // namespace

TEST(Bulges, ComeBackFromTheirArcs)
{
    for (const auto& place : places)
        for (const double bulge : {1e-3, 0.1, 0.41421356, 1.0, 2.5, 1e3, -0.1, -1.0, -30.0}) {
            const auto p = ZrGePoint3d(1, 2, 0) + place, q = ZrGePoint3d(4, -2, 0) + place;
            ZrGePoint3d centre, a, b;
            double radius = 0, start = 0, end = 0, back = 0;
            ASSERT_TRUE(bulge_to_arc(p, q, bulge, centre, radius, start, end));
            arc_to_bulge(centre, radius, start, end, a, b, back);
            // A bulge is the tangent of a quarter of the sweep, so an error in the angle grows
            // with its square: at 1000 the limit is 1e-6 * 1000 * 1000, or 1. The sign doesn't
            // come back; instead the ends are swapped for negative ones, which the next two checks
            // expect.
            EXPECT_NEAR(back, std::fabs(bulge), 1e-6 * std::fabs(bulge) * std::max(1.0, std::fabs(bulge)));
            EXPECT_LT((bulge > 0 ? a : b).distanceTo(p), 1e-5);
            EXPECT_LT((bulge > 0 ? b : a).distanceTo(q), 1e-5);
            EXPECT_NEAR(g_new_bulge(p, q, radius, centre, bulge > 0), bulge, 2e-6 * bulge * bulge + 1e-6);
        }
}

TEST(Crossings, OfLinesAndCirclesCountTouchesOnce)
{
    // Lines at these heights meet a circle of radius 2. An excess of 1e-12 still counts as a
    // touch, and 0.001 is a miss.
    const struct {
        double height;
        int points;
    } rows[] = {{0, 2}, {1.9, 2}, {2, 1}, {2 + 1e-12, 1}, {2.001, 0}, {-2, 1}};
    for (const auto& place : places)
        for (const auto& row : rows) {
            lineq line;
            ASSERT_TRUE(
                flineq(line, ZrGePoint3d(-5, row.height, 0) + place, ZrGePoint3d(7, row.height, 0) + place));
            EXPECT_EQ(intconic(line, {place.x, place.y, 2}), row.points) << row.height;
            if (row.points) {
                EXPECT_NEAR(std::hypot(ix - place.x, iy - place.y), 2, 1e-6);
            }
        }

    const auto here = circle(0, 0, 2);
    // Against a circle of radius 2 at the origin: crossing, touching from outside (2 + 3 = 5),
    // touching from inside (2 - 1 = 1), apart, and the same circle, which gives no points.
    for (const auto& [x, radius, points] :
         {std::tuple(3.0, 2.0, 2), {5.0, 3.0, 1}, {1.0, 1.0, 1}, {6.0, 3.0, 0}, {0.0, 2.0, 0}}) {
        const auto there = circle(x, 0, radius);
        EXPECT_EQ(intcirc(&here, &there), points) << x;
    }
}

TEST(Crossings, InSpaceNeedLinesThatMeet)
{
    // Rows 0 and 1 are the ends of one line, rows 2 and 3 those of the other. Passing lifts the
    // second line by 1, so they are skew. In beyond the first one ends at x = 4, short of the
    // crossing at 5, which counts only with false.
    const double meeting[4][3] = {{0, 0, 0}, {10, 0, 10}, {5, -5, 5}, {5, 5, 5}};
    const double passing[4][3] = {{0, 0, 0}, {10, 0, 10}, {5, -5, 6}, {5, 5, 6}};
    const double beyond[4][3] = {{0, 0, 0}, {4, 0, 4}, {5, -5, 5}, {5, 5, 5}};
    ZrGePoint3d p;
    EXPECT_EQ(int3dline(meeting, true, p), 1);
    EXPECT_EQ(p, ZrGePoint3d(5, 0, 5));
    EXPECT_EQ(int3dline(passing, true, p), 0);
    EXPECT_EQ(int3dline(beyond, true, p), 0);
    EXPECT_EQ(int3dline(beyond, false, p), 1);
}

TEST(Circles, GoThroughThreePointsFarFromTheOrigin)
{
    for (const auto& place : places) {
        ZrGePoint3d found;
        ASSERT_TRUE(gcs3p(ZrGePoint3d(3, 0, 0) + place, ZrGePoint3d(0, 3, 0) + place,
                          ZrGePoint3d(-3, 0, 0) + place, found));
        // The result carries the centre in x and y and the radius in z.
        EXPECT_NEAR(found.x, place.x, 1e-8);
        EXPECT_NEAR(found.y, place.y, 1e-8);
        EXPECT_NEAR(found.z, 3, 1e-8);
    }
    ZrGePoint3d none;
    EXPECT_FALSE(gcs3p(ZrGePoint3d(0, 0, 0), ZrGePoint3d(1, 1, 0), ZrGePoint3d(5, 5, 0), none));
}

TEST(Lines, HaveTheirSeenNearestPlaceExactlyThere)
{
    const ZrGeVector3d down(0, 0, 1);
    const ZrGeLine3d line(ZrGePoint3d(50, -20, 0), ZrGeVector3d(0, 40, 0));
    const ZrGeLineSeg3d rising(ZrGePoint3d(), ZrGePoint3d(10, 0, 10)),
        upright(ZrGePoint3d(1, 2, 0), ZrGePoint3d(1, 2, 5));
    EXPECT_EQ(line.projClosestPointTo({60, 30, 5}, down), ZrGePoint3d(50, 30, 0));
    EXPECT_EQ(line.projClosestPointTo({60, 3e5, 5}, down), ZrGePoint3d(50, 3e5, 0));
    // Nearness is judged in the view, but the point returned keeps its own height on the line: x =
    // 4 gives z = 4, whatever the 99 says. Past the end of a segment the end is taken.
    EXPECT_EQ(rising.projClosestPointTo({4, 3, 99}, down), ZrGePoint3d(4, 0, 4));
    EXPECT_EQ(rising.projClosestPointTo({40, 3, 0}, down), ZrGePoint3d(10, 0, 10));
    EXPECT_EQ(upright.projClosestPointTo({7, 7, 3}, down), ZrGePoint3d(1, 2, 3)); // it is seen as a point
}
