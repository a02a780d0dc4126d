// The log of one plot, and what the status bar says of it. Without a file to write the plot goes on.
#pragma once

#include "plotting/ZrPlPlotErrorHandler.h"
#include "runtime/ZrString.h"

class ZorvPlotHostAppServices;
class ZrDbPlotSettings;

class PlotJobLog
{
public:
    PlotJobLog(ZrDbPlotSettings& settings, const ZrString& setupFile, const ZrString& layout,
               const ZrString& plotFile);
    ~PlotJobLog(); // ends the job
    PlotJobLog(const PlotJobLog&) = delete;
    PlotJobLog& operator=(const PlotJobLog&) = delete;

    void fail(const ZrString& why);

private:
    ZorvPlotHostAppServices& m_host;
    const ZrString m_file;
    bool m_hasFailed = false;
    ZrPlPlotLoggingErrorHandler m_errors; // what the device reports meanwhile
    const ZrPlPlotErrorHandlerLock m_hearsErrors;
};
