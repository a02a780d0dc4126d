#include "display/private/DrawPlaces.h"

#include <algorithm>

#include "database/ZrDbSpace.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "regeneration/draw_order.h"

// What a regeneration has left out, such as frozen objects, still names the segment that it had.
static bool isDrawn(const ZrDbStub* entity, const ZrDisplay& display)
{
    const Vrel::Segment segment = segmentOf(entity);
    return segment && display.SegmentHasGraphics(segment);
}

DrawPlaces::Order::Rank DrawPlaces::Order::rankOf(const ZrDbStub* entity) const
{
    const auto moved = keys.find(entity);
    return moved == keys.end() ? Rank(entity->handle, false, entity->handle)
                               : Rank(moved->second, true, entity->handle);
}

void DrawPlaces::move(const ZrDbStub& entity, std::uint64_t key)
{
    const auto known = m_orders.find(entity.owner);
    if (known == m_orders.end())
        return;
    if (known->second.sorted.empty()) { // until now they lay as they were made
        m_orders.erase(known);
        return;
    }
    Order& order = orderOf(entity.owner); // with what has come since
    const auto rankOf = [&](const ZrDbStub* each) { return order.rankOf(each); };
    const auto place = std::ranges::lower_bound(order.sorted, order.rankOf(&entity), {}, rankOf);
    if (place != order.sorted.end() && *place == &entity)
        order.sorted.erase(place);
    if (key == entity.handle)
        order.keys.erase(&entity);
    else
        order.keys[&entity] = key;
    order.sorted.insert(std::ranges::lower_bound(order.sorted, order.rankOf(&entity), {}, rankOf), &entity);
}

DrawPlaces::Order& DrawPlaces::orderOf(ZrDbStub* block)
{
    const auto [known, isNew] = m_orders.try_emplace(block);
    Order& order = known->second;
    if (const auto table = isNew ? openSortentsTable(block) : ZrDbObjectPointer<ZrDbSortentsTable>()) {
        const std::vector<ZrDbStub*> sorted = entitiesInDrawOrder(block);
        order.sorted.assign(sorted.begin(), sorted.end());
        order.keys = table->listedKeys();
    }
    if (order.sorted.empty())
        return order;
    // What has come since lies over all that was there. Taken back ones stay where they were: without them
    // each call would pass them all.
    const std::size_t count = order.sorted.size();
    const Order::Rank highest = order.rankOf(order.sorted.back());
    for (const ZrDbStub* each = zrdbSpaceOf(block)->newest(); each && order.rankOf(each) > highest;
         each = each->previous)
        order.sorted.push_back(each);
    std::reverse(order.sorted.begin() + static_cast<std::ptrdiff_t>(count), order.sorted.end());
    return order;
}

// Whoever looks at a small part of a large drawing has drawn few of its objects. Between two calls only the
// object of the first one can have been drawn, and that lies above where its search began.
const ZrDbStub* DrawPlaces::drawnBelow(const ZrDbStub& entity, const ZrDisplay& display)
{
    if (!m_searchedFrom.isWhereItWas() || !m_found.isWhereItWas())
        m_searchedFrom = m_found = {};
    const ZrDbStub* below = entity.previous;
    while (below && !isDrawn(below, display))
        below = below == m_searchedFrom.entity && below != m_found.entity ? m_found.entity : below->previous;
    m_searchedFrom = entity.previous;
    m_found = below;
    return below;
}

bool DrawPlaces::Order::has(const ZrDbStub& entity) const
{
    return std::ranges::binary_search(sorted, rankOf(&entity), {},
                                      [&](const ZrDbStub* each) { return rankOf(each); });
}

DrawPlaces::Place DrawPlaces::of(const ZrDbStub& entity, const ZrDisplay& display)
{
    if (orderOf(entity.owner).sorted.empty())
        return {drawnBelow(entity, display), !entity.next};
    if (!orderOf(entity.owner).has(entity))
        m_orders.erase(entity.owner); // objects are back that were erased when it was read
    const Order& order = orderOf(entity.owner);
    const auto rankOf = [&](const ZrDbStub* each) { return order.rankOf(each); };
    const auto place = std::ranges::lower_bound(order.sorted, order.rankOf(&entity), {}, rankOf);
    const auto above =
        std::find_if(place, order.sorted.end(), [&](const auto* each) { return each != &entity; });
    const std::reverse_iterator lower(place);
    const auto below =
        std::find_if(lower, order.sorted.rend(), [&](const auto* each) { return isDrawn(each, display); });
    return {below == order.sorted.rend() ? nullptr : *below, above == order.sorted.end()};
}
