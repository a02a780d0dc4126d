// The records of a plot, from plot settings and their device.
#include <algorithm>

#include "database/ZrDbPlotSettings.h"
#include "layouts/plot_scale.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/ZrPlPlotConfig.h"
#include "regeneration/PlotState.h"
#include "runtime/units.h"
#include "viewports/paper_geometry.h"

using Settings = ZrDbPlotSettings;

// Leaves paper inches per drawing units. A custom 1:100 in millimetres gives 1 / 25.4 = 0.039 to
// 100, and a standard scale of 0.01 gives the same. fitted is used only where no custom scale is
// set and the plot is to fit.
static void setScale(WhatToPlot& what, const Settings& settings, double fitted)
{
    const double unit = inchesPerUnit(settings);
    what.hasScale = !scalesToFit(settings);
    what.scalePaper = unit;
    if (!settings.useStandardScale()) {
        settings.getCustomPrintScale(what.scalePaper, what.scaleDrawing);
        what.scalePaper *= unit;
        return;
    }
    double scale = fitted;
    if (what.hasScale)
        settings.getStdScale(scale);
    // Zero can't be divided by and a negative scale has no meaning here, so both count as 1:1.
    what.scaleDrawing = scale > 0 ? 1 / scale : 1;
}

WhatToPlot whatToPlot(const Settings& settings, double scale)
{
    WhatToPlot what;
    // The casts carry bare numbers over, so both sides have to number types and units alike.
    what.type = static_cast<WhatToPlot::Type>(settings.plotType());
    what.units = static_cast<WhatToPlot::MediaUnits>(settings.plotPaperUnits());
    what.quarterTurns = settings.plotRotation();
    what.viewName = settings.getPlotViewName().c_str();
    what.hidesLines = settings.plotHidden();
    what.plotsLineweights = settings.printLineweights();
    what.scalesLineweights = settings.scaleLineweights();
    setScale(what, settings, scale);
    settings.getPlotWindowArea(what.window[0], what.window[1], what.window[2], what.window[3]);
    settings.getPlotOrigin(what.origin[0], what.origin[1]);
    // The origin becomes inches for millimetre papers too, while the margins below do so only for
    // inch papers: 25.4 gives 1.
    if (what.units != WhatToPlot::Pixels)
        for (double& each : what.origin)
            each /= zr::inch;
    settings.getPlotPaperMargins(what.margins[0], what.margins[1], what.margins[2], what.margins[3]);
    if (what.units == WhatToPlot::Inches)
        for (double& each : what.margins)
            each /= zr::inch;
    return what;
}

// A device that tells no resolution counts as one of 300.
double resolutionOf(const ZrPlPlotConfig& device)
{
    constexpr double usual = 300;
    return device.maxDeviceDPI() > 0 ? device.maxDeviceDPI() : usual;
}

// As the page wants shaded views. None is finer than the device.
static double facesPerInch(const Settings& settings, double resolution)
{
    // Has to keep the order in which shadePlotResLevel counts. At 1200 steps per inch Preview
    // gives min(300, 150) = 150, Normal 300 and Presentation 600; unknown levels are treated as
    // Normal.
    enum Quality { Draft, Preview, Normal, Presentation, Maximum, Own };
    switch (settings.shadePlotResLevel()) {
    case Draft: return 0;
    case Preview: return std::min(resolution / 4, 150.);
    case Presentation: return std::min(resolution, 600.);
    case Maximum: return resolution;
    // clamp needs a resolution of at least 1.
    case Own: return std::clamp<double>(settings.shadePlotCustomDPI(), 1, resolution);
    default: return std::min(resolution / 2, 300.);
    }
}

HowToPlot howToPlot(const Settings& settings, const ZrPlPlotConfig& device, double stepsPerInch)
{
    const double unit = inchesPerUnit(settings);
    const Sheet sheet = sheetOf(settings);
    const ZrGePoint2d printable = printableSize(settings);
    HowToPlot how;
    how.printableBounds[0] = printable.x * unit;
    how.printableBounds[1] = printable.y * unit;
    how.maximumBounds[0] = sheet.size.x * unit;
    how.maximumBounds[1] = sheet.size.y * unit;
    for (int i : {0, 1}) {
        how.deviceResolution[i] = resolutionOf(device);
        how.stepsPerInch[i] = stepsPerInch;
    }
    how.penLineWidth = 1 / stepsPerInch;
    // The limit here is the caller's stepsPerInch, not deviceResolution.
    how.facesPerInch = facesPerInch(settings, stepsPerInch);
    const MR_Plot_Config& config = *device.plotConfig();
    const std::shared_ptr<MR_Plotter_Definition>& parts = config.definition;
    // Parts that a configuration lacks count as no, so the driver alone decides about PDF then. A
    // system printer is never taken for a PDF driver.
    how.isRasterPrinter = parts && parts->capabilities && parts->capabilities->paintsPictures;
    how.isSystemPrinter = parts && parts->meta && parts->meta->isSystemPrinter();
    how.isPdfDriver = !how.isSystemPrinter && config.driver == MR_Plot_Config::Driver::Pdf;
    return how;
}
