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

// A closed line of straight and round edges, wider all round by that much, below 0 narrower: its corners stay
// sharp. Throws where sides vanish.
TopoDS_Wire widenedOutline(const TopoDS_Wire& line, const gp_Pln& plane, double outwards);

} // namespace zr::kernel
