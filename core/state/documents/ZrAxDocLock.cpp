// Locks of documents, with the undo step that a lock from outside a command makes.
#include "documents/ZrAxDocLock.h"

#include <utility>

#include "application/ZrDocGlobals.h"
#include "application/ZrManageResource.h"
#include "database/classic_files.h"
#include "database/ZrDbTransactionManager.h"
#include "documents/lock_hooks.h"
#include "documents/private/manager_state.h"
#include "documents/ZrDocImpLock.h"
#include "notices/following.h"
#include "undo/ZrDocUndoController.h"

namespace
{

using Zorv::ErrorStatus;

// Tests by mask: a mode counts as writing as soon as it shares one bit with kAnyWrite, so
// exclusive and automatic writes need no cases of their own where they carry such a bit.
bool writes(ZrAp::DocLockMode mode)
{
    return (mode & ZrAp::kAnyWrite) != 0;
}

void clearUndoFileInfo(ZrDocImpLock& lock)
{
    // The null file is the mark that unlockDocument looks for: without one it never tries to drop
    // a step.
    lock.setUndoFileInfo(nullptr, -1, 0);
}

// A command in its own document makes its step itself, and so does a list program, also where it shows a
// sheet.
bool makesItsOwnStep(const ZrApDocImpManager& manager, const ZrApDocImpDocument& document)
{
    const ZrDocUndoController* const undo = document.documentUndoController();
    return (undo && undo->isInProgramStep()) ||
           (!manager.isApplicationContext() && &document == manager.curDocument());
}

void beginStep(ZrApDocImpDocument& document, const wchar_t* name)
{
    ZrDocUndoController& undo = *document.documentUndoController();
    // Must be read before commandScanStart, which may end the idleness. The position is noted only
    // if undo was idle, and only after the start, so what the start itself writes doesn't count as
    // a change. If undo was already busy the note is wiped, and the unlock ends the step rather
    // than dropping it.
    const bool wasIdle = undo.moreOrLessIdle();
    if (undo.commandScanStart(name ? name : L"", {}) && wasIdle && undo.undoFile())
        document.lock()->setUndoFileInfo(undo.undoFile(), undo.undoFile()->tell(), undo.getStartSeqNum());
    else
        clearUndoFileInfo(*document.lock());
}

// Nothing was written under the lock: the step that it opened never was.
bool dropEmptyStep(ZrApDocImpDocument& document)
{
    ZrDocImpLock& lock = *document.lock();
    ZrDocUndoController& undo = *document.documentUndoController();
    AFILE* file = lock.getUndoFileObj();
    // File, offset and sequence number must all be as beginStep left them. Noted at offset 4096
    // with number 12 and still there: the step is aborted. At 4160 something was written, and
    // unlockDocument ends the step normally.
    const bool isEmpty = file && file == undo.undoFile() && file->tell() == lock.getUndoFileOffs() &&
                         undo.getStartSeqNum() == lock.getUndoCtlrSeqNum();
    clearUndoFileInfo(lock);
    return isEmpty && undo.commandScanAbort();
}

} // namespace

void ZrApDocImpManager::resetLockDisable()
{
    // Copies the mode into a flag that all locks share, so a change of mode reaches them only with
    // the next call. While the flag is set, getIsMyLock calls every lock the caller's own.
    ZrDbImpLock::m_bLockingDisabled = inSingleDocumentMode();
}

ErrorStatus ZrApDocImpManager::getIsMyLock(ZrDocImpLock* lock, bool& isMine)
{
    // isMine is left untouched on this path, so callers must look at the status first.
    if (!lock)
        return Zorv::eNoDocument;
    isMine = ZrDbImpLock::m_bLockingDisabled || lock->slowIsMyLock();
    return Zorv::eOk;
}

ErrorStatus ZrApDocImpManager::lockDocument(ZrApDocument* anyDocument, ZrAp::DocLockMode mode,
                                            const wchar_t* globalCommandName, const wchar_t* localCommandName,
                                            bool prompt)
{
    const ZrManageResource ownTexts;
    ZrApDocImpDocument* document = m->find(anyDocument);
    if (!document)
        return Zorv::eNoDocument;

    bool wasMine = false;
    if (const ErrorStatus status = getIsMyLock(document->lock(), wasMine); status != Zorv::eOk)
        return status;
    // Here the caller already may write: no further lock is taken and no undo step begun, yet the
    // answer is eOk.
    if (mode == ZrAp::kAutoWrite && wasMine)
        return Zorv::eOk;

    const ZrString name =
        globalCommandName ? ZrString(globalCommandName) : lockHooks.runningCommand(*document);
    // A failure is tried again once at most, and only if the caller allows a prompt, the user may
    // be asked and agrees. A veto is final, since a reactor has refused the change.
    ErrorStatus status = document->lock()->setLocked(mode, name, false);
    if (status != Zorv::eOk && status != Zorv::eVetoed && prompt && lockHooks.mayAskUser(*document) &&
        lockHooks.triesAgain(document->fileName()))
        status = document->lock()->setLocked(mode, name, false);
    if (status != Zorv::eOk)
        return status;

    // A step is begun only for a writing lock from outside the document's own command, with no
    // transaction open. unlockDocument repeats these tests instead of remembering the answer, so
    // the context and the open transactions should be the same at both ends. A transaction left
    // open at the unlock keeps commandScanEnd from being called.
    if (!writes(mode) || makesItsOwnStep(*this, *document) ||
        document->transactionManager()->numActiveTransactions() ||
        (mode == ZrAp::kProtectedAutoWrite && wasMine))
        return Zorv::eOk;
    beginStep(*document,
              localCommandName ? localCommandName : name.c_str()); // a nameless one would join others
    return Zorv::eOk;
}

ErrorStatus ZrApDocImpManager::unlockDocument(ZrApDocument* anyDocument)
{
    ZrApDocImpDocument* document = m->find(anyDocument);
    if (!document)
        return Zorv::eNoDocument;

    // Read before setUnlocked, after which myLockMode would tell only what remains. letFollow,
    // too, runs while the lock is still held.
    const ZrAp::DocLockMode held = document->myLockMode();
    if (writes(held) && document == m->current)
        letFollow();
    const ErrorStatus status = document->lock()->setUnlocked();
    const bool dropped = document->lock()->getUndoFileObj() && dropEmptyStep(*document);
    if (status == Zorv::eOk && !dropped && writes(held) && held != ZrAp::kProtectedAutoWrite &&
        !makesItsOwnStep(*this, *document) && !document->transactionManager()->numActiveTransactions())
        document->documentUndoController()->commandScanEnd(false);
    return status;
}

ErrorStatus ZrApDocImpManager::lockCurDocument(const wchar_t* commandName, int mode, bool prompt,
                                               bool lockFlag)
{
    // Automatic write locks are refused here before any document is looked at.
    if (mode == ZrAp::kAutoWrite)
        return Zorv::eLocked;
    ZrApDocImpDocument* document = m->current;
    if (!document)
        return Zorv::eNoDocument;

    const auto lockMode = static_cast<ZrAp::DocLockMode>(mode);
    const wchar_t* name = commandName ? commandName : L"";
    ErrorStatus status = document->lock()->setLocked(lockMode, name, lockFlag);
    if (status != Zorv::eOk && status != Zorv::eVetoed && prompt &&
        lockHooks.triesAgain(document->fileName()))
        status = document->lock()->setLocked(lockMode, name, false);
    // This way of locking begins no undo step, so a position left by an earlier lock must not be
    // taken for its own. unlockCurDocument accordingly ends none.
    clearUndoFileInfo(*document->lock());
    return status;
}

ErrorStatus ZrApDocImpManager::unlockCurDocument()
{
    ZrApDocImpDocument* document = m->current;
    if (!document)
        return Zorv::eNoDocument;
    // The hook runs while the document is still locked.
    lockHooks.willUnlock(*document);
    return document->lock()->setUnlocked();
}

LockHooks lockHooks;

bool ZrLockDoc::Lock(const wchar_t* globalName, const wchar_t* localName, ZrAp::DocLockMode mode)
{
    // True without a lock taken: m_document stays null, and Unlock then has nothing to give back.
    if (inSingleDocumentMode())
        return true;
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    ZrApDocument* document = manager ? manager->curDocument() : nullptr;
    if (!document)
        return false;

    // A lock that is strong enough already is used as it is and stays with whoever took it. Modes
    // are compared as numbers, but a held kWrite also serves a request for kRead, whatever their
    // order.
    const ZrAp::DocLockMode held = document->myLockMode();
    if (held >= mode || (mode == ZrAp::kRead && held == ZrAp::kWrite))
        return true;
    if (manager->lockDocument(document, mode, globalName, localName, true) != Zorv::eOk)
        return false;
    m_document = document;
    return true;
}

void ZrLockDoc::Unlock()
{
    // Emptied before the unlock, so a second call does nothing and no lock is given back twice.
    if (ZrApDocument* document = std::exchange(m_document, nullptr))
        ZrApDocImpManager::zrDocMgrObj()->unlockDocument(document);
}

ZrCrashSaveCurDocLocker::ZrCrashSaveCurDocLocker()
{
    // Takes the lock without a prompt, so the user isn't asked in the middle of a crash save. With
    // no manager or no current document m_locked is false, and the destructor leaves everything
    // alone.
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    m_locked =
        manager && manager->lockCurDocument(L"CRASHSAVE", ZrAp::kExclusiveWrite, false, true) == Zorv::eOk;
}

ZrCrashSaveCurDocLocker::~ZrCrashSaveCurDocLocker()
{
    ZrApDocImpManager* manager = ZrApDocImpManager::zrDocMgrObj();
    // Unlocks whatever document is current now, so the current document must not change during the
    // scope.
    if (m_locked && manager)
        manager->unlockCurDocument();
}

ZrAxDocLock::ZrAxDocLock(const ZrDbDatabase* database, const wchar_t* commandName)
{
    ZrApDocManager* manager = zrDocManagerPtr();
    ZrApDocument* document = manager ? manager->document(database) : nullptr;
    if (!document)
        return; // a drawing without a document needs no lock
    // Never prompts; the caller has to read lockStatus before writing. A drawing without a
    // document reports eOk as well. m_document is set only on success, so the destructor doesn't
    // release a lock that was refused.
    m_status = manager->lockDocument(document, ZrAp::kWrite, commandName, commandName, false);
    if (m_status == Zorv::eOk)
        m_document = document;
}

ZrAxDocLock::~ZrAxDocLock()
{
    if (m_document)
        zrDocManagerPtr()->unlockDocument(m_document);
}
