#include "modules/properties/layer_services.h"

#include "database/classic_names.h"
#include "properties/layer_deletion.h"
#include "scripting/selection_sets.h"

template <class Test> static int removeIf(ZrArray<ZrDbObjectId>& layers, const Test& test)
{
    const int before = layers.length();
    for (int i = before - 1; i >= 0; --i)
        if (test(layers[i]))
            layers.removeAt(i);
    return before - layers.length();
}

int removeBlockDefLayers(const ZrDbDatabase* drawing, ZrArray<ZrDbObjectId>& layers)
{
    return drawing ? removeIf(layers, isUsedInBlocks) : 0;
}

int removeUndeletableLayers(const ZrDbDatabase* drawing, ZrArray<ZrDbObjectId>& layers)
{
    const int inBlocks = removeBlockDefLayers(drawing, layers);
    removeIf(layers, [](ZrDbObjectId id) { return bool(reasonToStay(id, false)); });
    return inBlocks;
}

void deleteObjectsOnLayer(ZrDbObjectId layer)
{
    eraseObjectsOn(layer);
}

ZrDbObjectId ssObjectId(const zds_name& set, int index)
{
    ZrDbObjectId id;
    zds_name name{};
    return zredSSName(&set, index, &name) == ListStatus::Normal && zrdbGetObjectId(id, name) == Zorv::eOk
               ? id
               : ZrDbObjectId();
}
