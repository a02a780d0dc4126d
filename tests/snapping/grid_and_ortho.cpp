/*
 * Checks how points are rounded to the snap grid and how they are forced onto an axis, with the
 * expected places worked out by hand. The tests write straight into the settings of the current
 * viewport, and the helpers then call the snapping functions, which read that shared state. One
 * helper gets its result in place, the other from the tentative point of the document's input. The
 * settings are therefore put back to their defaults before a test, and between cases that must not
 * inherit an angle or a base.
 */
#include "snapping/grid_and_ortho.h"

#include "application/current_drawing.h"
#include "requests/DocumentInput.h"
#include "support/Drafting.h"
#include "viewports/ZrViewport.h"

#include <cmath>

namespace
{

class GridAndOrtho : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        settings() = {};
    }

    static ViewportSettings& settings() { return GetCurVP()->settings(); }

    static ZrGePoint2d snapped(double x, double y)
    {
        snapp(&x, &y);
        return {x, y};
    }
    static ZrGePoint3d ortho(const ZrGePoint3d& base, const ZrGePoint3d& point)
    {
        orthsnap(base.data(), point.data(), false);
        return documentInput()->tentativePoint.numbers();
    }
    static void look(const ZrGeVector3d& direction)
    {
        // The direction has to be set first, as the two calls after it work out the transform and
        // the scaling anew from the view.
        settings().view.direction = direction;
        GetCurVP()->EstablishViewTransform();
        GetCurVP()->RecalculateScaling();
    }
};

#define EXPECT_POINT(expected, actual)                                                                       \
    EXPECT_TRUE((actual).isEqualTo(expected)) << (actual).x << ',' << (actual).y

} // namespace

TEST_F(GridAndOrtho, RoundsToTheGridAsItLies)
{
    settings().snapUnit = {10, 5};
    EXPECT_POINT(ZrGePoint2d(12, 4), snapped(12, 4)); // off
    settings().snapOn = 1;
    // Halves go away from zero: 5 of 10 becomes 10, and below -5 becomes -10 and -2.5 of 5 becomes
    // -5.
    EXPECT_POINT(ZrGePoint2d(10, 5), snapped(5, 4));
    EXPECT_POINT(ZrGePoint2d(-10, -5), snapped(-5, -2.5));
    settings().snapBase = {1, 1};
    EXPECT_POINT(ZrGePoint2d(11, 6), snapped(12, 5));
    settings().snapAngle = std::atan2(3, 4);
    // From the base the point is (7.5, 6.5), which is 9.9 along the turned grid and 0.7 across.
    // That rounds to 10 and 0, and 10 times (0.8, 0.6) plus the base is (9, 7).
    EXPECT_POINT(ZrGePoint2d(9, 7), snapped(8.5, 7.5));
    settings() = {};
    settings().snapOn = settings().isometricSnap = 1;
    settings().snapUnit = {2, 1};
    EXPECT_POINT(ZrGePoint2d(3, 1), snapped(2.9, 1)); // odd rows are shifted
    EXPECT_POINT(ZrGePoint2d(2, 2), snapped(2.9, 2));
    settings() = {};
    settings().snapOn = 1;
    settings().snapUnit = {0.1, 0.1};
    EXPECT_EQ(7, snapped(7.02, 0).x); // not a last digit more, which programs would find
}

TEST_F(GridAndOrtho, FollowsTheNearerAxis)
{
    const ZrGePoint3d base(1, 1, 2);
    EXPECT_POINT(ZrGePoint3d(6, 1, 2), ortho(base, {6, 3, 0}));
    // Both ways are 3 long here, and a tie goes to y. The height comes from the base, not from the
    // point.
    EXPECT_POINT(ZrGePoint3d(1, 4, 2), ortho(base, {4, 4, 0}));
    settings().snapAngle = std::atan2(3, 4);
    // From the base this is (4, 3), which lies on the turned axis already and so stays.
    EXPECT_POINT(ZrGePoint3d(5, 4, 2), ortho(base, {5, 4, 0}));
    settings() = {};
    settings().isometricSnap = 1;
    settings().snapIsoPair = 1;
    EXPECT_POINT(ZrGePoint3d(std::sqrt(3), 1, 0), ortho({0, 0, 0}, {std::sqrt(3), 1, 0}));
}

TEST_F(GridAndOrtho, RisesWhereTheViewShowsTheHeight)
{
    look({1, -2, 1});
    const ZrGePoint3d base(3, 4, 0), top(3, 4, 5);
    EXPECT_POINT(top, ortho(base, top));
    // The macro prints x and y alone, so the height gets a check of its own.
    EXPECT_NEAR(ortho(base, top).z, 5, 1e-9);
    EXPECT_POINT(ZrGePoint3d(9, 4, 0), ortho(base, {9, 4, 0}));
}
