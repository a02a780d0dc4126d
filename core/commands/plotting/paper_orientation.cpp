#include "plotting/paper_orientation.h"

#include "plotting/ZrPlotSettingsManager.h"

using Settings = ZrDbPlotSettings;

bool isLandscape(const Settings& settings)
{
    double width = 0, height = 0;
    settings.getPlotPaperSize(width, height);
    const bool isTurned = settings.plotRotation() & Settings::kQuarterTurn;
    return (height >= width) == isTurned;
}

Settings::PlotRotation turnedByQuarter(const Settings& settings)
{
    return static_cast<Settings::PlotRotation>(settings.plotRotation() ^ Settings::kQuarterTurn);
}

Zorv::ErrorStatus changePaper(Settings& settings, const ZrString& canonicalName)
{
    const bool wasLandscape = isLandscape(settings);
    const Zorv::ErrorStatus status = plotValidator().setCanonicalMediaName(&settings, canonicalName.c_str());
    if (status != Zorv::eOk || isLandscape(settings) == wasLandscape)
        return status;
    return plotValidator().setPlotRotation(&settings, turnedByQuarter(settings));
}
