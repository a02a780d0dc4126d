#include "hatchfollowing/staying_hatches.h"

#include <algorithm>
#include <functional>

#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "hatch/gone_edges.h"
#include "hatch/message_names.h"
#include "hatch/shown_edges.h"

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

// With a boundary.
static void forEachHatch(const ZrDbDatabase* drawing,
                         const std::function<void(ZrDbObjectId id, const ZrDbObjectIdArray& boundary)>& visit)
{
    for (SymUtil::Iterator block(SymUtil::kBlock, drawing, SymUtil::Iterator::kPattern, L"*"); !block.done();
         block.step()) {
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(block.getRecordId()); walk.currentStub(); walk.nextStub()) {
            const ZrDbObjectId id = walk.currentStub();
            ZrDbObjectIdArray boundary;
            if (id.database() == drawing && id.objectClass()->isDerivedFrom(ZrDbHatch::desc()) &&
                hasBoundary(id, boundary))
                visit(id, boundary);
        }
    }
}

std::set<ZrDbObjectId> edgesElsewhere(ZrDbObjectId id)
{
    std::set<ZrDbObjectId> left;
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    for (const ZrDbHatchLoop& loop : hatch ? hatch->impHatch()->loops : std::vector<ZrDbHatchLoop>())
        for (const ZrDbObjectId edge : edgesThatHaveLeft(loop, hatch->normal()))
            left.insert(edge);
    return left;
}

std::map<ZrDbObjectId, HatchChange> hatchesLeftBehind(const ZrDbDatabase* drawing)
{
    std::map<ZrDbObjectId, HatchChange> behind;
    forEachHatch(drawing, [&](ZrDbObjectId id, const ZrDbObjectIdArray& boundary) {
        if (!reasonToStay(id, boundary))
            return;
        if (std::set<ZrDbObjectId> left = edgesElsewhere(id); !left.empty())
            behind[id].boundary = std::move(left);
    });
    return behind;
}

void tieOldHatches(ZrDbDatabase* drawing)
{
    const ZrDbImpDatabase::Quiet quiet(drawing->imp()); // nobody has to save it for that
    ShownParts shown;
    forEachHatch(drawing, [&](ZrDbObjectId id, const ZrDbObjectIdArray& boundary) {
        if (std::ranges::any_of(boundary, isReference) &&
            ZrDbObjectPointer<ZrDbHatch>(id)->impHatch()->shownEdges.empty())
            rememberShownEdges(id, shown);
    });
}

bool isShutIn(ZrDbObjectId id)
{
    ZrDbObjectIdArray boundary;
    return id.isErased() || (hasBoundary(id, boundary) && reasonToStay(id, boundary));
}
