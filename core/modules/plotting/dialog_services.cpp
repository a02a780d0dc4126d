// What plot dialogs, which are modules, need of the user's settings and of the command that shows them.
#include "application/ZrApAppImp.h"
#include "database/classic_numbers.h"
#include "layouts/plot_services.h"
#include "plotting/PlotEnvironment.h"
#include "requests/prompts.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "variables/typed_distance.h"

using Services = ZorvPlotInternalServices;

const ZrDbPlotSettings& Services::getPreviousLayoutPlotSettings() const
{
    return ZrPlotSettingsManager::getInstance()->getPreviousLayoutPlot();
}
const ZrDbPlotSettings& Services::getPreviousModelPlotSettings() const
{
    return ZrPlotSettingsManager::getInstance()->getPreviousModelPlot();
}

ZrString Services::getDefaultConfigName() const
{
    return get_plot_environment()->default_config_name();
}
void Services::setDefaultConfigName(const wchar_t* name)
{
    get_plot_environment()->set_default_config_name(name);
}
void Services::set_default_newdwg_style_sheet(const ZrString& table)
{
    // The field is set before UpdatePreferences, which gets the address of the field in prefs()
    // and not that of the parameter, so the two lines can't change places.
    prefs().NewStyleSheet = table;
    UpdatePreferences(&prefs().NewStyleSheet);
}
bool Services::getSheetSetTemplatePath(ZrString& folder) const
{
    // The caller's string is overwritten in either case: false comes with an empty folder, and a
    // default that was put there before the call is lost.
    folder = prefs().SheetSetTemplatePath;
    return !folder.empty();
}
void Services::getStartUpDirPath(ZrString& folder) const
{
    folder = ZrApAppImp::theApp()->GetStartInFolderStr();
}

bool Services::scanRVal(const wchar_t* text, double* value, bool fractions) const
{
    return scanrval(text, value, fractions);
}
bool Services::get1Dist(const wchar_t* text, double* value) const
{
    // There is no choice about fractions here as scanRVal has; the result of scanDistance goes
    // back unchanged.
    return scanDistance(text, value);
}
bool Services::isCancelled() const
{
    return cancel();
}
