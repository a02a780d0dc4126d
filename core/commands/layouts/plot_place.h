// Where a plot lies on its paper, as one sees it: from the lower left corner of what can be printed, in units
// of the paper. Settings count from the corner that lay there before the sheet turned with the plot.
#pragma once

#include "database/ZrDbPlotSettings.h"

// What the plot leaves free of the room, both ways.
ZrGePoint2d placeOnPaper(const ZrDbPlotSettings& settings, ZrGePoint2d left);
double widestPen(const ZrDbPlotSettings& settings); // in the current space, in millimetres
ZrGePoint2d originForPlace(const ZrDbPlotSettings& settings, ZrGePoint2d place,
                           ZrGePoint2d left); // millimetres
