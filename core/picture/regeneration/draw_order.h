// Which objects of a block lie over which, where users have changed that.
#pragma once

#include <cstdint>
#include <tuple>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbSortentsTable.h"

// Null: the objects lie over each other as they were made.
ZrDbObjectPointer<ZrDbSortentsTable> openSortentsTable(ZrDbObjectId block);

// The lowest first.
void sortByDrawOrder(ZrDbObjectId block, std::vector<ZrDbStub*>& entities);
std::vector<ZrDbStub*> entitiesInDrawOrder(ZrDbObjectId block);

// Which of two objects of that block lies over the other: the one with the greater rank.
class DrawRanks
{
public:
    using Rank = std::tuple<std::uint64_t, bool, std::uint64_t>;

    explicit DrawRanks(ZrDbObjectId block) : m_order(openSortentsTable(block)) {}
    Rank operator()(const ZrDbStub* entity) const;

private:
    const ZrDbObjectPointer<ZrDbSortentsTable> m_order;
};

// What a command makes of an object lies just above it, and what lay over that lies over the parts too,
// unless DRAWORDERCTL says no. The drawing may have an order of its own from then on.
using PartsOf = ZrDbSortentsTable::PartsOf;
void drawInPlace(const std::vector<PartsOf>& all); // of one block
void drawInPlaceOf(ZrDbObjectId whole, const ZrDbObjectIdArray& parts);
// Where new objects go, if DRAWORDERCTL lets them: below or above the reference, which the others don't need.
enum class DrawOrderPlace : int { Unchanged = 0, Bottom = 1, Top = 2, Below = 3, Above = 4 };
Zorv::ErrorStatus zredDrawOrderInherit(ZrDbObjectId reference, const ZrDbObjectIdArray& placed,
                                       DrawOrderPlace place);
// Sorts them so. The highest one, or the lowest; null without any.
ZrDbObjectId ZrDrawOrderSortIdArray(ZrDbObjectIdArray& entities, bool last);
