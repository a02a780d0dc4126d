#include "display/RegenQueue.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "database/stub.h"
#include "regeneration/draw_order.h"

bool RegenQueue::insert(ZrDbStub* entity)
{
    if (!m_queued.insert(entity))
        return false;
    m_list.push_back(entity);
    m_isSorted = false;
    if (m_isInRegen)
        m_workList.push_back(entity);
    return true;
}

void RegenQueue::insert(const RegenQueue& other)
{
    for (ZrDbStub* const entity : other.entities())
        insert(entity);
}

void RegenQueue::clear()
{
    m_queued.clear();
    m_list.clear();
    m_workList.clear();
}

void RegenQueue::swap(RegenQueue& other)
{
    std::swap(m_queued, other.m_queued);
    std::swap(m_list, other.m_list);
    std::swap(m_isSorted, other.m_isSorted);
    std::swap(m_workList, other.m_workList);
}

bool RegenQueue::allCanBeOpened() const
{
    return std::ranges::all_of(m_list, [](const ZrDbStub* entity) { return entity->canBeOpenedForRead(); });
}

// In the order of their creation, in which they lie over each other unless users have changed that.
const std::vector<ZrDbStub*>& RegenQueue::entities() const
{
    const auto age = [](const ZrDbStub* entity) { return entity->actual()->handle; };
    if (std::exchange(m_isSorted, true) || std::ranges::is_sorted(m_list, {}, age))
        return m_list;
    if (std::ranges::is_sorted(m_list, std::greater(), age)) // undo brings the newest back first
        std::ranges::reverse(m_list);
    else { // all others of a group come behind those that were picked
        const auto others =
            std::ranges::is_sorted_until(m_list.rbegin(), m_list.rend(), std::greater(), age).base();
        std::ranges::sort(m_list.begin(), others, {}, age);
        std::ranges::inplace_merge(m_list.begin(), others, m_list.end(), {}, age);
    }
    return m_list;
}

// Each is drawn over what lies below it, which has to have its new place by then.
static void sortAsUsersChose(std::vector<ZrDbStub*>& entities)
{
    for (auto rest = entities.begin(); rest != entities.end();) {
        ZrDbStub* const space = (*rest)->owner;
        const auto next = std::stable_partition(
            rest, entities.end(), [space](const ZrDbStub* entity) { return entity->owner == space; });
        if (const auto order = openSortentsTable(space)) {
            std::vector<ZrDbStub*> own(rest, next);
            order->sort(own);
            std::ranges::copy(own, rest);
        }
        rest = next;
    }
}

const std::vector<ZrDbStub*>& RegenQueue::beginRegen()
{
    m_workList = entities();
    sortAsUsersChose(m_workList);
    m_isInRegen = true;
    return m_workList;
}

void RegenQueue::endRegen(std::size_t done)
{
    const std::vector<ZrDbStub*> list = std::exchange(m_workList, {});
    m_isInRegen = false;
    m_queued = {}; // a million objects have taken much room
    m_list = {};
    for (std::size_t i = done; i < list.size(); ++i)
        insert(list[i]);
}
