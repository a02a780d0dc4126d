/*
 * Closes loops of edges with a patch and spans the gap between two chains of edges with a blend. A
 * patch takes the simplest way that fits its demands: a flat face, a dome, or else the kernel's
 * filling with the neighbouring faces as constraints. A blend turns both chains into equally many
 * places, draws a line of degree 5 between facing ones, and makes the poles of these lines the net
 * of a single B-spline surface. This works because lineThrough gives equal knots for equal counts
 * and ranges.
 */
#include "kernel/sheets/sheet_spans.h"

#include <algorithm>
#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepOffsetAPI_MakeFilling.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <cmath>
#include <deque>
#include <GCPnts_AbscissaPoint.hxx>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <numeric>
#include <Standard_DomainError.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TColStd_Array1OfInteger.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/areas.h"
#include "kernel/bodies/sweep_paths.h"
#include "kernel/edits/edits.h"
#include "kernel/forms/nearest_order.h"
#include "kernel/sheets/domes.h"
#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

gp_Pnt endOf(const TopoDS_Edge& edge, bool atStart)
{
    return BRep_Tool::Pnt(atStart ? TopExp::FirstVertex(edge) : TopExp::LastVertex(edge));
}

// An edge with a loose end has nothing to do with the hole.
std::vector<FaceBorder> withoutLooseEnds(std::vector<FaceBorder> borders)
{
    // An end is held by either end of another edge, or by the opposite end of its own. A full
    // circle therefore holds itself, and an end never counts as its own neighbour.
    const auto isLoose = [&](const FaceBorder& border, bool atStart) {
        const gp_Pnt end = endOf(border.edge(), atStart);
        const auto meets = [&](const FaceBorder& other) {
            const bool isOther = !other.edge().IsSame(border.edge());
            return (endOf(other.edge(), true).Distance(end) < tolerance && (isOther || !atStart)) ||
                   (endOf(other.edge(), false).Distance(end) < tolerance && (isOther || atStart));
        };
        return std::ranges::none_of(borders, meets);
    };
    // Taking away one edge may loosen the one before it, so the search starts over: a tail of
    // three edges is gone after three rounds.
    for (;;) {
        const auto loose = std::ranges::find_if(
            borders, [&](const FaceBorder& each) { return isLoose(each, true) || isLoose(each, false); });
        if (loose == borders.end())
            return borders;
        borders.erase(loose);
    }
}

TopoDS_Wire loopOf(const std::vector<TopoDS_Edge>& edges)
{
    const std::vector<TopoDS_Wire> loops = wiresOf(edges);
    if (loops.size() != 1 || !BRep_Tool::IsClosed(loops.front()))
        throw Standard_DomainError("this is no closed loop");
    return loops.front();
}

TopoDS_Shape filled(BRepOffsetAPI_MakeFilling& filling)
{
    filling.Build();
    if (!filling.IsDone())
        throw Standard_DomainError("no result");
    return filling.Shape();
}

TopoDS_Shape patchWire(const TopoDS_Wire& loop)
{
    // The flag allows planes only, so this fails for a loop that isn't flat, and the filling takes
    // over.
    if (BRepBuilderAPI_MakeFace flat(loop, true); flat.IsDone())
        return flat.Face();
    BRepOffsetAPI_MakeFilling filling;
    for (BRepTools_WireExplorer edge(loop); edge.More(); edge.Next())
        filling.Add(edge.Current(), GeomAbs_C0);
    return filled(filling);
}
} // namespace

TopoDS_Shape patchLoop(const std::vector<EdgeOfShape>& edges, Smoothness smoothness, double bulge,
                       const Curves& guides)
{
    std::vector<FaceBorder> borders;
    for (const EdgeOfShape& each : edges) {
        const TopoDS_Edge edge = edgeAt(*each.shape, each.edge);
        borders.emplace_back(edge, faceBeside(bodyOf(*each.shape), edge));
    }
    // Has to happen before the wire is built, since a dangling edge would keep the edges from
    // forming one closed loop.
    borders = withoutLooseEnds(std::move(borders));
    std::vector<TopoDS_Edge> loop;
    for (const FaceBorder& border : borders)
        loop.push_back(border.edge());
    const TopoDS_Wire wire = loopOf(loop);
    if (smoothness == Smoothness::Touches && guides.empty())
        return patchWire(wire);
    // The dome knows nothing of guides, so it is tried just without them. The bulge counts for the
    // dome alone; the filling below doesn't use it.
    if (const TopoDS_Face dome = guides.empty() ? domeOver(wire, borders, bulge) : TopoDS_Face();
        !dome.IsNull())
        return dome;
    // The kernel comes near to the second order only where the faces lie nearly flat.
    constexpr GeomAbs_Shape orders[] = {GeomAbs_C0, GeomAbs_G1, GeomAbs_G1};
    BRepOffsetAPI_MakeFilling filling;
    for (const FaceBorder& border : borders)
        filling.Add(border.edge(), border.face(), orders[static_cast<int>(smoothness)]);
    // The last argument says that a guide is no border: the surface is drawn to it but doesn't end
    // there.
    for (const TopoDS_Edge& edge : edgesOf(guides))
        filling.Add(edge, GeomAbs_C0, false);
    return filled(filling);
}

TopoDS_Shape patchLine(const Curves& line)
{
    const TopoDS_Wire loop = wireOf(line);
    if (!BRep_Tool::IsClosed(loop))
        throw Standard_DomainError("this is no closed loop");
    return patchWire(loop);
}

Handle(Geom_BSplineCurve) lineThrough(const std::vector<gp_Pnt>& points, double first, double last)
{
    const int count = static_cast<int>(points.size());
    Handle(TColgp_HArray1OfPnt) all = new TColgp_HArray1OfPnt(1, count);
    Handle(TColStd_HArray1OfReal) parameters = new TColStd_HArray1OfReal(1, count);
    for (int i = 0; i < count; ++i) {
        all->SetValue(i + 1, points[static_cast<std::size_t>(i)]);
        // The parameters are spread evenly, whatever the distances: five points from 0 to 1 get 0,
        // 0.25, 0.5, 0.75 and 1. At least two points are needed, as the divisor is one less than
        // their number.
        parameters->SetValue(i + 1, first + (last - first) * i / (count - 1));
    }
    GeomAPI_Interpolate line(all, parameters, false, 1e-12); // also where points coincide
    line.Perform();
    return line.Curve();
}

// --- Between edges ---

namespace
{
// Both chains are divided into this many steps, so each gives 33 places, and blendEdges can pair
// them by index.
constexpr int steps = 32;
using Places = std::vector<FaceBorder::Place>;

// Edges one behind the other.
class Chain
{
public:
    explicit Chain(const std::vector<EdgeOfShape>& edges)
    {
        std::vector<Link> loose;
        for (const EdgeOfShape& each : edges) {
            const TopoDS_Edge edge = edgeAt(*each.shape, each.edge);
            const FaceBorder border(edge, faceBeside(bodyOf(*each.shape), edge));
            loose.push_back({border, GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge))});
        }
        while (!loose.empty()) {
            // The edges may come in any order. Each round adds one that fits at either end of the
            // chain, the first one unconditionally, until none is left or none fits.
            const auto next = std::ranges::find_if(loose, [&](Link& link) { return join(link); });
            if (next == loose.end())
                throw Standard_DomainError("the edges don't go on into each other");
            loose.erase(next);
        }
    }

    Places places() const // at even distances
    {
        double length = 0;
        for (const Link& link : m_links)
            length += link.length;
        Places places;
        auto link = m_links.begin();
        double before = 0; // of the links that are done
        for (int i = 0; i <= steps; ++i) {
            const double at = length * i / steps;
            // Moves on once the distance lies past the current link. With links of 3 and 5, place
            // 16 of 32 lies at 4, which is a share of 0.2 of the second. The last link is never
            // left, and the share is capped at 1, because rounding may carry the final place
            // slightly beyond it.
            while (at > before + link->length && std::next(link) != m_links.end())
                before += (link++)->length;
            places.push_back(link->at(std::min((at - before) / link->length, 1.)));
        }
        return places;
    }

private:
    struct Link {
        FaceBorder border;
        double length;
        bool isBackwards = false;
        FaceBorder::Place at(double share) const { return border.at(isBackwards ? 1 - share : share); }
    };

    static bool goesOn(const Link& link, const Link& next)
    {
        constexpr double straight = 0.02;
        const FaceBorder::Place end = link.at(1), start = next.at(0);
        // Touching isn't enough: the directions away from the faces may differ by 0.02 radians,
        // about one degree, at most. The chain would otherwise turn a corner that one smooth
        // surface can't follow.
        return end.point.Distance(start.point) < tolerance && end.outwards.Angle(start.outwards) < straight;
    }

    bool join(Link& link)
    {
        // Both directions are tried, behind the chain and before it. The direction that fits is
        // kept in the copy that the chain stores.
        for (const bool isBackwards : {false, true}) {
            link.isBackwards = isBackwards;
            if (m_links.empty() || goesOn(m_links.back(), link)) {
                m_links.push_back(link);
                return true;
            }
            if (goesOn(link, m_links.front())) {
                m_links.push_front(link);
                return true;
            }
        }
        return false;
    }

    std::deque<Link> m_links;
};

// The first three poles of a line of degree 5 that leaves the place towards the other one.
void leave(const FaceBorder::Place& place, const gp_Pnt& other, const BlendEnd& end, gp_Pnt poles[3])
{
    const gp_Vec across(place.point, other);
    const double speed = 2 * end.bulge * across.Magnitude();
    const bool isStraight = end.smoothness == Smoothness::Touches;
    const gp_Vec way = isStraight ? across : place.outwards * speed;
    // For a line of degree 5, the first derivative fixes the second pole and both derivatives fix
    // the third. The bend grows with the square of the speed, so that the curvature stays the same
    // at any bulge. With a gap of 10 and a bulge of 0.5 the speed is 10, and without bend the
    // poles lie at 2 and 4 along outwards.
    const gp_Vec bend = end.smoothness == Smoothness::Curved ? place.bend * (speed * speed) : gp_Vec();
    poles[0] = place.point;
    poles[1] = place.point.Translated(way / 5);
    poles[2] = place.point.Translated(way * (2 / 5.) + bend / 20);
}

} // namespace

TopoDS_Shape blendEdges(const BlendEnd& from, const BlendEnd& to)
{
    constexpr int poleCount = 6;
    const Places start = Chain(from.edges).places(), other = Chain(to.edges).places();
    const bool isRing = other.front().point.Distance(other.back().point) < tolerance;
    // The second chain may run the other way, or around a ring from another start, so facing gets
    // it in both orders and is told whether it closes.
    const Places end = facing(start, other, {other.rbegin(), other.rend()}, isRing);
    std::vector<gp_Pnt> rows[poleCount];
    for (std::size_t i = 0; i < start.size(); ++i) {
        gp_Pnt near[3], far[3];
        leave(start[i], end[i].point, from, near);
        leave(end[i], start[i].point, to, far);
        // The far poles are counted from the other end, so they fill the rows from the last one
        // inwards, and rows 0 to 5 lead across in order.
        for (int row = 0; row < 3; ++row) {
            rows[row].push_back(near[row]);
            rows[poleCount - 1 - row].push_back(far[row]);
        }
    }
    Handle(Geom_BSplineCurve) lines[poleCount];
    // All rows have the same number of points over the same range, so their knots, multiplicities
    // and degree agree, and those of the first line can serve the whole surface.
    std::transform(rows, rows + poleCount, lines, [](const auto& row) { return lineThrough(row, 0, 1); });
    TColgp_Array2OfPnt poles(1, lines[0]->NbPoles(), 1, poleCount);
    for (int column = 0; column < poleCount; ++column)
        for (int i = 1; i <= lines[0]->NbPoles(); ++i)
            poles.SetValue(i, column + 1, lines[column]->Pole(i));
    TColStd_Array1OfReal across(1, 2);
    across(1) = 0;
    across(2) = 1;
    TColStd_Array1OfInteger ends(1, 2);
    // Two knots with multiplicity 6 at degree 5 make a single span across, which starts and ends
    // exactly at the outer rows of poles.
    ends.Init(poleCount);
    const Handle(Geom_BSplineSurface) surface =
        new Geom_BSplineSurface(poles, lines[0]->Knots(), across, lines[0]->Multiplicities(), ends,
                                lines[0]->Degree(), poleCount - 1);
    return BRepBuilderAPI_MakeFace(surface, tolerance).Face();
}
} // namespace zr::kernel
