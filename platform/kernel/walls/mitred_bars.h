// Bars of any smooth section, as oval ducts are, that turn once at a mitre. The kernel moves the skin of each
// straight piece, but finds no crossing of the moved ones.
#pragma once

#include <functional>
#include <set>

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// The function moves the skin of a straight bar inwards by the thickness. Null: the body is another one, or
// the walls are to lie outside.
TopoDS_Shape hollowAtMitre(const TopoDS_Shape& bar, const std::set<int>& openFaces, double thickness,
                           const std::function<TopoDS_Shape(const TopoDS_Shape&)>& narrowed);
} // namespace zr::kernel
