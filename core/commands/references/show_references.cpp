#include "references/show_references.h"

#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "selection/pick_first.h"
#include "selection/SSet.h"
#include "views/zoom.h"
#include "window/view_extents.h"

namespace Quenlark::Zorvexa::Core::Xrefs
{
namespace
{

int zoomToObjects(const ZrDbObjectIdArray& ids)
{
    constexpr int nothing = 4;
    SSet objects;
    for (const ZrDbObjectId id : ids)
        objects.add(id);
    if (objects.is_empty())
        return nothing;
    pickfirst(PickFirst::Drop, &objects, nullptr);
    if (const auto area = extentsOf(objects))
        zoomauto(ZoomAuto::Window, area->xMin, area->yMin, area->xMax, area->yMax);
    return 0;
}

} // namespace

int showInModelSpace(const ZrDbObjectIdArray& blocks)
{
    if (blocks.isEmpty())
        return 1;
    for (const ZrDbObjectId id : blocks) {
        if (id.isNull() || !id.isValid())
            return 1;
        if (!id.database()->tilemode())
            return 2;
        if (!id.objectClass()->isDerivedFrom(ZrDbBlockTableRecord::desc()))
            return 5;
    }
    ZrDbObjectIdArray found;
    for (const ZrDbObjectId id : blocks) {
        const ZrDbObjectPointer<ZrDbBlockTableRecord> block(id);
        if (!block)
            return 3;
        ZrDbObjectIdArray references;
        block->getBlockReferenceIds(references);
        for (const ZrDbObjectId reference : references)
            if (static_cast<ZrDbStub*>(reference)->owner ==
                static_cast<ZrDbStub*>(id.database()->modelSpaceId()))
                found.append(reference);
    }
    return zoomToObjects(found);
}

int showInModelSpace(const ZrDbObjectId& block)
{
    ZrDbObjectIdArray one;
    one.append(block);
    return showInModelSpace(one);
}

} // namespace Quenlark::Zorvexa::Core::Xrefs
