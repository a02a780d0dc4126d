// What isn't on paper as the drawing shows it: whoever plots is told.
#pragma once

#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"
#include "viewports/view_scale.h"

class ZrDbPlotSettings;
class ZrPlPlotConfig;

// What the settings make of the drawing, and the room for it, in their units.
struct SizeOnPaper {
    double width, height;
    ZrGePoint2d room;

    bool isCut() const;
};
SizeOnPaper sizeOnPaper(ZrDbPlotSettings& settings);

struct PlotRemark {
    ZrString text;
    bool isMistake = true; // else it may be meant

    bool operator==(const PlotRemark&) const = default;
};
// After a plot of that layout.
std::vector<PlotRemark> remarksOnPlot(ZrDbObjectId layout, ZrDbPlotSettings& settings,
                                      const DisplayRect& paper);
// Of the layout that is shown. There is something, but none of it is on paper. Empty: some is, or there is
// nothing.
ZrString whyEmpty(ZrDbPlotSettings& settings);
// Why a printer doesn't print what it has got, or got nothing. Empty: it prints.
ZrString whyPrinterWaits(const ZrPlPlotConfig& device);
ZrString whyNotPrinted(const ZrPlPlotConfig& device);
