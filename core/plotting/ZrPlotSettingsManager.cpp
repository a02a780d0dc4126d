#include "plotting/ZrPlotSettingsManager.h"

ZrPlotSettingsManager* ZrPlotSettingsManager::getInstance()
{
    static ZrPlotSettingsManager manager;
    return &manager;
}

const ZrDbPlotSettings* ZrPlotSettingsManager::previousPlot(bool ofModel) const
{
    return m_previous[ofModel].get();
}

void ZrPlotSettingsManager::setPreviousPlot(const ZrDbPlotSettings& settings)
{
    auto copy = std::make_unique<ZrDbPlotSettings>(settings.modelType());
    if (copy->copyFrom(&settings) == Zorv::eOk)
        m_previous[settings.modelType()] = std::move(copy);
}
