// Solids from areas that go along a path, or lie one behind the other.
#pragma once

#include <TopoDS_Wire.hxx>

#include "kernel/form_exchange.h"

class ZrGeCurve3d;

namespace zr::kernel
{
TopoDS_Wire wireOf(const std::vector<const ZrGeCurve3d*>& curves); // throws when they don't hang together
TopoDS_Shape sweep(const Shape& area, const std::vector<const ZrGeCurve3d*>& path, const SweepWishes& wishes);
TopoDS_Shape loft(const std::vector<SharedShape>& areas, const std::vector<const ZrGeCurve3d*>& path,
                  bool isRuled);
// The solid with the edges on its faces, where they part them.
TopoDS_Shape imprint(const Shape& solid, const std::vector<const ZrGeCurve3d*>& curves);
} // namespace zr::kernel
