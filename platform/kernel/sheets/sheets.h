// Surfaces without a thickness, and solids of them.
#pragma once

#include <vector>

#include <TopoDS_Edge.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
TopoDS_Shape extrudeLine(const Curves& line, const ZrGeVector3d& way, double taper);
TopoDS_Shape revolveLine(const Curves& line, const ZrGePoint3d& point, const ZrGeVector3d& axis,
                         double angle);
TopoDS_Shape loftLines(const std::vector<Curves>& lines, const LoftWishes& wishes);

// Pieces of lines that went along themselves cover nothing. Throws eNothingThere when all do so.
TopoDS_Shape withoutEmptyFaces(const TopoDS_Shape& sheet);

std::vector<TopoDS_Edge> freeEdgesOf(const TopoDS_Shape& sheet);
TopoDS_Shape thicken(const Shape& sheet, double thickness);
TopoDS_Shape solidWithin(const std::vector<SharedShape>& sheets); // that meet all round
TopoDS_Shape solidIn(const TopoDS_Shape& skin);                   // that has no gaps
TopoDS_Shape solidsIn(const TopoDS_Shape& skins); // one body in as many pieces, or with hollows
TopoDS_Shape skinOf(const Shape& solid);
bool looksAwayFrom(const TopoDS_Shape& sheet, const TopoDS_Shape& other); // where both lie at one place
} // namespace zr::kernel
