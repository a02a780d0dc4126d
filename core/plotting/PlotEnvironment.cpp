/*
 * Holds the plot config manager and the error handler it reports to, and tells where device and
 * paper files are looked for. Errors of each kind end in one function that prints the message with
 * its context unless quiet mode is on, and then lets the work go on. The search folders are read
 * from the preferences at each call, the folder of plot styles only once, when the environment is
 * built.
 */
#include "plotting/PlotEnvironment.h"

#include "application/messages.h"
#include "database/classic_print.h"
#include "pal/folders.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "settings/preference_block.h"

namespace
{

// Says it on the command line. In quiet mode others have told the user already.
class ReportedErrors : public MR_Error_Handler
{
public:
    using MR_Error_Handler::ARI_error, MR_Error_Handler::error, MR_Error_Handler::info,
        MR_Error_Handler::severe_error, MR_Error_Handler::terminal_error, MR_Error_Handler::warning;

    void info(unsigned long, unsigned code, const Context& context) override { say(code, context); }
    int warning(unsigned long, unsigned code, const Context& context) override { return say(code, context); }
    int error(unsigned long, unsigned code, const Context& context) override { return say(code, context); }
    int ARI_error(unsigned long, unsigned code, const Context& context) override
    {
        return say(code, context);
    }
    void severe_error(unsigned long, unsigned code, const Context& context) override { say(code, context); }
    // Even a terminal error is only told; control goes back to the caller.
    void terminal_error(unsigned long, unsigned code, const Context& context) override { say(code, context); }
    void LogPath(const std::vector<std::wstring>&) override {}
    bool get_quiet_mode() const override { return m_isQuiet; }
    void set_quiet_mode(bool quiet) override { m_isQuiet = quiet; }

private:
    int say(unsigned code, const Context& context) const
    {
        constexpr int goOn = 2;
        if (!m_isQuiet)
            aprintf(L"\n%s %s\n", rcCoreMsg(code).c_str(), context.wide.c_str());
        return goOn;
    }

    bool m_isQuiet = false;
};

} // namespace

// m_errors is declared before m_manager in the class and so is made first; the manager needs it
// here.
PlotEnvironment::PlotEnvironment()
    : m_errors(std::make_shared<ReportedErrors>()),
      m_manager(std::make_shared<MR_Thin_Plot_Config_Manager>(prefs().PrinterStyleSheetDir.c_str(), m_errors))
{
}

PlotEnvironment::~PlotEnvironment() = default;

ZrString PlotEnvironment::pc3_search() const
{
    const ZrString own = zrudGetSpecialFolder(zr::Folder::Install) + L"/share/zorv/plotters";
    const ZrString& users = prefs().PrinterConfigDir;
    // An empty user folder is left out, so the list doesn't begin with a bare separator.
    return users.empty() ? own : users + L";" + own;
}

ZrString PlotEnvironment::pmp_search() const
{
    return prefs().PrinterDescDir;
}

PlotEnvironment* get_plot_environment()
{
    static PlotEnvironment environment;
    return &environment;
}
