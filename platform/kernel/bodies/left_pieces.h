// A body that was split by the skins of tools: what of it lies outside of them all.
#pragma once

#include <BRepAlgoAPI_Splitter.hxx>
#include <TopoDS_Shape.hxx>
#include <vector>

namespace zr::kernel
{
std::vector<TopoDS_Shape> piecesOutside(const std::vector<TopoDS_Shape>& tools,
                                        BRepAlgoAPI_Splitter& splitter);
} // namespace zr::kernel
