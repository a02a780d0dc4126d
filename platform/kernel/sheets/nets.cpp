/*
 * Lays one surface through a net of curves in two directions and can make its sides go on smoothly
 * from faces beside them. netOf turns each line into one spline, sorts both directions, and only
 * then notes where the lines cross, since the crossings are found by their place in that order.
 * pointInNet blends the lines into a point at any place, and netOf samples a grid of these. Each
 * Border then moves the samples near its side, and surfaceThrough fits the face through the
 * result. Lines that have gaps, are closed or don't meet throw Standard_DomainError.
 */
#include "kernel/sheets/nets.h"

#include <algorithm>
#include <array>
#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <cmath>
#include <functional>
#include <Geom_BSplineCurve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomConvert_CompCurveToBSplineCurve.hxx>
#include <memory>
#include <numeric>
#include <ShapeAnalysis_Curve.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TopoDS.hxx>

#include "kernel/bodies/sweep_paths.h"
#include "kernel/edits/edits.h"
#include "kernel/sheets/face_border.h"
#include "kernel/sheets/sheet_spans.h"

namespace zr::kernel
{
// Lines of the net may miss each other by a hundred times what the pieces of one line may.
constexpr double tolerance = 1e-6, gapOfNet = 1e-4;

namespace
{
Handle(Geom_BSplineCurve) oneCurve(const Curves& line)
{
    GeomConvert_CompCurveToBSplineCurve whole;
    // The explorer goes from edge to edge as they connect, which Add needs to join each piece to
    // the last.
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

// The edge must be the first shape of the measurement. When the nearest place is one of its ends,
// the library reports a vertex instead of the edge, and the parameter is asked of that vertex.
double parameterOf(const BRepExtrema_DistShapeShape& gap, const TopoDS_Edge& edge)
{
    double parameter = 0;
    if (gap.SupportTypeShape1(1) == BRepExtrema_IsOnEdge)
        gap.ParOnEdgeS1(1, parameter);
    else
        parameter = BRep_Tool::Parameter(TopoDS::Vertex(gap.SupportOnShape1(1)), edge);
    return parameter;
}

// The parameter is that of the first curve. If the two come equally near in several places, the
// first one found counts.
double crossingOn(const Handle(Geom_BSplineCurve) & curve, const Handle(Geom_BSplineCurve) & other)
{
    const TopoDS_Edge edge = BRepBuilderAPI_MakeEdge(curve);
    const BRepExtrema_DistShapeShape gap(edge, BRepBuilderAPI_MakeEdge(other).Edge());
    if (!gap.IsDone() || gap.Value() > gapOfNet)
        throw Standard_DomainError("the curves don't meet");
    return parameterOf(gap, edge);
}

// One curve of the net. The crossings stay empty until both directions are sorted.
struct NetLine {
    Handle(Geom_BSplineCurve) curve;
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
    // Needs at least two lines, as count - 2 would wrap round below that. With three lines and a
    // place of 0.25, at is 0.5, i is 0 and t is 0.5, and the weights come out as 0.4375, 0.625 and
    // -0.0625. They add up to 1 at each place, though single ones may be negative.
    std::vector<double> weights(count, 0);
    const double at = place * static_cast<double>(count - 1);
    // At the last line this stays in the span before it with t = 1, so that i + 1 is still a line.
    const std::size_t i = std::min(static_cast<std::size_t>(at), count - 2);
    const double t = at - static_cast<double>(i), square = t * t, cube = square * t;
    const double leaves = cube - 2 * square + t, comes = cube - square; // what the slopes at both ends add
    weights[i] += 2 * cube - 3 * square + 1;
    weights[i + 1] += 3 * square - 2 * cube;
    // The slope at a line is that between its two neighbours; at the first and last line, that to
    // the only one. What one gains the other loses, so the sum isn't changed.
    const auto addSlope = [&](std::size_t node, double share) {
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
    // Blends the parameters of the crossings, not points, so the result stays on the curve.
    // Negative weights can carry it past an end, hence the clamp.
    const double parameter = std::inner_product(weights.begin(), weights.end(), line.crossings.begin(), 0.);
    return line.curve->Value(std::clamp(parameter, line.curve->FirstParameter(), line.curve->LastParameter()))
        .XYZ();
}

// Through both directions at once: what both say at the crossings would count once too often.
gp_Pnt pointInNet(const std::vector<NetLine>& rows, const std::vector<NetLine>& columns,
                  const std::vector<double>& ofRows, const std::vector<double>& ofColumns)
{
    // On a row only that row counts, with 1. The columns then give just the crossings on it, which
    // the last sum takes away again, and the row's own point is left. So the surface runs through
    // its lines as closely as they meet.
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

// Fits each row first, then fits curves through the first poles of all rows, the second ones and
// so on; their poles are those of the surface. All rows need the same number of points and the
// same knots, since only the last row's knots are kept. U runs along the rows, V across them.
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

// --- Beside faces ---

namespace
{
// Both as shares of the whole: along a side of the net, and from there inwards.
using PointAt = std::function<gp_Pnt(double along, double inwards)>;

// How a side leaves the surface's own way to go on from the face there. The lines that cross it stay, and so
// does all behind the first one beside it.
class Border
{
public:
    // Null: the edge lies elsewhere.
    static std::unique_ptr<Border> make(const BlendEnd& end, const PointAt& pointAt, std::size_t crossings,
                                        std::size_t lines)
    {
        // Only the first edge of the end is looked at.
        const EdgeOfShape& given = end.edges.front();
        const TopoDS_Edge edge = edgeAt(*given.shape, given.edge);
        auto border = std::unique_ptr<Border>(new Border({edge, faceBeside(bodyOf(*given.shape), edge)},
                                                         end.smoothness, pointAt, crossings, lines));
        // The side belongs to the edge if it comes within 1e-4 of it at three places. They avoid
        // the corners, where other edges meet it too.
        const bool isThere = std::ranges::all_of(std::array{0.1, 0.5, 0.9}, [&](double along) {
            return border->placeAt(pointAt(along, 0)).point.Distance(pointAt(along, 0)) < gapOfNet;
        });
        return isThere ? std::move(border) : nullptr;
    }

    struct Lead {
        gp_Vec slope, bend; // that the surface lacks at the side
    };
    Lead leadAt(double along) const
    {
        Lead lead = ownLeadAt(along);
        constexpr double reach = 0.25; // of a line that leaves the face at an angle, to the next one
        const double place = along * static_cast<double>(m_atCrossings.size() - 1);
        const auto line = static_cast<std::size_t>(std::lround(place));
        const double share = std::abs(place - static_cast<double>(line)) / reach, rest = 1 - share;
        if (share >= 1)
            return lead;
        const double weight = rest * rest * (1 + 2 * share);
        lead.slope -= m_atCrossings[line].slope * weight;
        lead.bend -= m_atCrossings[line].bend * weight;
        return lead;
    }

    // At the side the offset is 0, its slope is lead.slope and its bend is lead.bend less 4 /
    // m_depth times the slope, which ownLeadAt allows for. At the next line both value and slope
    // are back to 0, so no step or kink is left there.
    gp_Vec offsetAt(const Lead& lead, double inwards) const
    {
        const double share = inwards / m_depth, rest = 1 - share;
        if (share >= 1)
            return {};
        return lead.slope * (inwards * rest * rest) +
               lead.bend * (inwards * inwards / 2 * rest * rest * rest);
    }

private:
    // With three lines the depth is 0.5. The leads are worked out last, as ownLeadAt reads the
    // other members.
    Border(FaceBorder face, Smoothness smoothness, PointAt pointAt, std::size_t crossings, std::size_t lines)
        : m_face(std::move(face)), m_smoothness(smoothness), m_pointAt(std::move(pointAt)),
          m_depth(1. / static_cast<double>(lines - 1))
    {
        for (std::size_t i = 0; i < crossings; ++i)
            m_atCrossings.push_back(ownLeadAt(static_cast<double>(i) / static_cast<double>(crossings - 1)));
    }

    // The share found on the curve in space is used for the curve in the face, which relies on
    // both running alike in their parameters.
    FaceBorder::Place placeAt(const gp_Pnt& point) const
    {
        double first = 0, last = 0, parameter = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(m_face.edge(), first, last);
        gp_Pnt foot;
        ShapeAnalysis_Curve().Project(curve, point, tolerance, foot, parameter, first, last);
        return m_face.at((parameter - first) / (last - first));
    }

    // Only what leads out of the face counts: how fast the surface goes on there is its own affair.
    Lead ownLeadAt(double along) const
    {
        const double step = m_depth / 100;
        const gp_Pnt start = m_pointAt(along, 0);
        const gp_Vec near(start, m_pointAt(along, step)), far(start, m_pointAt(along, 2 * step));
        // Slope and bend at the side from points at one and two steps inwards, exact for a
        // parabola: x * x gives near = step², far = 4 * step², so a slope of 0 and a bend of 2.
        const gp_Vec slope = (near * 4 - far) / (2 * step), bend = (far - near * 2) / (step * step);
        const FaceBorder::Place place = placeAt(start);
        const gp_Vec& normal = place.normal;
        // The normal part of the slope has to go for the surface to touch the face's tangent
        // plane. The speed is how fast it leaves the face.
        const double lacks = -slope.Dot(normal), speed = slope.Dot(place.outwards);
        if (m_smoothness != Smoothness::Curved)
            return {normal * lacks, {}};
        const double bendOfSlope = -4 * lacks / m_depth; // what the offset above brings along
        // The face's bend is for a step of 1, so it grows with the square of the speed. What the
        // surface already bends, and what the slope's offset adds, is taken off.
        return {normal * lacks,
                normal * (place.bend.Dot(normal) * speed * speed - bend.Dot(normal) - bendOfSlope)};
    }

    const FaceBorder m_face;
    const Smoothness m_smoothness;
    // Refers to the lines inside netOf, so a Border must not outlive that call.
    const PointAt m_pointAt;
    const double m_depth; // as far as the next line
    std::vector<Lead> m_atCrossings;
};
} // namespace

TopoDS_Shape netOf(const std::vector<Curves>& along, const std::vector<Curves>& across,
                   const std::vector<BlendEnd>& edges)
{
    std::vector<NetLine> rows = netLines(along), columns = netLines(across);
    // Rows are put in order along the first column as given, then columns along what is now the
    // first row. findCrossings has to come after both.
    sortAlong(rows, columns.front());
    sortAlong(columns, rows.front());
    findCrossings(rows, columns);
    findCrossings(columns, rows);
    const auto pointAt = [&](double x, double y) {
        return pointInNet(rows, columns, weightsAt(y, rows.size()), weightsAt(x, columns.size()));
    };
    // The sides along the first row, the last row, the first column and the last column. Each is
    // seen from its edge, so that Border needs no cases of its own.
    const PointAt sides[] = {[=](double a, double in) { return pointAt(a, in); },
                             [=](double a, double in) { return pointAt(a, 1 - in); },
                             [=](double a, double in) { return pointAt(in, a); },
                             [=](double a, double in) { return pointAt(1 - in, a); }};
    std::unique_ptr<Border> borders[std::size(sides)];
    // A side takes the first end that lies along it and stays null if there is none. Ends that
    // only touch need no change.
    for (std::size_t i = 0; i < std::size(sides); ++i)
        for (const BlendEnd& end : edges)
            if (!borders[i] && end.smoothness != Smoothness::Touches)
                borders[i] = i < 2 ? Border::make(end, sides[i], columns.size(), rows.size())
                                   : Border::make(end, sides[i], rows.size(), columns.size());

    // Points per span, so that each line falls on samples of its own: three columns give 24 steps,
    // with the middle one at 12. Beside faces they are twice as dense, as the offsets change
    // within one span.
    const auto places = [&](std::size_t lines) {
        constexpr int usual = 12, besideFaces = 24;
        return static_cast<int>(lines - 1) * (edges.empty() ? usual : besideFaces);
    };
    const int width = places(columns.size()), height = places(rows.size());
    std::vector<std::vector<gp_Pnt>> points;
    for (int y = 0; y <= height; ++y) {
        points.emplace_back();
        for (int x = 0; x <= width; ++x)
            points.back().push_back(pointAt(double(x) / width, double(y) / height));
    }
    // The leads come from the net itself and not from moved points, so the order of the sides
    // doesn't matter and offsets near a corner add up.
    for (std::size_t i = 0; i < std::size(sides); ++i) {
        const bool isRow = i < 2, isFar = i % 2 == 1;
        const int length = isRow ? width : height, depth = isRow ? height : width;
        for (int a = 0; borders[i] && a <= length; ++a) {
            const Border::Lead lead = borders[i]->leadAt(double(a) / length);
            for (int in = 0; in <= depth; ++in) {
                // Counted from the far end for the last row and column, as inwards is the other
                // way there.
                const int across = isFar ? depth - in : in;
                gp_Pnt& point = isRow ? points[std::size_t(across)][std::size_t(a)]
                                      : points[std::size_t(a)][std::size_t(across)];
                point.Translate(borders[i]->offsetAt(lead, double(in) / depth));
            }
        }
    }
    return BRepBuilderAPI_MakeFace(surfaceThrough(points), tolerance).Face();
}
} // namespace zr::kernel
