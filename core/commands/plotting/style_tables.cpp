#include "plotting/style_tables.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbImpDatabase.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/plot_files.h"
#include "plotting/ZrPlotSetValidator.h"

using Status = Zorv::ErrorStatus;
using Base = ZrDbPlotSettingsValidator;

namespace
{

// What counts is the name of the file.
const ZrString* tableNamed(const ZrArray<ZrString>& paths, const wchar_t* name)
{
    const auto found = std::find_if(paths.begin(), paths.end(), [&](const ZrString& path) {
        return pcfg::equal_no_case(fileNameOf(path.c_str()), fileNameOf(name));
    });
    return found == paths.end() ? nullptr : &*found;
}

} // namespace

std::optional<PlotStyleTable> readStyleTable(const ZrString& name)
{
    ZrArray<ZrString> paths;
    if (name.empty() ||
        !zrplPlotConfigManagerPtr()->getStyleList(paths, MR_Thin_Plot_Config_Manager::AllTables))
        return {};
    const ZrString* const path = tableNamed(paths, name);
    return path ? PlotStyleTable::read(path->c_str()) : std::nullopt;
}

void ZrPlotSetValidator::setupStyles(bool refresh)
{
    ZrPlPlotConfigManager& manager = *zrplPlotConfigManagerPtr(); // which knows when to look again
    if (refresh)
        manager.refreshList(RefreshCode::Styles);
    m_styles.clear();
    ZrArray<ZrString> paths;
    if (manager.getStyleList(paths, MR_Thin_Plot_Config_Manager::AllTables))
        for (const ZrString& path : paths)
            m_styles.push_back(fileNameOf(path.c_str()));
}

Status ZrPlotSetValidator::plotStyleSheetList(ZrArray<const wchar_t*>& sheets)
{
    setupStyles(false);
    for (const ZrString& style : m_styles)
        sheets.append(style.c_str());
    return Zorv::eOk;
}

// With its folder, if it was given one; what counts is the name of the file.
Status ZrPlotSetValidator::setCurrentStyleSheet(Settings* settings, const wchar_t* name)
{
    const auto store = [&] { return Base::setCurrentStyleSheet(settings, name ? name : L""); };
    if (settings && settings->isWriteEnabled() && (!name || !*name || (m_options & kAnyStyleTable)))
        return store();
    return checked(settings, store, [&] {
        const ZrDbDatabase* const database = settings->database();
        const long kinds = !database ? MR_Thin_Plot_Config_Manager::AllTables
                           : database->imp()->header().plotStyleMode() != 0
                               ? MR_Thin_Plot_Config_Manager::ColourTables
                               : MR_Thin_Plot_Config_Manager::NamedTables;
        ZrArray<ZrString> paths;
        const bool isListed = zrplPlotConfigManagerPtr()->getStyleList(paths, kinds);
        return isListed && !tableNamed(paths, name) ? Zorv::eBadArgument : store();
    });
}
