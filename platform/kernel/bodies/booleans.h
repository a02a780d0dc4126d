#pragma once

#include <span>

#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
// Faces that then lie on one surface become one, but not where the operands had an edge between them.
std::vector<SharedShape> splitBy(const TopoDS_Shape& solid, const TopoDS_Shape& sheet);
ShapeResult combine(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap = 0);
ShapeResult unitedAtOnce(std::span<const SharedShape> solids); // no shape: it may work with some of them
// What solids leave of another one, which don't cross each other within it. No shape: another way may work.
ShapeResult leftOutside(const TopoDS_Shape& blank, const std::vector<TopoDS_Shape>& tools);
TopoDS_Shape combined(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool); // or a Refusal
// Faces that hang together, but not over those edges.
std::vector<TopoDS_Shape> sheetsOf(const TopoDS_Shape& skin, const TopTools_MapOfShape& cuts = {});
} // namespace zr::kernel
