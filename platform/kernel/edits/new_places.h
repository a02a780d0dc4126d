// Surfaces of faces at new places, as reshaping.h wants them.
#pragma once

#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>

#include "kernel/edits/reshaping.h"

namespace zr::kernel
{
// Both throw where there is no such surface.
Handle(Geom_Surface) offsetSurface(const Shape& solid, int face, double outwardDistance);
Handle(Geom_Surface) fittedOffsetSurface(const Shape& solid, int face, double outwardDistance); // of a spline
Handle(Geom_Surface)
    leaningSurface(const Shape& solid, int face, const gp_Pnt& base, const gp_Dir& direction, double angle);
gp_Vec outwardNormal(const Shape& solid, int flatFace);
} // namespace zr::kernel
