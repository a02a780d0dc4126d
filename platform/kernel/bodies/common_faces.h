// Pieces of one body lie face to face where it was cut. The kernel takes half a minute to find out that bent
// faces are the same all over, but no time to glue them if it is told.
#pragma once

#include <vector>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
bool lieFaceToFace(const std::vector<TopoDS_Shape>& bodies); // some of them, as it seems
} // namespace zr::kernel
