/*
 * Finds the axis of a face made by turning, and takes the face apart into line, start and angle.
 * Known kinds of surface name their axis themselves; for splines it is guessed from a circle
 * through three places and then proved on a net of samples. turnOf first checks that the face's
 * axis is the given one, then describes the turn as running counterclockwise about the given one.
 * What doesn't fit ends in Standard_DomainError. U has to run round the axis and V along the line.
 */
#include "kernel/forms/turned_faces.h"

#include <BRep_Tool.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepTools.hxx>
#include <cmath>
#include <gce_MakeCirc.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <gp_Circ.hxx>
#include <Standard_DomainError.hxx>

namespace zr::kernel
{
namespace
{
// Where a line that turns has come to, at the same place of it: shares of the turn and of the line.
gp_Pnt placeOn(const BRepAdaptor_Surface& surface, double turn, double line)
{
    return surface.Value(std::lerp(surface.FirstUParameter(), surface.LastUParameter(), turn),
                         std::lerp(surface.FirstVParameter(), surface.LastVParameter(), line));
}

// Others make splines of turned lines, and so does the kernel where it has moved one.
gp_Ax1 axisOfSpline(const BRepAdaptor_Surface& surface)
{
    constexpr double near = 1e-6, middle = 0.4; // of the line, beside corners
    constexpr int samples = 7;
    // Shares 0, 0.3 and 0.6 stay three different places even on a full turn, where 0 and 1 would
    // fall together. Places in a row give no circle.
    const gce_MakeCirc circle(placeOn(surface, 0, middle), placeOn(surface, 0.3, middle),
                              placeOn(surface, 0.6, middle));
    if (!circle.IsDone())
        throw Standard_DomainError("it wasn't turned");
    const gp_Ax1 axis = circle.Value().Axis();
    // Eight places on each of eight lines: about a true axis each keeps the height and the
    // distance from it that the line had at the start of the turn.
    for (int line = 0; line <= samples; ++line) {
        const auto share = [=](int number) { return double(number) / samples; };
        const gp_Pnt first = placeOn(surface, 0, share(line));
        for (int turn = 1; turn <= samples; ++turn) {
            const gp_Pnt place = placeOn(surface, share(turn), share(line));
            if (std::fabs(gp_Vec(first, place) * gp_Vec(axis.Direction())) > near ||
                std::fabs(awayFrom(axis, place).Magnitude() - awayFrom(axis, first).Magnitude()) > near)
                throw Standard_DomainError("it wasn't turned");
        }
    }
    return axis;
}

// Its parameter tells nothing of that.
double angleOfSpline(const BRepAdaptor_Surface& surface, const gp_Ax1& axis)
{
    constexpr double middle = 0.4;
    constexpr int samples = 16;
    // Vec's Angle lies between 0 and pi, so the turn is added up from small steps. A full turn
    // with even steps gives 16 times 22.5 degrees, where first against last would give 0.
    double angle = 0;
    for (int i = 0; i < samples; ++i)
        angle += awayFrom(axis, placeOn(surface, double(i) / samples, middle))
                     .Angle(awayFrom(axis, placeOn(surface, double(i + 1) / samples, middle)));
    return angle;
}
} // namespace

gp_Ax1 axisOfTurn(const TopoDS_Face& face)
{
    const BRepAdaptor_Surface surface(face, false);
    switch (surface.GetType()) {
    case GeomAbs_Cylinder: return surface.Cylinder().Axis();
    case GeomAbs_Cone: return surface.Cone().Axis();
    case GeomAbs_Sphere: return surface.Sphere().Position().Axis();
    case GeomAbs_Torus: return surface.Torus().Axis();
    case GeomAbs_SurfaceOfRevolution: return surface.AxeOfRevolution();
    // Here the adaptor is bounded by the face, unlike the one above, so that the samples lie
    // within the face and not elsewhere on its surface.
    case GeomAbs_BSplineSurface: return axisOfSpline(BRepAdaptor_Surface(face));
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
    // IsCoaxial wants the same direction too, so an axis that looks the other way is tried
    // reversed.
    if (!own.IsCoaxial(axis, near, near) && !own.IsCoaxial(axis.Reversed(), near, near))
        throw Standard_DomainError("it has another axis");
    double uLow = 0, uHigh = 0, vLow = 0, vHigh = 0;
    BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    const BRepAdaptor_Surface shown(face);
    gp_Pnt place;
    gp_Vec alongU, alongV;
    // Taken halfway along the line, since an end may lie on the axis, as the tip of a cone does,
    // and would have no direction away from it.
    surface->D1(uLow, (vLow + vHigh) / 2, place, alongU, alongV);
    // Axis crossed with the way outwards is the counterclockwise direction. If U grows against it,
    // the turn begins at uHigh: from 0 to 1.2 running back, it starts at 1.2 and still has the
    // angle 1.2.
    const bool runsBack = gp_Vec(axis.Direction()).Crossed(awayFrom(axis, place)) * alongU < 0;
    const double first = runsBack ? uHigh : uLow;
    return {BRepBuilderAPI_MakeEdge(surface->UIso(first), vLow, vHigh).Edge(),
            awayFrom(axis, surface->Value(first, (vLow + vHigh) / 2)),
            shown.GetType() == GeomAbs_BSplineSurface ? angleOfSpline(shown, axis) : uHigh - uLow};
}
} // namespace zr::kernel
