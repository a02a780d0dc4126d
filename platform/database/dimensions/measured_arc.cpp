/*
 * Rebuilds circular arcs from circles, arcs and polyline segments and compares points with them,
 * which lets a radial or diametric dimension be matched with what it measures. arcOf takes one
 * segment, arcsOf lists them and segmentWithArc searches them; for polylines these go through
 * arcOfSegment, which derives an arc from three points of the curve. The tests isOnArc and isAbout
 * end in isOver, which drops the offset along the arc's normal and allows for rounding. Nothing is
 * kept between calls.
 */
#include "database/dimensions/measured_arc.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"

namespace zr
{

static constexpr double typed = 1e-6, share = 1e-9; // of the coordinates, which went through several matrices

static bool isOver(const ZrGeCircArc3d& arc, const ZrGePoint3d& one, const ZrGePoint3d& other)
{
    const ZrGeVector3d way = one - other;
    const double aside = (way - arc.normal() * way.dotProduct(arc.normal())).length();
    // The slack grows with the coordinates: a point 1,000,000 from the origin with a radius of 10
    // is allowed about 0.001, one near the origin little more than 1e-6.
    return aside <= typed + share * (arc.radius() + one.asVector().length());
}

bool measuresCircle(const ZrDbDimension& dimension)
{
    return dimension.isKindOf(ZrDbRadialDimension::desc()) ||
           dimension.isKindOf(ZrDbDiametricDimension::desc());
}

ZrGePoint3d centreOfMeasured(const ZrDbDimension& circle)
{
    // Halfway between both chord points: (0, 0) and (10, 0) give (5, 0). A dimension of another
    // kind yields the origin, so measuresCircle has to be asked first.
    if (const auto* const diameter = ZrDbDiametricDimension::cast(&circle))
        return diameter->farChordPoint() + (diameter->chordPoint() - diameter->farChordPoint()) / 2;
    const auto* const radius = ZrDbRadialDimension::cast(&circle);
    return radius ? radius->center() : ZrGePoint3d();
}

static std::optional<ZrGeCircArc3d> arcOfSegment(const ZrGeCurve3d& segments, int segment)
{
    if (segment < 1 || segment > segments.interval().upperBound())
        return {};
    constexpr double half = 0.5;
    // Segment n covers the parameters from n - 1 to n: segment 3 is evaluated at 2, 2.5 and 3.
    const ZrGePoint3d start = segments.evalPoint(segment - 1), middle = segments.evalPoint(segment - half),
                      end = segments.evalPoint(segment);
    const double rise = (start + (end - start) / 2).distanceTo(middle);
    ZrGeCircArc3d arc;
    // A straight segment's middle lies on its chord, so the rise is about 0. This is ruled out
    // before set, as three points in a line determine no circle.
    const bool isStraight = rise <= share * (typed + middle.asVector().length());
    return !isStraight && arc.set(start, middle, end) ? std::optional(arc) : std::nullopt;
}

std::optional<ZrGeCircArc3d> arcOf(const ZrDbEntity& entity, int segment)
{
    if (const auto* const circle = ZrDbCircle::cast(&entity))
        return ZrGeCircArc3d(circle->center(), circle->normal(), circle->radius());
    if (const auto* const arc = ZrDbArc::cast(&entity)) {
        const std::unique_ptr<ZrGeCurve3d> curve(arc->toGeCurve());
        const auto* const round =
            curve && curve->type() == ZrGe::kCircArc3d ? static_cast<ZrGeCircArc3d*>(curve.get()) : nullptr;
        // The optional holds a copy, since the curve itself is freed on return.
        return round ? std::optional(*round) : std::nullopt;
    }
    const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(&entity);
    return segments ? arcOfSegment(*segments, segment) : std::nullopt;
}

std::vector<std::optional<ZrGeCircArc3d>> arcsOf(const ZrDbEntity& entity)
{
    std::vector<std::optional<ZrGeCircArc3d>> arcs;
    if (ZrDbArc::cast(&entity))
        arcs.push_back(arcOf(entity, 1));
    const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(&entity);
    const int count = segments ? static_cast<int>(segments->interval().upperBound()) : 0;
    // Straight segments keep an empty entry, so that a polyline's segment i stands at index i - 1.
    for (int i = 1; i <= count; ++i)
        arcs.push_back(arcOfSegment(*segments, i));
    return arcs;
}

int segmentWithArc(const ZrDbEntity& polyline, const ZrGePoint3d& centre, const ZrGePoint3d& point)
{
    const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(&polyline);
    const int count = segments ? static_cast<int>(segments->interval().upperBound()) : 0;
    int found = 0;
    double least = 0;
    for (int i = 1; i <= count; ++i) {
        const std::optional<ZrGeCircArc3d> arc = arcOfSegment(*segments, i);
        const double distance = arc ? arc->center().distanceTo(centre) : 0;
        // The first hit counts whatever its distance, later ones only if strictly nearer: with
        // centres 3, 0 and 0 away, the second is kept.
        if (!arc || !isOnArc(*arc, point) || (found && distance >= least))
            continue;
        found = i;
        least = distance;
    }
    return found;
}

bool isOnArc(const ZrGeCircArc3d& arc, const ZrGePoint3d& point)
{
    double place = 0;
    return isOver(arc, arc.closestPointTo(point, place), point);
}
bool isAbout(const ZrGeCircArc3d& arc, const ZrGePoint3d& centre)
{
    return isOver(arc, arc.center(), centre);
}

} // namespace zr
