/*
 * Checks the strokes with which lflood fills a polygon. A helper collects them as text, "from to",
 * in the order they are drawn, so that the tests can compare ends, direction and order at once.
 */
#include "modules/geometry/polygon_flood.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace
{
using Points = std::vector<ZrPoint<int>>;

std::vector<std::string> flooded(const Points& polygon, const FloodWishes& wishes = {})
{
    std::vector<std::string> strokes;
    lflood(
        polygon,
        [&](ZrPoint<int> from, ZrPoint<int> to) {
            strokes.push_back(std::to_string(from.x) + "," + std::to_string(from.y) + " " +
                              std::to_string(to.x) + "," + std::to_string(to.y));
        },
        wishes);
    // The outline is drawn last, with one stroke for each corner: a square loses its last four
    // strokes here.
    strokes.resize(strokes.size() - polygon.size()); // without the outline
    return strokes;
}
} // namespace

TEST(PolygonFlood, StrokesThereAndBackTheLongerWay)
{
    const auto wide = flooded({{0, 0}, {100, 0}, {100, 20}, {0, 20}});
    // Rows 20 down to 0, both included, make 21.
    ASSERT_EQ(wide.size(), 21u);
    EXPECT_EQ(wide[0], "100,20 0,20");
    EXPECT_EQ(wide[1], "0,19 100,19");
    EXPECT_EQ(flooded({{0, 0}, {20, 0}, {20, 100}, {0, 100}}).front(), "20,100 20,0");
}

TEST(PolygonFlood, LeavesNotchesOpen)
{
    const Points notched{{0, 0}, {9, 0}, {9, 4}, {6, 4}, {6, 2}, {3, 2}, {3, 4}, {0, 4}};
    // Rows 4 and 3 are split by the notch from x 3 to 6. Row 2 is its floor and runs through.
    const std::vector<std::string> expected{"9,4 6,4", "3,4 0,4", "0,3 3,3", "6,3 9,3",
                                            "9,2 0,2", "0,1 9,1", "9,0 0,0"};
    EXPECT_EQ(flooded(notched), expected);
}

TEST(PolygonFlood, MovesAPenAlongTheEdgeWhereThereIsRoomForIt)
{
    // The rows lie 3 apart, at y 4 and 1. The right edge is at x = 30 - 2y, hence 22 and 28.
    const std::vector<std::string> expected{"8,4 22,4", "22,4 28,1", "28,1 2,1"}; // the top is too narrow
    EXPECT_EQ(flooded({{0, 0}, {30, 0}, {16, 7}, {14, 7}}, {.penWidth = 3}), expected);
}
