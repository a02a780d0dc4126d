// Hears how a job of plots goes on.
#pragma once

#include "runtime/status.h"

// Declares the calls by which plotting code reports the start and end of jobs and sheets, passes
// on texts by severity, and asks whether errors or warnings came up; ZrPlPlotInfoValidator sends
// its warnings here.
class ZrPlPlotLogger
{
public:
    using Status = Zorv::ErrorStatus;

    // Virtual, so that an implementation can be deleted through this type.
    virtual ~ZrPlPlotLogger() = default;

    virtual Status startJob() = 0;
    virtual Status startSheet() = 0;
    virtual Status logTerminalError(const wchar_t* text) = 0;
    virtual Status logARIError(const wchar_t* text) = 0;
    virtual Status logSevereError(const wchar_t* text) = 0;
    virtual Status logError(const wchar_t* text) = 0;
    virtual Status logWarning(const wchar_t* text) = 0;
    virtual Status logMessage(const wchar_t* text) = 0;
    virtual Status logInformation(const wchar_t* text) = 0;
    virtual Status endSheet() = 0;
    virtual bool errorHasHappenedInSheet() const = 0;
    virtual bool warningHasHappenedInSheet() const = 0;
    virtual Status endJob() = 0;
    virtual bool errorHasHappenedInJob() const = 0;
    virtual bool warningHasHappenedInJob() const = 0;
};
