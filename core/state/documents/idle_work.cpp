// What is done while the host has no message for us: commands of documents in the background, tools, files
// that wait to be opened, automatic saves.
#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_loop.h"
#include "display/display_queue.h"
#include "documents/CContextSwitch.h"
#include "documents/current_database.h"
#include "documents/private/manager_state.h"
#include "dragging/CTool.h"
#include "files/save_drawing.h"
#include "input/ZrEdImpInputPointManager.h"
#include "notices/editor_notices.h"
#include "pal/clock.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

namespace
{

// True while onIdle works, so that a call made from inside one of its steps returns false at once
// instead of starting all the steps again.
bool idleWorkRuns = false;

bool commandRuns(const ZrApDocImpManager& manager)
{
    const ZrApDocImpDocument* document = manager.curDocumentImp();
    return document && document->globals()->commandInProgress();
}

void runTool(const ZrApDocImpManager& manager)
{
    const ZrApDocImpDocument* document = manager.curDocumentImp();
    const ZrApViewImp* view = document ? document->viewImp() : nullptr;
    if (CTool* tool = view ? view->activeTool() : nullptr)
        tool->OnIdle(0);
}

// --- Automatic saves ---

bool needsAutosave(const ZrApDocImpDocument& document, int intervalMinutes)
{
    // Three things must hold: no command is under way in the document, it has changed since its
    // last automatic save, and the interval has passed. With an interval of 10 the wait is 600,000
    // ms, so a save at 1,000,000 is followed by one at 1,600,000 at the earliest. The factor is a
    // long long, because from 35,792 minutes on the product would overflow an int.
    const CCmdThroat* throat = document.GetCmdThroat();
    if (!throat || !throat->IsCmdThroatQuiescent() ||
        !document.documentUndoController()->changedSinceAutosave())
        return false;
    return static_cast<long long>(zr::clockNow()) - document.globals()->lastAutoSave() >=
           intervalMinutes * 60'000LL;
}

bool autosave(ZrApDocImpManager& manager, ZrApDocImpDocument& document)
{
    // The lock and the save below take no document and work on the current one, so the switch must
    // come first.
    const CContextSwitch toDocument(&document);
    // The lock is asked for last: when a transaction forbids the save, there is no lock to give
    // back.
    if (!isTransactionSafeForSave() ||
        manager.lockCurDocument(L"AUTO_SAVE", ZrAp::kWrite, true, false) != Zorv::eOk)
        return false;
    ZrEdImpInputPointManager* input = document.inputPointManagerImp();
    input->endQuiescentState();
    synchZorvDisplay(true);
    const bool saved = SaveDrawingCommands(kAutoSave, SaveCaller::Command);
    // After a failed save the document still counts as changed, and a later check tries it again.
    // Lock and input state are put back in both cases.
    if (saved)
        document.documentUndoController()->wasAutosaved();
    manager.unlockCurDocument();
    input->beginQuiescentState();
    post_cmd_prompt();
    return saved;
}

// One a minute at the most, so that the user never waits for several.
void saveWhatIsDue(ZrApDocImpManager& manager)
{
    static std::uint64_t nextCheck = 0;
    const int interval = getSysVarInt(L"SAVETIME", 0);
    if (interval < 1 || zredIsInBackgroundMode() || zr::clockNow() < nextCheck)
        return;
    // Set before the search, so that idle calls within the next minute leave early even when
    // nothing was due.
    nextCheck = zr::clockNow() + 60'000;
    // Works on a copy, as a save may change the manager's list; isValidDocument then skips
    // documents that have gone meanwhile. The first successful save ends the round: of two
    // documents that are due together, the second waits for the next check. A failed save lets the
    // next document have its turn.
    for (ZrApDocImpDocument* document : std::vector(manager.documents())) {
        if (manager.isValidDocument(document) && needsAutosave(*document, interval) &&
            autosave(manager, *document))
            return;
    }
}

} // namespace

bool ZrApAppImp::onIdle()
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    // These conditions are looked at once, before the first step. False tells the caller that no
    // idle work was done.
    if (idleWorkRuns || !manager || commandRuns(*manager) || manager->isOpenGuardHeld())
        return false;
    const ZrScopeGuard end([] { idleWorkRuns = true; }, [] { idleWorkRuns = false; });

    manager->runQueuedDocuments();
    OnIdleNotifyApps();
    runTool(*manager);
    manager->onIdleProcessOpen();
    saveWhatIsDue(*manager);
    OnIdleUpdateXrefStatus();
    return true;
}

// --- Documents in the background ---

void ZrApDocImpManager::runToQuiescence(ZrApDocument* document)
{
    // Only queues the document; runQueuedDocuments runs it at an idle moment. A document that the
    // manager doesn't know is ignored, and one that waits already isn't added twice.
    ZrApDocImpDocument* known = m->find(document);
    if (known && std::find(m->quiescence.begin(), m->quiescence.end(), known) == m->quiescence.end())
        m->quiescence.push_back(known);
}

void ZrApDocImpManager::forgetQuiescence(const ZrApDocument* document)
{
    std::erase(m->quiescence, document);
}

void ZrApDocImpManager::runQueuedDocuments()
{
    // A reversed copy: the document queued last runs first, so A, B, C run as C, B, A. Commands
    // that run here may queue or forget documents without upsetting the loop.
    const std::vector<ZrApDocImpDocument*> queued(m->quiescence.rbegin(), m->quiescence.rend());
    for (ZrApDocImpDocument* document : queued) {
        // A document that ran earlier in this loop may have closed this one, so the pointer is
        // looked up before it is used.
        if (!m->find(document)) {
            forgetQuiescence(document);
            continue;
        }
        const CContextSwitch toDocument(document);
        if (CCmdThroat* throat = document->GetCmdThroat()) {
            throat->ranWhenIdle();
            throat->Run(false);
        }
    }
}

// --- Files that wait to be opened ---

void ZrApDocImpManager::addDropOpenFile(const wchar_t* fileName, bool readOnly, bool openTemplateAsDrawing)
{
    const State::DropOpenFile file{fileName, readOnly, openTemplateAsDrawing};
    // An equal request that still waits isn't queued again.
    if (std::find(m->dropOpenFiles.begin(), m->dropOpenFiles.end(), file) == m->dropOpenFiles.end())
        m->dropOpenFiles.push_back(file);
}

void ZrApDocImpManager::onIdleProcessOpen()
{
    // While a file can't be opened it stays in the queue for a later idle call. Each call takes
    // one file at the most.
    if (!isDocumentActivationEnabled() || m->dropOpenFiles.empty())
        return;
    if (m->current && !m->current->isDrawingOpened())
        return;
    const State::DropOpenFile file = m->dropOpenFiles.front();
    // Taken off before anything else happens, so that a file that is vetoed or can't be opened
    // isn't tried again at each idle call.
    m->dropOpenFiles.pop_front();

    bool veto = false;
    sendBeginFileDrop(file.fileName, veto);
    if (veto || file.fileName.empty())
        return;

    CZrUiPathname path;
    const bool isTemplate = path.Parse(file.fileName, false) == 0 && path.VerifyExtension(L"dwt");
    // A template such as plan.dwt normally serves as the pattern of a new drawing; with
    // openTemplateAsDrawing it is opened itself. The editor hears NEW in both cases.
    const bool makesNewDrawing = isTemplate && !file.openTemplateAsDrawing;
    const wchar_t* command = isTemplate ? L"NEW" : L"OPEN";
    // Kept from before the opening, which may itself add the first document. Asked again
    // afterwards, the editor could hear of the end of a command whose start it never heard of.
    const bool tellsEditor = !m->documents.empty();
    if (tellsEditor)
        zredSendCommandWillStart(command);

    const ZrApDocImpDocument* opened =
        makesNewDrawing ? OpenDocumentFile(nullptr, true, file.fileName, false, false, kFullOpen, false,
                                           nullptr, nullptr, nullptr)
                        : OpenDocumentFile(file.fileName, true, nullptr, true, file.readOnly, kFullOpen,
                                           false, nullptr, nullptr, nullptr);
    if (!tellsEditor)
        return;
    if (opened)
        zredSendCommandEnded(command);
    else
        zredSendCommandCancelled(command);
}
