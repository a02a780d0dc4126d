// Owns the validator of plot settings, and remembers how was plotted last: the profile keeps it for the next
// run.
#pragma once

#include <memory>

#include "plotting/ZrPlotSetValidator.h"

class ZrPlotSettingsManager
{
public:
    static ZrPlotSettingsManager* getInstance();

    ZrPlotSetValidator& validator() { return m_validator; }

    // Without a device or a paper before the first plot of that kind.
    ZrDbPlotSettings& getPreviousModelPlot() { return previous(true); }
    ZrDbPlotSettings& getPreviousLayoutPlot() { return previous(false); }
    Zorv::ErrorStatus updatePreviousPlot(const ZrDbPlotSettings* settings); // a copy is kept

    // From and to the current profile. Nothing is written of a kind that was never plotted.
    void readPreviousPlotSettings();
    void writePreviousPlotSettings();

private:
    ZrDbPlotSettings& previous(bool ofModel);

    ZrPlotSetValidator m_validator;
    std::unique_ptr<ZrDbPlotSettings> m_previous[2]; // of a sheet, of the model; null until somebody asks
};

inline ZrPlotSetValidator& plotValidator()
{
    return ZrPlotSettingsManager::getInstance()->validator();
}
