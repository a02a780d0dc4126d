/*
 * Spans gaps with new faces: over a hole ringed by edges, over a closed line, between two chains
 * of edges, and through a net of crossing curves. A hole gets a flat or plainly filled patch if it
 * only has to touch, otherwise a dome, or failing that a filling that follows the faces around it.
 * The strip and the net are worked out as points, which lineThrough joins at evenly spread
 * parameters, so that neighbouring lines have the same knots and their poles fit into one grid.
 * Input that doesn't close, meet or join is answered with a Standard_DomainError.
 */
#include "kernel/sheet_spans.h"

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

#include "kernel/areas.h"
#include "kernel/domes.h"
#include "kernel/edits.h"
#include "kernel/face_border.h"
#include "kernel/nearest_order.h"
#include "kernel/sweeps.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

// Goes by the edge's curve and not by its orientation: a reversed edge still starts where its
// parameter is lowest.
gp_Pnt endOf(const TopoDS_Edge& edge, bool atStart)
{
    return BRep_Tool::Pnt(atStart ? TopExp::FirstVertex(edge) : TopExp::LastVertex(edge));
}

// An edge with a loose end has nothing to do with the hole.
std::vector<FaceBorder> withoutLooseEnds(std::vector<FaceBorder> borders)
{
    // An edge is compared with itself too, but only with its opposite end. So a full circle meets
    // itself and stays, while a lone open edge is loose.
    const auto isLoose = [&](const FaceBorder& border, bool atStart) {
        const gp_Pnt end = endOf(border.edge(), atStart);
        const auto meets = [&](const FaceBorder& other) {
            const bool isOther = !other.edge().IsSame(border.edge());
            return (endOf(other.edge(), true).Distance(end) < tolerance && (isOther || !atStart)) ||
                   (endOf(other.edge(), false).Distance(end) < tolerance && (isOther || atStart));
        };
        return std::ranges::none_of(borders, meets);
    };
    // Taking an edge away can loosen its neighbour, so the search begins again each time. A tail
    // of three edges on a ring goes in three rounds, from its tip inwards.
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
    // Edges that form two rings, or one that stays open, are refused, since a patch is built on a
    // single border.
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

// With a plane demanded, MakeFace fails on a loop that doesn't lie in one. The edges then go into
// a filling that only has to pass through them.
TopoDS_Shape patchWire(const TopoDS_Wire& loop)
{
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
        // The face is needed for the direction in which the patch has to leave it. An edge without
        // a face is refused here, even if the patch would only touch it.
        const TopoDS_Edge edge = edgeAt(*each.shape, each.edge);
        borders.emplace_back(edge, faceBeside(bodyOf(*each.shape), edge));
    }
    borders = withoutLooseEnds(std::move(borders));
    std::vector<TopoDS_Edge> loop;
    for (const FaceBorder& border : borders)
        loop.push_back(border.edge());
    const TopoDS_Wire wire = loopOf(loop);
    if (smoothness == Smoothness::Touches && guides.empty())
        return patchWire(wire);
    // A dome takes no guides, so it is tried only without them. It is null for a hole with
    // corners; the filling below then takes over, and bulge has no effect on it.
    if (const TopoDS_Face dome = guides.empty() ? domeOver(wire, borders, bulge) : TopoDS_Face();
        !dome.IsNull())
        return dome;
    // The kernel comes near to the second order only where the faces lie nearly flat.
    constexpr GeomAbs_Shape orders[] = {GeomAbs_C0, GeomAbs_G1, GeomAbs_G1};
    BRepOffsetAPI_MakeFilling filling;
    // The number behind smoothness picks the order, so the array has to follow the sequence of the
    // enum.
    for (const FaceBorder& border : borders)
        filling.Add(border.edge(), border.face(), orders[static_cast<int>(smoothness)]);
    // The false marks guides as lines inside the patch and not as part of its border.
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
    // Needs at least two points, as the spacing divides by count - 1. Of 33 points from 0 to 1,
    // the one at index 16 gets 0.5 wherever it lies. Lines of equal count and range therefore
    // share their knots, on which the surfaces below depend.
    const int count = static_cast<int>(points.size());
    Handle(TColgp_HArray1OfPnt) all = new TColgp_HArray1OfPnt(1, count);
    Handle(TColStd_HArray1OfReal) parameters = new TColStd_HArray1OfReal(1, count);
    for (int i = 0; i < count; ++i) {
        all->SetValue(i + 1, points[static_cast<std::size_t>(i)]);
        parameters->SetValue(i + 1, first + (last - first) * i / (count - 1));
    }
    GeomAPI_Interpolate line(all, parameters, false, 1e-12); // also where points coincide
    line.Perform();
    return line.Curve();
}

// --- Between edges ---

namespace
{
// Makes 33 places on a chain. Both sides of a blend use the same number, so that their places pair
// up.
constexpr int steps = 32;
using Places = std::vector<FaceBorder::Place>;

// Edges one behind the other.
class Chain
{
public:
    // Starts with the first edge and lets the others join at either end, whatever order they come
    // in. join already changes the chain while find_if is asking, so the accepted link has to
    // leave the loose ones before the next round, or it would join twice. There must be at least
    // one edge, as places reads the first link.
    explicit Chain(const std::vector<EdgeOfShape>& edges)
    {
        std::vector<Link> loose;
        for (const EdgeOfShape& each : edges) {
            const TopoDS_Edge edge = edgeAt(*each.shape, each.edge);
            const FaceBorder border(edge, faceBeside(bodyOf(*each.shape), edge));
            loose.push_back({border, GCPnts_AbscissaPoint::Length(BRepAdaptor_Curve(edge))});
        }
        while (!loose.empty()) {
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
            // With links of 10 and 30, place 8 lies at 10, still the end of the first link. Place
            // 9 lies at 11.25, so the first is counted off and the second is asked for the share
            // 1.25 / 30.
            while (at > before + link->length && std::next(link) != m_links.end())
                before += (link++)->length;
            // Rounding could carry the last place slightly past the end of its link.
            places.push_back(link->at(std::min((at - before) / link->length, 1.)));
        }
        return places;
    }

private:
    struct Link {
        FaceBorder border;
        double length;
        // Set by join. The share is then counted from the other end, so that all links run the
        // same way along the chain.
        bool isBackwards = false;
        FaceBorder::Place at(double share) const { return border.at(isBackwards ? 1 - share : share); }
    };

    static bool goesOn(const Link& link, const Link& next)
    {
        // Radians, a little over one degree. Touching ends aren't enough: the outward directions
        // have to agree as well, or the blend would get a crease between two links.
        constexpr double straight = 0.02;
        const FaceBorder::Place end = link.at(1), start = next.at(0);
        return end.point.Distance(start.point) < tolerance && end.outwards.Angle(start.outwards) < straight;
    }

    bool join(Link& link)
    {
        for (const bool isBackwards : {false, true}) {
            // Has to be set before the tests, because goesOn reads the link's ends through it.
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
    // way is the first derivative at the place and bend the second, from which degree 5 gives the
    // poles their fifths and twentieths. Over a gap of 10, a bulge of 0.5 makes the speed 10: the
    // second pole lies 2 along outwards, the third 4 plus the share of bend.
    const gp_Vec across(place.point, other);
    const double speed = 2 * end.bulge * across.Magnitude();
    const bool isStraight = end.smoothness == Smoothness::Touches;
    // An end that only touches heads straight for the other place. Two such ends over a gap of 10
    // have their poles at 0, 2, 4, 6, 8 and 10, which is a straight line.
    const gp_Vec way = isStraight ? across : place.outwards * speed;
    // A curvature turns into a second derivative by the square of the speed.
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
    // The two sides may run in opposite directions, so facing is given the other one both ways
    // round. After this, index i stands for the same rib on both sides.
    const Places end = facing(start, other, {other.rbegin(), other.rend()}, isRing);
    std::vector<gp_Pnt> rows[poleCount];
    for (std::size_t i = 0; i < start.size(); ++i) {
        gp_Pnt near[3], far[3];
        leave(start[i], end[i].point, from, near);
        leave(end[i], start[i].point, to, far);
        for (int row = 0; row < 3; ++row) {
            rows[row].push_back(near[row]);
            // The far poles are filled in from the back: far[0] goes to row 5, far[1] to 4, far[2]
            // to 3.
            rows[poleCount - 1 - row].push_back(far[row]);
        }
    }
    Handle(Geom_BSplineCurve) lines[poleCount];
    std::transform(rows, rows + poleCount, lines, [](const auto& row) { return lineThrough(row, 0, 1); });
    // The six lines have equal counts and ranges, so the knots, multiplicities and degree of the
    // first hold for them all.
    TColgp_Array2OfPnt poles(1, lines[0]->NbPoles(), 1, poleCount);
    for (int column = 0; column < poleCount; ++column)
        for (int i = 1; i <= lines[0]->NbPoles(); ++i)
            poles.SetValue(i, column + 1, lines[column]->Pole(i));
    TColStd_Array1OfReal across(1, 2);
    // Across the strip there is one span of degree 5. Knots of multiplicity 6 at both ends make
    // its six poles those of a Bézier curve, as leave assumes.
    across(1) = 0;
    across(2) = 1;
    TColStd_Array1OfInteger ends(1, 2);
    ends.Init(poleCount);
    const Handle(Geom_BSplineSurface) surface =
        new Geom_BSplineSurface(poles, lines[0]->Knots(), across, lines[0]->Multiplicities(), ends,
                                lines[0]->Degree(), poleCount - 1);
    return BRepBuilderAPI_MakeFace(surface, tolerance).Face();
}

// --- Through a net of curves ---

namespace
{
Handle(Geom_BSplineCurve) oneCurve(const Curves& line)
{
    GeomConvert_CompCurveToBSplineCurve whole;
    for (BRepTools_WireExplorer edge(wireOf(line)); edge.More(); edge.Next()) {
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge.Current(), first, last);
        if (!whole.Add(new Geom_TrimmedCurve(curve, first, last), tolerance))
            throw Standard_DomainError("the line has gaps");
    }
    if (whole.BSplineCurve()->IsClosed())
        throw Standard_DomainError("the line is closed");
    return whole.BSplineCurve();
}

double parameterOf(const BRepExtrema_DistShapeShape& gap, const TopoDS_Edge& edge)
{
    double parameter = 0;
    // The nearest point can be an end of the edge. It is then reported as a vertex without a
    // parameter, which has to be looked up. The edge must be the first shape of gap.
    if (gap.SupportTypeShape1(1) == BRepExtrema_IsOnEdge)
        gap.ParOnEdgeS1(1, parameter);
    else
        parameter = BRep_Tool::Parameter(TopoDS::Vertex(gap.SupportOnShape1(1)), edge);
    return parameter;
}

double crossingOn(const Handle(Geom_BSplineCurve) & curve, const Handle(Geom_BSplineCurve) & other)
{
    // Wider than the tolerance above: curves that miss each other by this much still count as
    // crossing. Of several equally near places the first solution is taken.
    constexpr double gapOfNet = 1e-4;
    const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(curve);
    const BRepExtrema_DistShapeShape gap(edge, BRepBuilderAPI_MakeEdge(other).Edge());
    if (!gap.IsDone() || gap.Value() > gapOfNet)
        throw Standard_DomainError("the curves don't meet");
    return parameterOf(gap, edge);
}

struct NetLine {
    Handle(Geom_BSplineCurve) curve;
    // Entry i belongs to line i of the other direction, so neither list may be sorted again
    // afterwards. The values may fall instead of rise, as a line can run against its neighbours.
    std::vector<double> crossings; // parameters where those of the other direction cross it, in their order
};

std::vector<NetLine> netLines(const std::vector<Curves>& lines)
{
    std::vector<NetLine> net;
    for (const Curves& line : lines)
        net.push_back({oneCurve(line), {}});
    return net;
}

// As the other direction's first line meets them.
void sortAlong(std::vector<NetLine>& net, const NetLine& guide)
{
    std::ranges::sort(net, {}, [&](const NetLine& each) { return crossingOn(guide.curve, each.curve); });
}

void findCrossings(std::vector<NetLine>& net, const std::vector<NetLine>& others)
{
    for (NetLine& line : net)
        for (const NetLine& other : others)
            line.crossings.push_back(crossingOn(line.curve, other.curve));
}

// How much each of the lines counts at a place between them: 1 at its own, 0 at the others, smooth between.
// The place is 0 at the first and 1 at the last.
std::vector<double> weightsAt(double place, std::size_t count)
{
    std::vector<double> weights(count, 0);
    const double at = place * static_cast<double>(count - 1);
    // Keeps place 1 in the last span: with 3 lines, at is 2, i stays 1 and t becomes 1. The count
    // has to be at least 2.
    const std::size_t i = std::min(static_cast<std::size_t>(at), count - 2);
    const double t = at - static_cast<double>(i), square = t * t, cube = square * t;
    const double leaves = cube - 2 * square + t, comes = cube - square; // what the slopes at both ends add
    // For place 0.25 among 3 lines, t is 0.5 and the two near lines begin with 0.5 each. The
    // slopes turn this into 0.4375, 0.625 and -0.0625. The sum stays 1, as a slope gives one line
    // what it takes from another.
    weights[i] += 2 * cube - 3 * square + 1;
    weights[i + 1] += 3 * square - 2 * cube;
    const auto addSlope = [&](std::size_t node, double share) {
        // A slope is taken from the neighbours on both sides; an outermost line has only one and
        // uses itself as the other.
        const std::size_t before = node == 0 ? 0 : node - 1, after = std::min(node + 1, count - 1);
        const double span = static_cast<double>(after - before);
        weights[after] += share / span;
        weights[before] -= share / span;
    };
    addSlope(i, leaves);
    addSlope(i + 1, comes);
    return weights;
}

// A line's point where the others' places are counted from 0 to 1.
gp_XYZ pointOn(const NetLine& line, const std::vector<double>& weights)
{
    // Negative weights can push the blended parameter past the end of the curve, hence the clamp.
    const double parameter = std::inner_product(weights.begin(), weights.end(), line.crossings.begin(), 0.);
    return line.curve->Value(std::clamp(parameter, line.curve->FirstParameter(), line.curve->LastParameter()))
        .XYZ();
}

// Through both directions at once: what both say at the crossings would count once too often.
gp_Pnt pointInNet(const std::vector<NetLine>& rows, const std::vector<NetLine>& columns,
                  const std::vector<double>& ofRows, const std::vector<double>& ofColumns)
{
    // On a row of the net, the columns contribute just its crossings, which the subtraction takes
    // away again, so the row's own point is left, as exactly as the curves meet.
    gp_XYZ point(0, 0, 0);
    for (std::size_t column = 0; column < columns.size(); ++column)
        point += pointOn(columns[column], ofRows) * ofColumns[column];
    for (std::size_t row = 0; row < rows.size(); ++row) {
        point += pointOn(rows[row], ofColumns) * ofRows[row];
        for (std::size_t column = 0; column < columns.size(); ++column)
            point -=
                rows[row].curve->Value(rows[row].crossings[column]).XYZ() * (ofRows[row] * ofColumns[column]);
    }
    return gp_Pnt(point);
}

// Interpolates each row, then the poles of equal index across the rows, so that the surface passes
// through the points given. Rows must be equally long, or their poles wouldn't line up.
Handle(Geom_BSplineSurface) surfaceThrough(const std::vector<std::vector<gp_Pnt>>& rows)
{
    std::vector<std::vector<gp_Pnt>> columns; // of poles
    Handle(Geom_BSplineCurve) along, across;
    for (const std::vector<gp_Pnt>& row : rows) {
        along = lineThrough(row, 0, 1);
        columns.resize(static_cast<std::size_t>(along->NbPoles()));
        for (int i = 0; i < along->NbPoles(); ++i)
            columns[static_cast<std::size_t>(i)].push_back(along->Pole(i + 1));
    }
    std::vector<Handle(Geom_BSplineCurve)> lines;
    for (const std::vector<gp_Pnt>& column : columns)
        lines.push_back(lineThrough(column, 0, 1));
    across = lines.front();
    TColgp_Array2OfPnt poles(1, along->NbPoles(), 1, across->NbPoles());
    for (int i = 1; i <= along->NbPoles(); ++i)
        for (int j = 1; j <= across->NbPoles(); ++j)
            poles.SetValue(i, j, lines[static_cast<std::size_t>(i - 1)]->Pole(j));
    return new Geom_BSplineSurface(poles, along->Knots(), across->Knots(), along->Multiplicities(),
                                   across->Multiplicities(), along->Degree(), across->Degree());
}
} // namespace

TopoDS_Shape netOf(const std::vector<Curves>& along, const std::vector<Curves>& across)
{
    std::vector<NetLine> rows = netLines(along), columns = netLines(across);
    // The order matters: crossings are stored by position, so both directions have to be sorted
    // before they are looked up.
    sortAlong(rows, columns.front());
    sortAlong(columns, rows.front());
    findCrossings(rows, columns);
    findCrossings(columns, rows);
    // Twelve steps from line to line put the net's lines on samples: three columns give a width of
    // 24 and lie at 0, 12 and 24. Each direction needs two lines, as width and height are divisors
    // below.
    const auto places = [](std::size_t lines) { return static_cast<int>(lines - 1) * 12; };
    const int width = places(columns.size()), height = places(rows.size());
    std::vector<std::vector<gp_Pnt>> points;
    for (int y = 0; y <= height; ++y) {
        const std::vector<double> ofRows = weightsAt(double(y) / height, rows.size());
        points.emplace_back();
        for (int x = 0; x <= width; ++x)
            points.back().push_back(
                pointInNet(rows, columns, ofRows, weightsAt(double(x) / width, columns.size())));
    }
    return BRepBuilderAPI_MakeFace(surfaceThrough(points), tolerance).Face();
}
} // namespace zr::kernel
