// Closed sections whose numbers of corners differ. The kernel joins what lies in the same direction from
// their middles, so that corners lead to sides, and a skin through several sections swells beside them.
#pragma once

#include <vector>

#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
// Where corners stay in their places from section to section, they are joined, and the others between them.
// All have as many edges then, begin at the same corner and run the same way. False: they stay as they are.
bool keepCorners(std::vector<TopoDS_Wire>& sections);
} // namespace zr::kernel
