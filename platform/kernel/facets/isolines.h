#pragma once

#include <TopoDS_Face.hxx>

#include "modeler/shape.h"

namespace zr::kernel
{
// So many for a full turn, and so many between the knots of a spline. Faces are numbered as in the tables.
std::vector<ShapeTables::Isoline> isolinesOf(const TopoDS_Shape& body, int perTurn);

struct IsolinePart {
    double from, to;
};
// Of the line on which one parameter of the surface, U or V, stays the same.
std::vector<IsolinePart> isolineWithin(const TopoDS_Face& face, bool isUFixed, double at);
} // namespace zr::kernel
