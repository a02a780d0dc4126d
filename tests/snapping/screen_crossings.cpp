/*
 * Checks the integer geometry behind snapping on the screen. It covers the part of a vector that
 * lies in a box, the place where two vectors meet, and inside against outside of a polygon. The
 * first two tests walk tables whose rows carry their own answers; the last counts edges itself.
 */
#include "snapping/screen_crossings.h"

namespace
{
bool isInside(const std::vector<ScreenPoint>& polygon, ScreenPoint point)
{
    // Adds up what polysel2 gives for each edge; an odd sum is inside. The modulo joins the last
    // corner to the first, and an empty polygon gives false.
    int passed = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const ScreenPoint &a = polygon[i], &b = polygon[(i + 1) % polygon.size()];
        passed += polysel2(point, {a.x, a.y, b.x, b.y});
    }
    return passed % 2;
}
} // namespace

TEST(ScreenCrossings, CutVectorsAtABox)
{
    const apbox box{10, 10, 20, 20};
    // From 0,12 to 12,0 x + y stays 12, short of the 20 at corner 10,10: a miss. From 0,20 to 20,0
    // it is 20, touching only there.
    const struct {
        svector vector;
        bool expected;
        svector inside;
    } cases[] = {
        {{0, 0, 9, 30}, false, {}},
        {{12, 13, 14, 15}, true, {12, 13, 14, 15}},
        {{0, 15, 30, 15}, true, {10, 15, 20, 15}},
        {{15, 15, 15, 100}, true, {15, 15, 15, 20}},
        {{0, 12, 12, 0}, false, {}}, // past the corner
        {{0, 20, 20, 0}, true, {10, 10, 10, 10}},
        {{20, 20, 20, 20}, true, {20, 20, 20, 20}},
        {{-2000000000, -2000000000, 2000000000, 2000000000}, true, {10, 10, 20, 20}},
    };
    for (const auto& test : cases) {
        const svector& v = test.vector;
        const svector back{v.x2, v.y2, v.x1, v.y1};
        svector part;
        SCOPED_TRACE(testing::Message() << v.x1 << ',' << v.y1 << '-' << v.x2 << ',' << v.y2);
        EXPECT_EQ(crosses(box, v, &part), test.expected);
        EXPECT_EQ(crosses(box, back), test.expected);
        EXPECT_EQ(part.x1, test.inside.x1);
        EXPECT_EQ(part.y1, test.inside.y1);
        EXPECT_EQ(part.x2, test.inside.x2);
        EXPECT_EQ(part.y2, test.inside.y2);
    }
}

TEST(ScreenCrossings, FindWhereVectorsMeet)
{
    const svector segment{0, 0, 100, 0};
    // Where both overlap, the shared end nearer the segment's start counts: 30 to 200 shares 30 to
    // 100 and gives 30, drawn either way.
    const struct {
        svector vector;
        bool meets;
        int x;
    } cases[] = {
        {{50, -10, 50, 10}, true, 50}, {{50, 0, 60, 10}, true, 50}, {{50, 1, 60, 10}, false, 0},
        {{30, 0, 200, 0}, true, 30},   {{200, 0, 30, 0}, true, 30}, {{-5, 0, 30, 0}, true, 0},
        {{40, 0, 40, 0}, true, 40},    {{40, 1, 40, 1}, false, 0},
    };
    for (const auto& test : cases) {
        ScreenPoint where;
        SCOPED_TRACE(test.vector.x1);
        EXPECT_EQ(intersec(test.vector, segment, &where), test.meets);
        EXPECT_EQ(where.x, test.x);
    }
    // A dot is as thick as the screen shows it.
    EXPECT_TRUE(intersec({50, 10, 50, 10}, {0, 0, 100, 21}));
    // At x 50 the sloping line is at 10.5: half a unit from the dot above, 1.5 from this one.
    EXPECT_FALSE(intersec({50, 12, 50, 12}, {0, 0, 100, 21}));
}

TEST(ScreenCrossings, TellInsideFromOutside)
{
    const std::vector<ScreenPoint> arrow = {{0, 0}, {10, 10}, {20, 0}, {10, 30}}; // a notch below
    EXPECT_TRUE(isInside(arrow, {10, 15}));
    EXPECT_FALSE(isInside(arrow, {10, 5})); // its ray passes two corners
    EXPECT_FALSE(isInside(arrow, {10, 31}));
    EXPECT_TRUE(isInside(arrow, {5, 10}));
    EXPECT_FALSE(isInside(arrow, {25, 10}));
    EXPECT_EQ(polysel1({10, 15, 10, 50}, {20, 0, 10, 30}), EdgeTest::Met);
}
