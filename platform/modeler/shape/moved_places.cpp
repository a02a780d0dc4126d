#include "modeler/moved_places.h"

#include <algorithm>
#include <cmath>

#include "geometry/curves3d.h"
#include "modeler/shape/joined_corners.h"
#include "modeler/shape/same_parts.h"
#include "modeler/shape_kernel.h"

namespace zr
{
namespace
{

constexpr double near = 1e-6; // of the size

double nearTo(const Shape& shape)
{
    return near * std::max(1.0, shape.box().minPoint().distanceTo(shape.box().maxPoint()));
}

const ZrGePoint3d& cornerOf(const Shape& shape, int corner)
{
    return shape.tables().vertices[static_cast<std::size_t>(corner)].point;
}

int cornerAt(const Shape& shape, const ZrGePoint3d& place)
{
    const auto& corners = shape.tables().vertices;
    const auto found = std::ranges::find_if(corners, [&](const ShapeTables::Vertex& each) {
        return each.point.distanceTo(place) <= nearTo(shape);
    });
    return found == corners.end() ? -1 : static_cast<int>(found - corners.begin());
}

ZrGePoint3d cornerBeyondChange(const Shape& before, const Shape& after, int corner)
{
    const ZrGePoint3d& place = cornerOf(before, corner);
    if (const std::vector<int> now = partsJoinedAlike(before, after).corners; !now.empty())
        if (const int joined = now[static_cast<std::size_t>(corner)]; joined >= 0)
            return cornerOf(after, joined);
    if (isNumberedAlike(before, after))
        return cornerOf(after, corner);
    if (cornerAt(after, place) >= 0)
        return place;
    ZrGePoint3d nearest = place;
    double least = INFINITY;
    for (const ShapeTables::Vertex& each : after.tables().vertices)
        if (const double way = each.point.distanceTo(place);
            way < least && cornerAt(before, each.point) < 0) {
            nearest = each.point;
            least = way;
        }
    return nearest;
}

enum class EdgePlace { Middle, Centre };

std::optional<ZrGePoint3d> placeOnEdge(const Shape& shape, int edge, EdgePlace which)
{
    const std::unique_ptr<ZrGeCurve3d> curve = shape.edgeCurve(edge);
    if (!curve)
        return {};
    if (which == EdgePlace::Middle) {
        const ZrGeInterval range = curve->interval();
        return curve->evalPoint(range.lowerBound() + range.length() / 2);
    }
    const auto* const round =
        curve->type() == ZrGe::kCircArc3d ? static_cast<const ZrGeCircArc3d*>(curve.get()) : nullptr;
    return round ? std::optional(round->center()) : std::nullopt;
}

bool liesWithin(const ZrDbExtents& box, const ZrGePoint3d& place, double near)
{
    const ZrGeVector3d above = place - box.minPoint(), below = box.maxPoint() - place;
    return std::min({above.x, above.y, above.z, below.x, below.y, below.z}) > -near;
}

// Where a line through the place meets a flat face there.
int faceAt(const SharedShape& shape, const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    const double reach = shape->box().minPoint().distanceTo(shape->box().maxPoint()) + 1;
    for (const RayHit& hit : shapeKernel()->rayHits(shape, place - normal * reach, normal))
        if (std::abs(hit.distance - reach) <= nearTo(*shape))
            return hit.face;
    return -1;
}

const Form& surfaceOf(const Shape& shape, int face)
{
    const ShapeTables& tables = shape.tables();
    return tables.surfaces[static_cast<std::size_t>(tables.faces[static_cast<std::size_t>(face)].surface)];
}

// The nearest one along the normal that is as new as the old one is gone.
int newFaceOver(const SharedShape& before, const SharedShape& after, const ZrGePoint3d& place,
                const ZrGeVector3d& normal)
{
    const double reach = after->box().minPoint().distanceTo(after->box().maxPoint()) +
                         after->box().minPoint().distanceTo(place) + 1;
    int found = -1;
    double least = INFINITY;
    for (const RayHit& hit : shapeKernel()->rayHits(after, place - normal * reach, normal))
        if (const double way = std::abs(hit.distance - reach);
            way < least && surfaceOf(*after, hit.face).kind == Form::Plane &&
            faceLike(*before, *after, hit.face) < 0) {
            found = hit.face;
            least = way;
        }
    return found;
}

// Into the plane of the face; where that leans, about the line in which the planes meet.
ZrGeMatrix3d moveInto(const Form& plane, const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    const ZrGePoint3d origin(plane.numbers[0], plane.numbers[1], plane.numbers[2]);
    ZrGeVector3d now = ZrGeVector3d(plane.numbers[3], plane.numbers[4], plane.numbers[5]).normal();
    if (now.dotProduct(normal) < 0)
        now = -now;
    const double height = (origin - place).dotProduct(now);
    if (now.isParallelTo(normal))
        return ZrGeMatrix3d::translation(now * height);
    const ZrGeVector3d axis = normal.crossProduct(now).normal(), up = axis.crossProduct(normal);
    return ZrGeMatrix3d::rotation(std::acos(std::clamp(normal.dotProduct(now), -1.0, 1.0)), axis,
                                  place + up * (height / now.dotProduct(up)));
}

} // namespace

ZrGePoint3d placeBeyondChange(const Shape& before, const Shape& after, const ZrGePoint3d& place)
{
    if (const int corner = cornerAt(before, place); corner >= 0)
        return cornerBeyondChange(before, after, corner);
    for (const EdgePlace which : {EdgePlace::Middle, EdgePlace::Centre})
        for (int edge = 0; edge < static_cast<int>(before.tables().edges.size()); ++edge)
            if (const auto there = placeOnEdge(before, edge, which);
                there && there->distanceTo(place) <= nearTo(before)) {
                const std::vector<int> joined = partsJoinedAlike(before, after).edges;
                const int now = joined.empty() ? edgeBeyondChange(after, before, edge)
                                               : joined[static_cast<std::size_t>(edge)];
                return now < 0 ? place : placeOnEdge(after, now, which).value_or(place);
            }
    return place;
}

bool hasFaceAt(const SharedShape& shape, const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    return shape && shapeKernel() && liesWithin(shape->box(), place, nearTo(*shape)) &&
           faceAt(shape, place, normal) >= 0;
}

std::optional<ZrGeMatrix3d> moveOfFace(const SharedShape& before, const SharedShape& after,
                                       const ZrGePoint3d& place, const ZrGeVector3d& normal)
{
    if (!before || !after || before == after || !shapeKernel())
        return {};
    const int old = faceAt(before, place, normal);
    if (old < 0 || faceAt(after, place, normal) >= 0)
        return {};
    const int now = isNumberedAlike(*before, *after) ? old : newFaceOver(before, after, place, normal);
    if (now < 0 || surfaceOf(*after, now).kind != Form::Plane)
        return {};
    return moveInto(surfaceOf(*after, now), place, normal);
}

std::vector<FollowedEdge> edgesBeyondChange(const Shape& before, const Shape& after)
{
    const auto wayAlong = [](const ZrGeCurve3d& edge) {
        const ZrGeInterval range = edge.interval();
        return edge.derivative(range.lowerBound() + range.length() / 2, 1);
    };
    const std::vector<int> now = partsJoinedAlike(before, after).edges;
    std::vector<FollowedEdge> edges;
    for (int edge = 0; edge < std::ssize(now); ++edge) {
        const int number = now[static_cast<std::size_t>(edge)];
        if (number < 0 || before.isSeam(edge))
            continue;
        FollowedEdge& each = edges.emplace_back(before.edgeCurve(edge), after.edgeCurve(number));
        if (wayAlong(*each.before).dotProduct(wayAlong(*each.after)) < 0)
            each.after->reverse();
    }
    return edges;
}

} // namespace zr
