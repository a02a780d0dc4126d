// Bodies and sheets whose sides lean along lines of several edges, some of them neither straight nor round.
#pragma once

#include <TopoDS_Shape.hxx>

class gp_Pln;
class gp_Vec;
class TopoDS_Wire;

namespace zr::kernel
{

// Inwards, or to where the ends of an open line would be joined.
TopoDS_Shape leaningAlong(const TopoDS_Wire& line, const gp_Pln& plane, const gp_Vec& way, double taper,
                          bool isSolid);

} // namespace zr::kernel
