// What comes from another drawing takes its colour and the like from the layer of that name here.
#pragma once

#include <vector>

#include "database/ZrDbObject.h"

class ZrDbBlockTableRecord;
class ZrDbLayerTableRecord;
class ZrString;

namespace zr
{

// "layer walls (color, linetype)": what some of the copied entities took from the original, and now take from
// the present layer, which has another one. Empty: nobody sees a difference.
ZrString differingLayer(const ZrDbLayerTableRecord& original, const ZrDbLayerTableRecord& present,
                        const ZrDbObjectIdArray& copiedOnIt);
// The same of layers on which the reference shows something, and those within it, as they were set in the
// one drawing and in the other.
std::vector<ZrString> differingLayersOf(const ZrDbBlockTableRecord& reference,
                                        const ZrDbBlockTableRecord& present);

} // namespace zr
