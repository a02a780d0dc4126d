/*
 * Draws lines and arcs, joins them with BLEND and examines the spline that is then the last object
 * in model space. Its ends, directions and bend are compared with those of the joined curves.
 * Curves are picked by points near their ends or named through variables.
 */
#include "support/CurveDrafting.h"

#include "geometry/nurbs.h"

using Blending = CurveDrafting;

TEST_F(Blending, GoesOnSmoothlyFromEndToEnd)
{
    const char* const cases[] = {"T", "S"};
    for (const char* const continuity : cases) {
        newDrawing();
        type(std::string("LINE 1,1 3,1 \nARC C 7,5 7,3 9,5\nBLEND\nCON\n") + continuity + "\n2.9,1\n7.1,3\n");
        const auto* const spline = ZrDbSpline::cast(zrdbSpaceOf(database()->modelSpaceId())->last()->object);
        ASSERT_TRUE(spline) << continuity;
        const ZrGeNurbCurve3d& curve = spline->curve();
        EXPECT_EQ(curve.startPoint(), ZrGePoint3d(3, 1, 0));
        EXPECT_EQ(curve.endPoint(), ZrGePoint3d(7, 3, 0));
        const ZrGeVector3d leaving = curve.derivative(0, 1), reaching = curve.derivative(1, 1);
        EXPECT_TRUE(leaving.isCodirectionalTo(ZrGeVector3d::kXAxis));
        EXPECT_TRUE(reaching.isCodirectionalTo(ZrGeVector3d::kXAxis));
        if (*continuity == 'S') { // as bent as the line and the arc of radius 2
            // Signed curvature, positive for a left turn: the cross product of first and second
            // derivative over the cubed speed. The arc turns left with radius 2, so 1 / 2 = 0.5 is
            // expected there.
            const auto bend = [&](double at, const ZrGeVector3d& speed) {
                return speed.crossProduct(curve.derivative(at, 2)).z / std::pow(speed.length(), 3);
            };
            EXPECT_NEAR(bend(0, leaving), 0, 1e-3);
            EXPECT_NEAR(bend(1, reaching), 0.5, 1e-3);
        }
        EXPECT_EQ(prompt(), "Command: ");
        type("U\n");
        close();
    }
    newDrawing();
    // Both picks lie nearest to the same end, 1,1, so there is nothing to join and the line stays
    // alone.
    type("LINE 1,1 3,1 \nBLEND 1.1,1 1.2,1 \n");
    EXPECT_EQ(drawn(), "line 1,1 3,1\n");
}

TEST_F(Blending, JoinsTheEndsThatLieNearestWhereCurvesAreNamed)
{
    newDrawing();
    // Names carry no pick point, so distance decides: 9,1 and 12,3 are the closest pair of ends.
    type("LINE 5,1 9,1 \n(setq a (entlast))\nLINE 12,3 12,9 \n(setq b (entlast))\nBLEND !a !b\n");
    const auto* const spline = ZrDbSpline::cast(zrdbSpaceOf(database()->modelSpaceId())->last()->object);
    ASSERT_TRUE(spline);
    EXPECT_EQ(spline->curve().startPoint(), ZrGePoint3d(9, 1, 0));
    EXPECT_EQ(spline->curve().endPoint(), ZrGePoint3d(12, 3, 0));
}
