// Areas of hatches that follow nothing any more. Once their objects bound them as they did, they follow
// again.
#pragma once

#include <optional>
#include <vector>

#include "hatch/objects_around.h"

bool coincide(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other);
// One of several areas, in which that place lies, follows nothing: no object is there that could be clicked
// in its stead. Answers which loops it has.
std::vector<std::size_t> lostAreaAt(const std::vector<ZrDbHatchLoop>& loops, ZrGePoint2d place);
// Of these objects, those that lie as wholly where erased ones were as if these were back.
ZrDbObjectIdArray drawnAgain(const ZrDbObjectIdArray& objects, const ZrDbObjectIdArray& erased);
