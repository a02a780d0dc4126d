// Walls that each face of a sheet has for itself: where a hip ends in the free border of a roof, no one
// corner of the whole lies right beside all of its slopes.
#pragma once

#include <vector>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Of each face, up to the mitres with its neighbours; free borders are cut square. Null: the face meets them
// smoothly, and can be thickened alone. Throws where a mitre isn't straight, and where the walls leave a gap
// at a peak.
std::vector<TopoDS_Shape> mitredWalls(const TopoDS_Shape& sheet, double thickness);
} // namespace zr::kernel
