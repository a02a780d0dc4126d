// What listeners of the document manager hear, and when.
#include <utility>

#include "application/document_region.h"
#include "application/ZrDocGlobals.h"
#include "documents/private/manager_state.h"

ZR_RX_CLASS(ZrApDocManagerReactor, L"ZrRxObject", nullptr)

// A listener that is deleted without a word must not be called again.
ZrApDocManagerReactor::~ZrApDocManagerReactor()
{
    // The manager may be gone already when a listener with a long life is destroyed.
    if (ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj())
        manager->removeReactor(this);
}

void ZrApDocImpManager::addReactor(ZrApDocManagerReactor* reactor)
{
    if (reactor)
        m->reactors.add(reactor);
}

void ZrApDocImpManager::removeReactor(ZrApDocManagerReactor* reactor)
{
    m->reactors.remove(reactor);
}

// Plot listeners are kept in a plain vector, so the check for duplicates is made here. Null is
// ignored, and adding one twice registers it once.
void ZrApDocImpManager::addReactor(ZrApPlotReactor* reactor)
{
    if (reactor &&
        std::find(m->plotReactors.begin(), m->plotReactors.end(), reactor) == m->plotReactors.end())
        m->plotReactors.push_back(reactor);
}

// A listener that is not in the list is no error; nothing is erased.
void ZrApDocImpManager::removeReactor(ZrApPlotReactor* reactor)
{
    std::erase(m->plotReactors, reactor);
}

// This is the live list, not a copy: adding or removing a plot listener while walking through it
// can invalidate the iterators.
const std::vector<ZrApPlotReactor*>& ZrApDocImpManager::plotReactors() const
{
    return m->plotReactors;
}

void ZrApDocImpManager::addReactor(ZrApActiveXDocManagerReactor* reactor)
{
    if (reactor)
        m->activeXReactors.add(reactor);
}

void ZrApDocImpManager::removeReactor(ZrApActiveXDocManagerReactor* reactor)
{
    m->activeXReactors.remove(reactor);
}

void ZrApDocImpManager::sendDocumentCreateStarted(ZrApDocument* document)
{
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentCreateStarted(document); });
}

void ZrApDocImpManager::sendDocumentCreated(ZrApDocument* document)
{
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentCreated(document); });
}

// Watchers of this one document hear of its end first, then the listeners of the manager.
void ZrApDocImpManager::sendDocumentToBeDestroyed(ZrApDocument* document)
{
    DestroyedDocWatcher::tellOfEnd(document);
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentToBeDestroyed(document); });
}

// The document's destructor calls this, so listeners get only a file name and no pointer to an
// object that is half taken apart.
void ZrApDocImpManager::sendDocumentDestroyed(ZrApDocument* document, bool keepActive,
                                              const wchar_t* fileName)
{
    // Cleared before anyone is told, so that no listener finds the dying document as the active
    // one. With keepActive the pointer stays, and so it does if another document is active.
    if (!keepActive && m->active == document)
        m->active = nullptr;
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentDestroyed(fileName); });
}

// Comes from the destructor of a document that ends without ever having a database, in place of
// the notice that it was destroyed.
void ZrApDocImpManager::sendDocumentCreateCanceled(ZrApDocument* document)
{
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentCreateCanceled(document); });
}

void ZrApDocImpManager::sendDocumentLockModeWillChange(ZrApDocument* document, ZrAp::DocLockMode myCurrent,
                                                       ZrAp::DocLockMode myNew, ZrAp::DocLockMode current,
                                                       const wchar_t* globalCommandName)
{
    m->reactors.notify([&](ZrApDocManagerReactor* each) {
        each->documentLockModeWillChange(document, myCurrent, myNew, current, globalCommandName);
    });
}

void ZrApDocImpManager::sendDocumentLockModeChangeVetoed(ZrApDocument* document,
                                                         const wchar_t* globalCommandName)
{
    m->reactors.notify([&](ZrApDocManagerReactor* each) {
        each->documentLockModeChangeVetoed(document, globalCommandName);
    });
}

// Here listeners can object: each one is prepared with beginAsking, told of the change, and then
// asked through endAsking. An objection makes the result eVetoed, and the caller has to act on it.
Zorv::ErrorStatus ZrApDocImpManager::sendDocumentLockModeChanged(ZrApDocument* document,
                                                                 ZrAp::DocLockMode myPrevious,
                                                                 ZrAp::DocLockMode myCurrent,
                                                                 ZrAp::DocLockMode current,
                                                                 const wchar_t* globalCommandName)
{
    // A command name that starts with '#' allows no veto: "#CLOSE" gives false, while "CLOSE", an
    // empty name and null give true.
    const bool mayVeto = !globalCommandName || *globalCommandName != L'#';
    const bool vetoed = m->reactors.notifyUntil([&](ZrApDocManagerReactor* each) {
        each->beginAsking(mayVeto);
        each->documentLockModeChanged(document, myPrevious, myCurrent, current, globalCommandName);
        // A listener may have removed itself during the call, and may even be deleted. hasLeft
        // must therefore be asked first, for endAsking would touch the object.
        return !m->reactors.hasLeft(each) && each->endAsking();
    });
    return vetoed ? Zorv::eVetoed : Zorv::eOk;
}

// Nothing is sent before the editor is ready; the change itself is not announced later from here.
void ZrApDocImpManager::sendDocumentBecameCurrent(ZrApDocument* document)
{
    if (zrediIsEditorReady())
        m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentBecameCurrent(document); });
}

// Also for a document that is being opened: its window comes to the front before it has a drawing.
void ZrApDocImpManager::sendDocumentToBeActivated(ZrApDocument* document)
{
    // The document that is being closed is left out, so that no listener starts work on one about
    // to vanish.
    if ((zrediIsEditorReady() || m->openGuardHeld) && document != m->closing)
        m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentToBeActivated(document); });
}

void ZrApDocImpManager::sendDocumentToBeDeactivated(ZrApDocument* document)
{
    // The pointer is looked up before it is used, so one that the manager does not know is passed
    // over. So is a document not yet initialised, even if its activation was announced while it
    // was being opened.
    const ZrApDocImpDocument* known = m->find(document);
    if (known && known->isInitialised())
        m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentToBeDeactivated(document); });
}

void ZrApDocImpManager::sendDocumentActivationModified(bool enabled)
{
    // Only the lowest bit suppresses the notice: 1 and 3 silence it, 0 and 2 do not.
    if (zrediIsEditorReady() && !(m->activationNoticeSuppression & 1))
        m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentActivationModified(enabled); });
}

void ZrApDocImpManager::sendDocumentTitleUpdated(ZrApDocument* document)
{
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentTitleUpdated(document); });
}

void ZrApDocImpManager::sendNewDocument()
{
    m->activeXReactors.notify([](ZrApActiveXDocManagerReactor* each) { each->newDocument(); });
}

// The same veto variable goes to each listener, so a later one can see and overwrite what an
// earlier one has set. The caller must give it a value beforehand.
void ZrApDocImpManager::sendBeginFileDrop(const wchar_t* fileName, bool& veto)
{
    m->activeXReactors.notify(
        [&](ZrApActiveXDocManagerReactor* each) { each->beginFileDrop(fileName, veto); });
}
