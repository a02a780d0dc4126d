// Writes what plot settings name on a page of a document.
#pragma once

#include "runtime/status.h"

class PlotDocument;
class ZrApPlotReactorInfoImp;
class ZrDbPlotSettings;
class ZrGiDrawable;
class ZrPlPlotConfig;
class ZrPlPlotProgress;

// Of the space that is shown: a layout as it lies on its sheet, or the model. eBadArgument: there is nothing
// to plot, or the device has no such pages; eCancelled: the user or an application has broken it off;
// eNoAccess: the page can't be written. The window that shows how it gets on may be null, and so may be what
// is drawn over the sheet: in units of the paper, from the corner within the margins.
Zorv::ErrorStatus plotPage(ZrDbPlotSettings& settings, const ZrPlPlotConfig& device, PlotDocument& document,
                           ZrApPlotReactorInfoImp& info, ZrPlPlotProgress* progress,
                           ZrGiDrawable* over = nullptr);
