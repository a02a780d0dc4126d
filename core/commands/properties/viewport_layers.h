// Layers that are hidden, or look otherwise, in some viewports of layouts only.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrDbObjectId.h"

namespace ZrDb
{
enum VpFreezeOps : int {
    kVpFreeze = 0,
    kVpThaw = 1,
    kVpReset = 2 // as in new viewports, and without looks of its own
};
}

void vplayerCmd();

// Tells how many lie on locked layers, and stay as they are.
void freezeInViewports(const ZrArray<ZrDbObjectId>& viewports, const ZrArray<ZrDbObjectId>& layers);

// The same in one viewport of the current drawing, for applications. Answers eBadArgument for what is none,
// and eNothingThere in model space.
Zorv::ErrorStatus zredVPLayer(const ZrDbObjectId& viewport, const ZrArray<ZrDbObjectId>& layers,
                              ZrDb::VpFreezeOps operation);
