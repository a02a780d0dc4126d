// Outlines that are asked about many places.
#include <gtest/gtest.h>
#include <random>

#include "geometry/area.h"
#include "hatch/IndexedOutline.h"

// Asks an IndexedOutline and the plain functions over its corners about the same random places and
// expects equal answers, from no corners up to 1000; the fixed seed makes failures repeatable.
TEST(IndexedOutlines, AnswerAsEachEdgeDoes)
{
    std::mt19937 random(7);
    std::uniform_real_distribution<double> anywhere(-10, 10);
    std::uniform_int_distribution<int> onGrid(-10, 10);
    for (const std::size_t count : {0, 1, 3, 4, 50, 1000}) {
        std::vector<ZrGePoint2d> corners;
        while (corners.size() < count)
            corners.emplace_back(onGrid(random), corners.size() % 3 ? anywhere(random) : onGrid(random));
        const IndexedOutline indexed(corners);
        for (int i = 0; i < 500; ++i) {
            // Reaches to 12, beyond the corners, and every other place lies at a whole height,
            // level with many corners.
            const ZrGePoint2d place(1.2 * anywhere(random), i % 2 ? 1.2 * anywhere(random) : onGrid(random));
            EXPECT_EQ(indexed.contains(place), count && zr::contains(corners, place)) << count;
            EXPECT_EQ(indexed.isOnEdge(place, 0.01), zr::isOnEdge(corners, place, 0.01)) << count;
        }
    }
}
