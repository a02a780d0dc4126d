/*
 * Looks for changed references in rounds that pass from the main thread to a worker and back. The
 * main thread copies the records, the worker compares the copies with the files, and takeIn, on
 * the main thread again, turns the findings into notices. A timer task repeats the rounds for the
 * watched drawings, and the idle handler shows what has gathered. The worker leaves the shared
 * lists alone, so by the time its findings arrive the drawing and its records must be looked up
 * afresh.
 */
#include "references/watch_pass.h"

#include <atomic>

#include "application/current_drawing.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/drawing_files.h"
#include "documents/lock_owner.h"
#include "documents/ZrApDocManager.h"
#include "pal/clock.h"
#include "pal/tasks.h"
#include "pal/Timer.h"
#include "pal/workers.h"
#include "throat/CCmdThroat.h"
#include "variables/system_variables.h"

namespace
{

// Set on the main thread and read by the worker, hence atomic.
std::atomic<bool> isEnding = false;

// A copy of the record, and what was found.
struct Look {
    ZrEdXrefPollingData record;
    bool isChanged = false;
    ZrEdXrefNotificationData notice;
};

// Who has the file open; else who saved it. "PC7 builder" is a machine and its user.
void findAuthor(Look& look)
{
    ZrEdXrefNotificationData& notice = look.notice;
    notice.xrefName = look.record.name;
    notice.hyperlinkTextOverride = look.record.hyperlinkTextOverride;
    zredGetWhoHasInfo(look.record.fullFilename, &notice.userName, &notice.computerName, &notice.openTime);
    // Nobody has the file open by name, so the one who last saved it is taken from the file
    // itself.
    if (notice.userName.empty())
        if (ZrDwgFacts facts; zrdbReadFacts(look.record.fullFilename, facts))
            notice.userName = facts.lastSavedBy;
    // For "PC7 builder" the blank is at 3, so the user becomes "builder" and the machine "PC7".
    // Without a blank, or with nothing after it, both names stay as they are. The user must be
    // taken out before the machine's name is cut.
    const std::size_t blank = notice.computerName.find(L' ');
    if (blank == ZrString::npos || blank + 1 == notice.computerName.size())
        return;
    notice.userName = notice.computerName.substr(blank + 1);
    notice.computerName = notice.computerName.substr(0, blank);
}

// On a worker.
void lookAtFiles(std::vector<Look>& looks)
{
    for (Look& look : looks) {
        // Asked before each file, since reading one may take long on a slow network.
        if (isEnding)
            return;
        // Refreshing puts the time and size just seen into the copy, from where takeIn carries
        // them over.
        look.isChanged = isXrefModified(look.record, true);
        if (look.isChanged)
            findAuthor(look);
    }
}

// Tells the listener of a drawing, and takes over what it knows better.
void tellTray(ZrEdXrefPollingDatabaseData& drawing, ZrEdXrefNotificationDatabaseData& results, bool begins,
              bool& goOn, bool& goOn2)
{
    // Called before a round with begins true and after it with false. Without a listener the two
    // flags keep what the caller set.
    if (!drawing.trayReactor)
        return;
    std::vector<ZrEdXrefData> references;
    ZrEdXrefTrayItemManager().getXrefData(drawing.database, references, begins);
    ZrEdXrefTrayItemState* const state = drawing.trayState.get();
    const ZrEdXrefNotificationDatabaseData* const current = xrefNotificationTaskData()->getResults(curDwg);
    // The icon follows the current drawing, which need not be the one being checked. One notice
    // not yet shown is enough, and an empty list changes nothing.
    if (state && current && !std::ranges::all_of(current->records, &ZrEdXrefNotificationData::wasNotified))
        state->setIconStateOverride(ZrEdXrefTrayItemState::kChangesWaiting);
    bool forceAlert = false;
    drawing.trayReactor->xrefPollingInProgress(begins, state, references, drawing.database, goOn, goOn2,
                                               forceAlert);
    for (const ZrEdXrefData& told : references) {
        ZrEdXrefPollingData* const record =
            told.isModified() ? drawing.getPollingData(told.xrefBtrId()) : nullptr;
        // What the listener says is taken for references that it calls modified and whose record
        // doesn't show it yet. The new size and time can then make the record count as modified.
        if (!record || record->isModified())
            continue;
        record->fileSize = told.fileSize();
        record->fileTime = told.fileTime();
        record->hyperlinkTextOverride = told.bubbleTextOverride();
    }
    if (forceAlert)
        results.forceIconAlert(drawing.trayState.get());
}

// The drawing may have gone meanwhile, and the reference may have been loaded again.
void takeIn(ZrDbDatabase* database, const std::vector<Look>& looks)
{
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    // The database pointer is merely compared with those in the list and not followed, so it may
    // belong to a drawing that has been closed.
    ZrEdXrefPollingDatabaseData* const drawing = data ? data->getPollingDatabaseData(database) : nullptr;
    if (!drawing)
        return;
    ZrEdXrefNotificationDatabaseData& results = *data->getResults(database);
    for (const Look& look : looks) {
        ZrEdXrefPollingData* const record = drawing->getPollingData(look.record.blockId);
        // A different loading time means that the reference was loaded again after the copy was
        // made, so the finding is out of date.
        if (!record || record->isRemoved || record->resolutionTime != look.record.resolutionTime)
            continue;
        // Time and size are taken over even without a change, so that a shifted clock isn't met
        // again in the next round.
        record->fileTime = look.record.fileTime;
        record->fileSize = look.record.fileSize;
        if (!look.isChanged || results.hasNotificationData(record->name))
            continue;
        ZrEdXrefNotificationData notice = look.notice;
        // Records are matched by block, so the name may have changed during the round. Later
        // searches go by the present name.
        notice.xrefName = record->name;
        results.addNotificationData(notice);
    }
    bool goOn = false, goOn2 = true;
    tellTray(*drawing, results, false, goOn, goOn2);
}

// When notices of a document were last shown.
struct LastNotices {
    std::uint64_t shown = 0; // milliseconds; 0: never
    bool isHurried = false;
};

} // namespace

bool CheckDatabaseForXrefNotifications(ZrDbDatabase* database)
{
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    ZrEdXrefPollingDatabaseData* const drawing = data ? data->getPollingDatabaseData(database) : nullptr;
    if (!drawing)
        return false;
    ZrEdXrefNotificationDatabaseData& results = *data->getResults(database);
    bool goOn = true, goOn2 = true;
    tellTray(*drawing, results, true, goOn, goOn2);
    // The listener may call off the round. The answer is still true, as false means that the
    // drawing isn't watched.
    if (!goOn || !goOn2)
        return true;
    // Shared ownership keeps the copies alive for the worker and the call back to the main thread,
    // both of which outlast this function.
    auto looks = std::make_shared<std::vector<Look>>();
    // A reference whose notice is still in the list isn't looked at again.
    for (const ZrEdXrefPollingData& record : drawing->records)
        if (!record.isRemoved && !results.hasNotificationData(record.name))
            looks->push_back({record, false, {}});
    // Must be cleared before the worker starts, or after an earlier stop the round would end at
    // its first file.
    isEnding = false;
    zr::runOnWorker([=] {
        lookAtFiles(*looks);
        if (!isEnding)
            zr::callOnMainThread([=] { takeIn(database, *looks); });
    });
    return true;
}

void stopLookingAtReferences()
{
    // This doesn't wait: the worker finishes the file it is on, then stops and hands nothing back.
    isEnding = true;
}

// Again and again

static std::vector<std::pair<unsigned long, ZrMTEXrefNotificationTask*>>& runningTasks()
{
    // The timer's callback receives a timer number but no object, so this list leads from the
    // number to its task.
    static std::vector<std::pair<unsigned long, ZrMTEXrefNotificationTask*>> tasks;
    return tasks;
}

bool ZrMTEXrefNotificationTask::CheckDatabasesForXrefNotifications()
{
    // Switched off counts as success, so start still sets the timer and a later change of the
    // variable is noticed. Without drawings the answer is false and no timer is set.
    if (getSysVarInt(L"XREFNOTIFY") == 0)
        return true;
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    if (!data || data->databaseCount() == 0)
        return false;
    for (int i = 0; i < data->databaseCount(); ++i)
        CheckDatabaseForXrefNotifications(data->database(i));
    return true;
}

void ZrMTEXrefNotificationTask::start()
{
    // Starting again first drops the old timer, so a task has one at most.
    stop();
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    if (data)
        data->updateXNotifyTime();
    if (!CheckDatabasesForXrefNotifications() || !data)
        return;
    // Five minutes become 300,000 milliseconds. The longest setting, 10,079 minutes, gives
    // 604,740,000, which still fits into 32 bits.
    m_timer = zr::setWindowTimer(nullptr, 0, static_cast<unsigned>(data->xNotifyTime()) * 60'000, timerIsDue);
    runningTasks().emplace_back(m_timer, this);
}

void ZrMTEXrefNotificationTask::stop()
{
    if (!m_timer)
        return;
    zr::killWindowTimer(nullptr, m_timer);
    std::erase_if(runningTasks(), [this](const auto& task) { return task.second == this; });
    m_timer = 0;
}

void ZrMTEXrefNotificationTask::timerIsDue(void*, unsigned, unsigned long timer, unsigned)
{
    // A copy is walked, because start removes and adds entries in the list itself.
    const auto tasks = runningTasks();
    for (const auto& [id, task] : tasks)
        if (id == timer)
            task->start(); // the user may want other times now
}

// Showing

void showXrefNotificationsSoon()
{
    if (ZrDocGlobals* const globals = GetDocGlobals())
        globals->part<LastNotices>().isHurried = true;
}

void ZrApAppImp::OnIdleUpdateXrefStatus()
{
    ZrDocGlobals* const globals = GetDocGlobals();
    const ZrApDocument* const active = zrDocManagerPtr() ? zrDocManagerPtr()->mdiActiveDocument() : nullptr;
    ZrEdXrefNotificationTaskData* const data = xrefNotificationTaskData();
    if (!globals || !active || !data)
        return;
    LastNotices& last = globals->part<LastNotices>();
    // The first idle moment starts the waiting time, so notices aren't shown at once unless they
    // are hurried.
    if (last.shown == 0)
        last.shown = zr::clockNow();
    data->updateXNotifyTime();
    if (getSysVarInt(L"XREFNOTIFY") < 1 || !CCmdThroat::IsQuiescent())
        return;
    // Whole minutes count: after 4 minutes 59 seconds this is 4, and a setting of 5 still waits. A
    // hurried request skips the wait and stays set until notices are shown.
    const std::uint64_t minutes = (zr::clockNow() - last.shown) / 60'000;
    if (!last.isHurried && minutes < static_cast<std::uint64_t>(data->xNotifyTime()))
        return;
    ZrEdXrefNotificationDatabaseData* const results = data->getResults(active->database());
    // The time isn't reset here, so once the wait is over, a notice that arrives later is shown at
    // the next idle moment.
    if (!results || results->records.empty())
        return;
    showAnyXrefNotifications(results);
    last = {zr::clockNow(), false};
}
