// Plots that a command of the user's takes on: the setting ZORVPLCMD names it, and a device wants it with the
// line "\custom\Spool_Output = 1" in its file.
#pragma once

#include "runtime/ZrString.h"

class PlotState;
class ZrPlPlotConfig;

bool isSpooled(const ZrPlPlotConfig& device);

// A new file for such a plot, which stays for the command. Empty: none can be made; the user is told.
ZrString newSpoolFile();

struct SpooledPlot {
    const ZrPlPlotConfig& device;
    ZrString drawing, file;
    int copies = 1;
};
// False: the command can't be started; the user is told.
bool spool(const SpooledPlot& plot, PlotState& state);
