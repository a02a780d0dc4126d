// Owns the validator of plot settings, and remembers how was plotted last.
#pragma once

#include <memory>

#include "plotting/ZrPlotSetValidator.h"

class ZrPlotSettingsManager
{
public:
    static ZrPlotSettingsManager* getInstance();

    ZrPlotSetValidator& validator() { return m_validator; }
    const ZrDbPlotSettings* previousPlot(bool ofModel) const; // null before the first one of that kind
    void setPreviousPlot(const ZrDbPlotSettings& settings);   // a copy is kept

private:
    ZrPlotSetValidator m_validator;
    std::unique_ptr<ZrDbPlotSettings> m_previous[2]; // of a sheet, of the model
};
