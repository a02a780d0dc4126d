// A body of splines that lies wholly within another one is cut out of it as it is. The kernel would look for
// minutes for where their skins meet.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// Null: they may meet, or one of them isn't a single solid.
TopoDS_Shape withRoomCutOut(const TopoDS_Shape& blank, const TopoDS_Shape& tool);
} // namespace zr::kernel
