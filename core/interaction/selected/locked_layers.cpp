/*
 * Looks for a locked layer on the entity, then on its owner, and so on upwards.
 */
#include "selected/locked_layers.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"

bool isOnLockedLayer(const ZrDbEntity& entity)
{
    return !lockedLayerOf(entity).isNull();
}

ZrDbObjectId lockedLayerOf(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    if (layer && layer->isLocked())
        return layer->objectId();
    // The climb ends at an owner that doesn't open as an entity.
    const ZrDbObjectPointer<ZrDbEntity> owner(entity.ownerId());
    return owner ? lockedLayerOf(*owner) : ZrDbObjectId();
}
