/*
 * Finds the foot of a point on a surface, and from it the signed distance and the normal.
 * Questions go through parametersAt, which starts from the place found last, so points that follow
 * each other closely are quick. That place is changed by const methods too: one field must not be
 * asked from several threads at once. Smooth open splines are tried with Newton's method here
 * first, other surfaces go to ShapeAnalysis_Surface, and a search of the whole surface is the last
 * resort.
 */
#include "kernel/forms/surface_field.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include <Geom_BSplineSurface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_RectangularTrimmedSurface.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Precision.hxx>
#include <Standard_DomainError.hxx>

#include "kernel/forms/forms.h"

namespace zr::kernel
{
static bool isSmoothSheet(const Handle(Geom_Surface) & surface)
{
    // Newton's method below needs continuous slopes, and it stops at the bounds of the parameters,
    // which on a closed surface would be a seam in the middle of the way.
    return surface->IsKind(STANDARD_TYPE(Geom_BSplineSurface)) && surface->IsCNu(1) && surface->IsCNv(1) &&
           !surface->IsUClosed() && !surface->IsVClosed();
}

SurfaceField::SurfaceField(const Handle(Geom_Surface) & surface)
    : m_surface(surface), m_search(new ShapeAnalysis_Surface(surface)),
      m_isSmoothSheet(isSmoothSheet(surface))
{
}

// Of a circle, between the places where it crosses the axis.
static std::optional<Span> beforeAxis(const Geom_SurfaceOfRevolution& surface, double at)
{
    const auto circle = Handle(Geom_Circle)::DownCast(surface.BasisCurve());
    if (circle.IsNull())
        return {};
    // The direction away from the axis within the plane of the circle. It has length 1 only where
    // that plane runs along the axis, which is tested below.
    const gp_Vec up(surface.Direction()), across = up.Crossed(gp_Vec(circle->Axis().Direction()));
    const gp_Ax2& axes = circle->Position();
    // Middle is how far the center lies from the axis, and top is the angle at which the circle
    // reaches farthest along across. At angle a the distance from the axis is middle + radius *
    // cos(a - top).
    const double middle = gp_Vec(surface.Location(), circle->Location()).Dot(across),
                 top =
                     std::atan2(gp_Vec(axes.YDirection()).Dot(across), gp_Vec(axes.XDirection()).Dot(across));
    if (across.Magnitude() < 1 - 1e-9 || std::fabs(middle) >= circle->Radius())
        return {};
    // That distance is zero here: with radius 5 and middle 3 it is acos(-0.6), about 126.9
    // degrees. The part round the top then spans 253.7 degrees, the one beyond the axis the other
    // 106.3.
    const double half = std::acos(-middle / circle->Radius()); // round the top
    // Between minus and plus half a turn, so the span returned lies round the given angle, in
    // whichever turn that is.
    const double fromTop = std::remainder(at - top, 2 * std::numbers::pi);
    if (std::fabs(fromTop) <= half)
        return Span{at - fromTop - half, at - fromTop + half};
    const double fromBottom = std::remainder(at - top - std::numbers::pi, 2 * std::numbers::pi);
    return Span{at - fromBottom - (std::numbers::pi - half), at - fromBottom + (std::numbers::pi - half)};
}

SurfaceField::SurfaceField(const Handle(Geom_Surface) & surface, const gp_Pnt2d& place)
    : SurfaceField(surface)
{
    const auto turned = Handle(Geom_SurfaceOfRevolution)::DownCast(surface);
    // The second parameter of a surface of revolution runs along its circle, so that is the one
    // looked up and trimmed. Only the search is narrowed; m_surface stays whole.
    if (const auto part = turned.IsNull() ? std::nullopt : beforeAxis(*turned, place.Y())) {
        m_search = new ShapeAnalysis_Surface(
            new Geom_RectangularTrimmedSurface(surface, part->first, part->last, false));
        m_last = place;
    }
}

// The nearest of a few. Surfaces without end are simple ones, which are solved at once from anywhere.
static gp_Pnt2d roughPlaceOf(const gp_Pnt& point, const Geom_Surface& surface)
{
    constexpr int steps = 8;
    double u0, u1, v0, v1;
    surface.Bounds(u0, u1, v0, v1);
    // Leaves the place at 0, 0.
    if (Precision::IsInfinite(u0) || Precision::IsInfinite(u1) || Precision::IsInfinite(v0) ||
        Precision::IsInfinite(v1))
        return {};
    gp_Pnt2d nearest;
    double least = RealLast();
    // Both ends are among the samples, which makes 9 by 9 places.
    for (int i = 0; i <= steps; ++i)
        for (int k = 0; k <= steps; ++k) {
            const gp_Pnt2d place(u0 + (u1 - u0) * i / steps, v0 + (v1 - v0) * k / steps);
            const double distance = surface.Value(place.X(), place.Y()).SquareDistance(point);
            if (distance < least) {
                least = distance;
                nearest = place;
            }
        }
    return nearest;
}

// From there by Newton's method, along the border where the surface lies beside the point. Nothing where that
// doesn't settle.
static std::optional<gp_Pnt2d> nearestFrom(const gp_Pnt2d& start, const gp_Pnt& point,
                                           const Geom_Surface& surface)
{
    constexpr int mostTurns = 20;
    constexpr double settled = 1e-9;
    double u0, u1, v0, v1;
    surface.Bounds(u0, u1, v0, v1);
    double u = std::clamp(start.X(), u0, u1), v = std::clamp(start.Y(), v0, v1);
    for (int turn = 0; turn < mostTurns; ++turn) {
        gp_Pnt foot;
        gp_Vec du, dv, duu, dvv, duv;
        surface.D2(u, v, foot, du, dv, duu, dvv, duv);
        // From the point to the surface. Newton's method looks for the place where this is at
        // right angles to both du and dv.
        const gp_Vec way(point, foot);
        const double slopeU = way * du, slopeV = way * dv; // of half the squared distance
        double uu = du * du + way * duu, uv = du * dv + way * duv, vv = dv * dv + way * dvv;
        if (!(uu > 0 && vv > 0 && uu * vv > uv * uv)) { // no valley: the surface as if it were flat
            uu = du * du;
            uv = du * dv;
            vv = dv * dv;
        }
        // At a bound, with the way downhill leading outward, the parameter is held and the other
        // one steps alone. With u at u0 and a slope above 0, a step would lead below u0. In a
        // corner both may be held: the step is zero then, and the corner is the answer.
        const bool staysU = (u <= u0 && slopeU > 0) || (u >= u1 && slopeU < 0),
                   staysV = (v <= v0 && slopeV > 0) || (v >= v1 && slopeV < 0);
        const double area = uu * vv - uv * uv;
        double stepU = 0, stepV = 0;
        if (!staysU && !staysV) {
            // The two linear equations solved by determinants; area is that of the matrix.
            stepU = (uv * slopeV - vv * slopeU) / area;
            stepV = (uv * slopeU - uu * slopeV) / area;
        } else if (!staysU) {
            stepU = -slopeU / uu;
        } else if (!staysV) {
            stepV = -slopeV / vv;
        }
        // Where du and dv are parallel or vanish, the division gives infinity or no number.
        if (!std::isfinite(stepU) || !std::isfinite(stepV))
            return {};
        const double nextU = std::clamp(u + stepU, u0, u1), nextV = std::clamp(v + stepV, v0, v1);
        // Measured in space, not in parameters, so that settling doesn't depend on how the surface
        // is parametrized.
        const double moved = (du * (nextU - u) + dv * (nextV - v)).Magnitude();
        u = nextU;
        v = nextV;
        if (moved < settled)
            return gp_Pnt2d(u, v);
    }
    return {};
}

// A point on the surface is found from the last one. To look through all of a surface that bends freely takes
// a tenth of a second.
gp_Pnt2d SurfaceField::parametersAt(const gp_Pnt& point) const
{
    constexpr double accuracy = 1e-9;
    // Only for the first question, if neither the constructor nor lookFrom has set a place.
    if (!m_last)
        m_last = roughPlaceOf(point, *m_surface);
    // Newton's method may settle at a foot that isn't the nearest one. Its place counts only
    // within m_farthest; otherwise the general search below takes over, from the same last place.
    if (m_isSmoothSheet)
        if (const auto place = nearestFrom(*m_last, point, *m_surface);
            place && m_surface->Value(place->X(), place->Y()).Distance(point) < m_farthest) {
            m_last = place;
            return *place;
        }
    m_last = m_search->NextValueOfUV(*m_last, point, accuracy, m_farthest);
    // Written as a negation so that a gap that is no number leads to the full search as well.
    if (!(m_search->Gap() < m_farthest)) {
        m_last = m_search->ValueOfUV(point, accuracy); // of a curved wall this is a hundredth off beside it
        // The refined place replaces the found one only where it is truly nearer.
        if (const auto place = nearestFrom(*m_last, point, *m_surface);
            place && m_surface->Value(place->X(), place->Y()).Distance(point) < m_search->Gap())
            m_last = place;
    }
    return *m_last;
}

SurfaceField::Foot SurfaceField::footOf(const gp_Pnt& point) const
{
    const gp_Pnt2d place = parametersAt(point);
    Foot foot;
    gp_Vec u, v;
    m_surface->D1(place.X(), place.Y(), foot.point, u, v);
    const gp_Vec normal = u.Crossed(v);
    // At a tip one derivative vanishes, or both run the same way, and the foot stays without a
    // normal.
    if (normal.Magnitude() > gp::Resolution())
        foot.normal = normal.Normalized();
    return foot;
}

SurfaceField::Value SurfaceField::at(const gp_Pnt& point) const
{
    const Foot foot = footOf(point);
    if (!foot.normal)
        throw Standard_DomainError("the tip of a surface");
    // Along the normal, not straight to the foot. Beside a border this is the distance from the
    // touching plane: with the foot at the origin, the normal along z and the point at (3, 0, 4)
    // it is 4, not 5.
    return {gp_Vec(foot.point, point).Dot(*foot.normal), *foot.normal};
}

double SurfaceField::distanceOf(const gp_Pnt& point) const
{
    const Foot foot = footOf(point);
    // At a tip there are no sides to tell apart, so the distance there is never below 0.
    return foot.normal ? gp_Vec(foot.point, point).Dot(*foot.normal) : foot.point.Distance(point);
}
} // namespace zr::kernel
