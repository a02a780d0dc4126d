/*
 * Answers modules' questions about plot devices, media, style tables and page setups, mostly by
 * asking the plot environment, the host services or the device manager anew at each call. A few
 * settings are kept between calls instead, shared by all callers in the process: two flags here,
 * and the raster resolution and last style name behind functions that return references. Functions
 * with output parameters leave them alone when there is no device or table to read.
 */
#include "modules/plotting/plot_settings.h"

#include <algorithm>
#include <fstream>
#include <iterator>
#include <tuple>
#include <unistd.h>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbLayout.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "layouts/page_setups.h"
#include "layouts/plot_document.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_services.h"
#include "layouts/plot_style_lists.h"
#include "layouts/plot_style_names.h"
#include "plotters/config/MR_Plot_Config.h"
#include "plotting/plot_files.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/style_tables.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "plotting/ZrPlSystemInternals.h"
#include "questions/questions.h"
#include "runtime/fold.h"
#include "runtime/modules.h"
#include "runtime/registry.h"
#include "throat/Command.h"
#include "variables/asymb.h"

Zorv::ErrorStatus zrplGetDefaultMediaSize(const ZrPlPlotConfig* device, ZrString& media)
{
    const ZrString usual = device ? device->defaultMediaName() : ZrString();
    // A missing device and a device without a usual medium end alike in eNull, and media keeps
    // what the caller had in it.
    if (usual.empty())
        return Zorv::eNull;
    media = usual;
    return Zorv::eOk;
}

void R14PenSettingsWizard() {}

void* getDMMHelper()
{
    constexpr wchar_t service[] = L"ZrESheetExtService";
    // The module is loaded only if its service isn't registered yet, so later calls skip the
    // loading. The symbol is looked up after that, because it belongs to the service.
    if (!zrrxServiceIsRegistered(service) && !zrrxLoadModule(L"ZrESheetX.zcx", false, true))
        return nullptr;
    void* const entry = zrrxGetServiceSymbolAddr(service, "GetDMMHelperObj");
    return entry ? reinterpret_cast<void* (*)()>(entry)() : nullptr;
}

using Settings = ZrDbPlotSettings;

static bool allowsNoneDevice = false;

void zredAllowNoneDevice(bool allow)
{
    allowsNoneDevice = allow;
}

bool zredIsNoneDeviceAllowed()
{
    return allowsNoneDevice;
}

ZrString getNPSName(const Settings* settings)
{
    return settings ? settings->getPlotSettingsName() : ZrString();
}

bool zrbgAllowBGPlot()
{
    ZrPlHostAppServices* const host = ZrPlGetHostAppServices();
    return host && host->zorvInternalServices()->shouldPackage();
}

Zorv::ErrorStatus zrplSetExtraLogger(ZrPlPlotLogger* logger)
{
    ZrPlHostAppServices* const host = ZrPlGetHostAppServices();
    // The cast gives null both for no logger and for a logger of another type, so either ends in
    // eNothingThere, as a missing host does.
    auto* const log = host ? dynamic_cast<ZorvPlotFileLogger*>(host->getPlotLogger()) : nullptr;
    return log ? log->setExtraLogger(logger) : Zorv::eNothingThere;
}

void zredSetPlotAsRasterDPI(int dotsPerInch)
{
    // Negative values become 0, which stands for no limit: -300 is kept as 0, 300 as 300.
    mostDotsPerInch() = std::max(dotsPerInch, 0);
}

int zredGetPlotAsRasterDPI()
{
    return mostDotsPerInch();
}

static bool plotsAsRaster = false;

void zredSetPlotAsRaster(bool on)
{
    plotsAsRaster = on;
}

bool zredGetPlotAsRaster()
{
    return plotsAsRaster;
}

bool plotterIsSetForMergeControl()
{
    // The name of the device used last is looked up at each call; if no device has it now, the
    // answer is false.
    const auto device = ZorvPlotInternalServices::instance()->getPlotConfigFromName(
        get_plot_environment()->last_used_config_name());
    return device && device->mergesLines();
}

const ZrString& getLastPlotStyleName()
{
    return lastPlotStyleName();
}

void setLastPlotStyleName(const wchar_t* name)
{
    // Null is stored as an empty string, which getLastPlotStyleName's callers read as none.
    lastPlotStyleName() = name ? name : L"";
}

ZrArray<ZrString> getMissingPlotStyleTables(ZrDbDatabase* database)
{
    ZrArray<ZrString> missing, tables;
    if (!database)
        return missing;
    // The drawing's plot style mode chooses which kind of table is listed, so a table of the other
    // kind doesn't count as known.
    GetListOfPlotStyleTables(tables, false, !database->plotStyleMode());
    const ZrDbObjectPointer<ZrDbDictionary> layouts(database->layoutDictionaryId());
    if (!layouts)
        return missing;
    const auto isKnown = [&](const ZrString& table) {
        return std::ranges::any_of(tables, [&](const ZrString& path) {
            // Folders and case don't matter: a layout that wants "Office.ctb" is satisfied by
            // "/styles/office.ctb".
            return zr::compareFolded(fileNameOf(path.c_str()).c_str(), fileNameOf(table.c_str()).c_str()) ==
                   0;
        });
    };
    for (ZrDbDictionaryIterator each(layouts); !each.done(); each.next()) {
        const ZrDbObjectPointer<ZrDbLayout> layout(each.objectId());
        const ZrString table = layout ? layout->getCurrentStyleSheet() : ZrString();
        // Layouts that can't be opened give an empty name and are skipped with those that want no
        // table. A table that several layouts share is listed once.
        if (!table.empty() && !isKnown(table) && !missing.contains(table))
            missing.append(table);
    }
    return missing;
}

bool getPlotStyleTranslationTable(const wchar_t* name, wchar_t (&styles)[255][256])
{
    const std::optional<PlotStyleTable> table = readStyleTable(name);
    if (!table)
        return false;
    int colour = 0;
    for (auto& style : styles) {
        // The count goes up before the search because colours start at 1: styles[0] is for colour
        // 1 and styles[254] for colour 255.
        const PlotStyle* const found = table->findColour(++colour);
        // At most 255 characters are taken, so that the terminator still fits into the 256 of the
        // row.
        const std::wstring text = found ? found->name.substr(0, std::size(style) - 1) : std::wstring();
        // The extra character is the terminator. For a colour without a style it is all that is
        // copied, which makes the row an empty string.
        std::copy_n(text.c_str(), text.size() + 1, style);
    }
    return true;
}

void getCurrentPlotConfigDescriptionFields(ZrString& driver, ZrString& location, ZrString& comment,
                                           ZrString& port, ZrString& server, ZrString& meta)
{
    std::unique_ptr<ZrPlPlotConfig> device;
    ZrPlPlotConfigManager* const devices = zrplPlotConfigManagerPtr();
    if (!devices || devices->getCurrentConfig(device) != Zorv::eOk || !device)
        return;
    const ZrPlPlotConfig::Description words = device->getDescriptionFields();
    // Values are assigned by position, so both lists must keep the same order; a swap would
    // compile, as all six are strings.
    std::tie(driver, location, comment, port, server, meta) =
        std::tie(words.driver, words.location, words.comment, words.port, words.server, words.meta);
}

void setDefaultDwfFormat(DwfFormat format)
{
    // The two functions are looked up separately, and one that isn't found doesn't keep the other
    // from being called. The cast must match their real signature, which the compiler can't check.
    for (const char* const name : {"ZrPlSet3DDwfDefault", "ZrPlSetPublishDwfDefault"})
        if (void* const function = Command::GetExportedZrxFunction(name, L"QnlkPublish", L"ZrPublish.zcx"))
            reinterpret_cast<void (*)(DwfFormat)>(function)(format);
}
