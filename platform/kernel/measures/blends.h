// What has taken the place of edges, rounded or bevelled: the kernel calls a body sound, too, whose blends
// run through others, past the faces between which they lie, or don't reach these.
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
// The largest reaches so far.
bool areRight(const std::vector<Blend>& blends, double reach, const TopoDS_Shape& now,
              const TopoDS_Shape& before);

struct BevelSize {
    TopoDS_Face face;
    double inFace = 0, beside = 0; // what goes of it, and of the faces next to it
};
// Past surfaces that it doesn't know, the kernel smooths the line on which straight and round edges follow
// each other, and bevels along that one.
bool areAsWide(const std::vector<Blend>& bevels, const BevelSize& size, const TopoDS_Shape& now,
               const TopoDS_Shape& before);
} // namespace zr::kernel
