// Page setups with names, which layouts of a drawing may share.
#pragma once

#include <vector>

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;
class ZrDbPlotSettings;

ZrDbObjectId pageSetupNamed(const ZrDbDatabase* drawing, const wchar_t* name); // null: there is none

// But for so many views that nobody has set: new sheets have one.
bool isEmptySheet(ZrDbObjectId layout, int newViews = 0);
// What is drawn on the sheet keeps its size on paper where one of both counts inches there, and the other
// millimeters.
Zorv::ErrorStatus takePageOf(ZrDbPlotSettings& sheet, const ZrDbPlotSettings& setup, bool isNew);

// It comes from another drawing, and is as it was there if one of the two has no unit: that is told.
void tellKeptNumbers(const ZrDbPlotSettings& setup);

// For a dialog. False: there is none, or it is for the other space, and the settings stay.
std::vector<ZrString> pageSetupsFor(bool isModel);
bool takePageSetup(ZrDbPlotSettings& settings, const wchar_t* name);
bool takePreviousPlot(ZrDbPlotSettings& settings);
