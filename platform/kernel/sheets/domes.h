// A patch over a smooth hole that leaves the faces round it in their direction, up to a tip in its middle.
#pragma once

#include <vector>

#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>

#include "kernel/sheets/face_border.h"

namespace zr::kernel
{
// Null: the hole has corners.
TopoDS_Face domeOver(const TopoDS_Wire& hole, const std::vector<FaceBorder>& borders, double bulge);
} // namespace zr::kernel
