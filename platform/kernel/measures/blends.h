// What has taken the place of edges, rounded or bevelled: the kernel calls a body sound, too, whose blends
// run through others, or past the faces between which they lie.
#pragma once

#include <vector>

#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>

namespace zr::kernel
{
struct Blend {
    TopoDS_Edge edge; // of the body before
    TopoDS_Face face;
};
bool areRight(const std::vector<Blend>& blends, const TopoDS_Shape& now, const TopoDS_Shape& before);
} // namespace zr::kernel
