// Which document is in front, and how the switch to another one waits for the running command.
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "application/ZrRegenGlobals.h"
#include "base/old_globals.h"
#include "documents/CContextSwitch.h"
#include "documents/load_messages.h"
#include "documents/private/manager_state.h"
#include "notices/ZrEditorImp.h"

using Zorv::ErrorStatus;

// --- Asking for another document ---

ErrorStatus ZrApDocImpManager::activateDocument(ZrApDocument* anyDocument, bool saveScript)
{
    ZrApDocImpDocument* document = m->find(anyDocument);
    if (!document)
        return Zorv::eNoDocument;
    if (!isDocumentActivationEnabled())
        return Zorv::eActivationDisabled;
    // While a document closes, the wish is only noted. eNothingThere means "later" here and for a
    // locked context below, but when the editor isn't ready nothing is noted and the caller must
    // ask again.
    if (m->closing) {
        SetNextDocumentToBeActive(document);
        return Zorv::eNothingThere;
    }

    if (m->current) {
        if (!zrediIsEditorReady())
            return Zorv::eNothingThere;
        // Already in front and current: a switch still waiting is dropped, or it would later lead
        // away from the document just asked for.
        if (m->active == document && m->current == document) {
            ClearPendingDocSwitch();
            return Zorv::eOk;
        }
        if (m->active == m->current)
            sendDocumentBecomingNonCurrent(m->current);
        if (saveScript && m->active)
            saveScriptOf(*m->active);
    }

    if (!document->viewImp())
        return Zorv::eNoView;
    ZrContext context;
    if (context.IsLocked()) {
        SetNextDocumentToBeActive(document);
        return Zorv::eNothingThere;
    }
    setMdiActiveDocument(document);
    // With no host to handle the windows, the manager takes the step itself.
    if (!m->host)
        onActivateDocument(document, true);
    // In the application context the document becomes current at once. Otherwise the switch noted
    // by onActivateDocument waits for FinishMdiDocSwitch.
    if (m->applicationContext)
        context.SetCurrent(document);
    return Zorv::eOk;
}

void ZrApDocImpManager::onActivateDocument(ZrApDocument* anyDocument, bool activating)
{
    if (!activating) {
        if (!m->active)
            return;
        const CContextSwitch leaving(m->active);
        // Reactors hear of it while m->active still names the document that leaves.
        sendDocumentToBeDeactivated(m->active);
        m->active = nullptr;
        return;
    }

    ZrApDocImpDocument* document = m->find(anyDocument);
    if (!document)
        return;
    const CContextSwitch coming(document);
    sendDocumentToBeActivated(document);
    // Being in front doesn't make it current. If A is current and B comes to the front, B is
    // active and noted as pending, but mdiActiveDocument goes on answering A outside the
    // application context until the switch is finished.
    m->active = document;
    SetNextDocumentToBeActive(document);
}

ZrApDocument* ZrApDocImpManager::mdiActiveDocument() const
{
    if (m->zorvHost)
        m->zorvHost->mdiActiveDocument();
    // While commands run, the old document is still theirs.
    if (!m->applicationContext && DocSwitchPending())
        return m->current;
    return m->active;
}

// --- The switch that waits ---

void ZrApDocImpManager::SetNextDocumentToBeActive(ZrApDocument* document)
{
    // There is one slot: a newer request replaces the older one, of either kind. Only this kind
    // wakes the message loop.
    m->pending = NextDocument::BecomesActive;
    m->pendingTarget = m->find(document);
    wakeMessageLoop();
}

void ZrApDocImpManager::SetNextDocumentToBeCurrent(ZrApDocument* document)
{
    m->pending = NextDocument::BecomesCurrent;
    m->pendingTarget = m->find(document);
}

void ZrApDocImpManager::ClearPendingDocSwitch()
{
    m->pending = NextDocument::None;
    m->pendingTarget = nullptr;
}

bool ZrApDocImpManager::DocSwitchPending(ZrApDocument** target) const
{
    // While the guard is held a waiting switch is hidden, not lost, and *target isn't written.
    if (m->openGuardHeld)
        return false;
    if (target)
        *target = m->pendingTarget;
    return m->pending != NextDocument::None;
}

bool ZrApDocImpManager::returnForDocSwitchPending(ZrApDocument** target) const
{
    // Unlike DocSwitchPending, leaves *target alone when nothing waits.
    return m->pending != NextDocument::None && DocSwitchPending(target);
}

bool returnForDocSwitchPending(ZrApDocument** target)
{
    const ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    return manager && manager->returnForDocSwitchPending(target);
}

void ZrApDocImpManager::FinishMdiDocSwitch()
{
    nvalid = 0;
    // Target and kind are copied first, because sendDocumentActivated empties the slot before it
    // uses its argument.
    ZrApDocImpDocument* target = m->pendingTarget;
    const bool becomesActive = m->pending == NextDocument::BecomesActive;
    setCurDocumentWorker(target);
    if (becomesActive)
        sendDocumentActivated(target);
    else
        ClearPendingDocSwitch();
}

// --- Becoming current ---

ErrorStatus ZrApDocImpManager::setCurDocument(ZrApDocument* document, ZrAp::DocLockMode mode, bool activate)
{
    if (!m->find(document))
        return Zorv::eNoDocument;
    if (mode == ZrAp::kAutoWrite)
        return Zorv::eLocked;
    if (!zrediIsEditorReady())
        return Zorv::eNoDocument;
    // The lock comes before the switch, so a refusal leaves the current document as it was.
    // Nothing here releases it: the caller pairs it with unlockDocument.
    if (mode != ZrAp::kNone) {
        if (const ErrorStatus status = lockDocument(document, mode, nullptr, nullptr, false);
            status != Zorv::eOk)
            return status;
    }
    setCurDocumentWorker(document);
    return activate ? activateDocument(document, false) : Zorv::eOk;
}

void ZrApDocImpManager::setCurDocumentWorker(ZrApDocument* document)
{
    ZrContext context;
    if (context.IsCorrect(document))
        return;
    // Must come before SetCurrent, while m->current is still the document being left.
    sendDocumentBecomingNonCurrent(m->current);
    context.SetCurrent(m->find(document));
}

void ZrApDocImpManager::setCurDocumentImp(ZrApDocImpDocument* document)
{
    m->current = document;
}

void ZrApDocImpManager::activateNextDocument()
{
    if (m->documents.empty()) {
        ZrContext().ClearDocumentGlobals();
        return;
    }
    // Needed before sendDocumentActivated, which tells no reactor while documents are open and the
    // editor isn't ready.
    zredisetIsEditorReady(true);
    ZrApDocument* next = mdiActiveDocument();
    if (!next && !m->host)
        next = m->active = m->documents.back(); // no window manager picks one
    setCurDocumentWorker(next);
    if (m->pending == NextDocument::BecomesActive)
        sendDocumentActivated(m->pendingTarget);
    ClearPendingDocSwitch();
}

// --- Notices of it ---

void ZrApDocImpManager::sendDocumentBecomingNonCurrent(ZrApDocument* document)
{
    // The regen globals must be known to exist before they are asked for the maximized viewport.
    if (!document || !m->maximizeReactor || IsRegenGlobalsNull() || !GetRegenGlobals()->maximizedViewport())
        return;
    m->maximizeReactor->documentBecomesNonCurrent(document, false);
}

void ZrApDocImpManager::sendDocumentActivated(ZrApDocument* anyDocument)
{
    // Emptied before the reactors are told, so a switch that one of them requests isn't wiped
    // here. It is emptied even if the editor isn't ready and nobody is told.
    ClearPendingDocSwitch();
    if (!zrediIsEditorReady() && !m->documents.empty())
        return;
    if (const ZrApDocImpDocument* document = m->find(anyDocument))
        ZrApAppImp::theApp()->SetLibrarySearchPathDocPrefix(&document->GetDocumentPrefix());
    m->reactors.notify([&](ZrApDocManagerReactor* each) { each->documentActivated(anyDocument); });
    flushPendingLoadDwgMsgs();
}

// --- Whether others may be activated ---

ErrorStatus ZrApDocImpManager::disableDocumentActivation()
{
    m->activationEnabled = false;
    // Every call counts and sends the notice, also when activation was off already.
    ++m->activationDisabled;
    sendDocumentActivationModified(false);
    return Zorv::eOk;
}

ErrorStatus ZrApDocImpManager::enableDocumentActivation()
{
    // After two disables the first call finds 2, leaves 1 and says nothing; the second finds 1,
    // leaves 0, enables and notifies. One more finds 0, stays at 0 and answers eNothingThere.
    const int before = m->activationDisabled;
    m->activationDisabled = std::max(before - 1, 0);
    if (before >= 2)
        return Zorv::eOk;
    if (m->activationEnabled)
        return Zorv::eNothingThere;
    m->activationEnabled = true;
    sendDocumentActivationModified(true);
    return Zorv::eOk;
}

bool ZrApDocImpManager::isDocumentActivationEnabled()
{
    return m->activationEnabled || m->closing; // a document that closes hands over to the next
}

unsigned ZrApDocImpManager::activationNoticeSuppression() const
{
    return m->activationNoticeSuppression;
}

void ZrApDocImpManager::setActivationNoticeSuppression(unsigned suppression)
{
    m->activationNoticeSuppression = suppression;
}

DisableDocumentActivation::DisableDocumentActivation()
{
    if (ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj()) {
        // The earlier value is kept so that scopes can nest: an inner one saves 1 and puts 1 back,
        // and only the outer one restores what was there before. It is raised before disabling, so
        // that the notice of that call falls under it.
        m_suppression = manager->activationNoticeSuppression();
        manager->setActivationNoticeSuppression(1);
        manager->disableDocumentActivation();
    }
}

DisableDocumentActivation::~DisableDocumentActivation()
{
    if (ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj()) {
        // Enabled first, while notices are still suppressed; the other order would let this one
        // out.
        manager->enableDocumentActivation();
        manager->setActivationNoticeSuppression(m_suppression);
    }
}

bool zrediIsEditorReady()
{
    // Without an editor object the answer is false, and setCurDocument then refuses.
    const ZrEditorImp* editor = ZrEditorImp::zrEditorObj();
    return editor && editor->isEditorReady();
}

void zredisetIsEditorReady(bool ready)
{
    if (ZrEditorImp* editor = ZrEditorImp::zrEditorObj())
        editor->setEditorReady(ready);
}
