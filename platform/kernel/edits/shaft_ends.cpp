#include "kernel/edits/shaft_ends.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <BRepAdaptor_Curve.hxx>
#include <BRepTools.hxx>
#include <ElCLib.hxx>
#include <Extrema_ExtPC.hxx>
#include <gp_Circ.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

constexpr double wholeTurn = 2 * std::numbers::pi;

// Round the circle, and never nothing.
double angleBetween(double from, double to)
{
    const double angle = std::fmod(to - from, wholeTurn);
    return angle > tolerance ? angle : angle + wholeTurn;
}

bool isSamePlace(double one, double other)
{
    return angleBetween(one, other) > wholeTurn - tolerance;
}

bool isOn(const gp_Circ& circle, const BRepAdaptor_Curve& border)
{
    return border.GetType() == GeomAbs_Circle &&
           border.Circle().Location().Distance(circle.Location()) < tolerance &&
           std::fabs(border.Circle().Radius() - circle.Radius()) < tolerance;
}

RimSpan spanOf(const BRepAdaptor_Curve& arc, const gp_Circ& circle)
{
    const double first = ElCLib::Parameter(circle, arc.Value(arc.FirstParameter())),
                 last = ElCLib::Parameter(circle, arc.Value(arc.LastParameter()));
    const bool isSameWay = arc.Circle().Axis().Direction().Dot(circle.Axis().Direction()) > 0;
    const double from = isSameWay ? first : last;
    return {from, from + angleBetween(from, isSameWay ? last : first)};
}

struct Distances {
    double least, most;
};

Distances distancesFrom(const gp_Pnt& center, const BRepAdaptor_Curve& border)
{
    const double first = center.Distance(border.Value(border.FirstParameter())),
                 last = center.Distance(border.Value(border.LastParameter()));
    Distances found{std::min(first, last), std::max(first, last)};
    const Extrema_ExtPC others(center, border);
    for (int i = 1; others.IsDone() && i <= others.NbExt(); ++i) {
        const double distance = std::sqrt(others.SquareDistance(i));
        found.least = std::min(found.least, distance);
        found.most = std::max(found.most, distance);
    }
    return found;
}

// From the outline of the flat face.
struct Outline {
    std::vector<RimSpan> arcs; // of the circle
    bool isReached = false;    // more than the sides that begin at the arcs
};

// None: it isn't the end of a shaft.
std::optional<Outline> outlineOf(const TopoDS_Face& flat, const gp_Circ& circle, double reach)
{
    Outline outline;
    const double radius = circle.Radius();
    for (TopExp_Explorer each(BRepTools::OuterWire(flat), TopAbs_EDGE); each.More(); each.Next()) {
        const BRepAdaptor_Curve border(TopoDS::Edge(each.Current()));
        if (isOn(circle, border)) {
            outline.arcs.push_back(spanOf(border, circle));
            continue;
        }
        const auto [least, most] = distancesFrom(circle.Location(), border);
        if (most > radius + tolerance)
            return {};
        const bool beginsAtArc = most > radius - tolerance;
        outline.isReached = outline.isReached || (beginsAtArc ? least : most) > radius - reach - tolerance;
    }
    return outline;
}

// A seam may part it.
RimSpan wholeArcAt(RimSpan arc, const std::vector<RimSpan>& all)
{
    for (std::size_t i = 1; i < all.size(); ++i)
        for (const RimSpan& other : all) {
            if (isSamePlace(other.to, arc.from))
                arc.from -= other.to - other.from;
            if (isSamePlace(arc.to, other.from))
                arc.to += other.to - other.from;
        }
    return arc;
}
} // namespace

std::optional<RimSpan> spanPastFlats(const std::vector<FlatRim>& rims, double reach)
{
    const BRepAdaptor_Curve first(rims.front().edge);
    if (first.GetType() != GeomAbs_Circle)
        return {};
    const gp_Circ circle = first.Circle();
    const auto isOther = [&](const FlatRim& rim) { return !isOn(circle, BRepAdaptor_Curve(rim.edge)); };
    const std::optional<Outline> outline = outlineOf(rims.front().flat, circle, reach);
    if (!outline || !outline->isReached || std::ranges::any_of(rims, isOther))
        return {};
    const RimSpan own = wholeArcAt(spanOf(first, circle), outline->arcs);
    double before = wholeTurn, behind = wholeTurn;
    for (const RimSpan& arc : outline->arcs) {
        before = std::min(before, angleBetween(arc.to, own.from));
        behind = std::min(behind, angleBetween(own.to, arc.from));
    }
    return RimSpan{own.from - before / 2, own.to + behind / 2};
}
} // namespace zr::kernel
