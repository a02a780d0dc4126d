// What the plot classes ask of the application, and where plots and their logs go.
#pragma once

#include <vector>

#include "plotting/ZorvPlotFileLogger.h"
#include "plotting/ZrPlSystemInternals.h"

class ZorvPlotHostAppServices : public ZrPlHostAppServices
{
public:
    using LogWatcher = void (*)(const wchar_t* file);

    ZorvPlotHostAppServices();
    ~ZorvPlotHostAppServices() override; // with the log of the session

    ZrPlPlotLogger* getPlotLogger() override { return &m_logger; }
    ZorvPlotFileLogger& logger() { return m_logger; }
    unsigned nextJobNumber() { return ++m_jobs; }
    ZorvPlotInternalServices* zorvInternalServices() override;
    void updatePlotJobStatus(PlotStatus status, const wchar_t* text) override;

    // Each job writes a log of its own. Afterwards its lines go into the log of the session and, if the user
    // wants that, into the one of all plots; then the watchers see it, and it is deleted unless it shall
    // stay.
    ZrString generateLogFileName(); // that no file has
    void postProcessLogFileName(const wchar_t* jobLog);
    const ZrString& sessionLogFileName() const { return m_sessionLog; } // empty before the first job
    void registerPlotLogWatcher(LogWatcher watcher) { m_watchers.push_back(watcher); }
    void unregisterPlotLogWatcher(LogWatcher watcher);

    ZrString plotToFileLocation() const; // a folder
    void setPlotToFileLocation(const ZrString& folder)
    {
        m_plotFolder = folder;
    } // empty: the user's usual one
    ZrString altPageSetUpsTemplate() const;

    bool isInChildProcessMode() const;
    void alertBackgroundPlotInProgress(void* parentWindow); // null: on the command line
    void showBgPlotInProgressDlg();

private:
    ZrString logFolder() const;

    ZorvPlotFileLogger m_logger;
    ZrString m_sessionLog, m_lastLog, m_plotFolder;
    ZrString m_pendingLog; // handed out, and not joined into the others yet
    unsigned m_jobs = 0;
    bool m_jobRuns = false;
    std::vector<LogWatcher> m_watchers;
};
