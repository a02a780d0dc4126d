// Objects as numbers in the plane of their constraints.
#pragma once

#include <vector>

#include "geometry/plane.h"
#include "runtime/status.h"

class ZrDbEntity;

namespace zr
{

// Where the numbers of an edge or a whole object stand; points have two. -1: it has no such thing.
struct FlatElement {
    int start = -1, end = -1, centre = -1, radius = -1;

    bool isLine() const { return end >= 0 && radius < 0; }
    bool isRound() const { return radius >= 0; }
    FlatElement movedBy(int places) const;
};

// Lines, polylines, arcs, circles and points. Empty: it is something else, or lies in another plane.
std::vector<double> flatNumbers(const ZrDbEntity& entity, const ZrGePlane& plane);
Zorv::ErrorStatus setFlatNumbers(ZrDbEntity& entity, const ZrGePlane& plane,
                                 const std::vector<double>& numbers);
FlatElement flatElement(const ZrDbEntity& entity, int edge); // 0: all of it

// The corners of a polyline before it got others, and now. Answers the edge that lies on the old one: below 0
// when it runs the other way, 0 when there is none.
int edgeAfterChange(const std::vector<double>& before, const std::vector<double>& now, int edge);

ZrGePoint3d fromPlane(const ZrGePlane& plane, double x, double y);

} // namespace zr
