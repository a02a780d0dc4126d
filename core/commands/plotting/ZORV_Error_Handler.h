// What plot devices complain about, as the user learns of it: in a box, on the command line, in a log.
#pragma once

#include "plotters/config/MR_Exception.h"
#include "runtime/ZrString.h"

// Takes in reports of plot devices, one override for each severity, and holds the state that goes
// with them: the quiet switch, the log switch, the log's name and the titles. The overrides get a
// module, a code and a context, while tellUser takes text that is already worded. Quiet mode and
// logging are separate switches, and both start switched off.
class ZORV_Error_Handler : public MR_Error_Handler
{
public:
    using MR_Error_Handler::ARI_error, MR_Error_Handler::error, MR_Error_Handler::info,
        MR_Error_Handler::severe_error, MR_Error_Handler::terminal_error, MR_Error_Handler::warning;

    ZORV_Error_Handler();

    void info_message(const wchar_t* text);
    int message_box(const wchar_t* text, const wchar_t* caption, int style); // the button; MessageBoxStyle

    // An override hides the base's other overloads of the same name, so the using declarations
    // above must name each function overridden here, or callers of this class lose them.
    void info(unsigned long module, unsigned code, const Context& context) override;
    int warning(unsigned long module, unsigned code, const Context& context) override;
    int error(unsigned long module, unsigned code, const Context& context) override;
    int ARI_error(unsigned long module, unsigned code, const Context& context) override;
    void severe_error(unsigned long module, unsigned code, const Context& context) override;
    void terminal_error(unsigned long module, unsigned code, const Context& context) override;

    int tellUser(MR_Exception::Handler severity, const wchar_t* text);

    // The log gets everything, also what quiet mode keeps from the user.
    void set_log_handle(const ZrString& file) { m_log = file; }
    // Independent of set_log_handle: a name alone doesn't switch the log on, and switching it on
    // sets no name.
    void set_log_mode(bool on) { m_logs = on; }
    bool get_log_mode() const { return m_logs; }
    void set_quiet_mode(bool quiet) override { m_isQuiet = quiet; }
    bool get_quiet_mode() const override { return m_isQuiet; }
    void LogMessage(const ZrString& title, const ZrString& text) const;
    void LogPath(const std::vector<std::wstring>& paths) override;

    const ZrString& warningTitle() const { return m_warning; }
    const ZrString& severeTitle() const { return m_severe; }
    const ZrString& errorTitle() const { return m_error; }
    // Shares its string with terminalTitle, so a change to m_product alters both titles.
    const ZrString& ariTitle() const { return m_product; }
    const ZrString& terminalTitle() const { return m_product; }
    const ZrString& infoTitle() const { return m_info; }

private:
    int tell(MR_Exception::Handler severity, unsigned code, const Context& context);

    ZrString m_warning, m_severe, m_error, m_info, m_product, m_log;
    bool m_isQuiet = false, m_logs = false;
};
