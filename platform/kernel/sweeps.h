// Solids from areas that go along a path, or lie one behind the other.
#pragma once

#include <TopoDS_Wire.hxx>

#include "kernel/form_exchange.h"

namespace zr::kernel
{
TopoDS_Wire wireOf(const Curves& curves); // throws when they don't hang together
TopoDS_Shape sweep(const Shape& area, const Curves& path, const SweepWishes& wishes);
TopoDS_Shape roundBar(const TopoDS_Wire& path, double radius);
TopoDS_Shape sweepLine(const Curves& line, const Curves& path, const SweepWishes& wishes);
TopoDS_Shape loft(const std::vector<SharedShape>& areas, const LoftWishes& wishes);
TopoDS_Shape skinAlong(const Curves& path, const std::vector<TopoDS_Wire>& sections, bool isSolid);
// The solid with the edges on its faces, where they part them.
TopoDS_Shape imprint(const Shape& solid, const Curves& curves);
} // namespace zr::kernel
