/*
 * Derives a coordinate system from an object's own geometry. ucsOfObject tries an extension of the
 * object's class first, then the known types in turn, and leaves the rest to ofCorners. Each known
 * type supplies a normal, an origin and a rough X direction, from which lyingOn makes a
 * right-angled system. For lines, arcs and circles a click chooses the end or direction; without
 * one the object's start or its plane decides.
 */
#include "draftingaids/ucs_of_object.h"

#include <utility>

#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTrace.h"
#include "draftingaids/ZrEdCPlaneObjectPE.h"
#include "geometry/matrices.h"
#include "geometry/plane.h"
#include "requests/meant_places.h"

namespace
{
using Plane = std::optional<ZrDbUcsPlane>;

// X as far as it lies in the plane; what stands upright on it has no direction there.
Plane lyingOn(const ZrGeVector3d& normal, const ZrGePoint3d& origin, const ZrGeVector3d& along)
{
    constexpr double tooShort = 1e-6;
    // Takes away the part along the normal, which must have unit length. With normal (0,0,1), an
    // along of (3,0,4) leaves (3,0,0), so X is (1,0,0) and Y, normal × X, is (0,1,0).
    const ZrGeVector3d inPlane = along - normal * along.dotProduct(normal);
    // A zero vector has no direction to normalize, so the plane's own X axis steps in; ofCorners
    // counts on this.
    const ZrGeVector3d x = inPlane.length() > tooShort ? inPlane.normal() : ZrGePlane(origin, normal).xAxis();
    ZrDbUcsPlane plane;
    return plane.setUcs(origin, x, normal.crossProduct(x)) == Zorv::eOk ? Plane(plane) : std::nullopt;
}

// Angles count from the X axis that goes with a normal.
Plane turnedOn(const ZrGeVector3d& normal, const ZrGePoint3d& origin, double angle)
{
    const ZrGeVector3d x = ZrGePlane(origin, normal).xAxis();
    return lyingOn(normal, origin, ZrGeMatrix3d::rotation(angle, normal) * x);
}

Plane ofEnds(const ZrGeVector3d& normal, ZrGePoint3d from, ZrGePoint3d to,
             const std::optional<ZrGePoint3d>& pick)
{
    // X runs away from the click: a line from (0,0) to (10,0) picked near (9,0) gets its origin at
    // (10,0) and X (-1,0).
    if (pick && isMeantNearer(*pick, to, from))
        std::swap(from, to);
    return lyingOn(normal, from, to - from);
}

Plane ofArc(const ZrDbArc& arc, const std::optional<ZrGePoint3d>& pick)
{
    ZrGePoint3d start, end;
    if (arc.getStartPoint(start) != Zorv::eOk || arc.getEndPoint(end) != Zorv::eOk)
        return {};
    // The origin stays at the centre; the click only decides to which end X points, and without
    // one it is the start.
    const bool isEnd = pick && !isMeantNearer(*pick, start, end);
    return lyingOn(arc.normal(), arc.center(), (isEnd ? end : start) - arc.center());
}

// Along its middle.
Plane ofTrace(const ZrDbTrace& trace)
{
    ZrArray<ZrGePoint3d> corners;
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    if (trace.getStretchPoints(corners) != Zorv::eOk || corners.length() < 4 ||
        trace.getPlane(plane, planarity) != Zorv::eOk)
        return {};
    // Corners 0 and 1 form one end, 2 and 3 the other: (0,0), (0,2), (10,0), (10,2) give a middle
    // line from (0,1) to (10,1).
    const ZrGePoint3d start = corners[0] + (corners[1] - corners[0]) / 2,
                      end = corners[2] + (corners[3] - corners[2]) / 2;
    return lyingOn(plane.normal(), start, end - start);
}

// Any other: its first two corners lie on X.
Plane ofCorners(const ZrDbEntity& object)
{
    ZrGePlane plane;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    ZrArray<ZrGePoint3d> corners;
    object.getStretchPoints(corners);
    if (object.getPlane(plane, planarity) != Zorv::eOk || planarity == ZrDb::kNotPlanar)
        return {};
    // An object without stretch points still gets an origin, some point of its plane.
    const ZrGePoint3d first = corners.isEmpty() ? plane.pointOnPlane() : corners[0];
    // Corners that coincide with the first give no direction and are passed over.
    for (const ZrGePoint3d& next : corners)
        if (!next.isEqualTo(first))
            return lyingOn(plane.normal(), first, next - first);
    return lyingOn(plane.normal(), first, {});
}
} // namespace

ZR_RX_QUEUED_CLASS(ZrEdCPlaneObjectPE, L"ZrRxObject", nullptr)

Plane ucsOfObject(const ZrDbEntity& object, const std::optional<ZrGePoint3d>& pick)
{
    if (auto* const own = ZrEdCPlaneObjectPE::cast(object.isA()->queryX(ZrEdCPlaneObjectPE::desc()))) {
        ZrDbUcsPlane plane;
        // A refusal by the extension is final; the types below aren't tried.
        return own->getPlane(object, pick ? &*pick : nullptr, plane) ? Plane(plane) : Plane();
    }
    if (const auto* const line = ZrDbLine::cast(&object))
        return ofEnds(line->normal(), line->startPoint(), line->endPoint(), pick);
    if (const auto* const circle = ZrDbCircle::cast(&object)) {
        ZrGePoint3d place; // of the circle, where the click is seen on it
        const bool isPicked =
            pick && circle->getClosestPointTo(*pick, wayToWhatIsMeant(), place) == Zorv::eOk;
        // A circle has no start, so X goes to the clicked place: centre (5,5) and place (7,5) give
        // (1,0).
        return lyingOn(circle->normal(), circle->center(),
                       isPicked ? place - circle->center() : ZrGePlane({}, circle->normal()).xAxis());
    }
    if (const auto* const arc = ZrDbArc::cast(&object))
        return ofArc(*arc, pick);
    if (const auto* const trace = ZrDbTrace::cast(&object))
        return ofTrace(*trace);
    if (const auto* const text = ZrDbText::cast(&object))
        return turnedOn(text->normal(), text->position(), text->rotation());
    if (const auto* const text = ZrDbMText::cast(&object))
        return turnedOn(text->normal(), text->location(), text->rotation());
    if (const auto* const reference = ZrDbBlockReference::cast(&object))
        return turnedOn(reference->normal(), reference->position(), reference->rotation());
    if (const auto* const shape = ZrDbShape::cast(&object))
        return turnedOn(shape->normal(), shape->position(), shape->rotation());
    if (const auto* const dimension = ZrDbDimension::cast(&object))
        return turnedOn(dimension->normal(), dimension->textPosition(), 0);
    return ofCorners(object);
}
