/*
 * Moves the state of the process from one document to another. SwitchContext() saves the globals
 * of the document that leaves, then installs the globals and the drawing of the one that comes.
 * CContextSwitch does this for a scope and goes back in its destructor. Contexts that belong to a
 * scope stand in one shared list, from which IsLocked() tells whether somebody else's scope is the
 * newest.
 */
#include "documents/CContextSwitch.h"

#include <list>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"

namespace
{

std::list<ZrContext*> m_ContextLockList; // of the scopes that live, the newest first

ZrApDocImpManager* manager()
{
    return ZrApDocImpManager::zrDocMgrObj();
}

void setWorkingGlobals(ZrDocGlobals* globals)
{
    SetDocGlobals(globals);
    zrdbHostApplicationServices()->setWorkingGlobals(globals);
}

void setCurrentDrawing(ZrDbDatabase* database)
{
    zrdbSetCurDwg(database);
    zrdbHostApplicationServices()->setWorkingDatabase(curDwg);
}

} // namespace

// --- Which document ---

ZrContext::ZrContext(CContextSwitch* scope)
{
    SetSwitch(scope);
}

ZrContext::~ZrContext()
{
    SetSwitch(nullptr);
}

void ZrContext::SetSwitch(CContextSwitch* scope)
{
    // Removed first, so that a context is never listed twice. With a null scope it just leaves the
    // list, on which the destructor relies: no pointer to a dead context stays behind.
    m_ContextLockList.remove(this);
    if (scope)
        m_ContextLockList.push_front(this);
    m_switch = scope;
}

bool ZrContext::IsCorrect(const ZrApDocument* document) const
{
    return manager()->curDocument() == document;
}

bool ZrContext::IsLocked() const
{
    // With scope A and then B inside it, B's context is at the front: A's is locked, and so is one
    // without a scope.
    return !m_ContextLockList.empty() && m_ContextLockList.front() != this;
}

bool ZrContext::SetCurrent(ZrApDocImpDocument* document)
{
    return !IsCorrect(document) && SwitchContext(document);
}

void ZrContext::SetChildWindowContext(ZrApDocument* document)
{
    manager()->switchContext(document, m_switch ? 1 : 0);
}

Zorv::ErrorStatus ZrContext::SaveContext(ZrApDocImpDocument* document)
{
    if (!document)
        return Zorv::eOk;
    // The state of the process belongs to the document whose globals are installed. Saved into
    // another, it would overwrite that one's own; such a call does nothing and succeeds.
    const bool isInstalled = GetDocGlobals() && GetDocGlobals() == document->globals();
    return isInstalled ? document->globals()->fromGlobals() : Zorv::eOk;
}

bool ZrContext::SwitchContext(ZrApDocImpDocument* document)
{
    // Who leaves is told by the installed globals, not by the manager. If saving fails, nothing
    // has been changed yet.
    ZrApDocImpDocument* outgoing = GetDocGlobals() ? GetDocGlobals()->document() : nullptr;
    if (outgoing && outgoing != document && SaveContext(outgoing) != Zorv::eOk)
        return false;

    if (!document) {
        ClearDocumentGlobals();
        SetChildWindowContext(nullptr);
        if (!m_switch)
            manager()->sendDocumentBecameCurrent(nullptr);
        return true;
    }

    manager()->useDisplayOf(document);
    manager()->setCurDocumentImp(document);
    setWorkingGlobals(document->globals());
    document->globals()->toGlobals();
    setCurrentDrawing(document->database());

    SetChildWindowContext(document);
    if (!m_switch) {
        manager()->sendDocumentBecameCurrent(document);
        manager()->resumeCommandsOf(*document);
    }
    return true;
}

void ZrContext::ClearDocumentGlobals()
{
    manager()->setCurDocumentImp(nullptr);
    setCurrentDrawing(nullptr);
    manager()->useDisplayOf(nullptr);
    setWorkingGlobals(nullptr);
    ZrDocGlobals::InitContextSwitchedDocGlobals();
}

void ZrContext::ReInitializeZorvGlobals()
{
    if (ZrDocGlobals* globals = GetDocGlobals())
        globals->toGlobals();
}

// --- For a while ---

CContextSwitch::CContextSwitch(ZrApDocument* document)
{
    m_context.SetSwitch(this);
    // For the document that is current already m_switched stays false, and the destructor changes
    // nothing.
    if (m_context.IsCorrect(document))
        return;
    m_previous = manager()->curDocumentImp();
    m_watcher.setDocToWatch(m_previous, true);
    m_switched = m_context.SwitchContext(static_cast<ZrApDocImpDocument*>(document));
}

// Whoever was current before may have been closed meanwhile.
CContextSwitch::~CContextSwitch()
{
    // The context still has its scope here, so the way back is as silent as the way there. If no
    // document was current before, none is again.
    if (m_switched && !m_watcher.isDestroyed())
        m_context.SwitchContext(m_previous);
}

void inEachDocument(const std::function<void()>& change)
{
    // Goes through a copy, as the manager's list may change during the loop.
    for (ZrApDocImpDocument* const each : std::vector(manager()->documents())) {
        const CContextSwitch current(each);
        if (curDwg)
            change();
    }
}
