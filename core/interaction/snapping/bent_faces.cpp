/*
 * Finds where lines of sight meet solids, surfaces and the walls of thick lines, and answers
 * questions about the bent face that was met. Objects may lie in blocks, so a sight is first
 * carried into the part's own coordinates, and the places found are carried back to the world
 * before their heights are compared. For a bent face, just the shape of the nearest hit is moved
 * to the world as well; normal, centre and footOf rely on this, since they mix the shape with the
 * place and the viewer's direction in one computation.
 */
#include "snapping/bent_faces.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/drawing_faces.h"
#include "database/local_points.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbPolyline.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "modeler/shape_drawing.h"
#include "modeler/shape_kernel.h"
#include "modeler/solid.h"
#include "modeler/surface.h"
#include "regeneration/seen_parts.h"
#include "regeneration/shown_objects.h"
#include "requests/drawing_face.h"
#include "runtime/ZrRxClass.h"
#include "viewports/ZrViewport.h"

namespace
{
using Form = zr::Form;

// Goes by way of the face's entry in the tables to its surface; nothing is checked here, so the
// number has to be one of this very shape's faces.
const Form& surfaceOf(const zr::Shape& shape, int face)
{
    const zr::ShapeTables& tables = shape.tables();
    return tables.surfaces[static_cast<std::size_t>(tables.faces[static_cast<std::size_t>(face)].surface)];
}

bool hasShape(const ZrRxClass& kind)
{
    return kind.isDerivedFrom(ZrDb3dSolid::desc()) || kind.isDerivedFrom(ZrDbSurface::desc());
}

// The first face from the viewer on. Sight begins near the shape: from afar places come out less exact.
std::optional<zr::RayHit> firstHit(const zr::SharedShape& shape, const LineOfSight& sight)
{
    const ZrGePoint3d &low = shape->box().minPoint(), &high = shape->box().maxPoint();
    // The middle of the box, as a height above the sight's own point; no corner is farther from it
    // than half of size.
    const double size = low.distanceTo(high),
                 towards = (low + (high - low) / 2 - sight.through).dotProduct(sight.towardsViewer);
    // A whole diagonal above the middle clears the box: with a middle at 50 and a diagonal of 10
    // the ray starts at 60, and the box ends by 55. The limit of the sight may bring the start
    // lower, so that nothing beyond it is met.
    const double height = std::min(towards + size, sight.nearest);
    const auto hits =
        zr::shapeKernel()->rayHits(shape, sight.through + sight.towardsViewer * height, -sight.towardsViewer);
    return hits.empty() ? std::nullopt : std::optional(hits.front());
}

// The shape still lies as in its block: only the nearest one is wanted where it stands.
struct MetFace {
    BentFace face;
    ZrGeMatrix3d toWorld;
};

std::optional<MetFace> metFace(ZrDbObjectId entity, const SeenPart& part, const LineOfSight& sight)
{
    if (!hasShape(*part.entity.isA()))
        return {};
    const zr::SharedShape shape = static_cast<const ZrDbShapedEntity&>(part.entity).shape();
    const LineOfSight own = sight.transformed(part.toWorld.inverse());
    // The box is tested before the kernel is asked, in the coordinates of the block, where both
    // the box and the carried sight lie.
    if (!shape || own.misses({shape->box().minPoint(), shape->box().maxPoint()}))
        return {};
    const auto hit = firstHit(shape, own);
    const ZrGePoint3d place = hit ? part.toWorld * hit->point : ZrGePoint3d();
    if (!hit || !part.isSeenAt(place))
        return {};
    // The place and the direction are those of the world, but the shape is still that of the
    // block; whoever keeps this face must apply toWorld to the shape.
    return MetFace{{entity, shape, hit->face, place, sight.towardsViewer}, part.toWorld};
}

// Nothing: the point lies in the axis.
std::optional<ZrGeVector3d> awayFromAxis(const ZrGePoint3d& origin, const ZrGeVector3d& axis,
                                         const ZrGePoint3d& point)
{
    constexpr double least = 1e-9;
    const ZrGeVector3d way = point - origin, away = way - axis * way.dotProduct(axis);
    // The limit grows with the distance from the origin, as rounding does: 999 away from it, a
    // point within a millionth of the axis counts as lying in it.
    return away.length() > least * (1 + way.length()) ? std::optional(away) : std::nullopt;
}
} // namespace

std::optional<BentFace> bentFaceUnder(const ZrGePoint3d& pick)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!zr::shapeKernel() || !viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvltd(LocalPoint::fromWorld(pick).numbers());
    const LineOfSight sight = sightThrough(*viewport, seen);
    constexpr WantedParts wanted{hasShape, [](ZrDbObjectId) { return true; }};
    std::optional<MetFace> first;
    for (const ZrDbObjectId id : shownAround(*viewport, seen)) {
        const auto look = [&](const SeenPart& part) {
            std::optional<MetFace> met = metFace(id, part, sight);
            // The greater height is nearer to the viewer. With equal heights the one found earlier
            // stays.
            if (met && (!first || sight.heightOf(met->face.place) > sight.heightOf(first->face.place)))
                first = std::move(met);
            return true;
        };
        forEachSeenPart(id, look, &wanted);
    }
    // Asked after the search and not during it, so that a flat face in front hides the bent ones
    // behind it instead of letting them through.
    if (!first || surfaceOf(*first->face.shape, first->face.number).kind == Form::Plane)
        return {};
    // Moving a shape is put off until one has won, and left out where the block's place changes
    // nothing. If it fails there is no answer, as the shape and the place wouldn't fit together.
    const bool isThere = first->toWorld == ZrGeMatrix3d::kIdentity ||
                         transformShape(first->face.shape, first->toWorld) == Zorv::eOk;
    return isThere ? std::optional(first->face) : std::nullopt;
}

namespace
{
std::vector<ZrGePoint3d> placesOnShape(const SeenPart& part, const LineOfSight& line)
{
    std::vector<ZrGePoint3d> places;
    const zr::SharedShape shape = static_cast<const ZrDbShapedEntity&>(part.entity).shape();
    const LineOfSight own = line.transformed(part.toWorld.inverse());
    if (shape && zr::shapeKernel())
        for (const zr::RayHit& hit : zr::shapeKernel()->rayHits(shape, own.through, own.towardsViewer))
            places.push_back(part.toWorld * hit.point);
    return places;
}

// What walls rise from: both sides of a wide line.
std::vector<std::unique_ptr<ZrGeCurve3d>> feetOfWalls(const ZrDbEntity& entity)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> feet;
    const auto* const old = ZrDb2dPolyline::cast(&entity);
    // Owns the converted polyline that wide may point to, so it has to live until the sides are
    // made.
    const std::unique_ptr<ZrDbPolyline> drawn = old ? old->drawnPolyline() : nullptr;
    const ZrDbPolyline* const wide = drawn ? drawn.get() : ZrDbPolyline::cast(&entity);
    if (!wide || !wide->hasWidth()) {
        entity.getEdges(feet);
        return feet;
    }
    double width = 0;
    // Without one width for the whole length there is no single distance to offset by, so the
    // sides are taken from the polyline itself.
    if (wide->getConstantWidth(width) != Zorv::eOk)
        return zr::sidesOf(*wide);
    // Half the width to either side: a width of 4 offsets the middle by -2 and by 2.
    if (const std::unique_ptr<ZrGeCurve3d> middle(wide->toGeCurve()); middle)
        for (const double side : {-width / 2, width / 2}) {
            ZrArray<ZrGeCurve3d*> curves;
            middle->getTrimmedOffset(side, wide->normal(), curves, ZrGe::kExtend);
            // The offset hands out bare pointers; from here on the list owns the curves.
            for (ZrGeCurve3d* const curve : curves)
                feet.emplace_back(curve);
        }
    return feet;
}

std::vector<ZrGePoint3d> placesOnWalls(const SeenPart& part, const LineOfSight& line)
{
    std::vector<ZrGePoint3d> places;
    const ZrDbExtrusion* const extrusion = part.entity.impEntity()->extrusion();
    if (!extrusion || extrusion->thickness() == 0)
        return places;
    // From the foot to the top edge. A negative thickness turns it against the normal, and the
    // shares below still run from 0 to 1.
    const ZrGeVector3d rise = extrusion->normal() * extrusion->thickness();
    const LineOfSight own = line.transformed(part.toWorld.inverse());
    const ZrGeLine3d endless(own.through, own.towardsViewer);
    for (const auto& foot : feetOfWalls(part.entity)) {
        // The crossing is sought along the rise, since the line meets the wall above its foot and
        // seldom the foot itself.
        const ZrGeCurveCurveInt3d crossings(endless, *foot, rise.normal());
        for (int i = 0; i < crossings.numIntPoints(); ++i) {
            double onLine = 0, onFoot = 0;
            crossings.getIntParams(i, onLine, onFoot);
            const ZrGeVector3d up = crossings.intPoint(i) - foot->evalPoint(onFoot);
            // How far up the wall the crossing lies: 4 up a wall of 10 gives 40 / 100 = 0.4. Below
            // 0 or above 1 the line passes under or over the wall.
            if (const double share = up.dotProduct(rise) / rise.lengthSqrd(); share >= 0 && share <= 1)
                places.push_back(part.toWorld * crossings.intPoint(i));
        }
    }
    return places;
}
} // namespace

std::vector<ZrGePoint3d> placesOnBodies(ZrDbObjectId entity, const LineOfSight& line, ZrDbObjectId but)
{
    std::vector<ZrGePoint3d> places;
    forEachPartWithFaces(entity, nearTo(line), [&](const SeenPart& part) {
        // Compared with the id of the part, not of the entity asked about, so one member of a
        // block can be left out while the others still count.
        if (part.entity.objectId() != but)
            for (const ZrGePoint3d& place :
                 hasShape(*part.entity.isA()) ? placesOnShape(part, line) : placesOnWalls(part, line))
                if (part.isSeenAt(place))
                    places.push_back(place);
    });
    return places;
}

std::optional<ZrGePoint3d> placeOnWallUnder(const ZrGePoint3d& pick)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const ZrGePoint3d seen = viewport->cvltd(LocalPoint::fromWorld(pick).numbers());
    const LineOfSight sight = sightThrough(*viewport, seen);
    std::optional<ZrGePoint3d> first;
    const auto look = [&](const SeenPart& part) {
        for (const ZrGePoint3d& place : placesOnWalls(part, sight))
            if (sight.heightOf(place) < sight.nearest && part.isSeenAt(place) &&
                (!first || sight.heightOf(place) > sight.heightOf(*first)))
                first = place;
    };
    for (const ZrDbObjectId id : shownAround(*viewport, seen))
        forEachPartWithFaces(id, nearTo(sight), look);
    return first;
}

// Of the places round it.
std::optional<ZrGeVector3d> BentFace::normal() const
{
    constexpr double share = 1e-4;
    // Small against the shape, so that the face is nearly flat between the two hits: with a
    // diagonal of 1000 the rays pass 0.1 to each side of the place.
    const double step = share * shape->box().minPoint().distanceTo(shape->box().maxPoint());
    const ZrGeVector3d aside = towardsViewer.perpVector().normal(), up = towardsViewer.crossProduct(aside);
    const auto across = [&](const ZrGeVector3d& way) -> std::optional<ZrGeVector3d> {
        ZrGePoint3d ends[2];
        for (const int side : {0, 1}) {
            const auto hit = firstHit(shape, {place + way * (side ? step : -step), towardsViewer});
            // Near an edge one of the rays misses or meets a neighbour, and a slope measured
            // across two faces would be wrong.
            if (!hit || hit->face != number)
                return {};
            ends[side] = hit->point;
        }
        return ends[1] - ends[0];
    };
    const auto right = across(aside), upwards = right ? across(up) : std::nullopt;
    if (!upwards)
        return {};
    const ZrGeVector3d normal = right->crossProduct(*upwards).normal();
    // The cross product may point either way, depending on how the face lies; it is turned to the
    // viewer's side.
    return normal.dotProduct(towardsViewer) < 0 ? -normal : normal;
}

ZrGePoint3d BentFace::centre() const
{
    constexpr double fineness = 1e-4; // of the shape's size
    const double size = shape->box().minPoint().distanceTo(shape->box().maxPoint());
    const zr::Facets facets = zr::shapeKernel()->facets(shape, size * fineness);
    // If the facets hold no entry for this face, the place under the pointer stands in for the
    // centre.
    if (static_cast<std::size_t>(number) >= facets.faces.size())
        return place;
    const zr::Facets::Face& face = facets.faces[static_cast<std::size_t>(number)];
    ZrGeVector3d moment;
    double whole = 0;
    for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3) {
        const auto corner = [&](std::size_t at) {
            // Measured from the place and not from the origin of the world, so that far from it
            // the sums keep their digits.
            return face.points[static_cast<std::size_t>(face.triangles[i + at])] - place;
        };
        const ZrGeVector3d a = corner(0), b = corner(1), c = corner(2);
        // Twice the area of the triangle. The factor is in moment and in whole alike, so it drops
        // out when they are divided.
        const double area = (b - a).crossProduct(c - a).length();
        moment += (a + b + c) * (area / 3);
        whole += area;
    }
    // A face without area has no middle to weigh, and the division would fail.
    return whole > 0 ? place + moment / whole : place;
}

// On the surface, as if it had no end.
std::optional<ZrGePoint3d> BentFace::footOnSurface(const ZrGePoint3d& point) const
{
    // The origin takes numbers 0 to 2 and the axis 3 to 5; the radius is number 10, and a torus or
    // a cone has its second size right behind it.
    enum { Origin = 0, Axis = 3, Sizes = 10 }; // places of their numbers
    const Form& form = surfaceOf(*shape, number);
    const std::vector<double>& n = form.numbers;
    if (form.kind < Form::Cylinder || form.kind > Form::Torus || n.size() <= Sizes)
        return {};
    const ZrGePoint3d origin(n[Origin], n[Origin + 1], n[Origin + 2]);
    const ZrGeVector3d axis(n[Axis], n[Axis + 1], n[Axis + 2]);
    const double radius = n[Sizes];
    // From the centre of a sphere each direction meets it squarely, so there is no one foot.
    if (form.kind == Form::Sphere)
        return point.isEqualTo(origin) ? std::nullopt
                                       : std::optional(origin + (point - origin).normal() * radius);
    const auto away = awayFromAxis(origin, axis, point);
    // In the axis no direction outwards is better than another.
    if (!away)
        return {};
    const ZrGeVector3d outwards = away->normal();
    // Taking away the distance leads to the axis at the same height, and the radius leads out
    // again: from 8 off the axis of a radius 5 cylinder the foot is 5 off it.
    if (form.kind == Form::Cylinder)
        return point - *away + outwards * radius;
    if (form.kind == Form::Torus) {
        // The nearest point of the circle in the middle of the pipe; from there the rest is as
        // with a sphere.
        const ZrGePoint3d middle = origin + outwards * radius; // of the pipe
        return middle + (point - middle).normal() * n[Sizes + 1];
    }
    const double slope = n[Sizes + 1]; // of a cone: its half angle
    const ZrGePoint3d atOrigin = origin + outwards * radius;
    // Runs straight along the cone, in the plane of the axis and the point. With a half angle of 0
    // it is the axis itself, and the result is that of a cylinder.
    const ZrGeVector3d up = outwards * std::sin(slope) + axis * std::cos(slope);
    return atOrigin + up * (point - atOrigin).dotProduct(up);
}

std::optional<ZrGePoint3d> BentFace::footOf(const ZrGePoint3d& point) const
{
    constexpr double tolerance = 1e-6; // of the shape's size
    const auto foot = footOnSurface(point);
    // A point already on the surface is its own foot; there would be no direction for the ray
    // below.
    if (!foot || foot->isEqualTo(point))
        return foot;
    const double size = shape->box().minPoint().distanceTo(shape->box().maxPoint());
    const auto isMet = [&](const zr::RayHit& hit) {
        return hit.face == number && hit.point.distanceTo(*foot) < tolerance * size;
    };
    // The surface has no end but the face has, so a ray must confirm that this face really is
    // there. With a diagonal of 1000 the hit may be 0.001 off the foot.
    const auto hits = zr::shapeKernel()->rayHits(shape, point, (*foot - point).normal());
    // Any hit will do, as other faces may stand between the point and the foot.
    return std::ranges::any_of(hits, isMet) ? foot : std::nullopt;
}
