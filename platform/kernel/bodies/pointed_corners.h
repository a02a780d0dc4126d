// Bodies whose sides lean in by more than the radius of a round corner, as trays with a draft do. The corner
// ends in a point, and above it the sides meet sharply.
#pragma once

#include <TopoDS_Shape.hxx>

class gp_Pln;
class gp_Vec;
class TopoDS_Wire;

namespace zr::kernel
{
// Holes may close before the top, but no body ends below it.
enum class Loop { Outline, Hole };
// The loop is straight but for arcs that go on smoothly. Throws where it isn't, or the sides meet below
// the top.
TopoDS_Shape leaningPastCorners(Loop kind, const TopoDS_Wire& loop, const gp_Pln& plane, const gp_Vec& way,
                                double taper);
} // namespace zr::kernel
