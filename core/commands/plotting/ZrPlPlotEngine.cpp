#include "plotting/ZrPlPlotEngine.h"

#include "layouts/plot_services.h"
#include "layouts/running_plot.h"
#include "regeneration/plot_queries.h"

ProcessPlotState zrplProcessPlotState()
{
    if (inPlot() || zredGetRunningPlotInfo()) // between sheets, too
        return ProcessPlotState::Foreground;
    return ZorvPlotInternalServices::instance()->zrbgDenyPlotLock() ? ProcessPlotState::Background
                                                                    : ProcessPlotState::NotPlotting;
}
