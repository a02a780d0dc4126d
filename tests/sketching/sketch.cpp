#include "support/CurveDrafting.h"

#include "database/ZrDbSpline.h"
#include "sketching/ZrFitCurve.h"

#include <algorithm>

using Sketching = CurveDrafting;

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
    EXPECT_EQ(count({a}, 0.1), 2U);
    EXPECT_EQ(count({a, a, b}, 0.1), 2U);
    EXPECT_EQ(count(along({a, b}, 99), 0.1), 2U);
    EXPECT_EQ(count(along({a, b}, 99), 0), 100U);
    EXPECT_EQ(count(along({a, b, c, d}, 20), 0.1), 4U); // corners stay

    // A wave needs some.
    std::vector<ZrGePoint3d> wave;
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
    const auto sketch = [&](const char* type) {
        newDrawing();
        this->type(std::string("SKETCH\nT\n") + type + "\n");
        clickAt(2, 2);
        for (int i = 1; i <= 30; ++i)
            moveTo(2 + i * 0.2, 2);
        for (int i = 1; i <= 20; ++i)
            moveTo(8, 2 + i * 0.2);
        clickAt(8, 6);
    };
    sketch("L");
    type("Q\n");
    EXPECT_EQ(drawn(), "");
    sketch("P");
    type("\n");
    EXPECT_EQ(drawn().substr(0, 5), "open ");
    EXPECT_EQ(std::ranges::count(drawn(), '\n'), 1);
    sketch("L");
    type("R\n\n");
    EXPECT_EQ(std::ranges::count(drawn(), '\n'), 2) << drawn();
    type("SKPOLY\n0\n");
}
