/*
 * Makes the one manager at first use, and keeps the last plot settings of the model and of sheets
 * apart by modelType().
 */
#include "plotting/ZrPlotSettingsManager.h"

#include "plotting/PlotEnvironment.h"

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
    // A failed copy leaves the earlier settings in place.
    if (copy->copyFrom(&settings) != Zorv::eOk)
        return;
    get_plot_environment()->set_last_used_config_name(settings.getPlotCfgName());
    m_previous[settings.modelType()] = std::move(copy);
}
