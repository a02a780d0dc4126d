// What is asked of bodies.
#pragma once

#include "kernel/form_exchange.h"

namespace zr::kernel
{
MassProperties massOf(const TopoDS_Shape& body);
std::vector<RayHit> hitsOf(const TopoDS_Shape& body, const ZrGePoint3d& start, const ZrGeVector3d& direction);
Facets facetsOf(const TopoDS_Shape& body, double deviation);
bool isSound(const TopoDS_Shape& body);
} // namespace zr::kernel
