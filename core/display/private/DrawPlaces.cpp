/*
 * Finds where an entity belongs in the drawing order of its block: the nearest drawn entity below
 * it, and whether it is the highest. A block with a sort table gets a sorted list, built at the
 * first question and kept; an empty list means that the block's own chain of entities decides.
 */
#include "display/private/DrawPlaces.h"

#include <algorithm>

#include "database/ZrDbSpace.h"
#include "regeneration/draw_order.h"

const DrawPlaces::Order& DrawPlaces::orderOf(ZrDbStub* block)
{
    // An empty order is stored as well, so the table is looked for once per block.
    const auto [known, isNew] = m_orders.try_emplace(block);
    Order& order = known->second;
    const auto table = isNew ? openSortentsTable(block) : ZrDbObjectPointer<ZrDbSortentsTable>();
    if (!table)
        return order;
    std::vector<std::pair<std::uint64_t, const ZrDbStub*>> keys;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
        keys.emplace_back(table->getSortHandle(each), each);
    // Entities with equal handles keep their order in the block.
    std::ranges::stable_sort(keys, {}, &std::pair<std::uint64_t, const ZrDbStub*>::first);
    for (const auto& [key, entity] : keys) {
        order.places.emplace(entity, order.sorted.size());
        order.sorted.push_back(entity);
    }
    return order;
}

DrawPlaces::Place DrawPlaces::of(const ZrDbStub& entity)
{
    const Order& order = orderOf(entity.owner);
    if (order.sorted.empty()) {
        const ZrDbStub* below = entity.previous;
        while (below && !below->segment())
            below = below->previous;
        return {below, !entity.next};
    }
    const auto known = order.places.find(&entity);
    if (known == order.places.end()) // it has come since
        return {nullptr, true};
    std::size_t place = known->second;
    const bool isHighest = place + 1 == order.sorted.size();
    // Undrawn entities are passed over: at place 3, with nothing drawn at 2, the answer is the
    // entity at 1.
    while (place > 0)
        if (order.sorted[--place]->segment())
            return {order.sorted[place], isHighest};
    return {nullptr, isHighest};
}
