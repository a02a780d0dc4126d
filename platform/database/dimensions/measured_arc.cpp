#include "database/dimensions/measured_arc.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "database/body_extensions.h"
#include "database/curves/round_data.h"
#include "database/curves/snap_points.h"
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
    return aside <= typed + share * (arc.radius() + one.asVector().length());
}

bool measuresCircle(const ZrDbDimension& dimension)
{
    return dimension.isKindOf(ZrDbRadialDimension::desc()) ||
           dimension.isKindOf(ZrDbDiametricDimension::desc());
}

ZrGePoint3d centreOfMeasured(const ZrDbDimension& circle)
{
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
    const ZrGePoint3d start = segments.evalPoint(segment - 1), middle = segments.evalPoint(segment - half),
                      end = segments.evalPoint(segment);
    const double rise = (start + (end - start) / 2).distanceTo(middle);
    ZrGeCircArc3d arc;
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
    for (int i = 1; i <= count; ++i)
        arcs.push_back(arcOfSegment(*segments, i));
    return arcs;
}

// Rounded, so that arcs of the same one find each other among many thousands.
static std::array<long long, 4> circleUnder(const ZrGeCircArc3d& arc)
{
    constexpr double grid = 1e4;
    const ZrGePoint3d& centre = arc.center();
    return {std::llround(centre.x * grid), std::llround(centre.y * grid), std::llround(centre.z * grid),
            std::llround(arc.radius() * grid)};
}

static std::vector<ZrGePoint3d> gapsBeside(const std::vector<const ZrGeCircArc3d*>& arcs)
{
    constexpr double beside = 0.01; // of the end of an arc, in radians
    std::vector<ZrGePoint3d> gaps;
    for (const ZrGeCircArc3d* const arc : arcs)
        for (const double angle : {arc->startAng() - beside, arc->endAng() + beside})
            gaps.push_back(arc->evalPoint(angle));
    return gaps;
}

// Of a shaft with keyways, but not of one that was milled flat.
static bool areGrooves(const std::vector<ZrGePoint3d>& gaps, const ZrDbEntity& body)
{
    const auto* const points = ZrDbCutPointsPE::cast(body.isA()->queryX(ZrDbCutPointsPE::desc()));
    return std::ranges::all_of(
        gaps, [&](const ZrGePoint3d& gap) { return points && points->pointAt(body, SnapQuadrant, gap, {}); });
}

std::vector<RoundRim> rimsOf(const ZrDbEntity& entity)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    entity.getEdges(edges);
    std::map<std::array<long long, 4>, std::vector<const ZrGeCircArc3d*>> parts;
    for (const std::unique_ptr<ZrGeCurve3d>& edge : edges) {
        if (edge->type() != ZrGe::kCircArc3d)
            continue;
        const auto& arc = static_cast<const ZrGeCircArc3d&>(*edge);
        std::vector<const ZrGeCircArc3d*>& others = parts[circleUnder(arc)];
        const ZrGePoint3d middle = arc.evalPoint((arc.startAng() + arc.endAng()) / 2);
        if (std::ranges::any_of(others, [&](const ZrGeCircArc3d* other) {
                return !other->normal().isParallelTo(arc.normal()) || isOnArc(*other, middle);
            }))
            continue;
        others.push_back(&arc);
    }
    std::vector<RoundRim> rims;
    for (const auto& [circle, arcs] : parts) {
        double angle = 0;
        for (const ZrGeCircArc3d* const arc : arcs)
            angle += arc->interval().length();
        const bool isWhole = angle > fullTurn - typed;
        if (isWhole || angle > fullTurn / 2 + typed)
            rims.push_back({{arcs[0]->center(), arcs[0]->normal(), arcs[0]->radius()},
                            isWhole ? std::vector<ZrGePoint3d>() : gapsBeside(arcs)});
    }
    return rims;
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

// Seen from the side, an arc ends where the sight touches it.
std::optional<ZrGePoint3d> placeOnArc(const ZrGeCircArc3d& arc, const ZrGePoint3d& place,
                                      const ZrGeVector3d& sight)
{
    const ZrGeVector3d &normal = arc.normal(), way = place - arc.center();
    const double slope = normal.dotProduct(sight), height = normal.dotProduct(way),
                 blur = typed + share * (arc.radius() + place.asVector().length());
    const bool isFromSide = !sight.isZeroLength() && std::abs(slope) <= typed;
    const ZrGePoint3d there = place - sight * (isFromSide                ? way.dotProduct(sight)
                                               : std::abs(slope) > typed ? height / slope
                                                                         : 0);
    const ZrGeVector3d spoke = there - arc.center();
    if ((isFromSide && std::abs(height) > blur) ||
        std::abs((spoke - normal * spoke.dotProduct(normal)).length() - arc.radius()) > blur)
        return {};
    return isOnArc(arc, there) ? std::optional(arc.closestPointTo(there)) : std::nullopt;
}

const ZrGeCircArc3d* circleThrough(const ZrDbEntity& entity, std::vector<RoundRim>& rims,
                                   const ZrGePoint3d& place, const ZrGeVector3d& sight)
{
    auto nearest = rims.end();
    double least = INFINITY;
    for (auto each = rims.begin(); each != rims.end(); ++each)
        if (const auto there = placeOnArc(each->circle, place, sight);
            there && there->distanceTo(place) < least) {
            nearest = each;
            least = there->distanceTo(place);
        }
    if (nearest == rims.end())
        return nullptr;
    if (!areGrooves(std::exchange(nearest->gaps, {}), entity)) {
        rims.erase(nearest);
        return circleThrough(entity, rims, place, sight);
    }
    return &nearest->circle;
}

std::optional<ZrGePoint3d> placeOnArcs(const ZrDbEntity& entity, const ZrGePoint3d& place,
                                       const ZrGeVector3d& sight)
{
    std::vector<std::optional<ZrGeCircArc3d>> arcs = arcsOf(entity);
    arcs.push_back(arcOf(entity, 0));
    for (const std::optional<ZrGeCircArc3d>& arc : arcs)
        if (const auto there = arc ? placeOnArc(*arc, place, sight) : std::nullopt)
            return there;
    return {};
}

} // namespace zr
