/*
 * Converts points and vectors between user, world and local coordinates and compares them with
 * values worked out by hand. The conversions read the global state that setUcs changes and estcs1
 * takes over, so estcs1 has to follow each change, and the test puts the world's system back at
 * its end.
 */
#include "database/coordinates.h"

#include <gtest/gtest.h>

#include <cmath>

TEST(Coordinates, LocalOnesLieInTheUsersPlaneButStartAtTheWorldsOrigin)
{
    csps = &msps;
    // A quarter turn about Z, above the world's plane.
    ASSERT_EQ(msps.setUcs({10, 20, 5}, {0, 1, 0}, {-1, 0, 0}), Zorv::eOk);
    // Parallel axes span no plane. The cases below still expect the system set before, so a
    // refused call must change nothing.
    EXPECT_EQ(msps.setUcs({0, 0, 0}, {1, 0, 0}, {2, 0, 0}), Zorv::eBadArgument);
    estcs1();
    // For cvutw, (1, 2, 3) is the origin (10, 20, 5) plus 1 along (0, 1, 0), 2 along (-1, 0, 0)
    // and 3 upwards, which makes (8, 21, 8). Vectors leave out the origin and give (-2, 1, 3).
    const struct {
        void (*way)(const double*, double*);
        ZrGePoint3d from, to;
    } cases[] = {
        {cvutw, {1, 2, 3}, {8, 21, 8}},  {cvwtu, {8, 21, 8}, {1, 2, 3}},  {cvutl, {1, 2, 3}, {8, 21, 8}},
        {cvltw, {8, 21, 8}, {8, 21, 8}}, {cvltu, {8, 21, 8}, {1, 2, 3}},  {cvutwv, {1, 2, 3}, {-2, 1, 3}},
        {cvwtuv, {-2, 1, 3}, {1, 2, 3}}, {cvltuv, {-2, 1, 3}, {1, 2, 3}},
    };
    for (const auto& test : cases) {
        ZrGePoint3d point = test.from;
        // Source and target are the same array, so the functions must not overwrite a coordinate
        // that they still need.
        test.way(point.data(), point.data());
        EXPECT_TRUE(point.isEqualTo(test.to))
            << &test - cases << ": " << point.x << ' ' << point.y << ' ' << point.z;
    }
    // A standing plane: its points have their own X and Y, and world and local ones differ.
    ASSERT_EQ(msps.setUcs({0, -3, 0}, {1, 0, 0}, {0, 0, 1}), Zorv::eOk);
    estcs1();
    // In the world this is (4, -3, 5). The plane stands 3 away from the world's origin, which
    // local coordinates show as their Z, with a sign that depends on the side the normal points
    // to.
    ZrGePoint3d point(4, 5, 0);
    cvutl(point.data(), point.data());
    EXPECT_NEAR(std::abs(point.z), 3, 1e-12);
    cvltw(point.data(), point.data());
    EXPECT_TRUE(point.isEqualTo({4, -3, 5}));

    msps = {};
    estcs1();
    EXPECT_TRUE(msps.isWorld());
}
