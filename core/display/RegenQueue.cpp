/*
 * Collects the entities to be regenerated, without duplicates. beginRegen lays them out as a
 * sorted work list, and endRegen keeps what was not reached.
 */
#include "display/RegenQueue.h"

#include <algorithm>
#include <utility>

#include "database/stub.h"

void RegenQueue::insert(ZrDbStub* entity)
{
    // An entity added during a regeneration joins the end of the list that the caller is walking.
    // The vector may move in memory then, so walk it by index, not by iterator.
    if (m_queued.insert(entity).second && m_isInRegen)
        m_workList.push_back(entity);
}

void RegenQueue::insert(const RegenQueue& other)
{
    for (ZrDbStub* const entity : other.entities())
        insert(entity);
}

void RegenQueue::clear()
{
    m_queued.clear();
    m_workList.clear();
}

void RegenQueue::swap(RegenQueue& other)
{
    std::swap(m_queued, other.m_queued);
    std::swap(m_workList, other.m_workList);
}

bool RegenQueue::allCanBeOpened() const
{
    return std::ranges::all_of(m_queued, [](const ZrDbStub* entity) { return entity->canBeOpenedForRead(); });
}

// In the order of their creation, which is the order in which they lie over each other.
std::vector<ZrDbStub*> RegenQueue::entities() const
{
    std::vector<ZrDbStub*> sorted(m_queued.begin(), m_queued.end());
    std::ranges::sort(sorted, {}, [](const ZrDbStub* entity) { return entity->actual()->handle; });
    return sorted;
}

const std::vector<ZrDbStub*>& RegenQueue::beginRegen()
{
    m_workList = entities();
    m_isInRegen = true;
    return m_workList;
}

// done counts from the front of the list: with 5 entities and 3 done, the last two stay queued.
void RegenQueue::endRegen(std::size_t done)
{
    const std::vector<ZrDbStub*> list = std::exchange(m_workList, {});
    m_isInRegen = false;
    if (done >= list.size())
        m_queued.clear();
    else
        m_queued = {list.begin() + static_cast<std::ptrdiff_t>(done), list.end()};
}
