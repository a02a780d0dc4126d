// Areas and polygons.
#pragma once

#include "geometry/curves3d.h"

#include <functional>
#include <vector>

namespace zr
{
double signedArea(const std::vector<ZrGePoint2d>& polygon); // positive counter-clockwise
bool isSimple(const std::vector<ZrGePoint2d>& polygon);     // its edges meet at shared corners only
bool contains(const std::vector<ZrGePoint2d>& polygon, ZrGePoint2d p);
bool isOnEdge(const std::vector<ZrGePoint2d>& polygon, ZrGePoint2d p, double width); // or beside it
// Outlines of what a convex one shares with another, or has beside it: an odd number of them surrounds that.
std::vector<std::vector<ZrGePoint2d>> partsOf(const std::vector<ZrGePoint2d>& convex,
                                              const std::vector<ZrGePoint2d>& other, bool areShared);
bool doCross(ZrGePoint2d a, ZrGePoint2d b, ZrGePoint2d c, ZrGePoint2d d); // ab and cd, inside both
bool areColinear(const std::vector<ZrGePoint3d>& points, const ZrGeTol& tol = ZrGeContext::gTol);

// Outlines may touch themselves, as where a way leads to a hole and back. An open curve is closed by a
// straight line.
bool crossesItself(const ZrGeCurve3d& curve, const ZrGePlane& plane);
// Never negative; each region counts once. Loops within others that meet them at corners are holes.
double enclosedArea(const ZrGeCurve3d& curve, const ZrGePlane& plane);
} // namespace zr

// What a closed curve encloses, also when it crosses itself: each region counts once.
class ZrSelfIntersectingCrvAreaCalculation
{
public:
    explicit ZrSelfIntersectingCrvAreaCalculation(const ZrGeCurve3d& curve) : m_curve(curve) {}

    double area() const;
    // Loops round the regions; the function tells how far a chord may lie from the curve at a point.
    bool polygonize(const std::function<double(const ZrGePoint3d&)>& deviation,
                    std::vector<ZrGePoint3d>& points, std::vector<int>& loopCounts) const;

private:
    const ZrGeCurve3d& m_curve;
};
