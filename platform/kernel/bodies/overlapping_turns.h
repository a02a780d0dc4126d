// What follows a helix lies over itself where its section is wider than the turns are apart.
#pragma once

#include <BRepAdaptor_CompCurve.hxx>
#include <TopoDS_Wire.hxx>

namespace zr::kernel
{
// How much of the room within a closed section's turns counts twice, as a part of the whole.
double shareCountedTwice(const BRepAdaptor_CompCurve& helix, const TopoDS_Wire& section);
} // namespace zr::kernel
