// Work that moves between the application's context and those of commands.
#include "application/document_region.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrManageResource.h"
#include "application/ZrRegenGlobals.h"
#include "base/ZrScopeGuard.h"
#include "commandloop/CCmdThroat.h"
#include "commandloop/command_state.h"
#include "commandloop/CommandProcessor.h"
#include "documents/CContextSwitch.h"
#include "documents/document_services.h"
#include "documents/private/manager_state.h"
#include "pal/queue.h"

namespace
{

using Zorv::ErrorStatus;
using Function = ZrApDocImpManager::Function;

struct SessionWork {
    Function function;
    void* data;
    bool moduleCommand;
};

struct CommandWork {
    Function function;
    void* data;
};

std::deque<SessionWork> s_sessionQueue;
std::deque<CommandWork> s_commandQueue;

template <class Work> Work takeFirst(std::deque<Work>& queue)
{
    const Work first = queue.front();
    queue.pop_front();
    return first;
}

} // namespace

void wakeMessageLoop()
{
    constexpr unsigned nothing = 0;
    zr::postMessage(nullptr, nothing, 0, 0);
}

bool ZrApDocImpManager::isApplicationContext() const
{
    return m->applicationContext;
}

void ZrApDocImpManager::setApplicationContext(bool isApplicationContext)
{
    m->applicationContext = isApplicationContext;
}

// --- Into the application's context ---

ErrorStatus ZrApDocManager::beginExecuteInApplicationContext(void (*function)(void*), void* data)
{
    const ZrManageResource ownTexts;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager ? manager->beginExecuteInApplicationContext(function, data, false) : Zorv::eNoDocument;
}

ErrorStatus ZrApDocImpManager::beginExecuteInApplicationContext(Function function, void* data,
                                                                bool moduleCommand)
{
    if (!function)
        return Zorv::eBadArgument;
    s_sessionQueue.push_back({function, data, moduleCommand});
    wakeMessageLoop();
    return Zorv::eOk;
}

// What waits already runs first, so work keeps its order. Nothing else of the host's loop runs: the caller is
// in the middle of a command.
void ZrApDocImpManager::executeInApplicationContext(Function function, void* data) const
{
    if (!function || !GetActiveCmdThroat())
        return;
    s_sessionQueue.push_back({function, data, true});
    const ZrScopeGuard backToCommand(
        [this, before = std::exchange(m->applicationContext, true)] { m->applicationContext = before; });
    const_cast<ZrApDocImpManager*>(this)->processSessionQueue();
}

void ZrApDocImpManager::processSessionQueue()
{
    if (m->applicationContext)
        closeDocumentsThatWait();
    while (m->applicationContext && !s_sessionQueue.empty()) {
        const SessionWork work = takeFirst(s_sessionQueue);
        if (work.moduleCommand)
            ExecuteZRXSessionCommand(work.function, work.data);
        else
            work.function(work.data);
    }
}

void ZorvProcessSessionQueue()
{
    if (ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj())
        manager->processSessionQueue();
}

void ZrApDocImpManager::ExecuteZRXSessionCommand(Function function, void* data)
{
    ZrApDocImpDocument* document = zrDocMgrObj()->curDocumentImp();
    DestroyedDocWatcher watcher;
    watcher.setDocToWatch(document, true);
    if (document)
        document->SetProcessInputInMainUI();

    if (ZrLowMemCheckHelper().isCmdCancelled()) {
        if (document)
            document->zorvRegenGlobals()->GetCommandProcessor()->setCommandWasCancelled(true);
    } else {
        function(data);
    }

    CCmdThroat* throat = document && !watcher.isDestroyed() ? document->GetCmdThroat() : nullptr;
    if (!throat)
        return;
    document->SetProcessInputInMainUI();
    throat->setAppContextCommand(false);
    throat->RunWhenIdle();
}

// --- Into a command's context ---

ErrorStatus ZrApDocManager::beginExecuteInCommandContext(void (*function)(void*), void* data)
{
    const ZrManageResource ownTexts;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager ? manager->beginExecuteInCommandContext(function, data) : Zorv::eNoDocument;
}

ErrorStatus ZrApDocImpManager::beginExecuteInCommandContext(Function function, void* data)
{
    if (!m->applicationContext)
        return Zorv::eNothingThere;
    if (!function)
        return Zorv::eBadArgument;
    ZrApDocument* document = mdiActiveDocument();
    if (!document)
        return Zorv::eNoDocument;

    // Two cancels end whatever command runs there.
    const ErrorStatus status =
        sendStringToExecute(document, L"\x3\x3_EXECUTEFUNCTION\n", false, false, false);
    if (status == Zorv::eOk)
        s_commandQueue.push_back({function, data});
    return status;
}

void ZrApDocImpManager::processCommandQueue()
{
    while (!s_commandQueue.empty()) {
        const CommandWork work = takeFirst(s_commandQueue);
        work.function(work.data);
    }
}

void zrCoreImpExecuteFunction()
{
    ZrApDocImpManager::processCommandQueue();
}

// --- Text for a document's commands ---

namespace
{

enum class Typed { AsKeys, AsCommand };

ErrorStatus sendText(ZrApDocImpManager& manager, ZrApDocument* document, const wchar_t* text, bool activate,
                     bool wrapUpInactiveDoc, bool echo, Typed typed)
{
    const ZrManageResource ownTexts;
    if (manager.curDocument() && !zredIsPausedForManualInput() &&
        zredIsInCommandStack(CommandFlag::ActionMacro))
        return Zorv::eNothingThere;
    if (!manager.isValidDocument(document) || !zrediIsEditorReady())
        return Zorv::eNoDocument;
    if (!text || !*text)
        return Zorv::eBadArgument;
    if (!manager.isDocumentActivationEnabled() && document != manager.mdiActiveDocument())
        return Zorv::eActivationDisabled;
    CCmdThroat* throat = static_cast<ZrApDocImpDocument*>(document)->GetCmdThroat();
    if (!throat)
        return Zorv::eNoDocument;

    if (typed == Typed::AsCommand)
        throat->stuff_dynamic_rkbd(text, 0, false, !echo);
    else
        throat->stuff_dynamic_kbd(text, 0, false, !echo);

    if (wrapUpInactiveDoc) {
        if (activate)
            return Zorv::eBadArgument;
        manager.runToQuiescence(document);
        return Zorv::eOk;
    }
    if (activate && document != manager.mdiActiveDocument()) {
        if (const ErrorStatus status = manager.activateDocument(document, false); status != Zorv::eOk)
            return status;
    }
    throat->RunWhenIdle();
    return Zorv::eOk;
}

} // namespace

ErrorStatus ZrApDocImpManager::sendStringToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                                   bool wrapUpInactiveDoc, bool echo)
{
    return sendText(*this, document, text, activate, wrapUpInactiveDoc, echo, Typed::AsKeys);
}

ErrorStatus ZrApDocImpManager::sendCommandToExecute(ZrApDocument* document, const wchar_t* text,
                                                    bool activate, bool wrapUpInactiveDoc, bool echo)
{
    return sendText(*this, document, text, activate, wrapUpInactiveDoc, echo, Typed::AsCommand);
}

ErrorStatus zredSendCommandToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                     bool wrapUpInactiveDoc, bool echo)
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager ? manager->sendCommandToExecute(document, text, activate, wrapUpInactiveDoc, echo)
                   : Zorv::eNoDocument;
}

ErrorStatus ZrApDocImpManager::sendModelessInterrupt(ZrApDocument* document)
{
    const ZrApDocImpDocument* known = m->current ? m->find(document) : nullptr;
    CCmdThroat* throat = known ? known->GetCmdThroat() : nullptr;
    if (!throat)
        return Zorv::eNoDocument;
    if (throat->AllowModelessSignal())
        throat->requestModelessInterrupt();
    return Zorv::eOk;
}

int ZrApDocImpManager::inputPending(ZrApDocument* document)
{
    const ZrApDocImpDocument* known = m->current ? m->find(document) : nullptr;
    const CCmdThroat* throat = known ? known->GetCmdThroat() : nullptr;
    return throat ? throat->GetKeyBuffSpace() : -1;
}

// --- Closing ---

namespace
{

bool hasRunningCommand(const ZrApDocImpDocument& document)
{
    constexpr int anyCommand = 0x3;
    const CCmdThroat* throat = document.GetCmdThroat();
    return throat && throat->IsCmdThroatRunning() && (document.globals()->commandInProgress() & anyCommand);
}

} // namespace

void ZrApDocImpManager::closeDocumentsThatWait()
{
    for (ZrApDocImpDocument* document : std::vector(m->waitToClose)) {
        if (m->find(document) && hasRunningCommand(*document))
            continue;
        std::erase(m->waitToClose, document);
        appContextCloseDocumentImp(document);
    }
}

ErrorStatus ZrApDocImpManager::closeDocument(ZrApDocument* document)
{
    if (!document)
        return Zorv::eNoDocument;
    if (inSingleDocumentMode())
        return Zorv::eNotApplicable;
    return beginExecuteInApplicationContext(ZrApDocImpDocument::closeDocumentCallback, document, true);
}

// A host answers whether it closes them itself. Without one they are closed here; a drawing with changes that
// nobody can be asked about stays open, and so does the program.
ErrorStatus ZrApDocImpManager::closeAllDocuments(bool quit)
{
    const ErrorStatus answer = m->host ? m->host->closeAllDocuments(quit) : Zorv::eNotHandled;
    if (answer != Zorv::eOk && answer != Zorv::eNotHandled)
        return answer;
    if (answer == Zorv::eNotHandled) {
        if (!quit)
            return Zorv::eNotApplicable;
        for (const ZrApDocImpDocument* document : m->documents) {
            if (document->hasUnsavedChanges())
                return Zorv::eNotSaved;
        }
        beginExecuteInApplicationContext([](void*) { ZrApAppImp::theApp()->requestQuit(); }, nullptr, true);
    }
    m->closeAll = quit ? kQuitting : kClosingAll;
    return Zorv::eOk;
}

ErrorStatus ZrApDocImpManager::closeAndSaveAllDocuments()
{
    const ErrorStatus status =
        m->closeActionHost ? m->closeActionHost->closeAndSaveAllDocuments() : Zorv::eNotHandled;
    if (status == Zorv::eOk)
        m->closeAll = kClosingAll;
    return status;
}

ErrorStatus ZrApDocImpManager::closeAndNotSaveAllDocuments()
{
    const ErrorStatus status =
        m->closeActionHost ? m->closeActionHost->closeAndNotSaveAllDocuments() : Zorv::eNotHandled;
    if (status == Zorv::eOk)
        m->closeAll = kClosingAll;
    return status;
}

ErrorStatus ZrApDocManager::appContextCloseDocument(ZrApDocument* document)
{
    const ZrManageResource ownTexts;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager ? manager->appContextCloseDocumentImp(document) : Zorv::eNoDocument;
}

ErrorStatus ZrApDocImpManager::appContextCloseDocumentImp(ZrApDocument* anyDocument)
{
    ZrApDocImpDocument* document = m->find(anyDocument);
    if (!document)
        return Zorv::eNoDocument;
    if (!m->applicationContext)
        return Zorv::eNothingThere;
    if (hasRunningCommand(*document)) {
        // It stands on the stack below and needs its document: that closes once it has ended.
        if (std::find(m->waitToClose.begin(), m->waitToClose.end(), document) == m->waitToClose.end())
            m->waitToClose.push_back(document);
        document->GetCmdThroat()->stuff_dynamic_kbd(L"\x3\x3", 0, false, true);
        return Zorv::eBusy;
    }
    ZrContext().SetCurrent(document);
    return deleteDocView();
}

void ZrApDocImpManager::setCloseAllIsImminent(CloseAllOrQuit state)
{
    m->closeAll = state;
}

ZrApDocImpManager::CloseAllOrQuit ZrApDocImpManager::closeAllIsImminent() const
{
    return m->closeAll;
}

void ZrApDocImpManager::setFileTabCloseInProcess(bool closing)
{
    m->fileTabClose = closing;
}

bool ZrApDocImpManager::getFileTabCloseInProcess() const
{
    return m->fileTabClose;
}
