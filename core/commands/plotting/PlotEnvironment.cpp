/*
 * Holds what plotting shares during a session: an error handler, the manager of device files that
 * reports through it, and the host services. Search paths and the log folder are worked out from
 * the settings at each call, but the handler gets its log name and quiet mode only once, when the
 * environment is made. Device names are read from the preferences or the profile, and an empty one
 * is filled from the system's printer or the device files. One object serves all callers, from the
 * first get_plot_environment() until kill_plot_environment().
 */
#include "plotting/PlotEnvironment.h"

#include "application/messages.h"
#include "pal/folders.h"
#include "pal/Settings.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/plot_files.h"
#include "plotting/ZORV_Error_Handler.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "settings/preference_block.h"
#include "settings/preferences.h"
#include "settings/search_path.h"
#include "variables/system_variables.h"
#include "winemu/printing.h"

// Reading and writing the last used device must agree on these two names, and on the flag passed
// with them.
static constexpr wchar_t section[] = L"General", lastUsed[] = L"MRUConfig";

static std::shared_ptr<ZORV_Error_Handler> makeErrorHandler(const ZrString& logFolder)
{
    auto errors = std::make_shared<ZORV_Error_Handler>();
    errors->set_log_handle(logFolder + L"hardcopy.log");
    errors->set_log_mode(true);
    errors->set_quiet_mode(getSysVarInt(L"PLQUIET") != 0);
    return errors;
}

// log_file_path() is called before any member is made, so it must go on using settings only.
// m_errors has to be declared before m_manager in the class, because the manager is built with it.
PlotEnvironment::PlotEnvironment()
    : m_errors(makeErrorHandler(log_file_path())),
      m_manager(std::make_shared<MR_Thin_Plot_Config_Manager>(m_errors)),
      m_services(std::make_unique<ZorvPlotHostAppServices>())
{
}

// Defined here because the header only declares ZorvPlotHostAppServices, and its unique_ptr needs
// the full type to delete it.
PlotEnvironment::~PlotEnvironment() = default;

// The user's folders go before those of the office, and these before the program's own.
static ZrString withCommonFolders(const ZrString& users)
{
    ZrString folders;
    // Empty entries are left out so that no stray ";" appears: with user folders "A" and no office
    // folders the result is "A;" followed by the program's folder.
    for (const ZrString& each : {users, officeFolders()})
        if (!each.empty())
            folders += each + L";";
    return folders + zrudGetSpecialFolder(zr::Folder::Install) + L"/share/zorv/plotters";
}

ZrString PlotEnvironment::pc3_search() const
{
    return withCommonFolders(prefs().PrinterConfigDir);
}

ZrString PlotEnvironment::pmp_search() const
{
    return prefs().PrinterDescDir;
}

ZrString PlotEnvironment::sty_search() const
{
    return withCommonFolders(prefs().PrinterStyleSheetDir);
}

// The environment variable wins, then the preference, and LOGFILEPATH is read only if both are
// empty. The folder must end with a separator, since the file name is appended directly:
// "/tmp/logs" would give "/tmp/logshardcopy.log".
ZrString PlotEnvironment::log_file_path() const
{
    const ZrString ofSystem =
        Quenlark::Zorvexa::PAL::Settings::envVars().getString(L"HARDCOPY_LOG_PATH", L"");
    if (!ofSystem.empty())
        return ofSystem;
    const ZrString& ofPlots = prefs().PlotLogPath;
    return ofPlots.empty() ? getSysVarString(L"LOGFILEPATH") : ofPlots;
}

ZrString PlotEnvironment::fallbackDevice() const
{
    // The returned buffer is owned here and freed on return. A null or empty name leads on to the
    // device files, and if there are none either, the result is empty.
    const std::unique_ptr<wchar_t[]> printer(WinAPIPlotUtils::getDefaultSystemPrinterName());
    if (printer && *printer.get())
        return printer.get();
    std::vector<std::wstring> files;
    m_manager->listConfigurations(pc3_search().c_str(), files);
    return files.empty() ? ZrString() : ZrString(fileNameOf(files.back().c_str()));
}

// Nobody looks for printers before a name is wanted.
ZrString PlotEnvironment::named(ZrString& preference) const
{
    // The fallback is written into the caller's string. For a preference this means the search is
    // done once and the name found stays as its value; last_used_config_name() passes a local
    // copy, so it searches again at each call while the profile has no name.
    if (preference.empty())
        preference = fallbackDevice();
    return preference;
}

ZrString PlotEnvironment::default_config_name()
{
    return named(prefs().DefaultConfig);
}
ZrString PlotEnvironment::last_used_config_name()
{
    ZrString name = GetRegistryProfileString(section, lastUsed, L"", false);
    return named(name);
}
ZrString PlotEnvironment::last_configured_device()
{
    return named(prefs().LastModifiedConfig);
}
void PlotEnvironment::set_default_config_name(const ZrString& name)
{
    prefs().DefaultConfig = name;
}
void PlotEnvironment::set_last_used_config_name(const ZrString& name)
{
    WriteRegistryProfileString(section, lastUsed, name, false);
}
void PlotEnvironment::set_last_configured_device(const ZrString& name)
{
    prefs().LastModifiedConfig = name;
}

static std::unique_ptr<PlotEnvironment> environment;

PlotEnvironment* get_plot_environment()
{
    if (!environment)
        environment = std::make_unique<PlotEnvironment>();
    return environment.get();
}

// Pointers from get_plot_environment() dangle after this. The manager and the error handler live
// on for those who hold a shared_ptr to them.
void kill_plot_environment()
{
    environment.reset();
}
