/*
 * Works on faces whose shape comes from a net of points: it turns faces into splines, samples a
 * new spline through an old surface, and puts the border of one face on another surface. What ties
 * these together is the parameters: rebuild lays its axes over the same bounds as the old surface,
 * so that onSurface can use the old flat border curves unchanged. Apart from splineFaces, the
 * functions work on the first face of what they are given.
 */
#include "kernel/forms/spline_faces.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include <BRep_Tool.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepLib.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <Standard_DomainError.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/forms/as_splines.h"
#include "kernel/forms/grid_spline.h"
#include "kernel/forms/points.h"

namespace zr::kernel
{
namespace
{
constexpr double tolerance = 1e-6;

TopoDS_Face onlyFaceOf(const TopoDS_Shape& body)
{
    // Throws std::out_of_range where there is no face; further faces are passed over.
    return facesOf(body).at(0);
}

struct Ranges {
    explicit Ranges(const Handle(Geom_Surface) & surface) { surface->Bounds(u[0], u[1], v[0], v[1]); }
    double u[2], v[2];
};

// Its border is that of the surface itself.
bool isWhole(const TopoDS_Face& face)
{
    const Ranges ranges(BRep_Tool::Surface(face));
    // The sides are bits: 1 for the lower end of the range, 2 for the upper, 0 for neither.
    const auto isAt = [](double value, const double(&range)[2]) {
        const double near = 1e-7 * (range[1] - range[0]);
        return std::abs(value - range[0]) <= near ? 1 : std::abs(value - range[1]) <= near ? 2 : 0;
    };
    for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line =
            BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), face, first, last);
        if (line.IsNull())
            return false;
        // A bit outlasts the samples below only if all four lie on that side. An edge along the
        // lower end of u leaves u at 1; one that crosses from the lower to the upper end gives 1 &
        // 0 = 0.
        int u = 3, v = 3; // sides on which all of it lies
        // The inner two catch a curve that starts and ends on one side but bulges inward between.
        for (const double share : {0., 0.3, 0.7, 1.}) {
            const gp_Pnt2d at = line->Value(first + share * (last - first));
            u &= isAt(at.X(), ranges.u);
            v &= isAt(at.Y(), ranges.v);
        }
        if (!u && !v)
            return false;
    }
    // A face without edges comes here, too, and counts as whole.
    return true;
}

TopoDS_Wire wireOn(const TopoDS_Wire& border, const TopoDS_Face& face, const Handle(Geom_Surface) & surface)
{
    // The flat curves are taken over as they are, so the new surface must have the same parameters
    // as the old one where the border runs.
    BRepBuilderAPI_MakeWire wire;
    for (TopExp_Explorer edge(border, TopAbs_EDGE); edge.More(); edge.Next()) {
        double first = 0, last = 0;
        const Handle(Geom2d_Curve) line =
            BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), face, first, last);
        TopoDS_Edge moved = BRepBuilderAPI_MakeEdge(line, surface, first, last);
        // The edge was made from a flat curve alone; its curve in space is worked out here from
        // that and the new surface.
        BRepLib::BuildCurve3d(moved);
        wire.Add(moved);
    }
    return wire.Wire(); // throws where it has a gap
}
} // namespace

std::vector<SharedShape> splineFaces(const TopoDS_Shape& body)
{
    std::vector<SharedShape> faces;
    for (const TopoDS_Face& face : facesOf(body)) {
        const ShapeResult made = shapeOf(onlyFaceOf(asSplines(face)));
        // One face without a form ends it for the whole body; no partial list is returned.
        if (!made.shape)
            throw Standard_DomainError("the face has no spline form");
        faces.push_back(made.shape);
    }
    return faces;
}

TopoDS_Shape onSurface(const TopoDS_Shape& given, const Handle(Geom_Surface) & surface)
{
    // The border is read as the surface lies, whichever way the face is turned; its orientation is
    // put back at the end.
    const TopoDS_Face oriented = onlyFaceOf(given), face = TopoDS::Face(oriented.Oriented(TopAbs_FORWARD));
    TopoDS_Face made;
    if (isWhole(face)) {
        // The new surface's own bounds serve as the border, so no edges need to be carried over.
        made = BRepBuilderAPI_MakeFace(surface, tolerance);
    } else {
        BRepBuilderAPI_MakeFace maker(surface, tolerance);
        bool isFirst = true;
        for (TopExp_Explorer wire(face, TopAbs_WIRE); wire.More(); wire.Next()) {
            const TopoDS_Wire border = wireOn(TopoDS::Wire(wire.Current()), face, surface);
            // The first wire makes the face on the surface; later ones are added to that face, as
            // holes are.
            if (std::exchange(isFirst, false))
                maker = BRepBuilderAPI_MakeFace(surface, border, true);
            else
                maker.Add(border);
        }
        made = maker.Face();
    }
    made.Orientation(oriented.Orientation());
    return made;
}

TopoDS_Shape rebuild(const TopoDS_Shape& given, const NetSize& u, const NetSize& v, bool keepsBorder)
{
    const TopoDS_Face face = onlyFaceOf(given);
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    const Ranges ranges(surface);
    const SplineAxis uAxis(u.count, u.degree, ranges.u[0], ranges.u[1]),
        vAxis(v.count, v.degree, ranges.v[0], ranges.v[1]);
    TColgp_Array2OfPnt points(1, u.count, 1, v.count);
    // The grid counts from 1, as the axes do. Both axes say where their points lie, so the same
    // axes must go to surfaceThrough.
    for (int i = 1; i <= u.count; ++i)
        for (int k = 1; k <= v.count; ++k)
            points(i, k) = surface->Value(uAxis.parameter(i), vAxis.parameter(k));
    const Handle(Geom_Surface) made = surfaceThrough(points, uAxis, vAxis);
    if (keepsBorder)
        return onSurface(face, made);
    // Without its border the face covers all of the new surface: holes and trimmed corners of the
    // old one are gone.
    const TopoDS_Face whole = BRepBuilderAPI_MakeFace(made, tolerance);
    return whole.Oriented(face.Orientation());
}

ZrGePoint2d parametersOf(const TopoDS_Shape& face, const ZrGePoint3d& point)
{
    // Only the surface is looked at, so the place may lie outside the border of the face.
    ShapeAnalysis_Surface surface(BRep_Tool::Surface(onlyFaceOf(face)));
    const gp_Pnt2d place = surface.ValueOfUV(pointOf(point), tolerance);
    return {place.X(), place.Y()};
}
} // namespace zr::kernel
