// Writes what plot settings name on a page of a device.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrString.h"

class ZrDbPlotSettings;
class ZrPlPlotConfig;

// Of the space that is shown: a layout as it lies on its sheet, or the model. eBadArgument: there is nothing
// to plot, or the device has no such pages; eNoAccess: the file can't be written, and the old one is still
// there.
Zorv::ErrorStatus plotPage(ZrDbPlotSettings& settings, const ZrPlPlotConfig& device, const ZrString& file);
