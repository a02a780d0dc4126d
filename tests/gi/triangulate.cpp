/*
 * Checks MQ_Triangulate_Face by the area of what it returns. The tests describe a face as points
 * and a list of loops, cut() collects the triangles through the callback, and area() adds them up
 * with their sign. A gap, an overlap or a triangle turned the wrong way therefore shows as a wrong
 * sum. Lists that describe no proper face have to give few triangles or none.
 */
#include "gi/triangulate.h"

#include <array>
#include <cmath>
#include <numbers>
#include <vector>

namespace
{

using Triangles = std::vector<std::array<int, 3>>;

// The list holds loops, each a count followed by that many indices into points. The callback
// captures nothing and gets the vector back as a bare pointer, so the cast must name the type of
// what is passed last.
Triangles cut(const std::vector<ZrGePoint3d>& points, const std::vector<int>& list,
              const ZrGeVector3d& normal)
{
    Triangles triangles;
    MQ_Triangulate_Face(
        points.data(), normal, list.data(), list.data() + list.size(),
        [](void* all, int i, int j, int k) {
            static_cast<Triangles*>(all)->push_back({i, j, k});
        },
        &triangles);
    return triangles;
}

// Seen along the normal; triangles that turn the other way count as less.
double area(const std::vector<ZrGePoint3d>& points, const Triangles& triangles, const ZrGeVector3d& normal)
{
    double sum = 0;
    for (const auto& [i, j, k] : triangles) {
        const auto at = [&](int n) { return points[static_cast<std::size_t>(n)]; };
        // Half the cross product is the area only if the normal has length 1.
        sum += (at(j) - at(i)).crossProduct(at(k) - at(i)).dotProduct(normal) / 2;
    }
    return sum;
}

std::vector<int> numbers(int first, int count, bool isHole = false)
{
    // A negative count marks a hole: numbers(4, 4, true) gives -4, 4, 5, 6, 7.
    std::vector<int> list{isHole ? -count : count};
    for (int i = 0; i < count; ++i)
        list.push_back(first + i);
    return list;
}

} // namespace

TEST(Triangles, CoverDentedFacesWhicheverWayTheyTurn)
{
    std::vector<ZrGePoint3d> star;
    for (int i = 0; i < 200; ++i) {
        const double angle = i * std::numbers::pi / 100, radius = i % 2 ? 10 : 4;
        star.emplace_back(radius * std::cos(angle), radius * std::sin(angle), 0);
    }
    // The star consists of 200 triangles round its middle, each with sides 4 and 10 and the angle
    // pi / 100 between them.
    const double whole = 100 * 10 * 4 * std::sin(std::numbers::pi / 100);
    for (const double up : {1.0, -1.0}) {
        const ZrGeVector3d normal(0, 0, up);
        const auto triangles = cut(star, numbers(0, 200), normal);
        // A loop of n corners without holes gives n - 2 triangles.
        EXPECT_EQ(triangles.size(), 198u);
        EXPECT_NEAR(area(star, triangles, normal), whole, 1e-9);
    }
    // Upright, with a corner on an edge.
    const std::vector<ZrGePoint3d> wall{{0, 0, 0}, {0, 5, 0}, {0, 10, 0}, {0, 10, 10}, {0, 0, 10}};
    const auto triangles = cut(wall, numbers(0, 5), {1, 0, 0});
    EXPECT_EQ(triangles.size(), 3u);
    EXPECT_NEAR(area(wall, triangles, {1, 0, 0}), 100, 1e-9);
}

TEST(Triangles, LeaveHolesOpen)
{
    std::vector<ZrGePoint3d> points;
    std::vector<int> list;
    const auto square = [&](double x, double y, double side, bool isHole) {
        // The loop has to be numbered before its points are added, since the size of points is its
        // first index. Holes turn the same way as the outer square; only the sign of the count
        // tells them apart.
        const auto loop = numbers(static_cast<int>(points.size()), 4, isHole);
        list.insert(list.end(), loop.begin(), loop.end());
        points.insert(points.end(), {{x, y, 0}, {x + side, y, 0}, {x + side, y + side, 0}, {x, y + side, 0}});
    };
    square(0, 0, 100, false);
    for (int i = 0; i < 9; ++i) // side by side, and in one line
        square(10 + 30 * (i % 3), 10 + 30 * (i / 3), 20, true);
    EXPECT_NEAR(area(points, cut(points, list, {0, 0, 1}), {0, 0, 1}), 100 * 100 - 9 * 400, 1e-6);
}

// Half a disc as wide lines have it: its inner side is one point, but for rounding.
TEST(Triangles, CoverSmallFacesFarFromTheOrigin)
{
    for (const double away : {0., 4512345.25, -7e6}) {
        std::vector<ZrGePoint3d> half;
        for (int i = 0; i <= 40; ++i) {
            const double angle = i * std::numbers::pi / 40;
            half.emplace_back(away + std::cos(angle), away / 2 + std::sin(angle), 0);
        }
        // These five differ from the middle by a few roundings at most, so the inner side has
        // almost no length and no reliable direction.
        for (int i = 0; i < 5; ++i)
            half.emplace_back(away * (1 + i % 3 * 2e-16), away / 2 * (1 + i % 2 * 2e-16), 0);
        const auto triangles = cut(half, numbers(0, static_cast<int>(half.size())), {0, 0, 1});
        EXPECT_NEAR(area(half, triangles, {0, 0, 1}), 20 * std::sin(std::numbers::pi / 40), 1e-6) << away;
    }
}

TEST(Triangles, EndWithListsThatCannotBe)
{
    const std::vector<ZrGePoint3d> points{{0, 0, 0}, {10, 10, 0}, {10, 0, 0}, {0, 10, 0}, {5, 5, 0}};
    EXPECT_LE(cut(points, numbers(0, 4), {0, 0, 1}).size(), 2u); // crosses itself
    // The count promises nine corners, but only three follow.
    EXPECT_TRUE(cut(points, {9, 0, 1, 2}, {0, 0, 1}).empty());
    EXPECT_TRUE(cut(points, {3, 0, -1, 2}, {0, 0, 1}).empty());
    EXPECT_TRUE(cut(points, {}, {0, 0, 1}).empty());
}
