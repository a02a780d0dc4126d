#include "kernel/forms/turned_faces.h"

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepTools.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <Standard_DomainError.hxx>

namespace zr::kernel
{
gp_Ax1 axisOfTurn(const TopoDS_Face& face)
{
    const BRepAdaptor_Surface surface(face, false);
    switch (surface.GetType()) {
    case GeomAbs_Cylinder: return surface.Cylinder().Axis();
    case GeomAbs_Cone: return surface.Cone().Axis();
    case GeomAbs_Sphere: return surface.Sphere().Position().Axis();
    case GeomAbs_Torus: return surface.Torus().Axis();
    case GeomAbs_SurfaceOfRevolution: return surface.AxeOfRevolution();
    default: throw Standard_DomainError("it wasn't turned");
    }
}

gp_Vec awayFrom(const gp_Ax1& axis, const gp_Pnt& place)
{
    const gp_Vec way(axis.Location(), place), up(axis.Direction());
    return way - up * (way * up);
}

Turn turnOf(const TopoDS_Face& face, const gp_Ax1& axis)
{
    constexpr double near = 1e-6;
    const gp_Ax1 own = axisOfTurn(face);
    if (!own.IsCoaxial(axis, near, near) && !own.IsCoaxial(axis.Reversed(), near, near))
        throw Standard_DomainError("it has another axis");
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    gp_Pnt place;
    gp_Vec alongU, alongV;
    surface->D1(uLow, (vLow + vHigh) / 2, place, alongU, alongV);
    const bool runsBack = gp_Vec(axis.Direction()).Crossed(awayFrom(axis, place)) * alongU < 0;
    const double first = runsBack ? uHigh : uLow;
    return {BRepBuilderAPI_MakeEdge(surface->UIso(first), vLow, vHigh).Edge(),
            awayFrom(axis, surface->Value(first, (vLow + vHigh) / 2)), uHigh - uLow};
}
} // namespace zr::kernel
