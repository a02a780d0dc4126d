#include "kernel/surface_field.h"

#include <Precision.hxx>
#include <Standard_DomainError.hxx>

namespace zr::kernel
{
SurfaceField::SurfaceField(const Handle(Geom_Surface) & surface)
    : m_surface(surface), m_search(new ShapeAnalysis_Surface(surface))
{
}

// The nearest of a few. Surfaces without end are simple ones, which are solved at once from anywhere.
static gp_Pnt2d roughPlaceOf(const gp_Pnt& point, const Geom_Surface& surface)
{
    constexpr int steps = 8;
    double u0, u1, v0, v1;
    surface.Bounds(u0, u1, v0, v1);
    if (Precision::IsInfinite(u0) || Precision::IsInfinite(u1) || Precision::IsInfinite(v0) ||
        Precision::IsInfinite(v1))
        return {};
    gp_Pnt2d nearest;
    double least = RealLast();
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

// A point on the surface is found from the last one. To look through all of a surface that bends freely takes
// a tenth of a second.
gp_Pnt2d SurfaceField::parametersAt(const gp_Pnt& point) const
{
    constexpr double accuracy = 1e-9;
    if (!m_last)
        m_last = roughPlaceOf(point, *m_surface);
    m_last = m_search->NextValueOfUV(*m_last, point, accuracy, m_farthest);
    if (!(m_search->Gap() < m_farthest))
        m_last = m_search->ValueOfUV(point, accuracy);
    return *m_last;
}

SurfaceField::Value SurfaceField::at(const gp_Pnt& point) const
{
    const gp_Pnt2d place = parametersAt(point);
    gp_Pnt foot;
    gp_Vec u, v;
    m_surface->D1(place.X(), place.Y(), foot, u, v);
    const gp_Vec normal = u.Crossed(v);
    if (normal.Magnitude() < gp::Resolution())
        throw Standard_DomainError("the tip of a surface");
    return {gp_Vec(foot, point).Dot(normal.Normalized()), normal.Normalized()};
}
} // namespace zr::kernel
