// Skins through sections that leave them in a wanted direction, follow guides, or close to a ring.
#pragma once

#include <TopoDS_Wire.hxx>

#include "kernel/form_exchange.h"

namespace zr::kernel
{
bool needsOwnSkin(const LoftWishes& wishes); // else the kernel has one
// Circles and ellipses so that each begins where the one before does: the kernel would cut them at the
// nearest places, and skins would lean and have a second seam. Others stay as they are; then it answers
// false.
bool makeFacing(std::vector<TopoDS_Wire>& sections);
// Throws when the sections have different corners, or a guide misses one.
TopoDS_Shape loftThrough(const std::vector<TopoDS_Wire>& sections, const LoftWishes& wishes, bool isSolid);
} // namespace zr::kernel
