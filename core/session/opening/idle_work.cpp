// What is done while the host has no message for us: commands of documents in the background, tools, files
// that wait to be opened, automatic saves.
#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandline/command_prompt.h"
#include "display/display_queue.h"
#include "documents/CContextSwitch.h"
#include "documents/current_database.h"
#include "documents/ZrApDocImpDocument.h"
#include "dragging/CTool.h"
#include "files/save_drawing.h"
#include "notices/editor_notices.h"
#include "opening/ZrEdDocManager.h"
#include "pal/clock.h"
#include "pal/memory.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "throat/CCmdThroat.h"
#include "undo/ZrDocUndoController.h"
#include "variables/system_variables.h"
#include "window/ZrApViewImp.h"

namespace
{

// True for the length of one round of onIdle, so that a call that comes out of its own work
// returns at once instead of starting a second round inside the first.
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
    const CCmdThroat* throat = document.GetCmdThroat();
    // A drawing in the middle of a command, or without changes since its last automatic save,
    // isn't due however long ago that save was.
    if (!throat || !throat->IsCmdThroatQuiescent() ||
        !document.documentUndoController()->changedSinceAutosave())
        return false;
    // The clock counts in thousandths of a second, and the product is made in 64 bits. With an
    // interval of 10 the limit is 600,000, so a drawing last saved at 1,000,000 is due from
    // 1,600,000 on.
    return static_cast<long long>(zr::clockNow()) - document.globals()->lastAutoSave() >=
           intervalMinutes * 60'000LL;
}

bool autosave(ZrApDocImpManager& manager, ZrApDocImpDocument& document)
{
    const CContextSwitch toDocument(&document);
    // The lock is asked for last, so this early return leaves none behind.
    if (!isTransactionSafeForSave() ||
        manager.lockCurDocument(L"AUTO_SAVE", ZrAp::kWrite, true, false) != Zorv::eOk)
        return false;
    ZrEdImpInputPointManager* input = document.inputPointManagerImp();
    input->endQuiescentState();
    synchZorvDisplay(true);
    const bool saved = SaveDrawingCommands(kAutoSave, SaveCaller::Command);
    // After a failed save the undo controller isn't told, so the drawing still counts as changed
    // at the next check.
    if (saved)
        document.documentUndoController()->wasAutosaved();
    manager.unlockCurDocument();
    input->beginQuiescentState();
    promptForCommand();
    return saved;
}

// One a minute at the most, so that the user never waits for several.
void saveWhatIsDue(ZrApDocImpManager& manager)
{
    static std::uint64_t nextCheck = 0;
    if (zr::clockNow() < nextCheck)
        return;
    const int interval = getSysVarInt(L"SAVETIME");
    // The time of the next check is left alone here, so automatic saves begin at the next idle
    // call once SAVETIME is 1 or more.
    if (interval < 1 || zredIsInBackgroundMode())
        return;
    nextCheck = zr::clockNow() + 60'000;
    // Saving may change the list of documents, so the loop goes over a copy and asks for each
    // pointer whether it is still valid before using it. The first save that succeeds ends the
    // round: three drawings that are due together take three checks, a minute or more apart.
    for (ZrApDocImpDocument* document : std::vector(manager.documents())) {
        if (manager.isValidDocument(document) && needsAutosave(*document, interval) &&
            autosave(manager, *document))
            return;
    }
}

// Seldom, so that work that goes on finds again what it has freed.
void returnMemoryInBreaks()
{
    static std::uint64_t nextCheck = 0;
    if (zr::clockNow() < nextCheck)
        return;
    nextCheck = zr::clockNow() + 30'000;
    zr::returnUnusedMemory();
}

} // namespace

// Does one round of background work, or returns false without any while a command runs or a
// drawing opens. The conditions are looked at once, before the first step.
bool ZrEdDocManager::onIdle()
{
    if (idleWorkRuns || commandRuns(*this) || isOpenGuardHeld())
        return false;
    // Made after the test above, so that a nested call that is turned away doesn't clear the flag
    // of the round still running.
    const ZrScopeGuard end([] { idleWorkRuns = true; }, [] { idleWorkRuns = false; });

    runQueuedDocuments();
    ZrApAppImp::theApp()->OnIdleNotifyApps();
    runTool(*this);
    onIdleProcessOpen();
    saveWhatIsDue(*this);
    ZrApAppImp::theApp()->OnIdleUpdateXrefStatus();
    returnMemoryInBreaks();
    return true;
}

// --- Documents in the background ---

void ZrEdDocManager::runToQuiescence(ZrApDocument* document)
{
    // An unknown document is ignored, and one that already waits isn't entered twice.
    ZrApDocImpDocument* known = find(document);
    if (known && std::find(m_quiescence.begin(), m_quiescence.end(), known) == m_quiescence.end())
        m_quiescence.push_back(known);
}

void ZrEdDocManager::forgetQuiescence(const ZrApDocument* document)
{
    std::erase(m_quiescence, document);
}

void ZrEdDocManager::runQueuedDocuments()
{
    // The copy is needed because forgetQuiescence, and the commands that run here, may change the
    // list meanwhile. It is reversed, so after A, B and C were added they run as C, B, A.
    // Documents stay in the list after their turn and run again in the next round.
    const std::vector<ZrApDocImpDocument*> queued(m_quiescence.rbegin(), m_quiescence.rend());
    for (ZrApDocImpDocument* document : queued) {
        if (!find(document)) {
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

void ZrEdDocManager::addDropOpenFile(const wchar_t* fileName, bool readOnly, bool openTemplateAsDrawing)
{
    const DropOpenFile file{fileName, readOnly, openTemplateAsDrawing};
    if (std::find(m_dropOpenFiles.begin(), m_dropOpenFiles.end(), file) == m_dropOpenFiles.end())
        m_dropOpenFiles.push_back(file);
}

void ZrEdDocManager::onIdleProcessOpen()
{
    if (!isDocumentActivationEnabled() || m_dropOpenFiles.empty())
        return;
    // While the current document is still being opened, the files keep their places in the queue.
    if (const ZrApDocImpDocument* current = curDocumentImp(); current && !current->isDrawingOpened())
        return;
    const DropOpenFile file = m_dropOpenFiles.front();
    // Taken out before anything is tried, so a file that is vetoed or can't be opened doesn't come
    // up again at every idle call.
    m_dropOpenFiles.pop_front();

    bool veto = false;
    sendBeginFileDrop(file.fileName, veto);
    if (veto || file.fileName.empty())
        return;

    CZrUiPathname path;
    const bool isTemplate = path.Parse(file.fileName, false) == 0 && path.VerifyExtension(L"dwt");
    // A .dwt file normally goes in as the template of a new drawing. With openTemplateAsDrawing it
    // is opened itself, as any other drawing is.
    const bool makesNewDrawing = isTemplate && !file.openTemplateAsDrawing;
    const wchar_t* command = isTemplate ? L"NEW" : L"OPEN";
    // Asked before the opening, which itself adds a document. Asked again afterwards, it could
    // send an end for a command whose start was never told.
    const bool tellsEditor = !documents().empty();
    if (tellsEditor)
        zredSendCommandWillStart(command);

    const ZrApDocImpDocument* opened =
        makesNewDrawing
            ? OpenDocumentFile({.templateName = file.fileName})
            : OpenDocumentFile(
                  {.fileName = file.fileName, .isInteractive = true, .isReadOnly = file.readOnly});
    if (!tellsEditor)
        return;
    if (opened)
        zredSendCommandEnded(command);
    else
        zredSendCommandCancelled(command);
}
