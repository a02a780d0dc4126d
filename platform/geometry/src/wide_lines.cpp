/*
 * Finds the shared corner of two wide segments, or returns false and leaves the corner untouched.
 */
#include "geometry/wide_lines.h"

#include <algorithm>
#include <cmath>

bool zr::edgesMeet(double widthBefore, double widthAfter, const ZrGeVector2d& sideBefore,
                   const ZrGeVector2d& sideAfter, ZrGeVector2d& corner)
{
    constexpr double sharpest = 0.05, rounding = 1e-9; // widths that change along a curve are worked out
    const double flatness = 1 + sideBefore.dotProduct(sideAfter);
    if (flatness < sharpest ||
        std::abs(widthBefore - widthAfter) > rounding * std::max(widthBefore, widthAfter))
        return false;
    // Its length is 1 / cos(half the turn): sides (1,0) and (0,1) give (1,1), about 1.41 long.
    corner = (sideBefore + sideAfter) / flatness;
    return true;
}
