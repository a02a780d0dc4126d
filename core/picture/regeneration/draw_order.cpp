#include "regeneration/draw_order.h"

#include <algorithm>
#include <iterator>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbSpace.h"

ZrDbObjectPointer<ZrDbSortentsTable> openSortentsTable(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    ZrDbSortentsTable* table = nullptr;
    if (!block || block->openSortentsTable(table, ZrDb::kForRead, false) != Zorv::eOk)
        return {};
    const ZrDbObjectId found = table->objectId();
    table->close();
    return ZrDbObjectPointer<ZrDbSortentsTable>(found);
}

void sortByDrawOrder(ZrDbObjectId block, std::vector<ZrDbStub*>& entities)
{
    const auto table = openSortentsTable(block);
    if (table)
        return table->sort(entities);
    using Numbered = std::pair<std::uint32_t, ZrDbStub*>; // side by side: records lie all over the memory
    std::vector<Numbered> numbered;
    numbered.reserve(entities.size());
    for (ZrDbStub* const each : entities)
        numbered.emplace_back(each->sequenceNumber(), each);
    std::ranges::sort(numbered, {}, &Numbered::first);
    std::ranges::transform(numbered, entities.begin(), &Numbered::second);
}

DrawRanks::Rank DrawRanks::operator()(const ZrDbStub* entity) const
{
    if (!m_order)
        return {entity->sequenceNumber(), false, 0};
    const std::uint64_t key = m_order->getSortHandle(const_cast<ZrDbStub*>(entity));
    return {key, key != entity->handle, entity->handle}; // a moved one lies over that whose place it took
}

static ZrDbSortentsTable* orderAround(ZrDbObjectId entity) // null: it can't have one
{
    ZrDbSortentsTable* order = nullptr;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> space(static_cast<ZrDbStub*>(entity)->owner,
                                                        ZrDb::kForWrite);
    return space && space->openSortentsTable(order, ZrDb::kForWrite, true) == Zorv::eOk ? order : nullptr;
}

// DRAWORDERCTL; else what is new lies on top.
static bool isPlaceInherited()
{
    constexpr int inherits = 2;
    const ZrDbObjectPointer<ZrDbLongTransaction> edited(GetDocGlobals()->currentLongTransaction());
    return activeHeader() && activeHeader()->drawOrderCtl() & inherits &&
           !(edited && edited->disallowDrawOrder());
}

void drawInPlace(const std::vector<PartsOf>& all)
{
    ZrDbSortentsTable* const order =
        all.empty() || !isPlaceInherited() ? nullptr : orderAround(all.front().whole);
    if (!order)
        return;
    order->layInPlace(all);
    order->close();
}

// As long as nobody has changed the order, and nothing else was drawn since, they lie there already.
static bool followInOrder(ZrDbStub* whole, const ZrDbObjectIdArray& parts)
{
    if (openSortentsTable(whole->owner))
        return false;
    for (ZrDbStub* each = ZrDbSpace::next(whole, true); each; each = ZrDbSpace::next(each, true))
        if (!parts.contains(each))
            return false;
    return true;
}

void drawInPlaceOf(ZrDbObjectId whole, const ZrDbObjectIdArray& parts)
{
    const bool isNeeded = !parts.isEmpty() && isPlaceInherited() && !followInOrder(whole, parts);
    ZrDbSortentsTable* const order = isNeeded ? orderAround(whole) : nullptr;
    if (!order)
        return;
    for (const ZrDbObjectId part : parts) // the newest highest, as after one parallel there comes another
        order->sortAs(part, order->getSortHandle(whole));
    order->close();
}

std::vector<ZrDbStub*> entitiesInDrawOrder(ZrDbObjectId block)
{
    std::vector<ZrDbStub*> entities;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
        entities.push_back(each);
    if (openSortentsTable(block))
        sortByDrawOrder(block, entities);
    return entities;
}

ZrDbObjectId ZrDrawOrderSortIdArray(ZrDbObjectIdArray& entities, bool last)
{
    if (entities.isEmpty())
        return {};
    std::vector<ZrDbStub*> sorted(entities.begin(), entities.end());
    sortByDrawOrder(sorted.front()->owner, sorted);
    std::ranges::copy(sorted, entities.begin());
    return last ? sorted.back() : sorted.front();
}

Zorv::ErrorStatus zredDrawOrderInherit(ZrDbObjectId reference, const ZrDbObjectIdArray& placed,
                                       DrawOrderPlace place)
{
    if (!activeHeader())
        return Zorv::eNoDatabase;
    if (place == DrawOrderPlace::Unchanged || !isPlaceInherited())
        return Zorv::eOk;
    const bool isRelative = place == DrawOrderPlace::Below || place == DrawOrderPlace::Above;
    if (placed.isEmpty() || (isRelative && reference.isNull()))
        return placed.isEmpty() ? Zorv::eBadArgument : Zorv::eNullId;
    if (isRelative && reference.isErased())
        return Zorv::eErased;
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(static_cast<ZrDbStub*>(placed[0])->owner,
                                                        ZrDb::kForWrite);
    ZrDbSortentsTable* table = nullptr;
    Zorv::ErrorStatus status =
        block ? block->openSortentsTable(table, ZrDb::kForWrite, true) : block.openStatus();
    if (status != Zorv::eOk)
        return status;
    switch (place) {
    case DrawOrderPlace::Bottom: status = table->moveToBottom(placed); break;
    case DrawOrderPlace::Top: status = table->moveToTop(placed); break;
    case DrawOrderPlace::Below: status = table->moveBelow(placed, reference); break;
    case DrawOrderPlace::Above: status = table->moveAbove(placed, reference); break;
    case DrawOrderPlace::Unchanged: break;
    }
    table->close();
    return status == Zorv::eBadKey ? Zorv::eOk : status; // there was nothing to sort
}
