// A sheet may come before the reference whose layers its viewports hide or show otherwise. The viewports then
// keep the names of these layers, and how they looked, until the reference is attached.
#pragma once

#include "database/ZrDbIdMapping.h"
#include "database/ZrDbObject.h"

class ZrDbViewport;

namespace zr
{

// For the copy of a viewport of another drawing, when all copies are closed.
void keepLayersToCome(const ZrDbViewport& original, ZrDbObjectId copy, const ZrDbIdMapping& map);
// After layers have come to the drawing.
void showLayersThatCame(const ZrDbDatabase& drawing);

} // namespace zr
