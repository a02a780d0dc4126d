// Between the kernel's bodies and the tables of shapes.
#pragma once

#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <vector>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{

// Takes any body over into tables; what has no form of its own becomes splines first.
ShapeResult shapeOf(const TopoDS_Shape& body);
// The shape's form for the kernel, which is kept with it. Throws when the tables make no body.
TopoDS_Shape bodyOf(const Shape& shape);
TopoDS_Shape newBodyOf(const Shape& shape); // one that nobody else has: any thread may work on it

ZrDbExtents boxOf(const TopoDS_Shape& body);
// In the order of the tables: those of solids, of sheets, and single ones. Each as often as it is used.
std::vector<TopoDS_Face> facesOf(const TopoDS_Shape& body);

} // namespace zr::kernel
