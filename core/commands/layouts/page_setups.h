// Page setups with names, which layouts of a drawing may share.
#pragma once

#include <vector>

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrDbDatabase;
class ZrDbPlotSettings;

ZrDbObjectId pageSetupNamed(const ZrDbDatabase* drawing, const wchar_t* name); // null: there is none

// For a dialog. False: there is none, or it is for the other space, and the settings stay.
std::vector<ZrString> pageSetupsFor(bool isModel);
bool takePageSetup(ZrDbPlotSettings& settings, const wchar_t* name);
bool takePreviousPlot(ZrDbPlotSettings& settings);
