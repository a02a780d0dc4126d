/*
 * Cuts a tube-like spline face, closed by a seam and with one edge at each end, into a regular
 * grid of triangles. Columns run round the face at u's taken from a neighbour's triangles where
 * there are any; rows run along it as close as its bends need. The end rows use the neighbours'
 * own points, so the facets meet without gaps. mayHaveGrid tells which faces qualify, and
 * cutIntoGrid relies on that: it takes the surface for a spline and both end edges for given.
 */
#include "kernel/grid_facets.h"

#include <algorithm>
#include <cmath>

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepGProp_Face.hxx>
#include <BRepTools.hxx>
#include <GCPnts_TangentialDeflection.hxx>
#include <Geom2d_Curve.hxx>
#include <Geom_BSplineSurface.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Poly_PolygonOnTriangulation.hxx>
#include <Poly_Triangulation.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>

namespace zr::kernel
{
namespace
{
constexpr double near = 1e-6;

struct Place {
    double u;
    gp_Pnt point;
};
using Ring = std::vector<Place>; // round the face, at one of its ends

struct Ends {
    TopoDS_Edge first, last; // where v begins and ends; null: the face is no such one
};

// A seam, and one edge at each end.
Ends endsOf(const TopoDS_Face& face)
{
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    Ends ends;
    int seams = 0, others = 0;
    for (TopExp_Explorer each(face, TopAbs_EDGE); each.More(); each.Next()) {
        const TopoDS_Edge& edge = TopoDS::Edge(each.Current());
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, face, first, last);
        // A degenerated edge, as at a pole, is no ring that could be cut into columns.
        if (flat.IsNull() || BRep_Tool::Degenerated(edge))
            return {};
        const gp_Pnt2d from = flat->Value(first), middle = flat->Value((first + last) / 2),
                       to = flat->Value(last);
        const auto isLevel = [&](double v) {
            return std::max({std::fabs(from.Y() - v), std::fabs(middle.Y() - v), std::fabs(to.Y() - v)}) <
                   near;
        };
        // The seam runs along v, with the same u at both ends. The explorer meets it twice, once
        // in each direction, hence the two seams asked for below.
        if (BRep_Tool::IsClosed(edge, face) && std::fabs(from.X() - to.X()) < near)
            ++seams;
        else if (isLevel(vLow) && ends.first.IsNull())
            ends.first = edge;
        else if (isLevel(vHigh) && ends.last.IsNull())
            ends.last = edge;
        else
            ++others;
    }
    // Anything besides, such as a hole or an end made of two edges, makes both ends null.
    return seams == 2 && others == 0 && !ends.first.IsNull() && !ends.last.IsNull() ? ends : Ends();
}

// The places that a face beside has along the edge. Empty: none has any.
Ring ringBeside(const TopoDS_Face& face, const TopoDS_Edge& edge, const std::vector<TopoDS_Face>& others)
{
    double first = 0, last = 0;
    const Handle(Geom2d_Curve) flat = BRep_Tool::CurveOnSurface(edge, face, first, last);
    Ring ring;
    for (const TopoDS_Face& other : others) {
        TopLoc_Location place;
        const Handle(Poly_Triangulation) triangles = BRep_Tool::Triangulation(other, place);
        const Handle(Poly_PolygonOnTriangulation) line =
            triangles.IsNull() ? nullptr : BRep_Tool::PolygonOnTriangulation(edge, triangles, place);
        // A neighbour without triangles, or whose line has no parameters, can't tell the u's, so
        // the next one is tried.
        if (line.IsNull() || !line->HasParameters())
            continue;
        // The parameter belongs to the shared edge, so this face's own flat curve turns it into a
        // u here, while the point comes from the neighbour.
        for (int i = 1; i <= line->NbNodes(); ++i)
            ring.push_back(
                {flat->Value(line->Parameter(i)).X(), triangles->Node(line->Node(i)).Transformed(place)});
        break;
    }
    // The edge may run against u, but columns are counted with growing u and fit() compares place
    // by place.
    std::ranges::sort(ring, {}, &Place::u);
    return ring;
}

Ring ownRing(const BRepAdaptor_Surface& surface, double v, const std::vector<double>& around)
{
    Ring ring;
    for (const double u : around)
        ring.push_back({u, surface.Value(u, v)});
    return ring;
}

std::vector<double> stepsAlong(const Handle(Geom_Curve) & line, double first, double last,
                               const IMeshTools_Parameters& fineness)
{
    const GeomAdaptor_Curve curve(line, first, last);
    constexpr double slack = 4; // else the steps are half as long as they may be
    const GCPnts_TangentialDeflection steps(curve, fineness.Angle, fineness.Deflection * slack);
    std::vector<double> parameters;
    for (int i = 1; i <= steps.NbPoints(); ++i)
        parameters.push_back(steps.Parameter(i));
    return parameters;
}

bool fit(const Ring& a, const Ring& b)
{
    // First and last place are the same point at the seam, so four places are three round the
    // face, the fewest that enclose anything. Rings of different length never fit.
    return a.size() > 3 && std::ranges::equal(a, b, [](const auto& one, const auto& other) {
               return std::fabs(one.u - other.u) < near;
           });
}
} // namespace

bool mayHaveGrid(const TopoDS_Face& face)
{
    constexpr int most = 500; // control points of those that the kernel does as fast
    const BRepAdaptor_Surface surface(face);
    // A net of 20 by 30 control points, 600, qualifies; one of 10 by 50 is not above 500 and does
    // not.
    return surface.GetType() == GeomAbs_BSplineSurface && surface.NbUPoles() * surface.NbVPoles() > most &&
           !endsOf(TopoDS::Face(face.Oriented(TopAbs_FORWARD))).first.IsNull();
}

// Gives false, with nothing added, where the two rings don't fit. Corner numbers start from 0, so
// made must come without points.
bool cutIntoGrid(const TopoDS_Face& oriented, const std::vector<TopoDS_Face>& others,
                 const IMeshTools_Parameters& fineness, Facets::Face& made)
{
    const TopoDS_Face face = TopoDS::Face(oriented.Oriented(TopAbs_FORWARD));
    const BRepAdaptor_Surface surface(face);
    const Handle(Geom_BSplineSurface) net = surface.BSpline();
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    const Ends ends = endsOf(face);
    Ring start = ringBeside(face, ends.first, others), end = ringBeside(face, ends.last, others);
    std::vector<double> around;
    // The start leads if its neighbour has places, else the end. Only if neither has any are the
    // steps measured on the face itself.
    for (const Place& each : start.empty() ? end : start)
        around.push_back(each.u);
    if (around.empty())
        around = stepsAlong(net->VIso(vLow), uLow, uHigh, fineness);
    if (start.empty())
        start = ownRing(surface, vLow, around);
    if (end.empty())
        end = ownRing(surface, vHigh, around);
    // Two neighbours cut separately may have different u's. Rows then couldn't run straight from
    // one ring to the other.
    if (!fit(start, end))
        return false;
    std::vector<double> along; // where the face is bent most
    // The line with the most steps of four round the face sets the rows for all columns, so that
    // the grid stays regular.
    for (const double share : {0., 0.25, 0.5, 0.75})
        if (std::vector<double> steps =
                stepsAlong(net->UIso(uLow + (uHigh - uLow) * share), vLow, vHigh, fineness);
            steps.size() > along.size())
            along = std::move(steps);

    // Made from the face as oriented, not the forward one, so that its normals already point
    // outwards for a reversed face.
    const BRepGProp_Face sides(oriented);
    const int columns = static_cast<int>(around.size()), rows = static_cast<int>(along.size());
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column) {
            const auto i = static_cast<std::size_t>(column);
            gp_Pnt point;
            gp_Vec normal;
            sides.Normal(around[i], along[static_cast<std::size_t>(row)], point, normal);
            // The neighbour's point may lie slightly off this surface, but taking it keeps the
            // border closed. The normal remains the face's own.
            if (row == 0 || row == rows - 1)
                point = (row == 0 ? start : end)[i].point;
            // The first point of the row is repeated exactly, so no crack opens there. With 5
            // columns i is 4, and 4 points of this row are in, so size - 4 is its first.
            if (column == columns - 1) // the seam
                made.points.push_back(made.points[made.points.size() - i]);
            else
                made.points.emplace_back(point.X(), point.Y(), point.Z());
            made.normals.push_back(ZrGeVector3d(normal.X(), normal.Y(), normal.Z()).normal());
        }
    const bool isTurned = oriented.Orientation() == TopAbs_REVERSED;
    for (int row = 0; row + 1 < rows; ++row)
        for (int column = 0; column + 1 < columns; ++column) {
            const int a = row * columns + column, b = a + 1, c = b + columns, d = a + columns;
            // With 5 columns, row 1 and column 2 give a = 7, b = 8, c = 13, d = 12, hence the
            // triangles 7 8 13 and 7 13 12. A reversed face gets 7 13 8 and 7 12 13, so that they
            // wind to match its normals.
            const int corners[] = {a, b, c, a, c, d}, turned[] = {a, c, b, a, d, c};
            made.triangles.insert(made.triangles.end(), isTurned ? std::begin(turned) : std::begin(corners),
                                  isTurned ? std::end(turned) : std::end(corners));
        }
    return true;
}
} // namespace zr::kernel
