// Closed sections of one edge each, such as circles, ellipses and splines.
#pragma once

#include <vector>

#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
// Lets each begin where the one before does, and run the same way: the kernel would cut them at the nearest
// places, and skins would lean, swell between the sections and have a second seam. Others stay as they are;
// then it answers false.
bool makeFacing(std::vector<TopoDS_Wire>& sections);
} // namespace zr::kernel
