/*
 * Connects the plot classes with the application: status bar, message boxes, settings and folders.
 * Status reports of a job come in through updatePlotJobStatus, which remembers between calls
 * whether a job was started and picks the status bar's display by that. The remaining functions
 * answer single questions or show a notice.
 */
#include "plotting/ZorvPlotHostAppServices.h"
#include "pal/FileSystem.h"

#include <algorithm>

#include "application/host_hooks.h"
#include "application/messages.h"
#include "application/ZrApAppImp.h"
#include "base/application_hosts.h"
#include "database/classic_print.h"
#include "documents/ZrApDocImpManager.h"
#include "layouts/plot_services.h"
#include "pal/View.h"
#include "plotting/message_names.h"
#include "settings/preference_block.h"
#include "ui/QnHostMessageBox.h"
#include "ui/QnHostTaskDialog.h"
#include "variables/system_variables.h"

ZorvPlotHostAppServices::ZorvPlotHostAppServices()
{
    // Hands out a bare pointer to this object, so it has to live as long as the plot classes may
    // use it.
    ZrPlSetHostAppServices(this);
}

ZorvPlotInternalServices* ZorvPlotHostAppServices::zorvInternalServices()
{
    return ZorvPlotInternalServices::instance();
}

void ZorvPlotHostAppServices::updatePlotJobStatus(PlotStatus status, const wchar_t* text)
{
    if (zredIsInBackgroundMode())
        return;
    if (status == kStarted)
        m_jobRuns = true;
    const bool hasEnded = status == kFinished || status == kFinishedWithErrors || status == kCancelled;
    ZrApAppImp* const application = ZrApAppImp::theApp();
    if (ZrApApplicationStatusBar* const bar = application ? application->applicationStatusBar() : nullptr) {
        // A report counts as waited for only after kStarted, and a final one only in the
        // application context as well. Example: kFinished without a kStarted before it goes to
        // showOtherPlot.
        const bool isWaitedFor =
            m_jobRuns && (!hasEnded || ZrApDocImpManager::zrDocMgrObj()->isApplicationContext());
        isWaitedFor ? bar->showRunningPlot(status, text) : bar->showOtherPlot(status, text);
    }
    // Cleared last, because the choice above needs to know that the job was running up to now. It
    // is done even if there is no status bar.
    if (hasEnded)
        m_jobRuns = false;
}

void ZorvPlotHostAppServices::unregisterPlotLogWatcher(LogWatcher watcher)
{
    // Removes one entry. Registering doesn't look for duplicates, so a watcher registered twice
    // must be removed twice; an unknown one is ignored.
    if (const auto found = std::find(m_watchers.begin(), m_watchers.end(), watcher);
        found != m_watchers.end())
        m_watchers.erase(found);
}

ZrString ZorvPlotHostAppServices::plotToFileLocation() const
{
    // Checked at each call, as the folder may vanish after it was set. The system variable then
    // takes over, and m_plotFolder is kept in case the folder returns.
    const bool isThere =
        !m_plotFolder.empty() && Quenlark::Zorvexa::PAL::FileSystem::is_directory(m_plotFolder);
    return isThere ? m_plotFolder : getSysVarString(L"PlotToFilePath");
}

ZrString ZorvPlotHostAppServices::altPageSetUpsTemplate() const
{
    return prefs().AlternativePageSetUpsTemplate;
}

bool ZorvPlotHostAppServices::isInChildProcessMode() const
{
    return zredIsInBackgroundMode();
}

void ZorvPlotHostAppServices::alertBackgroundPlotInProgress(void* parentWindow)
{
    const ZrString text = rcCoreMsg(Message::PlotsInBackground);
    if (parentWindow)
        QnHostMessageBox::simple()->show(text, MessageBoxStyle::Warning,
                                         rcCoreMsg(Message::PlotsInBackgroundTitle));
    else
        aprintf(L"\n%s\n", text);
}

void ZorvPlotHostAppServices::showBgPlotInProgressDlg()
{
    QnHostTaskDialog dialog;
    // The dialog is loaded only if shouldPackage() agrees, and if loading fails, nothing is shown.
    if (zorvInternalServices()->shouldPackage() &&
        dialog.loadFromFile(QnHostTaskDialog::getTaskDialogSource(), L"Plot.ProcessingBackgroundJob"))
        dialog.showDialog({});
}
