/*
 * Works out the surface that a face gets when it is moved along its normal or leans about a base
 * plane. Distances come in as seen from the solid, above 0 out of it, and are turned into the
 * surface's own sense by the orientation of the face and the handedness of its frame. Simple
 * surfaces are rebuilt exactly with new axes or radii, while spline surfaces are extended, offset
 * and fitted. What would leave no radius, fold over or isn't supported ends in a Refusal. The
 * solid's own surfaces stay as they are.
 */
#include "kernel/edits/new_places.h"

#include <algorithm>
#include <array>
#include <cmath>

#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_OffsetSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <GeomConvert_ApproxSurface.hxx>
#include <GeomLib.hxx>
#include <gp_Cone.hxx>
#include <gp_Cylinder.hxx>

#include "kernel/forms/surface_field.h"
#include "kernel/guard/guarded.h"
#include "kernel/measures/measures.h"

namespace zr::kernel
{
namespace
{
using Surface = Handle(Geom_Surface);

double positive(double radius)
{
    if (radius < gp::Resolution())
        throw Refusal(Zorv::eNoRadiusLeft);
    return radius;
}

// The normal of a surface comes out of the solid, or goes into it.
double outwards(const Shape& solid, int face)
{
    return solid.tables().faces[static_cast<std::size_t>(face)].isReversed ? -1 : 1;
}

gp_Vec normalOf(const Geom_Plane& plane)
{
    // Not the main direction of the frame: in a mirrored one that points against X cross Y, while
    // the normal of the surface follows the cross product.
    const gp_Ax3& axes = plane.Position();
    return gp_Vec(axes.XDirection()).Crossed(gp_Vec(axes.YDirection()));
}

// Mirrored frames turn the normals of round surfaces, too.
double offsetIn(const gp_Ax3& axes, double distance)
{
    return axes.Direct() ? distance : -distance;
}

// It had a dent or a hump narrower than that.
bool foldsOver(const Geom_Surface& before, const Geom_Surface& after)
{
    constexpr int steps = 32;
    std::array<double, 4> ends{};
    // Both surfaces are compared at the same parameters, on 33 by 33 points. The bounds are those
    // of the old one, so what was added around it isn't looked at.
    before.Bounds(ends[0], ends[1], ends[2], ends[3]);
    const auto normalAt = [](const Geom_Surface& surface, double u, double v) {
        gp_Pnt place;
        gp_Vec alongU, alongV;
        surface.D1(u, v, place, alongU, alongV);
        return alongU.Crossed(alongV);
    };
    for (int i = 0; i <= steps; ++i)
        for (int k = 0; k <= steps; ++k) {
            const double u = std::lerp(ends[0], ends[1], double(i) / steps),
                         v = std::lerp(ends[2], ends[3], double(k) / steps);
            // A trough of radius 3 that is moved 5 towards its centre has its cross direction
            // scaled by 1 - 5/3, which is below 0, so the normal flips.
            if (normalAt(before, u, v).Dot(normalAt(after, u, v)) <= 0)
                return true;
        }
    return false;
}

// Of barrels and the like: the arc that was turned gets another radius.
Surface withMovedArc(const Shape& solid, int face, const Geom_SurfaceOfRevolution& surface, double outwards)
{
    constexpr double near = 1e-6;
    const auto arc = Handle(Geom_Circle)::DownCast(surface.BasisCurve());
    const bool hasTip = std::ranges::any_of(solid.edgesOf(face), [&](int edge) {
        return solid.tables().edges[static_cast<std::size_t>(edge)].curve < 0;
    });
    // Only a turned circle keeps its kind when it is offset. Faces with an edge that has no curve
    // are refused as well.
    if (arc.IsNull() || hasTip)
        throw Refusal(Zorv::eNoOffsetOfFace);
    const SkinPoint middle = middleOfFace(facesOf(bodyOf(solid)).at(static_cast<std::size_t>(face)));
    const gp_Pnt wanted = middle.point.Translated(middle.normal * outwards);
    const gp_Pnt2d place = SurfaceField(Surface::DownCast(surface.Copy())).parametersAt(middle.point);
    // Whether the solid lies inside or outside the arc isn't worked out. Both radii are tried, 22
    // and 18 for a radius of 20 and a distance of 2, and the one counts that brings the middle of
    // the face to the wanted point.
    for (const double growth : {outwards, -outwards}) {
        const Surface moved = new Geom_SurfaceOfRevolution(
            new Geom_Circle(arc->Position(), positive(arc->Radius() + growth)), surface.Axis());
        if (moved->Value(place.X(), place.Y()).Distance(wanted) < near)
            return moved;
    }
    throw Refusal(Zorv::eNoOffsetOfFace);
}
} // namespace

gp_Vec outwardNormal(const Shape& solid, int flatFace)
{
    // The cast gives null for other surfaces, so the caller has to know that the face is flat.
    return normalOf(*Handle(Geom_Plane)::DownCast(surfaceOfFace(solid, flatFace))) *
           outwards(solid, flatFace);
}

Surface offsetSurface(const Shape& solid, int face, double outwardDistance)
{
    const Surface surface = surfaceOfFace(solid, face);
    // From here on above 0 means along the surface's own normal. The wall of a hole with radius 5
    // is reversed: 1 out of the solid becomes -1, and the radius 4.
    const double distance = outwardDistance * outwards(solid, face);
    if (const auto plane = Handle(Geom_Plane)::DownCast(surface))
        return Surface::DownCast(plane->Translated(normalOf(*plane) * distance));
    if (const auto round = Handle(Geom_CylindricalSurface)::DownCast(surface))
        return new Geom_CylindricalSurface(round->Position(),
                                           positive(round->Radius() + offsetIn(round->Position(), distance)));
    if (const auto ball = Handle(Geom_SphericalSurface)::DownCast(surface))
        return new Geom_SphericalSurface(ball->Position(),
                                         positive(ball->Radius() + offsetIn(ball->Position(), distance)));
    if (const auto ring = Handle(Geom_ToroidalSurface)::DownCast(surface))
        return new Geom_ToroidalSurface(ring->Position(), ring->MajorRadius(),
                                        positive(ring->MinorRadius() + offsetIn(ring->Position(), distance)));
    if (const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface)) {
        const double away = offsetIn(cone->Position(), distance), angle = cone->SemiAngle();
        gp_Ax3 axes = cone->Position();
        // An offset cone keeps its angle. Its reference circle goes back along the axis by the
        // sine and gets wider by the cosine: at 30 degrees and 2 away that is 1 back and 1.73 more
        // radius.
        axes.Translate(gp_Vec(axes.Direction()) * (-away * std::sin(angle)));
        return new Geom_ConicalSurface(axes, angle, cone->RefRadius() + away * std::cos(angle));
    }
    // This one gets the distance as seen from the solid, since it measures along the outward
    // normal of the face itself.
    if (const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface))
        return withMovedArc(solid, face, *turned, outwardDistance);
    throw Refusal(Zorv::eNoOffsetOfFace);
}

Surface fittedOffsetSurface(const Shape& solid, int face, double outwardDistance)
{
    constexpr double exact = 1e-6;
    constexpr int mostDegree = 8, mostPieces = 2000;
    const auto net = Handle(Geom_BSplineSurface)::DownCast(surfaceOfFace(solid, face)->Copy());
    // An offset is one degree less smooth than its surface, so C2 is needed for the C1 that the
    // fit asks for. Closed surfaces have no ends that could be extended.
    if (net.IsNull() || !net->IsCNu(2) || !net->IsCNv(2) || net->IsUClosed() || net->IsVClosed())
        throw Refusal(Zorv::eNoOffsetOfFace);
    // What stands beside the face may lean away from it: the surface goes on. The fit is wrong where it bends
    // at once.
    Handle(Geom_BoundedSurface) wider(net);
    // Each of the four sides is extended by twice the distance: a move of 3 adds 6 per side. The
    // old part keeps its parameters, which foldsOver relies on.
    for (const bool isU : {true, false})
        for (const bool isEnd : {true, false})
            GeomLib::ExtendSurfByLength(wider, 2 * std::fabs(outwardDistance), 2, isU, isEnd);
    const Handle(Geom_Surface) offset =
        new Geom_OffsetSurface(wider, outwardDistance * outwards(solid, face));
    const GeomConvert_ApproxSurface fitted(offset, exact, GeomAbs_C1, GeomAbs_C1, mostDegree, mostDegree,
                                           mostPieces, 1);
    // The fit may use up its pieces before it gets to 1e-6; up to 1e-5 is still accepted.
    if (!fitted.HasResult() || fitted.MaxError() > 10 * exact)
        throw Refusal(Zorv::eNoOffsetOfFace);
    if (foldsOver(*net, *fitted.Surface()))
        throw Refusal(Zorv::eNoRadiusLeft);
    return fitted.Surface();
}

Surface leaningSurface(const Shape& solid, int face, const gp_Pnt& base, const gp_Dir& direction,
                       double angle)
{
    const Surface surface = surfaceOfFace(solid, face);
    const double side = outwards(solid, face);
    if (const auto plane = Handle(Geom_Plane)::DownCast(surface)) {
        const gp_Vec normal = normalOf(*plane) * side, line = normal.Crossed(gp_Vec(direction));
        // A face parallel to the base plane has no line in common with it to turn about.
        if (line.Magnitude() < 1e-9)
            throw Refusal(Zorv::eFaceCannotLean);
        // The point of the line that both planes have, nearest to the base.
        const gp_Vec inBase = gp_Vec(direction).Crossed(line).Normalized();
        // inBase runs in the base plane at right angles to the common line, so it leads to the
        // face's plane by the shortest way there. If that plane is 4 away and inBase has a share
        // of 0.8 in its normal, the way is 5.
        const double way = gp_Vec(base, plane->Location()).Dot(normal) / inBase.Dot(normal);
        const gp_Ax1 hinge(base.Translated(inBase * way), gp_Dir(line));
        return Surface::DownCast(plane->Rotated(hinge, angle));
    }
    const auto round = Handle(Geom_CylindricalSurface)::DownCast(surface);
    const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface);
    if (round.IsNull() && cone.IsNull())
        throw Refusal(Zorv::eFaceCannotLean);
    gp_Ax3 axes = round.IsNull() ? cone->Position() : round->Position();
    // An opposite axis passes, too; along takes account of it.
    if (!axes.Direction().IsParallel(direction, 1e-9))
        throw Refusal(Zorv::eFaceCannotLean);
    const double along = axes.Direction().Dot(direction) > 0 ? 1 : -1;
    const double before = cone.IsNull() ? 0 : cone->SemiAngle();
    const double height = gp_Vec(axes.Location(), base).Dot(gp_Vec(axes.Direction()));
    // The radius where the base plane cuts the axis, which stays as it is: a cone with radius 10
    // and 45 degrees has 13 at a height of 3.
    const double radius = round.IsNull() ? cone->RefRadius() + height * std::tan(before) : round->Radius();
    // The half angle counts along the axis and by the surface's normal, the given angle along the
    // direction and by the outside of the solid. An opposite axis, a reversed face and a mirrored
    // frame each turn the sign.
    const double now = before - angle * along * side * (axes.Direct() ? 1 : -1);
    // The radius belongs to the base plane, so the frame has to move there before a surface is
    // built on it.
    axes.Translate(gp_Vec(axes.Direction()) * height);
    // A cone can't have an angle of 0, so one that is set upright again becomes a cylinder.
    if (std::fabs(now) < 1e-9)
        return new Geom_CylindricalSurface(axes, positive(radius));
    return new Geom_ConicalSurface(axes, now, positive(radius));
}
} // namespace zr::kernel
