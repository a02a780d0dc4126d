/*
 * Builds a dome over a hole as one spline surface through a grid of points. The border is walked
 * once round and sampled together with the outward directions of its faces. From each sample a
 * curve rises in that direction and arrives level at a common tip, whose height follows from bulge
 * and the mean radius. If the border has corners or an edge without a match, the result is a null
 * face and the caller has to patch the hole otherwise.
 */
#include "kernel/sheets/domes.h"

#include <algorithm>
#include <numbers>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <TopExp.hxx>

#include "kernel/forms/grid_spline.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// All round the hole, the first place again at the end.
std::vector<FaceBorder::Place> placesRound(const TopoDS_Wire& hole, const std::vector<FaceBorder>& borders)
{
    constexpr int pieces = 48; // of each edge
    std::vector<FaceBorder::Place> places;
    for (BRepTools_WireExplorer edge(hole); edge.More(); edge.Next()) {
        const auto border = std::ranges::find_if(
            borders, [&](const FaceBorder& each) { return each.edge().IsSame(edge.Current()); });
        if (border == borders.end())
            return {};
        std::vector<FaceBorder::Place> own;
        for (int i = 0; i <= pieces; ++i)
            own.push_back(border->at(static_cast<double>(i) / pieces));
        const gp_Pnt start = BRep_Tool::Pnt(edge.CurrentVertex());
        // A border may run against the wire, so its places are turned to begin at the vertex where
        // the wire enters the edge.
        if (own.front().point.Distance(start) > own.back().point.Distance(start))
            std::ranges::reverse(own);
        // Each further edge leaves out its first place, which the one before has already added.
        // Four edges give 49 + 3 * 48 = 193 places.
        places.insert(places.end(), own.begin() + (places.empty() ? 0 : 1), own.end());
    }
    return places;
}

bool hasCorners(const std::vector<FaceBorder::Place>& places)
{
    // About 23 degrees. A single round edge in a flat plate turns by only 360 / 48 = 7.5 degrees
    // from place to place and passes.
    constexpr double smooth = 0.4; // radians from place to place
    for (std::size_t i = 1; i < places.size(); ++i)
        if (places[i].outwards.Angle(places[i - 1].outwards) > smooth)
            return true;
    // Compares both ends of the walk, where a corner at the wire's first vertex would show. No
    // places at all, as after an edge without a border, count as corners too.
    return places.empty() || places.front().outwards.Angle(places.back().outwards) > smooth;
}
} // namespace

TopoDS_Face domeOver(const TopoDS_Wire& hole, const std::vector<FaceBorder>& borders, double bulge)
{
    constexpr int rings = 17;
    const std::vector<FaceBorder::Place> places = placesRound(hole, borders);
    if (hasCorners(places))
        return {};
    const int count = static_cast<int>(places.size());
    gp_XYZ sum, up;
    // Starts at 1 because the first place comes again at the end and would count twice in the
    // means.
    for (int i = 1; i < count; ++i) {
        sum += places[static_cast<std::size_t>(i)].point.XYZ();
        up += places[static_cast<std::size_t>(i)].outwards.XYZ();
    }
    const gp_Pnt centre(sum / (count - 1));
    const gp_Vec lift(up / (count - 1)); // 1 long where the faces stand upright on the hole
    double radius = 0;
    for (int i = 1; i < count; ++i)
        radius += centre.Distance(places[static_cast<std::size_t>(i)].point) / (count - 1);
    // With a bulge of 0.5 a round hole in an upright tube gets half a ball.
    const double quarterOfCircle = 4 * (std::numbers::sqrt2 - 1);
    const double reach = 2 * bulge * radius * quarterOfCircle;
    const gp_Pnt tip = centre.Translated(lift * (2 * bulge * radius));
    TColgp_Array2OfPnt points(1, count, 1, rings);
    for (int i = 1; i <= count; ++i) {
        const FaceBorder::Place& place = places[static_cast<std::size_t>(i - 1)];
        gp_Vec inwards(place.point, centre);
        // Takes out the part along lift, so that the curves reach the tip level and it gets no
        // point. In a flat plate the outward directions cancel out, and there is no lift to divide
        // by.
        if (lift.Magnitude() > tolerance)
            inwards -= lift * (inwards.Dot(lift) / lift.SquareMagnitude());
        for (int ring = 1; ring <= rings; ++ring) {
            // s runs from 0 at the border to 1 at the tip. With radius 10 and bulge 0.5, reach is
            // 16.57, and s = 0.5 lies 7.07 out and 7.07 up, which is on the ball.
            const double s = (ring - 1.) / (rings - 1), s2 = s * s, s3 = s2 * s;
            const gp_XYZ at = place.point.XYZ() * (2 * s3 - 3 * s2 + 1) +
                              place.outwards.XYZ() * (reach * (s3 - 2 * s2 + s)) +
                              tip.XYZ() * (3 * s2 - 2 * s3) +
                              inwards.Normalized().XYZ() * (reach * (s3 - s2));
            points(i, ring) = gp_Pnt(at);
        }
    }
    return BRepBuilderAPI_MakeFace(surfaceThrough(points, SplineAxis(count, 3), SplineAxis(rings, 3)),
                                   tolerance)
        .Face();
}
} // namespace zr::kernel
