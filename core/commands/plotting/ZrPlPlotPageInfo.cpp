/*
 * Counts the entities and gradient hatches in the model space and paper space of the current
 * drawing. prescan hands both spaces to one BlockCounter, which follows block references by
 * recursion and keeps each block's result, so that a block placed many times is walked once. The
 * entity total is then multiplied by the viewports on screen.
 */
#include "plotting/ZrPlPlotPageInfo.h"

#include <algorithm>
#include <map>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbSpace.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

ZR_RX_QUEUED_CLASS(ZrPlPlotPageInfo, L"ZrPlObject", nullptr)

ZrPlPlotPageInfo::ZrPlPlotPageInfo() = default;

namespace
{

struct ItemCounts {
    int entities = 0, gradients = 0;
};

class BlockCounter
{
public:
    const ItemCounts& of(ZrDbObjectId block)
    {
        // The entry goes in with zeros before count runs, which ends the recursion for a block
        // that holds itself. std::map keeps place valid while inner calls add entries.
        const auto [place, isNew] = m_known.try_emplace(block);
        if (isNew)
            place->second = count(block); // a block that holds itself counts as empty in there
        return place->second;
    }

private:
    ItemCounts count(ZrDbObjectId block)
    {
        ItemCounts counts;
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block); walk.currentStub(); walk.nextStub()) {
            ++counts.entities;
            const ZrRxClass* const aClass = ZrDbObjectId(walk.currentStub()).objectClass();
            if (!aClass->isDerivedFrom(ZrDbHatch::desc()) &&
                !aClass->isDerivedFrom(ZrDbBlockReference::desc()))
                continue; // it may stay in its file
            const ZrDbEntity* const entity = walk.impEntity();
            if (const auto* const hatch = ZrDbHatch::cast(entity); hatch && hatch->isGradient())
                ++counts.gradients;
            const auto* const reference = ZrDbBlockReference::cast(entity);
            if (!reference)
                continue;
            const auto* const grid = ZrDbMInsertBlock::cast(entity);
            const ItemCounts inside = of(reference->blockTableRecord());
            // The reference itself was counted above; 4 entities in a grid of 3 by 2 add 24 more.
            // A count of 0 rows or columns is taken as 1.
            counts.entities +=
                inside.entities *
                (grid ? std::max<int>(grid->columns(), 1) * std::max<int>(grid->rows(), 1) : 1);
            counts.gradients += inside.gradients;
        }
        return counts;
    }

    std::map<ZrDbObjectId, ItemCounts> m_known;
};

} // namespace

void ZrPlPlotPageInfo::prescan()
{
    m_entities = m_gradients = 0;
    if (!curDwg)
        return;
    BlockCounter counter;
    for (const ZrDbObjectId space : {curDwg->modelSpaceId(), curDwg->paperSpaceId()}) {
        const ItemCounts counts = counter.of(space);
        m_entities += counts.entities;
        m_gradients += counts.gradients;
    }
    int viewports = 0;
    // In tile mode the loop doesn't run, and 0 becomes 1 below. Otherwise 200 entities in 3
    // viewports give 600.
    for (const ZrViewport* each = windlist; each && !isTileModeOn(); each = each->next())
        viewports += each->isOnScreen();
    m_entities *= std::max(viewports, 1);
}
