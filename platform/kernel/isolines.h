#pragma once

#include <TopoDS_Shape.hxx>

#include "modeler/shape.h"

namespace zr::kernel
{
// So many for a full turn, and so many between the knots of a spline. Faces are numbered as in the tables.
std::vector<ShapeTables::Isoline> isolinesOf(const TopoDS_Shape& body, int perTurn);
} // namespace zr::kernel
