/*
 * Keeps the one installed handler for device messages, and passes these on to the application's
 * error handler, after writing them to a logger if the handler has one.
 */
#include "plotting/ZrPlPlotErrorHandler.h"

#include "plotting/PlotEnvironment.h"
#include "plotting/ZORV_Error_Handler.h"
#include "plotting/ZrPlPlotLogger.h"

static ZrPlPlotErrorHandler* installed = nullptr;

int ZrPlPlotErrorHandler::report(Severity severity, const wchar_t* text)
{
    // The cast isn't checked at run time: the environment's error handler has to be a
    // ZORV_Error_Handler.
    return static_cast<ZORV_Error_Handler&>(*get_plot_environment()->error_handler())
        .tellUser(severity, text);
}

int ZrPlPlotLoggingErrorHandler::report(Severity severity, const wchar_t* text)
{
    if (m_logger)
        switch (severity) {
        case MR_Exception::Info: m_logger->logInformation(text); break;
        case MR_Exception::Warning: m_logger->logWarning(text); break;
        case MR_Exception::Error: m_logger->logError(text); break;
        case MR_Exception::ARIError: m_logger->logARIError(text); break;
        case MR_Exception::SevereError: m_logger->logSevereError(text); break;
        case MR_Exception::TerminalError: m_logger->logTerminalError(text); break;
        case MR_Exception::None: break;
        }
    // The answer comes from the application, whether or not anything was logged.
    return ZrPlPlotErrorHandler::report(severity, text);
}

ZrPlPlotErrorHandlerLock::ZrPlPlotErrorHandlerLock(ZrPlPlotErrorHandler& handler) : m_handler(handler)
{
    // A second lock doesn't replace the first handler; its status() is false if its own handler is
    // another one.
    if (!installed)
        installed = &handler;
}

ZrPlPlotErrorHandlerLock::~ZrPlPlotErrorHandlerLock()
{
    if (status())
        installed = nullptr;
}

bool ZrPlPlotErrorHandlerLock::status() const
{
    return installed == &m_handler;
}

ZrPlPlotErrorHandler* ZrPlPlotErrorHandlerLock::getErrorHandler()
{
    return installed;
}
