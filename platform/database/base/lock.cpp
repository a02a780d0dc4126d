#include "database/ZrDbImpLock.h"

#include <algorithm>
#include <utility>

using namespace ZrAp;

ZR_RX_CLASS(ZrDbLockReactor, L"ZrRxObject", nullptr)

bool ZrDbImpLock::m_bLockingDisabled = false;

namespace
{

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

static DocLockMode strongest(const std::vector<ZrDbImpLock::LockItem>& items, const void* owner, bool owned)
{
    // Reading counts less than writing, though its number is higher.
    DocLockMode found = kNotLocked;
    for (const auto& item : items)
        if ((item.owner == owner) == owned && (found == kNotLocked || isWrite(item.mode) > isWrite(found) ||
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
    return isWrite(mine) || others == kNotLocked ? std::max(mine, kNotLocked) : others;
}

bool ZrDbImpLock::slowIsMyLock() const
{
    return isWrite(myLockMode());
}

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
    if (!m_bLockingDisabled && (isWrite(others) || (isWrite(mode) && others != kNotLocked)))
        return Zorv::eLocked;

    const Change change(*this);
    const DocLockMode before = myLockMode();
    if (!quiet)
        for (ZrDbLockReactor* reactor : std::vector(m_reactors))
            reactor->lockModeWillChange(this, before, mode, others, command);
    m_items.push_back({caller(), mode, command});
    return quiet ? Zorv::eOk : tellLocked(before, command);
}

Zorv::ErrorStatus ZrDbImpLock::tellLocked(DocLockMode before, const wchar_t* command)
{
    for (ZrDbLockReactor* reactor : std::vector(m_reactors)) {
        reactor->beginAsking();
        Zorv::ErrorStatus status =
            reactor->lockModeChanged(this, before, myLockMode(), lockMode(true), command);
        if (reactor->endAsking())
            status = Zorv::eVetoed;
        if (status != Zorv::eVetoed)
            continue;
        m_items.pop_back();
        for (ZrDbLockReactor* other : std::vector(m_reactors))
            other->lockModeChangeVetoed(this, command);
        return status;
    }
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrDbImpLock::setUnlocked()
{
    const auto mine = std::find_if(m_items.rbegin(), m_items.rend(),
                                   [me = caller()](const LockItem& item) { return item.owner == me; });
    if (mine == m_items.rend())
        return Zorv::eNotApplicable;

    const Change change(*this);
    const DocLockMode before = myLockMode();
    const ZrString command = mine->command;
    std::vector<LockItem> rest = m_items;
    rest.erase(rest.begin() + (std::next(mine).base() - m_items.begin()));
    const DocLockMode after = strongest(rest, caller(), true);
    for (ZrDbLockReactor* reactor : std::vector(m_reactors))
        reactor->lockModeWillChange(this, before, after, lockMode(), command);
    m_items = std::move(rest);
    for (ZrDbLockReactor* reactor : std::vector(m_reactors))
        reactor->lockModeChanged(this, before, after, lockMode(true), command);
    return Zorv::eOk;
}

void ZrDbImpLock::stripAutoLock(const void* owner)
{
    if (!owner)
        owner = caller();
    std::erase_if(m_items,
                  [=](const LockItem& item) { return item.owner == owner && isAutomatic(item.mode); });
}

void ZrDbImpLock::removeAutoLock(LockItem* item, DocLockMode mode)
{
    std::erase_if(m_items, [=](const LockItem& held) { return &held == item && held.mode == mode; });
}

void ZrDbImpLock::addReactor(ZrDbLockReactor* reactor)
{
    if (reactor && std::find(m_reactors.begin(), m_reactors.end(), reactor) == m_reactors.end())
        m_reactors.push_back(reactor);
}

void ZrDbImpLock::removeReactor(ZrDbLockReactor* reactor)
{
    std::erase(m_reactors, reactor);
}
