// Where a cylinder ends at a slant, the kernel draws the ellipse on it to some hundred-thousandths of a unit,
// however small it is: a bore of 1 mm in a part that is drawn in meters is one percent off there, and so is
// what is made at its rim.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// As true to their size as those of large cylinders.
void refineSlantingEnds(const TopoDS_Shape& body);
} // namespace zr::kernel
