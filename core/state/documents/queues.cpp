// Work that moves between the application's context and those of commands.
#include <deque>

#include "application/ZrApAppImp.h"
#include "application/ZrManageResource.h"
#include "base/ZrScopeGuard.h"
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
    if (!function)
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

ErrorStatus zredSendCommandToExecute(ZrApDocument* document, const wchar_t* text, bool activate,
                                     bool wrapUpInactiveDoc, bool echo)
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager ? manager->sendCommandToExecute(document, text, activate, wrapUpInactiveDoc, echo)
                   : Zorv::eNoDocument;
}

// --- Closing ---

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
    setCloseAllIsImminent(quit ? kQuitting : kClosingAll);
    return Zorv::eOk;
}

ErrorStatus ZrApDocImpManager::closeAndSaveAllDocuments()
{
    const ErrorStatus status =
        m->closeActionHost ? m->closeActionHost->closeAndSaveAllDocuments() : Zorv::eNotHandled;
    if (status == Zorv::eOk)
        setCloseAllIsImminent(kClosingAll);
    return status;
}

ErrorStatus ZrApDocImpManager::closeAndNotSaveAllDocuments()
{
    const ErrorStatus status =
        m->closeActionHost ? m->closeActionHost->closeAndNotSaveAllDocuments() : Zorv::eNotHandled;
    if (status == Zorv::eOk)
        setCloseAllIsImminent(kClosingAll);
    return status;
}

ErrorStatus ZrApDocManager::appContextCloseDocument(ZrApDocument* document)
{
    const ZrManageResource ownTexts;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager ? manager->appContextCloseDocumentImp(document) : Zorv::eNoDocument;
}

void ZrApDocImpManager::setCloseAllIsImminent(CloseAllOrQuit state)
{
    m->closeAll = state;
    m->savesAll.reset();
}

void ZrApDocImpManager::setAnswerForAll(bool saves)
{
    m->savesAll = saves;
}

std::optional<bool> ZrApDocImpManager::answerForAll() const
{
    return m->savesAll;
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
