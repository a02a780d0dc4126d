// Hears of what plot devices complain about, in place of the application.
//
//     ZrPlPlotLoggingErrorHandler errors(&logger);
//     const ZrPlPlotErrorHandlerLock installed(errors);
#pragma once

#include "plotters/config/MR_Exception.h"
#include "runtime/ZrString.h"

class ZrPlPlotLogger;

class ZrPlPlotErrorHandler
{
public:
    using Severity = MR_Exception::Handler;

    virtual ~ZrPlPlotErrorHandler() = default;

    // What the device does then; 2: it goes on. These pass everything on to the application, which tells the
    // user.
    virtual int report(Severity severity, const wchar_t* text);
};

// Writes it down before it passes it on.
class ZrPlPlotLoggingErrorHandler : public ZrPlPlotErrorHandler
{
public:
    explicit ZrPlPlotLoggingErrorHandler(ZrPlPlotLogger* logger) : m_logger(logger) {}

    int report(Severity severity, const wchar_t* text) override;

private:
    ZrPlPlotLogger* const m_logger; // may be null
};

// One handler at a time.
class ZrPlPlotErrorHandlerLock
{
public:
    explicit ZrPlPlotErrorHandlerLock(ZrPlPlotErrorHandler& handler);
    ~ZrPlPlotErrorHandlerLock();
    ZrPlPlotErrorHandlerLock(const ZrPlPlotErrorHandlerLock&) = delete;
    ZrPlPlotErrorHandlerLock& operator=(const ZrPlPlotErrorHandlerLock&) = delete;

    bool status() const;                            // false: another one is installed
    static ZrPlPlotErrorHandler* getErrorHandler(); // null: the application hears of errors itself

private:
    ZrPlPlotErrorHandler& m_handler;
};
