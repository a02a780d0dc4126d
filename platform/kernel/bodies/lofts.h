// Skins through sections that leave them in a wanted direction, follow guides, or close to a ring.
#pragma once

#include <TopoDS_Wire.hxx>

#include "kernel/forms/form_exchange.h"

namespace zr::kernel
{
bool needsOwnSkin(const LoftWishes& wishes); // else the kernel has one
// Through the sections and from tip to tip as the kernel makes it. Throws when neighbours lie on each other.
TopoDS_Shape plainSkin(std::vector<TopoDS_Wire> sections, const LoftWishes& wishes, bool isSolid);
// Throws when the sections have different corners, or a guide misses one.
TopoDS_Shape loftThrough(const std::vector<TopoDS_Wire>& sections, const LoftWishes& wishes, bool isSolid);
class BentSpace;
// Along a path, whatever the sections do there. Throws when they have different corners.
TopoDS_Shape loftAlong(const BentSpace& space, const std::vector<TopoDS_Wire>& sections, bool isSolid);
} // namespace zr::kernel
