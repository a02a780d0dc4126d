/*
 * Turns entities, or single edges chosen by marker, into plain geometry: curves, normals, lengths,
 * nearest points, intersections and snap points. The line and arc queries share one path, which
 * takes the whole object or the edge nearest to the pick and then tests its kind. For
 * intersections each edge record first becomes an entity, and the entities do the work. Where
 * nothing fits, the answer is an empty value, 0 or false, except from the functions that return a
 * status.
 */
#include "modules/geometry/entity_geometry.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "database/curves/snap_points.h"
#include "database/entity/marked_edges.h"
#include "database/open_objects.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbRay.h"
#include "display/entity_segments.h"
#include "geometry/area.h"
#include "geometry/curves2d.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "modeler/region.h"
#include "runtime/resbuf.h"
#include "snapping/snap_modes.h"

namespace
{
// Nothing where the curve is of another kind.
template <class Curve> std::optional<Curve> as(const ZrGeCurve3d* curve)
{
    // The exact type is compared with that of a default Curve, which is what makes the cast valid.
    // The result is a copy, so it may outlive the curve it came from.
    return curve && curve->type() == Curve().type() ? std::optional(static_cast<const Curve&>(*curve))
                                                    : std::nullopt;
}

template <class Curve>
std::optional<Curve> edgeOf(const ZrDbEntity& entity, long long marker, const ZrGePoint3d& pick)
{
    if (marker == 0) {
        const ZrGe::EntityId kinds[] = {Curve().type()};
        return as<Curve>(getCurveGeometryOfSingleCurveZrDbEntity(entity, kinds).get());
    }
    const std::vector<std::unique_ptr<ZrGeCurve3d>> edges = zr::edgesAt(entity, marker);
    // The nearest edge is chosen among all kinds, and its kind is tested afterwards. If a line is
    // closest to the pick, a request for an arc gives nothing, even when an arc lies only a little
    // farther off.
    const auto nearest = std::ranges::min_element(
        edges, {}, [&](const std::unique_ptr<ZrGeCurve3d>& edge) { return edge->distanceTo(pick); });
    return nearest == edges.end() ? std::nullopt : as<Curve>(nearest->get());
}

// The same arc, wherever its angles began.
ZrGeCircArc3d withUsualAngles(const ZrGeCircArc3d& arc)
{
    constexpr double fullTurn = 6.28318530717958647692;
    const ZrGeVector3d x = arc.normal().perpVector().normal(ZrGeTol()), y = arc.normal().crossProduct(x);
    // On a full circle the start makes no difference, so it runs from 0 to one turn.
    if (arc.endAng() - arc.startAng() >= fullTurn)
        return {arc.center(), arc.normal(), x, arc.radius(), 0, fullTurn};
    // Adds the angle from the usual X to the arc's own reference, then brings the start into one
    // turn. For a reference along -y and angles from 0 to pi, the start is -pi/2, which becomes
    // 3pi/2, and the end 5pi/2. The end may pass a full turn, so that it stays above the start.
    double start = arc.startAng() + std::atan2(arc.refVec().dotProduct(y), arc.refVec().dotProduct(x));
    start -= std::floor(start / fullTurn) * fullTurn;
    return {arc.center(), arc.normal(), x, arc.radius(), start, start + arc.endAng() - arc.startAng()};
}
} // namespace

std::unique_ptr<ZrGeCurve3d> getCurveGeometryOfSingleCurveZrDbEntity(const ZrDbEntity& entity,
                                                                     std::span<const ZrGe::EntityId> kinds)
{
    const auto* const single = ZrDbCurve::cast(&entity);
    std::unique_ptr<ZrGeCurve3d> curve(single ? single->toGeCurve() : nullptr);
    // A curve of another kind is freed here. An empty list of kinds matches nothing.
    if (curve && std::ranges::find(kinds, curve->type()) == kinds.end())
        curve.reset();
    return curve;
}

std::optional<ZrGeLineSeg3d> getCurrentLineEdgeGeometry(const ZrDbEntity& entity, long long marker,
                                                        const ZrGePoint3d& pick)
{
    return edgeOf<ZrGeLineSeg3d>(entity, marker, pick);
}

std::optional<ZrGeCircArc3d> getCurrentArcEdgeGeometry(const ZrDbEntity& entity, long long marker,
                                                       const ZrGePoint3d& pick)
{
    const std::optional<ZrGeCircArc3d> arc = edgeOf<ZrGeCircArc3d>(entity, marker, pick);
    return arc ? std::optional(withUsualAngles(*arc)) : std::nullopt;
}

std::optional<ZrGeVector3d> getEntityNormal(const ZrDbEntity& entity)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (entity.getPlane(plane, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar)
        return plane.normal();
    // A straight object lies in many planes, so it has no normal of its own. Other objects without
    // a plane get the Z axis of their own system.
    if (planarity == ZrDb::kLinear)
        return {};
    ZrGeMatrix3d system;
    entity.getEcs(system);
    return system * ZrGeVector3d(0, 0, 1);
}

double getCurveLength(const ZrDbCurve* curve)
{
    return curve ? lengthOf(*curve) : 0;
}

double getEntityPerimeter(const ZrDbEntity& entity)
{
    double length = 0;
    if (const auto* const curve = ZrDbCurve::cast(&entity))
        return lengthOf(*curve);
    // A region whose perimeter can't be worked out gives 0, just like an object that has none.
    if (const auto* const region = ZrDbRegion::cast(&entity))
        return region->getPerimeter(length) == Zorv::eOk ? length : 0;
    if (const auto* const hatch = ZrDbHatch::cast(&entity))
        return hatch->impHatch()->filledSize().perimeter;
    return length;
}

bool zrdbIsSelfIntersectEntity(const ZrDbEntity* entity)
{
    const auto* const curve = ZrDbCurve::cast(entity);
    const std::unique_ptr<ZrGeCurve3d> shape(curve ? curve->toGeCurve() : nullptr);
    ZrGePlane plane;
    return shape && shape->isPlanar(plane) && zr::crossesItself(*shape, plane);
}

Zorv::ErrorStatus getEntityNearestPoint(const ZrDbCurve& curve, const ZrGePoint3d& point,
                                        const ZrGeVector3d& direction, ZrGePoint3d& seen,
                                        ZrGePoint3d* inSpace)
{
    const Zorv::ErrorStatus status = curve.getClosestPointTo(point, direction, seen);
    // The second search runs only after the first has succeeded, and its status is then the
    // answer. So an error can come back although `seen` is already filled.
    return status == Zorv::eOk && inSpace ? curve.getClosestPointTo(point, *inSpace) : status;
}

bool getXlineOrRayGeometry(const ZrDbEntity& entity, ZrGePoint3d& base, ZrGeVector3d& direction)
{
    const auto* const line = ZrDbEndlessLine::cast(&entity);
    if (line) {
        base = line->basePoint();
        direction = line->direction().normal();
    }
    return line;
}

namespace
{
// The object of an edge record, or one like the edge.
class EdgeObject
{
public:
    // Members are initialised in the order of their declaration, and m_object reads the two before
    // it, so that order must stay. Made and opened entities are held as long as this object lives;
    // one that the record brings along in `built` is only borrowed and has to outlive it.
    explicit EdgeObject(const int_3d_ent& edge)
        : m_made(madeOf(edge)),
          m_opened(edge.kind == EdgeKind::Entity && !edge.built ? ZrDbObjectId(entityOfKey(edge.entity))
                                                                : ZrDbObjectId()),
          m_object(m_made           ? m_made.get()
                   : edge.built     ? edge.built
                   : bool(m_opened) ? &*m_opened
                                    : nullptr)
    {
    }
    const ZrDbEntity* get() const { return m_object; }

private:
    static std::unique_ptr<ZrDbEntity> madeOf(const int_3d_ent& edge)
    {
        // p2 changes its meaning with the kind: the end of a line, the radius of a circle, the
        // radius and start angle of an arc.
        const ZrGePoint3d first(edge.p1[0], edge.p1[1], edge.p1[2]);
        if (edge.kind == EdgeKind::Line)
            return std::make_unique<ZrDbLine>(first, ZrGePoint3d(edge.p2[0], edge.p2[1], edge.p2[2]));
        const ZrGeVector3d normal(edge.normal[0], edge.normal[1], edge.normal[2]);
        // Centres are given in the system that belongs to the normal, while the ends of lines are
        // used as they are.
        const ZrGePoint3d centre = ZrGeMatrix3d::planeToWorld(normal) * first;
        if (edge.kind == EdgeKind::Circle)
            return std::make_unique<ZrDbCircle>(centre, normal, edge.p2[0]);
        if (edge.kind == EdgeKind::Arc)
            return std::make_unique<ZrDbArc>(centre, normal, edge.p2[0], edge.p2[1], edge.endAngle);
        return nullptr;
    }

    const std::unique_ptr<ZrDbEntity> m_made;
    const ZrDbObjectPointer<ZrDbEntity> m_opened;
    const ZrDbEntity* const m_object;
};
} // namespace

std::vector<ZrGePoint3d> projIntZrDbEntity(const int_3d_ent& a, const int_3d_ent& b, bool extendsA,
                                           bool extendsB, const ZrGePlane* plane)
{
    const EdgeObject first(a), second(b);
    // The same object on both sides gives nothing, even if the markers name two edges of it.
    if (!first.get() || !second.get() || first.get() == second.get())
        return {};
    const auto extended = static_cast<ZrDb::Intersect>((extendsA ? ZrDb::kExtendFirst : 0) |
                                                       (extendsB ? ZrDb::kExtendSecond : 0));
    ZrArray<ZrGePoint3d> points;
    plane ? first.get()->intersectWith(second.get(), extended, *plane, points, a.marker, b.marker)
          : first.get()->intersectWith(second.get(), extended, points, a.marker, b.marker);
    return {points.begin(), points.end()};
}

ZrArray<EntitySnap> getEntitySnapInfo(const ZrDbEntity& entity, int modes, const ZrGePoint3d& pick,
                                      const ZrGePoint3d& last, long long marker)
{
    static constexpr struct {
        int mode, asked;
    } all[] = {{SnapMode::Endpoint, zr::SnapEnd},        {SnapMode::Midpoint, zr::SnapMiddle},
               {SnapMode::Centre, zr::SnapCentre},       {SnapMode::GeometricCentre, zr::SnapGeometricCentre},
               {SnapMode::Node, zr::SnapNode},           {SnapMode::Quadrant, zr::SnapQuadrant},
               {SnapMode::Insertion, zr::SnapInsertion}, {SnapMode::Perpendicular, zr::SnapPerpendicular},
               {SnapMode::Tangent, zr::SnapTangent},     {SnapMode::Nearest, zr::SnapNearest}};
    ZrArray<EntitySnap> snaps;
    for (const auto& [mode, asked] : all) {
        ZrArray<ZrGePoint3d> points;
        ZrArray<int> ids;
        // Each mode is asked for by itself, so that its points can be labelled with it. The result
        // follows the order of the table, and a place that serves two modes is listed twice.
        if (modes & mode)
            entity.getOsnapPoints(asked, marker, pick, last, ZrGeMatrix3d::kIdentity, points, ids,
                                  ZrGeMatrix3d::kIdentity);
        for (const ZrGePoint3d& point : points)
            snaps.append({mode, point});
    }
    return snaps;
}

int zrdbGetEntECS(const ZrDbEntity* entity, flagmat& toWorld)
{
    if (!entity)
        return ListStatus::Error;
    ZrGeMatrix3d matrix;
    entity->getEcs(matrix);
    toWorld = toFlagmat(matrix);
    return ListStatus::Normal;
}
