#include "hatchfollowing/staying_hatches.h"

#include <algorithm>

#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "hatch/gone_edges.h"
#include "hatch/message_names.h"

namespace
{

// Others stay as they are until the layer is open.
bool isOnOpenLayer(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity ? entity->layerId() : ZrDbObjectId());
    return !layer || (!layer->isLocked() && !layer->isFrozen());
}

bool hasItsDrawing(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const ZrDbObjectPointer<ZrDbBlockTableRecord> block(reference ? reference->blockTableRecord()
                                                                  : ZrDbObjectId());
    return !block || !block->isFromExternalReference() || block->xrefDatabase();
}

} // namespace

std::optional<unsigned> reasonToStay(ZrDbObjectId hatch, const ZrDbObjectIdArray& boundary)
{
    if (!isOnOpenLayer(hatch))
        return Message::HatchStaysBehind;
    if (!std::ranges::all_of(boundary, isOnOpenLayer))
        return Message::BoundaryStaysBehind;
    if (!std::ranges::all_of(boundary, hasItsDrawing))
        return Message::BoundaryIsNotLoaded;
    return {};
}

bool hasBoundary(ZrDbObjectId id, ZrDbObjectIdArray& boundary)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    return hatch && hatch->associative() && hatch->getAssocObjIds(boundary) == Zorv::eOk;
}

std::map<ZrDbObjectId, HatchChange> hatchesLeftBehind(const ZrDbDatabase* drawing)
{
    std::map<ZrDbObjectId, HatchChange> behind;
    for (SymUtil::Iterator block(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*"); !block.done();
         block.step()) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block.getRecordId()); walk.currentStub(); walk.nextStub()) {
            const ZrDbObjectId id = walk.currentStub();
            ZrDbObjectIdArray boundary;
            if (id.database() != drawing || !id.objectClass()->isDerivedFrom(ZrDbHatch::desc()) ||
                !hasBoundary(id, boundary) || !reasonToStay(id, boundary))
                continue;
            const ZrDbObjectPointer<ZrDbHatch> hatch(id);
            for (const ZrDbHatchLoop& loop : hatch->impHatch()->loops)
                for (const ZrDbObjectId edge : edgesThatHaveLeft(loop, hatch->normal()))
                    behind[id].boundary.insert(edge);
        }
    }
    return behind;
}

bool isShutIn(ZrDbObjectId id)
{
    ZrDbObjectIdArray boundary;
    return id.isErased() || (hasBoundary(id, boundary) && reasonToStay(id, boundary));
}
