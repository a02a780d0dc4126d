/*
 * Writes the log of one plot during the life of one object. The constructor reports the start,
 * opens the job and describes its sheet; fail notes an error on the way; the destructor ends sheet
 * and job and reports the outcome. Log and status both belong to the plot host, which has to
 * outlive the object.
 */
#include "layouts/PlotJobLog.h"

#include "database/ZrDbPlotSettings.h"
#include "documents/ZrApDocImpManager.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlotSettingsManager.h"
#include "variables/system_variables.h"

// Members are initialised in the order of their declaration: m_host first, as file name and logger
// come from it, and m_errors before the lock that takes it.
PlotJobLog::PlotJobLog(ZrDbPlotSettings& settings, const ZrString& setupFile, const ZrString& layout,
                       const ZrString& plotFile)
    : m_host(get_plot_environment()->host_services()), m_file(m_host.generateLogFileName()),
      m_errors(&m_host.logger()), m_hearsErrors(m_errors)
{
    m_host.updatePlotJobStatus(ZrPlHostAppServices::kStarted, nullptr);
    ZorvPlotFileLogger& log = m_host.logger();
    log.setLogFileName(m_file);
    log.startJob(layout, m_host.nextJobNumber(), getSysVarString(L"LOGINNAME"), getSysVarString(L"CPROFILE"),
                 L"", CTime::GetCurrentTime());
    log.startSheet();
    const ZrApDocument* const document = ZrApDocImpManager::zrDocMgrObj()->curDocument();
    log.setSheetDrawingName(document ? document->fileName() : L"");
    log.setSheetLayoutName(layout);
    log.setSheetPageSetupName(settings.getPlotSettingsName());
    log.setSheetPageSetupPath(setupFile);
    log.setSheetDeviceName(settings.getPlotCfgName());
    const wchar_t* paper = L"";
    ZrPlotSettingsManager::getInstance()->validator().getLocaleMediaName(
        &settings, settings.getCanonicalMediaName(), paper);
    log.setSheetPaperSize(paper);
    log.setSheetPlotToFileLocation(plotFile);
}

// This call alone makes the destructor end the job as failed; what m_errors hears doesn't set the
// flag.
void PlotJobLog::fail(const ZrString& why)
{
    m_hasFailed = true;
    m_host.logger().logError(why);
}

PlotJobLog::~PlotJobLog()
{
    ZorvPlotFileLogger& log = m_host.logger();
    const CTime now = CTime::GetCurrentTime();
    if (m_hasFailed) {
        log.endSheetOnError();
        log.endJobOnError(now);
    } else {
        log.endSheet();
        log.endJob(now);
    }
    m_host.postProcessLogFileName(m_file);
    m_host.updatePlotJobStatus(
        m_hasFailed ? ZrPlHostAppServices::kFinishedWithErrors : ZrPlHostAppServices::kFinished, nullptr);
}
