// Faces that a net of control points shapes.
#pragma once

#include <Geom_Surface.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
std::vector<SharedShape> splineFaces(const TopoDS_Shape& body);
// The same border, in the parameters of the other surface.
TopoDS_Shape onSurface(const TopoDS_Shape& face, const Handle(Geom_Surface) & surface);
TopoDS_Shape rebuild(const TopoDS_Shape& face, const NetSize& u, const NetSize& v, bool keepsBorder);
ZrGePoint2d parametersOf(const TopoDS_Shape& face, const ZrGePoint3d& point);
} // namespace zr::kernel
