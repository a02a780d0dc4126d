/*
 * Puts the objects of a block in order from lowest to highest. The keys are the sort handles that
 * the block's sortents table gives for each object; a block without such a table falls back on the
 * sequence number or the handle of the objects themselves. Each sort opens the table once and
 * keeps it open for reading until it is done.
 */
#include "regeneration/draw_order.h"

#include <algorithm>

#include "database/ZrDbBlockTableRecord.h"

ZrDbObjectPointer<ZrDbSortentsTable> openSortentsTable(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
    ZrDbSortentsTable* table = nullptr;
    if (!block || block->openSortentsTable(table, ZrDb::kForRead, false) != Zorv::eOk)
        return {};
    // The table arrives open. Its id is kept and the table closed, so that the returned pointer
    // can open it and see to the closing.
    const ZrDbObjectId found = table->objectId();
    table->close();
    return ZrDbObjectPointer<ZrDbSortentsTable>(found);
}

void sortByDrawOrder(ZrDbObjectId block, std::vector<ZrDbStub*>& entities)
{
    const auto table = openSortentsTable(block);
    if (!table) {
        std::ranges::sort(entities, {}, [](const ZrDbStub* each) { return each->sequenceNumber(); });
        return;
    }
    const auto key = [&](ZrDbStub* each) { return table->getSortHandle(each); };
    std::ranges::stable_sort(entities, {}, key);
}

std::vector<ZrDbStub*> entitiesInDrawOrder(ZrDbObjectId block)
{
    std::vector<ZrDbStub*> entities;
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    for (ZrDbStub* each = space ? space->first(true) : nullptr; each; each = ZrDbSpace::next(each, true))
        entities.push_back(each);
    // Without a table the order of the walk stands.
    if (openSortentsTable(block))
        sortByDrawOrder(block, entities);
    return entities;
}

ZrDbObjectId ZrDrawOrderSortIdArray(ZrDbObjectIdArray& entities, bool last)
{
    if (entities.isEmpty())
        return {};
    std::vector<ZrDbStub*> sorted(entities.begin(), entities.end());
    // The owner of the first object stands for all of them, so the array must come from one block.
    const auto table = openSortentsTable(sorted.front()->owner);
    std::ranges::stable_sort(
        sorted, {}, [&](ZrDbStub* each) { return table ? table->getSortHandle(each) : each->handle; });
    std::ranges::copy(sorted, entities.begin());
    return last ? sorted.back() : sorted.front();
}
