/*
 * Turns wires into splines, lays a B-spline surface through a row of such splines, and sews faces
 * into a sheet or a solid. The splines of one edge in successive sections are the rows that
 * patchThrough needs: it takes the poles with the same number from each of them and leads a curve
 * through these with interpolated, or with ringThrough where the row closes. The poles of those
 * curves become the poles of the surface. Sewing stands apart and takes finished faces. Where the
 * kernel gives no result, the functions throw Standard_DomainError.
 */
#include "kernel/bodies/skins.h"

#include <algorithm>
#include <cmath>

#include <Bnd_Box.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeSolid.hxx>
#include <BRepBuilderAPI_Sewing.hxx>
#include <BRepLib.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <GeomAPI_Interpolate.hxx>
#include <GeomConvert.hxx>
#include <GeomConvert_ApproxCurve.hxx>
#include <Standard_DomainError.hxx>
#include <TColgp_Array1OfVec.hxx>
#include <TColgp_Array2OfPnt.hxx>
#include <TColgp_HArray1OfPnt.hxx>
#include <TColStd_Array2OfReal.hxx>
#include <TColStd_HArray1OfBoolean.hxx>
#include <TColStd_HArray1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>

namespace zr::kernel
{
static Spline splineOf(const Handle(Geom_TrimmedCurve) & curve, Arcs arcs)
{
    constexpr double accuracy = 1e-7;
    constexpr int piecesOfEach = 16, degree = 14;
    const Spline exact = GeomConvert::CurveToBSplineCurve(curve);
    // A spline without differing weights needs no approximation, so it comes back exact in both
    // modes.
    if (arcs == Arcs::Exact || !exact->IsRational())
        return exact;
    // The allowed number of pieces grows with the knots: a spline with 3 knots may get up to 48.
    const GeomConvert_ApproxCurve even(curve, accuracy, GeomAbs_C1, piecesOfEach * exact->NbKnots(), degree);
    if (!even.IsDone())
        throw Standard_DomainError("no result");
    return even.Curve();
}

std::vector<Spline> linesOf(const TopoDS_Wire& section, Arcs arcs)
{
    std::vector<Spline> lines;
    for (BRepTools_WireExplorer each(section); each.More(); each.Next()) {
        double first = 0, last = 0;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(each.Current(), first, last);
        // Trimmed first, since an edge may use only a part of its curve.
        const Spline line = splineOf(new Geom_TrimmedCurve(curve, first, last), arcs);
        // The curve of an edge knows nothing of the edge's orientation. Without this a reversed
        // edge would run against its neighbours, and its end wouldn't meet the start of the next
        // line.
        if (each.Orientation() == TopAbs_REVERSED)
            line->Reverse();
        lines.push_back(line);
    }
    return lines;
}

Spline interpolated(const std::vector<gp_Pnt>& points, const std::vector<double>& parameters,
                    const std::vector<Tangent>& tangents)
{
    // There must be a parameter for each point, rising strictly, and either no tangents or as many
    // as points: all three are read with the same index.
    const int count = static_cast<int>(points.size());
    Handle(TColgp_HArray1OfPnt) all = new TColgp_HArray1OfPnt(1, count);
    Handle(TColStd_HArray1OfReal) places = new TColStd_HArray1OfReal(1, count);
    for (int i = 0; i < count; ++i) {
        all->SetValue(i + 1, points[static_cast<std::size_t>(i)]);
        places->SetValue(i + 1, parameters[static_cast<std::size_t>(i)]);
    }
    GeomAPI_Interpolate line(all, places, false, 1e-12);
    if (std::ranges::any_of(tangents, &Tangent::isGiven)) {
        TColgp_Array1OfVec directions(1, count);
        Handle(TColStd_HArray1OfBoolean) flags = new TColStd_HArray1OfBoolean(1, count);
        for (int i = 0; i < count; ++i) {
            directions(i + 1) = tangents[static_cast<std::size_t>(i)].way;
            flags->SetValue(i + 1, tangents[static_cast<std::size_t>(i)].isGiven);
        }
        // Between two points the kernel takes both, also one that isn't given: that of a parabola.
        if (const int free = tangents.front().isGiven ? 2 : 1;
            count == 2 && tangents.front().isGiven != tangents.back().isGiven)
            directions(free) =
                gp_Vec(points[0], points[1]) * (2 / (parameters[1] - parameters[0])) - directions(3 - free);
        // The last argument keeps the kernel from scaling the tangents: their lengths count, in
        // units of the parameter.
        line.Load(directions, flags, false);
    }
    line.Perform();
    if (!line.IsDone())
        throw Standard_DomainError("no result");
    return line.Curve();
}

// Of three rounds the middle one goes on smoothly at both ends.
Spline ringThrough(const std::vector<gp_Pnt>& points, const std::vector<double>& parameters)
{
    // The parameters must run from 0 to 1, as the rounds are shifted by 1 and the middle one is
    // cut out by these bounds. Places 0, 0.5, 1 become -1, -0.5, 0, 0.5, 1, 1.5, 2: later rounds
    // leave out their first point, which would repeat the last place.
    std::vector<gp_Pnt> rounds;
    std::vector<double> places;
    for (const double round : {-1., 0., 1.})
        for (std::size_t i = rounds.empty() ? 0 : 1; i < points.size(); ++i) {
            rounds.push_back(points[i]);
            places.push_back(round + parameters[i]);
        }
    const Spline line = interpolated(rounds, places);
    line->Segment(0, 1);
    return line;
}

Handle(Geom_BSplineSurface)
    patchThrough(const std::vector<Spline>& lines, const std::vector<double>& places, bool isRing)
{
    const Spline& first = lines.front();
    const int across = first->NbPoles();
    const auto isPoint = [](const std::vector<gp_Pnt>& row) {
        return std::ranges::all_of(row, [&](const gp_Pnt& each) { return each.IsEqual(row.front(), 1e-9); });
    };
    std::vector<Spline> rows; // of poles; null: all of them are one point
    std::vector<gp_Pnt> starts;
    for (int pole = 1; pole <= across; ++pole) {
        std::vector<gp_Pnt> row;
        for (const Spline& line : lines)
            row.push_back(line->Pole(pole));
        starts.push_back(row.front());
        // A row in one point, as at the tip of a cone, can't be interpolated and is only marked
        // here. It gets its curve below, once another row shows what knots it needs.
        rows.push_back(isPoint(row) ? nullptr
                       : isRing     ? ringThrough(row, places)
                                    : interpolated(row, places));
    }
    const auto line = std::ranges::find_if(rows, [](const Spline& row) { return !row.IsNull(); });
    if (line == rows.end())
        throw Standard_DomainError("there is no room for a skin");
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (rows[i].IsNull()) {
            // The rows share their places and so their knots and degree, which a surface demands.
            // The copy keeps these, and with all its poles in one point it stays there. Without
            // copying, the handle would lead to the other row and spoil that.
            rows[i] = Spline::DownCast((*line)->Copy());
            for (int pole = 1; pole <= rows[i]->NbPoles(); ++pole)
                rows[i]->SetPole(pole, starts[i]);
        }
    TColgp_Array2OfPnt poles(1, rows.front()->NbPoles(), 1, across);
    TColStd_Array2OfReal weights(1, rows.front()->NbPoles(), 1, across);
    for (int i = 1; i <= rows.front()->NbPoles(); ++i)
        for (int j = 1; j <= across; ++j) {
            poles.SetValue(i, j, rows[static_cast<std::size_t>(j - 1)]->Pole(i));
            // The weights of the first line hold for all of them. As they don't change from line
            // to line, the surface passes exactly through each line at its place.
            weights.SetValue(i, j, first->Weight(j));
        }
    return new Geom_BSplineSurface(poles, weights, rows.front()->Knots(), first->Knots(),
                                   rows.front()->Multiplicities(), first->Multiplicities(),
                                   rows.front()->Degree(), first->Degree());
}

// A single face, as that of a ring, comes without one.
static TopoDS_Shell shellOf(const TopoDS_Shape& sewed)
{
    if (const TopExp_Explorer known(sewed, TopAbs_SHELL); known.More())
        return TopoDS::Shell(known.Current());
    TopoDS_Shell shell;
    const BRep_Builder builder;
    builder.MakeShell(shell);
    for (TopExp_Explorer face(sewed, TopAbs_FACE); face.More(); face.Next())
        builder.Add(shell, face.Current());
    return shell;
}

TopoDS_Shape sewn(const std::vector<TopoDS_Shape>& faces, bool isSolid)
{
    // A lone face is a finished sheet, but for a solid its own borders may still have to be
    // joined, as those of a ring.
    if (!isSolid && faces.size() == 1)
        return faces.front();
    Bnd_Box room;
    for (const TopoDS_Shape& face : faces)
        BRepBndLib::Add(face, room, false);
    constexpr double share = 1e-6, least = 1e-7;
    // The tolerance follows the diagonal of all faces: 5000 gives 0.005, while 0.05 would give
    // 5e-8 and is raised to 1e-7.
    BRepBuilderAPI_Sewing sewing(std::max(share * std::sqrt(room.SquareExtent()), least));
    for (const TopoDS_Shape& face : faces)
        sewing.Add(face);
    sewing.Perform();
    if (!isSolid)
        return sewing.SewedShape();
    const TopoDS_Shell shell = shellOf(sewing.SewedShape());
    if (!BRep_Tool::IsClosed(shell))
        throw Standard_DomainError("the skin has gaps");
    TopoDS_Solid solid = BRepBuilderAPI_MakeSolid(shell);
    // Sewing doesn't settle which side of the shell is inside. This turns the solid so that it
    // encloses a finite space.
    BRepLib::OrientClosedSolid(solid);
    return solid;
}
} // namespace zr::kernel
