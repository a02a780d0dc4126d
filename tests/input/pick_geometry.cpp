/*
 * Checks three functions directly, with no drawing or command behind them: the nearest point of an
 * arc as seen along a view direction, the clipping of a pixel segment to a window, and the choice
 * of the shortest complete way.
 */
#include "modules/geometry/pick_geometry.h"

#include <cmath>
#include <numbers>

namespace
{

using std::numbers::pi;

TEST(PickGeometry, FindsTheNearestPointThatTheUserSees)
{
    const SeenArc circle{{1, 2, 3}, {0, 0, 1}, 5, 0, 0};
    const ZrGeVector3d above(0, 0, 1), front(0, -1, 0), slanted(0, -1, 1);
    ZrGePoint3d nearest;
    EXPECT_TRUE(dNearCircle({1, 20, 9}, circle, above, nearest));
    EXPECT_TRUE(nearest.isEqualTo({1, 7, 3}));
    EXPECT_TRUE(dNearCircle({4, 0, 50}, circle, front, nearest)); // edge-on: a line that ends at x = 6
    EXPECT_NEAR(nearest.x, 4, 1e-9);
    EXPECT_TRUE(dNearCircle({60, 0, 0}, circle, front, nearest));
    EXPECT_NEAR(nearest.x, 6, 1e-9);

    // Nowhere else on the circle is it nearer.
    const ZrGePoint3d pick(3, 5, 4);
    EXPECT_TRUE(dNearCircle(pick, circle, slanted, nearest));
    // The cross product with the unit view direction drops depth and leaves the distance as it
    // looks to the user.
    const auto seen = [&](const ZrGePoint3d& p) {
        return (p - pick).crossProduct(slanted.normal()).length();
    };
    for (double angle = 0; angle < 2 * pi; angle += 0.01)
        EXPECT_LE(seen(nearest), seen({1 + 5 * std::cos(angle), 2 + 5 * std::sin(angle), 3}) + 1e-9);

    const SeenArc quarter{{0, 0, 0}, {0, 0, 1}, 1, 0, pi / 2};
    // On a whole circle the nearest place would lie at about 162 degrees, outside the arc's 0 to
    // 90, so no point is given; 3,3 lies at 45 degrees.
    EXPECT_FALSE(dNearCircle({-3, 1, 0}, quarter, above, nearest));
    EXPECT_TRUE(dNearCircle({3, 3, 0}, quarter, above, nearest));
}

TEST(PickGeometry, ClipsToTheWindow)
{
    const PixelWindow window{0, 0, 100, 50};
    PixelSegment across{-100, -50, 200, 100}, outside{-5, 10, -5, 20}, corner{-10, 45, 10, 65},
        inside{1, 1, 99, 49};
    EXPECT_TRUE(iclip(across, window));
    EXPECT_EQ(across.x1, 0);
    EXPECT_EQ(across.y1, 0);
    EXPECT_EQ(across.x2, 100);
    EXPECT_EQ(across.y2, 50);
    EXPECT_FALSE(iclip(outside, window));
    // The segment's box overlaps the window, but the line is already at y = 55 where x reaches 0.
    EXPECT_FALSE(iclip(corner, window));
    EXPECT_TRUE(iclip(inside, window));
    EXPECT_EQ(inside.x2, 99);
}

TEST(PickGeometry, ChoosesTheShortestWholeWay)
{
    // The sums are 6, none, 5 and 5, and the first of two equal ways wins.
    const int lengths[][2] = {{3, 3}, {1, 0}, {2, 3}, {3, 2}};
    const auto part = [&](int way, int index, ZrGePoint3d& from, ZrGePoint3d& to) {
        from = ZrGePoint3d();
        to = {static_cast<double>(lengths[way][index]), 0, 0};
        return lengths[way][index] > 0;
    };
    EXPECT_EQ(gpsel(4, 2, part), 2); // the second ends too early, the last is no shorter
    EXPECT_EQ(gpsel(4, 1, part), 1);
    EXPECT_EQ(gpsel(0, 1, part), -1);
}

} // namespace
