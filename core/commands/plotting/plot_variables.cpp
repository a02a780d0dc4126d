// System variables that plots follow, for as long as the program runs.
#include "layouts/plot_style_engine.h"
#include "layouts/running_plot.h"
#include "pal/folders.h"
#include "plotters/config/MR_Exception.h"
#include "plotting/plot_events.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "runtime/resbuf.h"
#include "runtime/ZrRxVariableOverrule.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"

namespace
{

constexpr wchar_t quiet[] = L"PLQUIET", plotFolder[] = L"PlotToFilePath";

[[maybe_unused]] const bool followsQuiet = whenVariableChanges(
    quiet, [] { get_plot_environment()->error_handler()->set_quiet_mode(getSysVarInt(quiet, 0) != 0); });

// Users who have named no folder plot beside the drawing, and what has no file yet among their documents.
class PlotToFilePathSysVarOverrule : public ZrRxVariableOverruleStr
{
    Zorv::ErrorStatus subGetValue(wchar_t*& value) const override
    {
        ZrString folder = getSysVarString(plotFolder); // the stored one, while this answers
        if (folder.empty() && getSysVarInt(L"DWGTITLED"))
            folder = getSysVarString(L"DWGPREFIX").trimRight(L"/");
        if (folder.empty())
            folder = getMyDocumentsPath();
        value = ::wcsdup(folder.c_str());
        return folder.empty() ? Zorv::eBadArgument : Zorv::eOk;
    }
};

PlotToFilePathSysVarOverrule plotFolderOverrule;

} // namespace

void initPlotServices()
{
    zrrxRegisterVariableOverrule(plotFolder, &plotFolderOverrule);
    CZorvPlotReactor::plant();
    followPlots();
    zredGetStyleManager()->Register(&PlotStyleProvider::instance());
}

void termPlotServices()
{
    zredGetStyleManager()->UnRegister(&PlotStyleProvider::instance());
    stopFollowingPlots();
    CZorvPlotReactor::remove();
    zrrxUnregisterVariableOverrule(plotFolder);
    ZrPlotSettingsManager::getInstance()->writePreviousPlotSettings();
    kill_plot_environment();
}
