// What comes from another drawing takes its colour and the like from the layer of that name here.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbLayerTableRecord;
class ZrString;

namespace zr
{

// "layer walls (color, linetype)": what some of the copied entities took from the original, and now take from
// the present layer, which has another one. Empty: nobody sees a difference.
ZrString differingLayer(const ZrDbLayerTableRecord& original, const ZrDbLayerTableRecord& present,
                        const ZrDbObjectIdArray& copiedOnIt);

} // namespace zr
