// Writes what plot settings name on a page of a device.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrApPlotReactorInfoImp;
class ZrDbPlotSettings;
class ZrPlPlotConfig;
class ZrPlPlotProgress;

// Of the space that is shown: a layout as it lies on its sheet, or the model. eBadArgument: there is nothing
// to plot, or the device has no such pages; eCancelled: the user or an application has broken it off;
// eNoAccess: the file can't be written. After a failure the old file is still there. The window that shows
// how it gets on may be null.
Zorv::ErrorStatus plotPage(ZrDbPlotSettings& settings, const ZrPlPlotConfig& device, const ZrString& file,
                           ZrApPlotReactorInfoImp& info, ZrPlPlotProgress* progress);
