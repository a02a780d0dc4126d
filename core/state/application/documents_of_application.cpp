// Documents as the display asks the application for them, and watchers of documents that may close meanwhile.
#include "application/document_region.h"
#include "application/private/document_host.h"
#include "application/ZrApAppImp.h"
#include "commandloop/CCmdThroat.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "scripting/lisp_requests.h"

ZrRgDoc* DocumentHost::currentDoc() const
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // Null without a manager; the display may ask before there is one.
    return documents ? zrediGetZrRgDoc(documents->curDocument()) : nullptr;
}

// Drawings that a document has beside its own are shown nowhere, and may be gone at the next repaint.
ZrRgDoc* DocumentHost::document(ZrDbDatabase* database) const
{
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocument* const owner = documents && database ? documents->document(database) : nullptr;
    // The manager may name an owner for a drawing that is merely beside the document's own, so the
    // owner's main drawing is compared once more.
    return owner && owner->database() == database ? zrediGetZrRgDoc(owner) : nullptr;
}

int DocumentHost::lockMode(const ZrRgDoc* document) const
{
    const ZrApDocument* found = document ? ZrApDocImpDocument::fromIZrRgDoc(document) : nullptr;
    // 0 stands for no document as well as for whatever lockMode() itself reports as 0.
    return found ? found->lockMode(false) : 0;
}

int DocumentHost::lockDocument(ZrRgDoc* document, int mode, const wchar_t* globalName,
                               const wchar_t* localName, bool prompt)
{
    // Unlike the questions above, the calls that lock and unlock take the manager for granted: it
    // must exist by then.
    return ZrApDocImpManager::zrDocMgrObj()->lockDocument(ZrApDocImpDocument::fromIZrRgDoc(document),
                                                          static_cast<ZrAp::DocLockMode>(mode), globalName,
                                                          localName, prompt);
}

int DocumentHost::unlockDocument(ZrRgDoc* document)
{
    return ZrApDocImpManager::zrDocMgrObj()->unlockDocument(ZrApDocImpDocument::fromIZrRgDoc(document));
}

int DocumentHost::lockCurDocument(const wchar_t* name, int mode, bool prompt, bool lock)
{
    return ZrApDocImpManager::zrDocMgrObj()->lockCurDocument(name, mode, prompt, lock);
}

int DocumentHost::unlockCurDocument()
{
    return ZrApDocImpManager::zrDocMgrObj()->unlockCurDocument();
}

IZrRgDocHost* ZrApAppImp::documentHost()
{
    // One host for the whole program, made at the first call; the caller doesn't own it.
    static DocumentHost host;
    return &host;
}

// Watchers

DestroyedDocWatcher::~DestroyedDocWatcher()
{
    // A watcher is registered exactly while m_document is set, so this pointer tells whether there
    // is anything to remove.
    if (ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj(); documents && m_document)
        documents->removeReactor(this);
}

void DestroyedDocWatcher::setDocToWatch(ZrApDocument* document, bool watchInSdi)
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    m_destroyed = false;
    m_watchInSdi = watchInSdi;
    // Turning the document into null here sends the refused cases through the same path as a
    // caller who stops watching.
    if (!documents || (!watchInSdi && ZrApAppImp::theApp()->GetSDIMode()))
        document = nullptr;
    // Only the steps between none and some touch the registration. Going from one document to
    // another keeps it, so the watcher is never listed twice.
    if (documents && document && !m_document)
        documents->addReactor(this);
    else if (documents && !document && m_document)
        documents->removeReactor(this);
    m_document = document;
}

void DestroyedDocWatcher::documentToBeDestroyed(ZrApDocument* document)
{
    if (!document || document != m_document)
        return;
    // With a single document interface the end counts only for those who asked for it; the others
    // merely stop watching.
    m_destroyed = m_watchInSdi || !ZrApAppImp::theApp()->GetSDIMode();
    // Cleared so that the destructor doesn't remove the reactor a second time.
    m_document = nullptr;
    ZrApDocImpManager::zrDocMgrObj()->removeReactor(this);
}

namespace
{
// A command that waits in a document for a program's answer is cancelled when the user goes elsewhere.
void cancelProgramRequest(ZrApDocument* document)
{
    const CCmdThroat* throat = static_cast<ZrApDocImpDocument*>(document)->GetCmdThroat();
    ZrBag* bag = throat ? throat->bag() : nullptr;
    // Left alone unless a request is pending or commands are waiting.
    if (!bag || !(bag->pending() || bag->hasCommands()))
        return;
    constexpr int cancelRequest = 13;
    // The mark is set before the request goes out, so whoever handles the request already finds
    // it.
    bag->setAbortPending(true);
    bag->olrequest(cancelRequest, false);
}
} // namespace

MdiCriticalRegion::MdiCriticalRegion()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    m_current = documents ? documents->curDocument() : nullptr;
    m_active = documents ? documents->mdiActiveDocument() : nullptr;
    // Watched with a single document interface too, since the destructor uses m_current after code
    // that may have closed it.
    setDocToWatch(m_current, true);
}

MdiCriticalRegion::~MdiCriticalRegion()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // A closed document can't be made current again. Without a document at the start there is
    // nothing to return to.
    if (isDestroyed() || !documents || !m_current || !m_active)
        return;

    ZrApDocument* current = documents->curDocument();
    if (current == m_current) {
        // The user went to another drawing and came back.
        ZrApDocument* next = nullptr;
        // Needed only when the document was also the active one at the start and a switch back to
        // it is still pending.
        if (m_active == current && documents->DocSwitchPending(&next) && next == current)
            documents->sendDocumentActivated(m_current);
        return;
    }
    // The document that the user went to is noted as the next one before the old one is made
    // current, else the user's choice would be lost. A switch already pending is left as it is.
    if (!documents->DocSwitchPending())
        documents->SetNextDocumentToBeCurrent(current);
    documents->setCurDocument(m_current, ZrAp::kNone, false);
    cancelProgramRequest(m_current);
}

bool ZrApAppImp::onIdle()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    return documents && documents->onIdle();
}
