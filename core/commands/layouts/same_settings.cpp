// Whether plot settings differ, for users and for what the screen shows.
#include <cmath>

#include "database/ZrDbImpPlotSettings.h"
#include "layouts/plot_services.h"
#include "viewports/paper_geometry.h"

using Settings = ZrDbPlotSettings;

namespace
{

using Round = double (*)(double);

// Both sides are rounded before they are compared, so two close values still differ when a
// rounding step lies between them.
bool areEqual(ZrGePoint2d a, ZrGePoint2d b, Round round)
{
    return round(a.x) == round(b.x) && round(a.y) == round(b.y);
}

double inMillionths(double value)
{
    return std::round(value * 1e6);
}

// Cuts the fraction off: 10.2 and 10.9 lie on the same pixel, 10.9 and 11.0 do not.
double inWholePixels(double value)
{
    return std::trunc(value);
}

// The unit of `a` picks the rounding for both, which holds because isSamePlotSettings has found
// the units equal before it calls this. An unknown unit counts as a different origin.
bool haveSameOrigin(const ZrDbImpPlotSettings& a, const ZrDbImpPlotSettings& b)
{
    switch (a.plotPaperUnits) {
    case Settings::kInches: return areEqual(a.origin, b.origin, inMillionths);
    case Settings::kMillimetres: return areEqual(a.origin, b.origin, roundToNearestHundredth);
    case Settings::kPixels: return areEqual(a.origin, b.origin, inWholePixels);
    }
    return false;
}

bool haveSameScale(const ZrDbImpPlotSettings& a, const ZrDbImpPlotSettings& b)
{
    if (a.useStandardScale != b.useStandardScale)
        return false;
    if (!a.useStandardScale)
        return areEqual(a.customScale, b.customScale, roundToNearestTenThousandth);
    // When the scale is to fit, the stored number is left out of the comparison; the type alone
    // decides.
    return a.stdScaleType == b.stdScaleType &&
           (a.stdScaleType == Settings::kScaleToFit ||
            roundToNearestTenThousandth(a.stdScale) == roundToNearestTenThousandth(b.stdScale));
}

// A plain distance, unlike areEqual: 0.0049999 and 0.0050001 are near, whatever rounding step lies
// between them.
bool isNear(double a, double b)
{
    return std::fabs(a - b) <= 1e-6;
}

bool isNear(ZrGePoint2d a, ZrGePoint2d b)
{
    return isNear(a.x, b.x) && isNear(a.y, b.y);
}

// A custom scale of 1 to 50 gives 0.02, so it matches a standard scale stored as 0.02.
double scaleOf(const ZrDbImpPlotSettings& settings) // 0: as it fits
{
    return settings.useStandardScale ? settings.stdScale : settings.customScale.x / settings.customScale.y;
}

} // namespace

// A missing side is never the same, not even as another missing one. Texts are compared without
// regard to case. The origin is skipped for centered plots and the window corners for plots of
// another type; asking `a` alone is enough there, as haveSame has already compared both fields.
bool ZorvPlotInternalServices::isSamePlotSettings(const Settings* first, const Settings* second) const
{
    if (!first || !second)
        return false;
    const ZrDbImpPlotSettings &a = *first->impSettings(), &b = *second->impSettings();
    // Takes pointers to members and stops at the first field that differs.
    const auto haveSame = [&](auto... field) { return ((a.*field == b.*field) && ...); };
    const auto haveSameText = [&](auto... field) { return ((a.*field).equalsNoCase(b.*field) && ...); };
    using Data = ZrDbImpPlotSettings;
    return haveSameText(&Data::getPlotSettingsName, &Data::getPlotCfgName, &Data::getCanonicalMediaName,
                        &Data::getPlotViewName, &Data::getCurrentStyleSheet) &&
           areEqual(a.paperSize, b.paperSize, roundToNearestHundredth) &&
           areEqual(a.marginsLow, b.marginsLow, roundToNearestHundredth) &&
           areEqual(a.marginsHigh, b.marginsHigh, roundToNearestHundredth) &&
           haveSame(&Data::plotCentered, &Data::plotPaperUnits, &Data::plotViewportBorders,
                    &Data::plotTransparency, &Data::plotPlotStyles, &Data::showPlotStyles,
                    &Data::plotRotation, &Data::plotHidden, &Data::shadePlot, &Data::shadePlotResLevel,
                    &Data::shadePlotCustomDPI, &Data::plotType, &Data::scaleLineweights,
                    &Data::printLineweights, &Data::drawViewportsFirst, &Data::modelType) &&
           (a.plotCentered || haveSameOrigin(a, b)) && haveSameScale(a, b) &&
           (a.plotType != Settings::kWindow ||
            (areEqual(a.windowLow, b.windowLow, roundToNearestHundredth) &&
             areEqual(a.windowHigh, b.windowHigh, roundToNearestHundredth)));
}

// Looks only at what changes the sheet on the screen: paper, scale, origins, rotation, units,
// margins and device. Shading or style changes never ask for a zoom, nor does a plot type of
// kDisplay in the new settings, whatever the old ones had.
bool ZorvPlotInternalServices::updateRequiresZoom(const Settings& before, const Settings& now) const
{
    const ZrDbImpPlotSettings &a = *before.impSettings(), &b = *now.impSettings();
    const bool isSameSheet = areEqual(a.paperSize, b.paperSize, roundToNearestHundredth) &&
                             isNear(scaleOf(a), scaleOf(b)) && isNear(a.origin, b.origin) &&
                             isNear(a.paperImageOrigin, b.paperImageOrigin) &&
                             a.plotRotation == b.plotRotation && a.plotPaperUnits == b.plotPaperUnits &&
                             isNear(a.marginsLow, b.marginsLow) && isNear(a.marginsHigh, b.marginsHigh) &&
                             a.getPlotCfgName.equalsNoCase(b.getPlotCfgName);
    return !isSameSheet && b.plotType != Settings::kDisplay;
}
