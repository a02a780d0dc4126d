// What modules call around plots.
#pragma once

#include "runtime/status.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

class ZrPlPlotConfig;

// The layout is printed as the page setup says. Tells whether the sheet has to be found anew; nothing happens
// when one of the two can't be opened.
void zredSetLayoutPlotSettings(ZrDbObjectId layout, ZrDbObjectId pageSetup, bool& zoomNeeded);
Zorv::ErrorStatus zrplGetDefaultMediaSize(const ZrPlPlotConfig* device, ZrString& media);
// Applications tell each other whether the device that plots nothing may be chosen; the editor doesn't ask.
void zredAllowNoneDevice(bool allow);
bool zredIsNoneDeviceAllowed();
ZrString GetCurrentDrawingName(); // of its file; a new one has that of the drawing it was made from, if any
// Of release 14, whose pens are lineweights now: it has nothing left to ask, but modules still call it.
void R14PenSettingsWizard();
void* getDMMHelper(); // of the module for electronic sheets; null without it
