// Skins whose sides run together in a sharp edge, as those of wings and fins do: moved inwards, both sides
// end where they meet, before that edge.
#pragma once

#include <TopoDS_Shape.hxx>

namespace zr::kernel
{
// They throw where the skin is another one, has no flat ends, and where nothing is left inside.
TopoDS_Shape moveSharpSkin(const TopoDS_Shape& skin, double distance);
TopoDS_Shape thickenSharpSkin(const TopoDS_Shape& skin, double thickness);
} // namespace zr::kernel
