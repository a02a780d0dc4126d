#pragma once

#include <vector>

#include <TopTools_MapOfShape.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
std::vector<SharedShape> splitBy(const TopoDS_Shape& solid, const TopoDS_Shape& sheet);
// All tools at once, but only one to intersect with. Faces that then lie on one surface become one, but not
// where the operands had an edge between them. Nothing may be left. No shape: it can't be done.
ShapeResult combine(Combination how, const TopoDS_Shape& blank, std::vector<TopoDS_Shape> tools,
                    double gap = 0);
ShapeResult combine(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool, double gap = 0);
TopoDS_Shape combined(Combination how, const TopoDS_Shape& blank, const TopoDS_Shape& tool); // or a Refusal
// Faces that hang together, but not over those edges.
std::vector<TopoDS_Shape> sheetsOf(const TopoDS_Shape& skin, const TopTools_MapOfShape& cuts = {});
} // namespace zr::kernel
