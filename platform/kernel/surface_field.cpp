#include "kernel/surface_field.h"

#include <Standard_DomainError.hxx>

namespace zr::kernel
{
SurfaceField::SurfaceField(const Handle(Geom_Surface) & surface)
    : m_surface(surface), m_search(new ShapeAnalysis_Surface(surface))
{
}

gp_Pnt2d SurfaceField::parametersAt(const gp_Pnt& point) const
{
    constexpr double accuracy = 1e-9;
    return m_search->ValueOfUV(point, accuracy);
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
