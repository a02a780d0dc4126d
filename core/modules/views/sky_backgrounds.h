// Modules take skies away from behind views for a while, such as for a file that can't hold them, and bring
// them back. Other backgrounds stay.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbLayout;

void zrediSyncSkyBackground(bool skyOn); // of the current viewport

namespace ViewportBackground
{
// A tile or a viewport of a layout, in the current drawing. eNullId; others keep what they have.
Zorv::ErrorStatus updateViewportSkyBackground(bool skyOn, ZrDbObjectId viewport);
// The first failure. On sheets, if wanted, only viewports in perspective.
Zorv::ErrorStatus updateViewportsOfLayout(bool skyOn, const ZrDbLayout& layout, bool perspectiveOnly);
Zorv::ErrorStatus updateViewportsOfAllLayouts(bool skyOn, bool perspectiveOnly); // and all tiles
} // namespace ViewportBackground
