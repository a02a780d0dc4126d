#include "selected/locked_layers.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"

bool isOnLockedLayer(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    return layer && layer->isLocked();
}
