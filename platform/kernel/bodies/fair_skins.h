// Skins that lie over their sections as a batten does over frames: a section that differs moves the skin
// beside it, and hardly elsewhere. One curve through all of them, as the kernel has it, swings from end to
// end.
#pragma once

#include <vector>

#include <Geom_BSplineSurface.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// One patch for each edge of the sections, of which all have as many. Along v it runs through each of them
// and the wished tips exactly, at these parameters from 0 to 1, three or more.
std::vector<Handle(Geom_BSplineSurface)> fairPatches(const std::vector<TopoDS_Wire>& sections,
                                                     const LoftWishes& wishes,
                                                     const std::vector<double>& parameters);
} // namespace zr::kernel
