/*
 * Checks freehand sketching, from the thinning of points up to the finished objects. FitCurve
 * calls the algorithm directly with computed points. The Sketching tests drive the SKETCH command
 * through typed answers and pointer moves, then compare the text that drawn() gives for the
 * drawing. Variables such as SKPOLY outlive a command, so the tests that change them set them back
 * at their end.
 */
#include "modules/commands/command_state.h"
#include "modules/sketching/sketch_tools.h"
#include "support/CurveDrafting.h"

#include "database/ZrDbSpline.h"
#include "gi/colour.h"
#include "grips/grips.h"
#include "sketching/ZrFitCurve.h"
#include "throat/exported_lookup.h"

#include <algorithm>

using Sketching = CurveDrafting;

// Gives points along straight lines from corner to corner. Each leg adds its end but not its
// start, so no corner comes twice: two corners and 99 steps make 100 points. There must be at
// least one corner.
static std::vector<ZrGePoint3d> along(std::initializer_list<ZrGePoint3d> corners, int steps)
{
    std::vector<ZrGePoint3d> points{*corners.begin()};
    for (const ZrGePoint3d* to = corners.begin() + 1; to != corners.end(); ++to)
        for (int i = 1; i <= steps; ++i)
            points.push_back(to[-1] + (*to - to[-1]) * (static_cast<double>(i) / steps));
    return points;
}

TEST(FitCurve, KeepsThePointsThatACurveNeeds)
{
    const auto count = [](const std::vector<ZrGePoint3d>& points, double tolerance) {
        return ZrFitCurve(points, tolerance).fitCurve().size();
    };
    const ZrGePoint3d a(0, 0, 0), b(9, 0, 0), c(9, 9, 0), d(0, 9, 0);
    EXPECT_EQ(count({}, 0.1), 0U);
    // A single point still gives a start and an end.
    EXPECT_EQ(count({a}, 0.1), 2U);
    EXPECT_EQ(count({a, a, b}, 0.1), 2U);
    EXPECT_EQ(count(along({a, b}, 99), 0.1), 2U);
    // With no tolerance all points stay, even those on a straight line.
    EXPECT_EQ(count(along({a, b}, 99), 0), 100U);
    EXPECT_EQ(count(along({a, b, c, d}, 20), 0.1), 4U); // corners stay

    // A wave needs some.
    std::vector<ZrGePoint3d> wave;
    // 201 points over 10 units, a little more than one and a half waves.
    for (int i = 0; i <= 200; ++i)
        wave.emplace_back(i * 0.05, std::sin(i * 0.05), 0);
    const auto fitted = ZrFitCurve(wave, 0.1).fitCurve();
    EXPECT_GT(fitted.size(), 2U);
    EXPECT_LT(fitted.size(), 20U);
    EXPECT_EQ(fitted.front(), wave.front());
    EXPECT_EQ(fitted.back(), wave.back());
}

TEST_F(Sketching, FollowsThePointer)
{
    // Draws an L in a new drawing: 6 units to the right, then 4 up, in steps of 0.2. It leaves the
    // command running, so that each caller can end it in its own way.
    const auto sketch = [&](const char* type) {
        newDrawing();
        // The parameter hides the method of the same name.
        this->type(std::string("SKETCH\nT\n") + type + "\n");
        clickAt(2, 2);
        for (int i = 1; i <= 30; ++i)
            moveTo(2 + i * 0.2, 2);
        for (int i = 1; i <= 20; ++i)
            moveTo(8, 2 + i * 0.2);
        clickAt(8, 6);
    };
    sketch("L");
    // Q drops the stroke.
    type("Q\n");
    EXPECT_EQ(drawn(), "");
    sketch("P");
    type("\n");
    EXPECT_EQ(drawn().substr(0, 5), "open ");
    EXPECT_EQ(std::ranges::count(drawn(), '\n'), 1);
    sketch("L");
    type("R\n\n");
    // One line for each leg: the 50 small moves have been thinned out to the corner and the ends.
    EXPECT_EQ(std::ranges::count(drawn(), '\n'), 2) << drawn();
    type("SKPOLY\n0\n");
}

TEST_F(Sketching, SplinesKeepTheirTolerance)
{
    constexpr double tolerance = 0.5, pixel = 0.05;
    set(L"SKPOLY", 2);
    type("SKTOLERANCE 0.5\nSKETCH\n");
    std::vector<ZrGePoint3d> leaf;
    for (int i = 0; i <= 100; ++i) {
        // One full turn. The leaf has its tip at 2,4, where it begins and ends, and is round at
        // 10,4.
        const double turn = i * M_PI / 50;
        leaf.emplace_back(6 - 4 * std::cos(turn), 4 + 3 * std::sin(turn) * std::sin(turn / 2), 0);
    }
    clickAt(leaf.front().x, leaf.front().y);
    for (const ZrGePoint3d& each : leaf)
        moveTo(each.x, each.y);
    clickAt(leaf.back().x, leaf.back().y);
    type("\n");
    const ZrDbObjectPointer<ZrDbSpline> spline(zrdbSpaceOf(database()->modelSpaceId())->last(true));
    ASSERT_TRUE(spline);
    // The pointer's places are rounded to pixels, so a pixel is allowed on top of the tolerance,
    // 0.55 in all.
    for (const ZrGePoint3d& each : leaf)
        EXPECT_LE(spline->curve().distanceTo(each), tolerance + pixel) << each.x << ',' << each.y;
    // Keeping all 101 points would satisfy the distances as well, so their number is limited too.
    EXPECT_LT(spline->fitPointCount(), 15);
    type("SKPOLY 0\nSKTOLERANCE 0\n");
}

// Typed places, so that nothing but they count. SKPOLY 1: a polyline for each stroke.
TEST_F(Sketching, GoesOnFromTheLastStroke)
{
    set(L"SKPOLY", 1);
    type("SKETCH\n2,2\n3,5\n");
    moveTo(6, 6);
    type(".\n"); // straight to the pointer
    drag(pixelAt(1, 1), pixelAt(4, 1));
    type("X\n");
    std::istringstream lines(drawn());
    std::string first, second, third;
    std::getline(lines, first);
    std::getline(lines, second);
    std::getline(lines, third);
    EXPECT_EQ(first, "open 2,2 3,5");
    // The second stroke starts where the first one ended. Its other end comes from a pixel and
    // isn't compared.
    EXPECT_EQ(second.substr(0, 9), "open 3,5 ");
    EXPECT_FALSE(third.empty());
    set(L"SKPOLY", 0);
}

// The old form erases back to a place, and connects.
TEST_F(Sketching, ErasesAndConnects)
{
    set(L"SKPOLY", 1);
    // Chooses the old form for the SKETCH that follows. There 0.1 answers the first question, and
    // the six places make three strokes, two places each.
    inApplication([] { zredInitCommandVersion(1); });
    type("SKETCH\n0.1\n2,2\n4,2\n2,4\n4,4\n2,6\n4,6\n");
    type("E\n2,4.1\n"); // the second stroke's start, and all after it
    EXPECT_EQ(prompt().substr(0, 5), "Click");
    // The pointer is far from the end at 4,2, so nothing is connected to it.
    type("C\n");
    moveTo(7, 7);
    type("6,6\n"); // the pen is still up: this is where a new stroke begins
    type("7,6\nX\n");
    EXPECT_EQ(drawn(), "open 2,2 4,2\nopen 6,6 7,6\n");
    set(L"SKPOLY", 0);
}

TEST_F(Sketching, PenAndHighlighterDrawAtOnce)
{
    // The version is asked for before each start of the command.
    const auto sketch = [&] {
        inApplication([] { zredInitCommandVersion(3); });
        type("SKETCH\n");
    };
    namespace Sketch = Quenlark::Zorvexa::Core::Commands::SketchV3;
    std::string told;
    // Notes the colour and the tool at each change, such as "5h " for a highlighter in colour 5.
    const int listener = Sketch::addStateChangedCallback([&](const ZrCmColor& colour, SketchTool tool) {
        told += std::to_string(colour.colorIndex()) + (tool == SketchTool::Pen ? "p " : "h ");
    });
    sketch();
    type("C\n5\n");
    drag(pixelAt(2, 2), pixelAt(6, 2));
    EXPECT_EQ(drawn().substr(0, 6), "spline");
    drag(pixelAt(2, 4), pixelAt(6, 4));
    type("U\nH\n");
    drag(pixelAt(2, 6), pixelAt(6, 6));
    // Two strokes are left by now, one of the pen and one of the highlighter, so the third U finds
    // none.
    type("U\nU\nU\n");
    EXPECT_TRUE(hasSaid("no stroke left"));
    EXPECT_EQ(drawn(), "");
    drag(pixelAt(2, 6), pixelAt(6, 6));
    type("\n");
    // The highlighter leaves a polyline, where the pen left a spline.
    EXPECT_EQ(drawn().substr(0, 5), "open ");
    EXPECT_EQ(prompt(), "Command: ");
    // The start reports the first entry, C the second and H the third; strokes and undoing report
    // nothing.
    EXPECT_EQ(told, "1p 5p 5h ");
    EXPECT_EQ(Sketch::returnSketchObjectNameIfSketch(zrdbSpaceOf(database()->modelSpaceId())->last(true)),
              L"SketchHighlighter");
    // The callback refers to a local string, so it must go before the test ends. A number that was
    // already removed gives false.
    EXPECT_TRUE(Sketch::removeStateChangedCallback(listener));
    EXPECT_FALSE(Sketch::removeStateChangedCallback(listener));

    clickAt(3, 6.08); // one grip in the middle moves it all
    EXPECT_EQ(allGrips().size(), 1U);
    const std::string before = drawn();
    clickAt(4, 6);
    type("@0,1\n");
    EXPECT_NE(drawn(), before);
    cancel();
    // The colour is kept from one sketch to the next, so it is put back to 1.
    sketch();
    type("C\n1\nX\n");
}
