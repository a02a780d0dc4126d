/*
 * Keeps the list of locks held on one thing, each with its owner, mode and command, where the
 * owner is whatever the caller source answers at that moment. Taking a lock checks it against
 * those of other owners, warns the reactors, adds it and then lets them veto it. Releasing takes
 * away the caller's newest lock and can't be vetoed. The modes reported are worked out from the
 * list each time.
 */
#include "database/ZrDbImpLock.h"

#include <algorithm>

#include "runtime/listeners.h"

using namespace ZrAp;

ZR_RX_CLASS(ZrDbLockReactor, L"ZrRxObject", nullptr)

bool ZrDbImpLock::m_bLockingDisabled = false;

namespace
{

// Until a source is set, all callers count as the same null owner, so their locks never conflict.
const void* (*callerSource)() = nullptr;
const void* caller()
{
    return callerSource ? callerSource() : nullptr;
}

bool isWrite(DocLockMode mode)
{
    return mode & kAnyWrite;
}
bool isAutomatic(DocLockMode mode)
{
    return mode == kAutoWrite;
}

} // namespace

void ZrDbImpLock::setCallerSource(const void* (*source)())
{
    callerSource = source;
}

ZrDbImpLock::~ZrDbImpLock() = default;

// With owned true this looks at the locks of the owner, with false at those of everybody else. One
// item can be left out, by address, to learn the mode that would remain without it.
static DocLockMode strongest(const std::vector<ZrDbImpLock::LockItem>& items, const void* owner, bool owned,
                             const ZrDbImpLock::LockItem* without = nullptr)
{
    // Reading counts less than writing, though its number is higher.
    DocLockMode found = kNotLocked;
    for (const auto& item : items)
        if (&item != without && (item.owner == owner) == owned &&
            (found == kNotLocked || isWrite(item.mode) > isWrite(found) ||
             (isWrite(item.mode) == isWrite(found) && item.mode > found)))
            found = item.mode;
    return found;
}

DocLockMode ZrDbImpLock::myLockMode() const
{
    return strongest(m_items, caller(), true);
}

DocLockMode ZrDbImpLock::lockMode(bool mineToo) const
{
    const DocLockMode others = strongest(m_items, caller(), false);
    const DocLockMode mine = mineToo ? myLockMode() : kNotLocked;
    // One's own write lock hides the others, as does the lack of any other lock. If both sides
    // only read, the mode of the others is the answer.
    return isWrite(mine) || others == kNotLocked ? std::max(mine, kNotLocked) : others;
}

bool ZrDbImpLock::slowIsMyLock() const
{
    return isWrite(myLockMode());
}

// Marks the lock as changing for as long as it lives. It puts back the earlier value rather than
// false, so a change made by a reactor during another one doesn't end the outer mark.
class ZrDbImpLock::Change
{
public:
    explicit Change(ZrDbImpLock& lock) : m_lock(lock), m_before(lock.m_isChanging)
    {
        lock.m_isChanging = true;
    }
    ~Change() { m_lock.m_isChanging = m_before; }
    Change(const Change&) = delete;
    Change& operator=(const Change&) = delete;

private:
    ZrDbImpLock& m_lock;
    const bool m_before;
};

Zorv::ErrorStatus ZrDbImpLock::setLocked(DocLockMode mode, const wchar_t* command, bool quiet)
{
    const DocLockMode others = strongest(m_items, caller(), false);
    // A write lock of others bars every mode, and their read lock bars only writing. The caller's
    // own locks never stand in the way.
    if (!m_bLockingDisabled && (isWrite(others) || (isWrite(mode) && others != kNotLocked)))
        return Zorv::eLocked;

    const Change change(*this);
    const DocLockMode before = myLockMode();
    if (!quiet)
        zr::tellAll(m_reactors, [&](ZrDbLockReactor& reactor) {
            reactor.lockModeWillChange(this, before, mode, others, command);
        });
    // Added before the reactors are asked, so that myLockMode() gives them the new mode. A quiet
    // lock skips them and so can't be vetoed.
    m_items.push_back({caller(), mode, command});
    return quiet ? Zorv::eOk : tellLocked(before, command);
}

Zorv::ErrorStatus ZrDbImpLock::tellLocked(DocLockMode before, const wchar_t* command)
{
    bool isVetoed = false;
    zr::tellAll(m_reactors, [&](ZrDbLockReactor& reactor) {
        // After the first veto the remaining reactors aren't asked, but all of them hear of the
        // veto below.
        if (isVetoed)
            return;
        reactor.beginAsking();
        const Zorv::ErrorStatus status =
            reactor.lockModeChanged(this, before, myLockMode(), lockMode(true), command);
        isVetoed = reactor.endAsking() || status == Zorv::eVetoed;
    });
    if (!isVetoed)
        return Zorv::eOk;
    // Relies on the new lock being the last item.
    m_items.pop_back();
    zr::tellAll(m_reactors, [&](ZrDbLockReactor& reactor) { reactor.lockModeChangeVetoed(this, command); });
    return Zorv::eVetoed;
}

Zorv::ErrorStatus ZrDbImpLock::setUnlocked()
{
    const auto newest = [this, me = caller()] {
        return std::find_if(m_items.rbegin(), m_items.rend(),
                            [=](const LockItem& item) { return item.owner == me; });
    };
    const auto mine = newest();
    if (mine == m_items.rend())
        return Zorv::eNotApplicable;

    const Change change(*this);
    const DocLockMode before = myLockMode();
    // Copied because the item is erased before the second notice, which still needs the command.
    const ZrString command = mine->command;
    // Older locks of the caller can keep the mode up: releasing a read lock taken after a write
    // lock leaves it at write.
    const DocLockMode after = strongest(m_items, caller(), true, &*mine);
    zr::tellAll(m_reactors, [&](ZrDbLockReactor& reactor) {
        reactor.lockModeWillChange(this, before, after, lockMode(), command);
    });
    // Searched for again because a reactor may have changed the list and made the first iterator
    // invalid. The base of a reverse iterator lies one past its element, hence the step with next.
    if (const auto gone = newest(); gone != m_items.rend())
        m_items.erase(std::next(gone).base());
    zr::tellAll(m_reactors, [&](ZrDbLockReactor& reactor) {
        reactor.lockModeChanged(this, before, after, lockMode(true), command);
    });
    return Zorv::eOk;
}

void ZrDbImpLock::stripAutoLock(const void* owner)
{
    if (!owner)
        owner = caller();
    // Only locks whose mode is exactly kAutoWrite go, and the reactors aren't told.
    std::erase_if(m_items,
                  [=](const LockItem& item) { return item.owner == owner && isAutomatic(item.mode); });
}

void ZrDbImpLock::removeAutoLock(LockItem* item, DocLockMode mode)
{
    std::erase_if(m_items, [=](const LockItem& held) { return &held == item && held.mode == mode; });
}

void ZrDbImpLock::addReactor(ZrDbLockReactor* reactor)
{
    // Null is ignored, and a reactor already listed isn't added again, so it is told once per
    // change.
    if (reactor && !m_reactors.contains(reactor))
        m_reactors.append(reactor);
}

void ZrDbImpLock::removeReactor(ZrDbLockReactor* reactor)
{
    m_reactors.removeFirst(reactor);
}
