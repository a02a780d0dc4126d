// Cycles of the host's event loop, while commands wait for input.
#include "throat/message_loop.h"

#include "application/document_region.h"
#include "application/ZrApApp.h"
#include "application/ZrApAppImp.h"
#include "application/ZrManageResource.h"
#include "documents/current_document.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "throat/CCmdThroat.h"
#include "throat/lisp_requests.h"

// One cycle.
class ZrApMessageLoopParamsImp
{
public:
    // Depth rises for as long as this object lives, so a command that runs a loop from within a
    // dispatched message brings it to 2.
    ZrApMessageLoopParamsImp() : m_public(this) { ++depth; }
    ~ZrApMessageLoopParamsImp() { --depth; }
    // m_public holds a pointer to this object. A copy would point back to the first one and would
    // lower depth without having raised it.
    ZrApMessageLoopParamsImp(const ZrApMessageLoopParamsImp&) = delete;
    ZrApMessageLoopParamsImp& operator=(const ZrApMessageLoopParamsImp&) = delete;

    static int depth;
    ZrApMessageLoopParams* forHost() { return &m_public; }
    void preDispatch();
    bool postDispatch(bool& keepGoing);
    unsigned waitFlags() const;

private:
    ZrApMessageLoopParams m_public;
    ZrApDocument* m_document = nullptr; // the current one before the message
};

int ZrApMessageLoopParamsImp::depth = 0;

int messageLoopDepth()
{
    return ZrApMessageLoopParamsImp::depth;
}

void ZrApMessageLoopParamsImp::preDispatch()
{
    m_document = currentDocument();
}

bool ZrApMessageLoopParamsImp::postDispatch(bool& keepGoing)
{
    // Runs before the tests below, so that a quit or a change of document made by the queue is
    // noticed in the same cycle.
    ZorvProcessSessionQueue();
    if (ZrApAppImp::theApp()->isQuitting()) {
        keepGoing = false;
        return false;
    }
    // True means that the same document is still current and no switch is pending; keepGoing is
    // then left as the host had it. False comes with keepGoing set: false for a quit, true for a
    // change of document.
    if (!returnForDocSwitchPending() && currentDocument() == m_document)
        return true;
    keepGoing = true;
    return false;
}

unsigned ZrApMessageLoopParamsImp::waitFlags() const
{
    if (returnForDocSwitchPending())
        return 0; // another document's commands have their turn
    const ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    if (documents && documents->documentCount() == 0 &&
        documents->closeAllIsImminent() == ZrApDocImpManager::kQuitting)
        return 0; // nothing is left to wait for
    const CCmdThroat* throat = GetActiveCmdThroat();
    // The cast keeps the low 16 bits, so a state of -1 would come out as 65535. Without a throat
    // the result is 1.
    return throat ? static_cast<unsigned short>(throat->waitState()) : 1u; // a device
}

void ZrApMessageLoopParams::preDispatch()
{
    // Made before the forwarded call and released after it, so all the work done for the host runs
    // inside its lifetime. The two functions below do the same.
    const ZrManageResource resources;
    m_imp->preDispatch();
}
bool ZrApMessageLoopParams::postDispatch(bool& keepGoing)
{
    const ZrManageResource resources;
    return m_imp->postDispatch(keepGoing);
}
unsigned ZrApMessageLoopParams::waitFlags()
{
    const ZrManageResource resources;
    return m_imp->waitFlags();
}

namespace
{
// While the event loop turns: whichever document the user activates, the waiting one is current again
// afterwards.
class MdiCriticalRegion : public DestroyedDocWatcher
{
public:
    MdiCriticalRegion();
    ~MdiCriticalRegion();

private:
    ZrApDocument* m_current;
    ZrApDocument* m_active;
};

// A command that waits in a document for a program's answer is cancelled when the user goes elsewhere.
void cancelProgramRequest(ZrApDocument* document)
{
    const CCmdThroat* throat = static_cast<ZrApDocImpDocument*>(document)->GetCmdThroat();
    ZrBag* bag = throat ? throat->bag() : nullptr;
    // Documents with no pending request and no commands are left alone.
    if (!bag || !(bag->pending() || bag->hasCommands()))
        return;
    // Set before the request, so the flag is already up while olrequest runs.
    bag->setAbortPending(true);
    bag->olrequest(ListRequest::Cancel, false);
}

MdiCriticalRegion::MdiCriticalRegion()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // The current and the active document are kept apart because they can differ; the destructor
    // compares both. If either is null, it restores nothing.
    m_current = documents ? documents->curDocument() : nullptr;
    m_active = documents ? documents->mdiActiveDocument() : nullptr;
    setDocToWatch(m_current, true);
}

MdiCriticalRegion::~MdiCriticalRegion()
{
    ZrApDocImpManager* documents = ZrApDocImpManager::zrDocMgrObj();
    // isDestroyed is asked first: once the watched document is gone, m_current is a dangling
    // pointer and must not be made current again.
    if (isDestroyed() || !documents || !m_current || !m_active)
        return;

    ZrApDocument* current = documents->curDocument();
    if (current == m_current) {
        // The user went to another drawing and came back.
        ZrApDocument* next = nullptr;
        if (m_active == current && documents->DocSwitchPending(&next) && next == current)
            documents->sendDocumentActivated(m_current);
        return;
    }
    // Say A waits and the user activates B, so that B is current here. B is noted as the next
    // document unless a switch is already pending, then A becomes current again and its program
    // request is cancelled. B has to be noted before setCurDocument replaces it.
    if (!documents->DocSwitchPending())
        documents->SetNextDocumentToBeCurrent(current);
    documents->setCurDocument(m_current, ZrAp::kNone, false);
    cancelProgramRequest(m_current);
}
} // namespace

bool runMessageLoop()
{
    // Declared first and so destroyed last: depth is already lowered when the waiting document is
    // restored. A switch made by the session queue below is covered too.
    const MdiCriticalRegion region;
    ZrApMessageLoopParamsImp parameters;
    ZorvProcessSessionQueue();
    const ZrApAppImp* const application = ZrApAppImp::theApp();
    IZrApInputLoopHost* const host = application->inputLoopHost();
    // isQuitting is read after the queue has run, so a quit from there keeps the host's loop from
    // starting. A missing host also gives false, which win_event answers with requestQuit.
    return !application->isQuitting() && host && host->runMessageLoop(parameters.forHost());
}
