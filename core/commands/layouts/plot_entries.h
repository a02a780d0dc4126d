// What modules call around plots.
#pragma once

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

// The layout is printed as the page setup says. Tells whether the sheet has to be found anew; nothing happens
// when one of the two can't be opened.
void zredSetLayoutPlotSettings(ZrDbObjectId layout, ZrDbObjectId pageSetup, bool& zoomNeeded);
ZrString GetCurrentDrawingName(); // of its file; a new one has that of the drawing it was made from, if any
