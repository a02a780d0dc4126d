// Threads and springs of many turns. Where such a body runs out of another one, the kernel misses some of the
// lines along which they cross. Where the sides are cut into shorter lengths it finds all, and sooner.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
TopoDS_Shape inShortLengths(const TopoDS_Shape& body, double mostTurns); // null: it isn't one, or a short one
TopoDS_Shape withLengthsJoined(const TopoDS_Shape& body);
} // namespace zr::kernel
