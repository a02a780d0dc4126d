// Corner fittings: round pipes that meet in a ball. The kernel leaves the ball out of the room inside, and
// the bores run on behind it until they meet.
#pragma once

#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Below 0 the walls lie outside. Throws where the solid is no such fitting, or has no room inside.
TopoDS_Shape hollowFitting(const TopoDS_Shape& body, const std::set<int>& openFaces, double thickness);
} // namespace zr::kernel
