// The lock of one document's drawings. It keeps apart those who take turns on the main thread: the
// document's own commands, and what runs in the application's name while they wait for input.
#pragma once

#include <vector>

#include "database/lock_modes.h"
#include "runtime/veto.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrRxClass.h"

class ZrDbImpLock;

class ZrDbLockReactor : public ZrRxObject, public VetoingListener
{
    ZR_RX_MEMBERS(ZrDbLockReactor)

public:
    virtual void lockModeWillChange(ZrDbImpLock*, ZrAp::DocLockMode /*mine*/, ZrAp::DocLockMode /*myNew*/,
                                    ZrAp::DocLockMode /*strongest*/, const wchar_t* /*command*/)
    {
    }
    virtual void lockModeChangeVetoed(ZrDbImpLock*, const wchar_t* /*command*/) {}
    virtual Zorv::ErrorStatus lockModeChanged(ZrDbImpLock*, ZrAp::DocLockMode /*myOld*/,
                                              ZrAp::DocLockMode /*mine*/, ZrAp::DocLockMode /*strongest*/,
                                              const wchar_t* /*command*/) // may veto a lock
    {
        return Zorv::eOk;
    }
};

class ZrDbImpLock
{
public:
    struct LockItem {
        const void* owner;
        ZrAp::DocLockMode mode;
        ZrString command;
    };

    ZrDbImpLock() = default;
    virtual ~ZrDbImpLock();
    ZrDbImpLock(const ZrDbImpLock&) = delete;
    ZrDbImpLock& operator=(const ZrDbImpLock&) = delete;

    // Readers share; a writer needs that nobody else holds anything. eLocked: somebody does; eVetoed.
    virtual Zorv::ErrorStatus setLocked(ZrAp::DocLockMode mode, const wchar_t* command, bool quiet = false);
    virtual Zorv::ErrorStatus setUnlocked(); // the caller's newest lock

    ZrAp::DocLockMode myLockMode() const;                   // kNotLocked without one
    ZrAp::DocLockMode lockMode(bool mineToo = false) const; // the strongest that others hold
    bool slowIsMyLock() const;                              // the caller may write
    bool isChanging() const { return m_isChanging; }        // and reactors hear of it

    void stripAutoLock(const void* owner); // all automatic ones of that owner; null: the caller's
    void removeAutoLock(LockItem* item, ZrAp::DocLockMode mode);

    void addReactor(ZrDbLockReactor* reactor);
    void removeReactor(ZrDbLockReactor* reactor);

    // Who is calling: the core answers with the running command session, or the application itself.
    static void setCallerSource(const void* (*source)());

    static bool m_bLockingDisabled; // the process has one document only

private:
    class Change;
    bool m_isChanging = false;

    Zorv::ErrorStatus tellLocked(ZrAp::DocLockMode before, const wchar_t* command);

    std::vector<LockItem> m_items; // oldest first
    ZrArray<ZrDbLockReactor*> m_reactors;
};
