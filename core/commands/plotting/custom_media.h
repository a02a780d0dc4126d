// The paper of a layout as a device would describe it.
#pragma once

#include "database/ZrDbPlotSettings.h"
#include "plotters/config/media.h"

// False: its units or its size can't be.
bool describeLayoutPaper(const ZrDbPlotSettings& settings, MR_Media_Size& size,
                         MR_Media_Description& description);

// "User (210.00 x 297.00 MM)": its name by unit and size, in that unit.
ZrString customMediaName(ZrDbPlotSettings::PlotPaperUnits units, double width, double height);
