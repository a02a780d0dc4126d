// Threads and springs of many turns. Where such a body runs out of another one, the kernel misses some of the
// lines along which they cross. Of shorter lengths it finds all.
#pragma once

#include <TopoDS_Shape.hxx>
#include <vector>

namespace zr::kernel
{
std::vector<TopoDS_Shape> shortLengthsOf(const TopoDS_Shape& body,
                                         double mostTurns); // empty: it isn't one, or a short one
} // namespace zr::kernel
