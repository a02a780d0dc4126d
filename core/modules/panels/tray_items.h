// What modules show in the tray of a drawing: where it comes from, and traces.
#pragma once

#include <vector>

#include "base/forward.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

// eBadArgument: the bar refuses, or there is none that could show it. What isn't shown is hidden already.
Zorv::ErrorStatus AddCloudSourceDwgToStatusBar(ZrDocGlobals& drawing, const ZrString (&texts)[5]);
Zorv::ErrorStatus RemoveCloudSourceDwgFromStatusBar(ZrDocGlobals& drawing);
Zorv::ErrorStatus AddCloudSourceAwareToStatusBar(ZrDocGlobals& drawing, const ZrString& text, bool flag);
Zorv::ErrorStatus RemoveCloudSourceAwareFromStatusBar(ZrDocGlobals& drawing);
Zorv::ErrorStatus AddZrTraceToStatusBar(ZrDocGlobals& drawing, const ZrString& name, const ZrString& tip);
Zorv::ErrorStatus RemoveZrTraceFromStatusBar(ZrDocGlobals& drawing);
Zorv::ErrorStatus ShowBubbleZrTraceTrayItem(ZrDocGlobals& drawing, int kind,
                                            const std::vector<ZrString>& names, const ZrString& title,
                                            const ZrString& text);
void* GetDrawingOrApplicationStatusBar(const ZrDocGlobals& drawing); // its window, or null

bool zrediHasCloudSourceDwgTrayItem();
bool zrediHasCloudSourceAwareTrayItem();
bool zrediHasZrTraceTrayItem();
