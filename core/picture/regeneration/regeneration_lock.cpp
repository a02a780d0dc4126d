/*
 * Holds a write lock on the current document while the object lives, and remembers whether it took
 * one, so that the destructor gives back only its own.
 */
#include "regeneration/regeneration_lock.h"

#include "application/ZrRegenGlobals.h"
#include "database/lock_modes.h"
#include "documents/ZrApDocImpManager.h"
#include "documents/ZrApDocument.h"

RegenerationLock::RegenerationLock(const wchar_t* name)
{
    const ZrRegenGlobals* const regen = GetRegenGlobals();
    const ZrApDocument* const document = regen ? regen->document() : nullptr;
    ZrApDocImpManager* const manager = ZrApDocImpManager::zrDocMgrObj();
    // Here neither flag is set: isRefused() stays false, and the caller goes on.
    if (!document || !manager || document->lockMode(true) & ZrAp::kAnyWrite)
        return;
    m_isLocked = manager->lockCurDocument(name, ZrAp::kWrite, false, false) == Zorv::eOk;
    m_isRefused = !m_isLocked;
}

RegenerationLock::~RegenerationLock()
{
    if (m_isLocked)
        ZrApDocImpManager::zrDocMgrObj()->unlockCurDocument();
}
