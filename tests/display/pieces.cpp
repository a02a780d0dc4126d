/*
 * Checks two separate helpers: the counting of shown frames, and the joining of loose vectors into
 * closed outlines. Times are passed in rather than measured, so the frame results do not depend on
 * the speed of the machine.
 */
#include "display/clip_outline.h"
#include "display/frame_rate.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(FrameRate, CountsWhatWasShown)
{
    auto& benchmark = ZrBenchmark::Benchmark::instance();
    const long id = benchmark.setupBenchmark("pan");
    const long other = benchmark.setupBenchmark("zoom");
    const ZrBenchmark::Time start;
    benchmark.startTrackingFPS(id, start);
    for (int i = 1; i <= 120; ++i)
        benchmark.sampleFPS(start + i * 16'666'667ns);
    // The last of the 120 samples lies at 2,000,000,040 ns, 40 ns after the stop, and still
    // counts: 120 frames in 2000 ms give 60.
    const auto results = benchmark.stopTrackingFPS(id, start + 2s);
    ASSERT_TRUE(results);
    EXPECT_EQ(results->name, "pan");
    EXPECT_EQ(results->frames, 120u);
    EXPECT_EQ(results->duration, 2000);
    EXPECT_EQ(results->averageFrameRate, 60);
    EXPECT_EQ(results->deviation, 1);
    EXPECT_TRUE(benchmark.isTracking());
    // This one was set up but not started. It still counts as tracked until it is stopped, and
    // yields a rate of 0.
    EXPECT_EQ(benchmark.stopTrackingFPS(other, start)->averageFrameRate, 0);
    EXPECT_FALSE(benchmark.isTracking());
    EXPECT_FALSE(benchmark.stopTrackingFPS(id));
}

TEST(ClipOutline, JoinsVectorsOfAnyDirection)
{
    // Neighbouring sides point against each other, and the fifth vector has no length, so it must
    // not add a corner.
    const std::vector<OutlineVector> square = {
        {{0, 0}, {4, 0}}, {{4, 4}, {4, 0}}, {{4, 4}, {0, 4}}, {{0, 0}, {0, 4}}, {{9, 9}, {9, 9}}};
    const auto loops = outlineLoops(square);
    ASSERT_EQ(loops.size(), 1u);
    EXPECT_EQ(loops[0].size(), 4u);

    std::vector<OutlineVector> two = square;
    for (const OutlineVector& each : square)
        two.push_back({{each.from.x + 10, each.from.y}, {each.to.x + 10, each.to.y}});
    EXPECT_EQ(outlineLoops(two).size(), 2u);
    // There and back again encloses nothing, so no loop comes out.
    EXPECT_TRUE(outlineLoops({{{0, 0}, {4, 0}}, {{4, 0}, {0, 0}}}).empty());
    // The sides come out of order, and the one from (0,4) to (0,0) is left out.
    const auto broken = outlineLoops({{{4, 4}, {0, 4}}, {{4, 0}, {4, 4}}, {{0, 0}, {4, 0}}});
    ASSERT_EQ(broken.size(), 1u);
    EXPECT_EQ(broken[0].size(), 4u) << "a straight line closes it";

    // A line along the border of pixels, and an arc that goes on from it.
    const auto rounded = outlineLoops({{{0, -1}, {40, -1}},
                                       {{40, 0}, {50, 20}},
                                       {{50, 20}, {40, 40}},
                                       {{40, 40}, {0, 40}},
                                       {{0, 40}, {0, 0}}});
    // The line's ends, (0,-1) and (40,-1), each miss their neighbour by one unit, yet everything
    // must join into one loop.
    ASSERT_EQ(rounded.size(), 1u);
    EXPECT_GE(rounded[0].size(), 5u);
}
