/*
 * Turns the messages of plot devices into text and brings them to the user, the log or a handler
 * installed for the plot. The severity entry points all go through tell(), which composes the text
 * and picks the receiver. An installed handler takes the message over completely; otherwise
 * tellUser() writes it to the log and then shows it, unless quiet mode is on. The number returned
 * is the answer the device gets, so the paths that ask nobody must still return one.
 */
#include "plotting/ZORV_Error_Handler.h"

#include <cstdio>

#include "application/host_hooks.h"
#include "application/messages.h"
#include "database/classic_print.h"
#include "plotting/message_names.h"
#include "plotting/ZrPlPlotErrorHandler.h"
#include "runtime/utf8.h"
#include "settings/product_texts.h"
#include "ui/QnHostMessageBox.h"
#include "winemu/time.h"

namespace
{

// The format must take an int and then a string, as "%.*s" does: the int limits how many
// characters of the product name are used, so a name of 30 is cut to 21.
ZrString titleOf(const ZrString& format)
{
    constexpr int longestName = 21;
    return ZrString::format(format, longestName, thisProduct());
}

// A space goes in only when both parts have text, so a code without a message gives the context
// alone, with no blank in front.
ZrString textOf(unsigned code, const MR_Err_Handler_Context& context)
{
    const ZrString text = rcCoreMsg(code), about = context.wide.c_str();
    return text.empty() || about.empty() ? text + about : text + L" " + about;
}

ZrString momentNow()
{
    SYSTEMTIME now;
    GetLocalTime(&now);
    return ZrString::format(L"%04d-%02d-%02d %02d:%02d:%02d", now.wYear, now.wMonth, now.wDay, now.wHour,
                            now.wMinute, now.wSecond);
}

} // namespace

// Titles are composed once, here. The bare "%.*s" yields just the shortened product name.
ZORV_Error_Handler::ZORV_Error_Handler()
    : m_warning(titleOf(rcCoreMsg(Message::DeviceWarning))),
      m_severe(titleOf(rcCoreMsg(Message::DeviceSevereError))),
      m_error(titleOf(rcCoreMsg(Message::DeviceError))),
      m_info(titleOf(rcCoreMsg(Message::DeviceInformation))), m_product(titleOf(L"%.*s"))
{
}

// The log gets the message even in quiet mode; only the command line is spared.
void ZORV_Error_Handler::info_message(const wchar_t* text)
{
    LogMessage(infoTitle(), text);
    if (!m_isQuiet)
        aprintf(L"%s\n", text);
}

int ZORV_Error_Handler::message_box(const wchar_t* text, const wchar_t* caption, int style)
{
    // In background mode no box may wait for an answer, so the text goes to the command line and
    // Ok is returned at once.
    if (zredIsInBackgroundMode()) {
        aprintf(L"\n%s\n", text);
        return UiButton::Ok;
    }
    // A null caption is allowed and leaves the product title alone.
    const ZrString title = caption ? ariTitle() + L" " + caption : ariTitle();
    return QnHostMessageBox::simple()->show(text, style, title);
}

// Where nobody is asked the device goes on.
int ZORV_Error_Handler::tellUser(MR_Exception::Handler severity, const wchar_t* text)
{
    constexpr int goOn = 2;
    // Information leaves early because info_message() does its own logging; going on would log it
    // twice and open a box.
    if (severity == MR_Exception::Info) {
        info_message(text);
        return goOn;
    }
    // Severities not named here, such as ARIError and TerminalError, take the general title.
    const ZrString& title = severity == MR_Exception::Warning       ? warningTitle()
                            : severity == MR_Exception::Error       ? errorTitle()
                            : severity == MR_Exception::SevereError ? severeTitle()
                                                                    : ariTitle();
    // Logged before the quiet test and before the box, so the line is written even if nobody is
    // shown the message or the box stays open.
    LogMessage(title, text);
    const bool isWarning = severity == MR_Exception::Warning;
    return m_isQuiet ? goOn
                     : message_box(text, title, isWarning ? MessageBoxStyle::Warning : MessageBoxStyle::Stop);
}

int ZORV_Error_Handler::tell(MR_Exception::Handler severity, unsigned code, const Context& context)
{
    const ZrString text = textOf(code, context);
    // With a handler installed, neither the log nor quiet mode of this class plays a part: its
    // report() alone decides the answer.
    ZrPlPlotErrorHandler* const handler = ZrPlPlotErrorHandlerLock::getErrorHandler();
    return handler ? handler->report(severity, text) : tellUser(severity, text);
}

void ZORV_Error_Handler::info(unsigned long, unsigned code, const Context& context)
{
    tell(MR_Exception::Info, code, context);
}
int ZORV_Error_Handler::warning(unsigned long, unsigned code, const Context& context)
{
    return tell(MR_Exception::Warning, code, context);
}
int ZORV_Error_Handler::error(unsigned long, unsigned code, const Context& context)
{
    return tell(MR_Exception::Error, code, context);
}
int ZORV_Error_Handler::ARI_error(unsigned long, unsigned code, const Context& context)
{
    return tell(MR_Exception::ARIError, code, context);
}
// The answer from tell() is dropped here, as in info() and terminal_error(): the device can't be
// told to do otherwise.
void ZORV_Error_Handler::severe_error(unsigned long, unsigned code, const Context& context)
{
    tell(MR_Exception::SevereError, code, context);
}
void ZORV_Error_Handler::terminal_error(unsigned long, unsigned code, const Context& context)
{
    tell(MR_Exception::TerminalError, code, context);
}

void ZORV_Error_Handler::LogMessage(const ZrString& title, const ZrString& text) const
{
    // Logging needs both the mode switched on and a file name; with either missing nothing is
    // written.
    if (!m_logs || m_log.empty())
        return;
    // Opened for appending and closed again for each message, so earlier sessions are kept and
    // each line is handed over before the plot goes on. If the file can't be opened the message is
    // skipped and the caller goes on.
    if (std::FILE* const log = std::fopen(zr::toUtf8(m_log).c_str(), "a")) {
        std::fputs(zr::toUtf8(ZrString::format(L"%s  %s: %s\n", momentNow(), title, text)).c_str(), log);
        std::fclose(log);
    }
}

// Writes one log line for each path, under the information title, and shows the user nothing.
void ZORV_Error_Handler::LogPath(const std::vector<std::wstring>& paths)
{
    for (const std::wstring& place : paths)
        LogMessage(infoTitle(), place.c_str());
}
