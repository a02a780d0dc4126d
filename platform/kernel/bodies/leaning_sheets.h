// Lines that are extruded with a taper.
#pragma once

#include <gp_Vec.hxx>
#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
// Above 0 they lean inwards: to the side on which their ends are joined, or would be. Throws when they can't.
TopoDS_Shape leaningSides(const TopoDS_Wire& line, const gp_Vec& way, double taper);
} // namespace zr::kernel
