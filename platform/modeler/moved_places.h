// What was drawn on a solid goes with the corner or edge below it when that is pulled elsewhere.
//
// placeAfterChange() is what dimensions need, and topOver() and hasFaceAt() stay beside it. All else here
// guesses, and goes as soon as nobody calls it any more.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "geometry/matrices.h"
#include "modeler/shape.h"

class ZrGeCurve3d;

namespace zr
{
// A point of a shape as a dimension measures it.
struct MeasuredPlace {
    int kind = 0; // of object snaps
    ZrGePoint3d place;
    ZrGeVector3d sight = {}; // the point lies anywhere along that; null: there
    ZrGeVector3d away = {};  // from where the size is measured that ends there; null: it is none
    bool knowsDepth = false; // it lies there, unless that is gone
};
// Where the point is now, for its kind, its place and the sight. Nothing: it was cut away, is no point of the
// shape, or nobody can tell: who measures it lets go.
std::optional<ZrGePoint3d> placeAfterChange(const Shape& before, const Shape& after,
                                            const MeasuredPlace& measured);

struct LaterPlace {
    ZrGePoint3d place;
    bool isNeighbour = false; // a face of the corner is gone, and this is where its other edge ends now
};
// A slanting cut may leave the same shape as a face that was turned.
enum class SlopesTell { Cuts, Turns };
// Corners, edges and centres go with their faces, and stay where they would be if something is cut off there.
// What is no point of the shape stays, too. Nothing: what had the point was cut away.
std::optional<LaterPlace> placeBeyondChange(const Shape& before, const Shape& after,
                                            const MeasuredPlace& measured, SlopesTell slopes);
bool hasFaceAt(const SharedShape& shape, const ZrGePoint3d& place, const ZrGeVector3d& normal);
struct TopOfShape {
    double height;        // over the place, along the normal
    bool isLevel = false; // square to that
};
std::optional<TopOfShape> topOver(const SharedShape& shape, const ZrGePoint3d& place,
                                  const ZrGeVector3d& normal); // nothing: it doesn't reach there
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
