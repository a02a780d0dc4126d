// Cornices, skirtings, frames and bindings: sections along flat paths with corners. Their sides run straight
// or turn, and meet in mitres, which are bent between a wall and a round bay.
#pragma once

#include <TopoDS_Shape.hxx>

class TopoDS_Wire;

namespace zr::kernel
{
// The section stands square on the path's start. Null: it doesn't, or the path is another one. Refused where
// corners lie too close together for it.
TopoDS_Shape moulding(const TopoDS_Wire& path, const TopoDS_Wire& section, bool isSolid);
bool hasBentMitre(const TopoDS_Wire& path);
} // namespace zr::kernel
