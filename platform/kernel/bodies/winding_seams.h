// Round winding stairs, walls and newels have strips that go round more than once. As one face these would
// lie over themselves, and the kernel would merge their parts without end.
#pragma once

#include <vector>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
std::vector<TopoDS_Shape> windingSeamsOf(const TopoDS_Shape& body); // edges between the parts of such strips
} // namespace zr::kernel
