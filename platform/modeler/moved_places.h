// What was drawn on a solid goes with the corner, edge or face below it when that is pulled elsewhere.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "geometry/matrices.h"
#include "modeler/shape.h"

class ZrGeCurve3d;

namespace zr
{
// A corner, the middle of an edge or its centre. What is none of them stays where it was.
ZrGePoint3d placeBeyondChange(const Shape& before, const Shape& after, const ZrGePoint3d& place);
bool hasFaceAt(const SharedShape& shape, const ZrGePoint3d& place, const ZrGeVector3d& normal);
// Of the flat face on which the place lay. Nothing: it lies on one there still, or nobody knows where that
// is.
std::optional<ZrGeMatrix3d> moveOfFace(const SharedShape& before, const SharedShape& after,
                                       const ZrGePoint3d& place, const ZrGeVector3d& normal);

struct FollowedEdge {
    std::unique_ptr<ZrGeCurve3d> before, after; // run the same way
};
// Without those of which nobody knows where they are.
std::vector<FollowedEdge> edgesBeyondChange(const Shape& before, const Shape& after);
} // namespace zr
