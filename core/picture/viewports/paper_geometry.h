// Where a sheet and the part of it that can be printed lie on a layout, and how a plot fits into that part.
// Plot settings keep lengths of the sheet in millimetres; here they are in the units of the paper, inches or
// millimetres, and turned as the plot lies.
#pragma once

#include "database/ZrDbPlotSettings.h"
#include "viewports/view_scale.h"

double millimetresPerUnit(const ZrDbPlotSettings& settings);
double inchesPerUnit(const ZrDbPlotSettings& settings); // pixels stay what they are: 1
// What is drawn on the layout. Once its paper has changed from inches to millimetres, 25.4 of these are 1
// there.
bool countsInMillimetres(const ZrDbPlotSettings& settings);
bool isTurned(ZrDbPlotSettings::PlotRotation rotation); // by a quarter, either way

bool hasPaper(const ZrDbPlotSettings& settings); // else they were never set up

// The low margins lie left and below.
struct Sheet {
    ZrGeVector2d size, lowMargins, highMargins;
};
Sheet sheetOf(const ZrDbPlotSettings& settings);
Sheet asPlotLies(const Sheet& paper, ZrDbPlotSettings::PlotRotation rotation); // of a paper as it stands

struct SheetBorders {
    DisplayRect paper, printable;
    bool operator==(const SheetBorders&) const = default;
};
SheetBorders sheetOnLayout(const ZrDbPlotSettings& settings); // in units of the drawing
ZrGePoint2d printableSize(const ZrDbPlotSettings& settings);

bool isEmptyArea(const DisplayRect& area);                    // upside down, or a single point
double scaleToFit(const DisplayRect& area, ZrGePoint2d room); // 1 for an empty one
ZrGePoint2d offsetToCentre(const DisplayRect& area, ZrGePoint2d room, double scale);

// As texts with so many decimals would be read again.
double roundToNearestHundredth(double value);
double roundToNearestTenThousandth(double value);
