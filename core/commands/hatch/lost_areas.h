// Areas of hatches that follow nothing any more. Once their objects bound them as they did, they follow
// again.
#pragma once

#include <optional>
#include <vector>

#include "hatch/objects_around.h"

bool coincide(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other);
bool followsNothing(const ZrDbImpHatch::Part& part);
// One of several areas, in which that place lies, follows nothing: no object is there that could be clicked
// in its stead. Answers which loops it has.
std::vector<std::size_t> lostAreaAt(const std::vector<ZrDbHatchLoop>& loops, ZrGePoint2d place);
// Stays as it is. `lost` remembers what it was made of.
void loseBoundary(std::vector<ZrDbHatchLoop>& area, std::vector<ZrDbHatchLoop>& lost);
// Of these objects, those that lie as wholly where erased ones were as if these were back.
ZrDbObjectIdArray drawnAgain(const ZrDbObjectIdArray& objects, const ZrDbObjectIdArray& erased);
ZrDbObjectIdArray drawnAgain(const ZrDbObjectIdArray& objects, const ZrDbHatch& hatch); // what it has lost
// With its outline as it was. Nothing: something is still missing, or lies elsewhere.
std::optional<ZrDbImpHatch::Part> tracedWhereItWas(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& area,
                                                   const ZrDbImpHatch::Part& withAllHoles,
                                                   Neighbours& neighbours);
std::optional<ZrDbImpHatch::Part> boundAgain(const ZrDbHatch& hatch, const ZrDbImpHatch::Part& area,
                                             std::vector<ZrDbHatchLoop>& lost, Neighbours& neighbours);
