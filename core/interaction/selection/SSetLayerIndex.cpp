#include "selection/SSetLayerIndex.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "regeneration/highlight.h"
#include "selection/document_selections.h"

int SSetLayerIndex::compute(const SSet& set)
{
    for (const ent_id& entry : set) {
        const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity);
        if (entity)
            m_layers[entity->layerId()].insert(entry.entity);
    }
    return length();
}

bool SSetLayerIndex::unhighlightLayer(ZrDbObjectId layer) const
{
    const auto found = m_layers.find(layer);
    if (found == m_layers.end())
        return false;
    for (const ZrDbObjectId entity : found->second)
        mentdehilit(entity);
    return true;
}

int eidGetCurSelLayerIndex(SSetLayerIndex& index)
{
    index.empty();
    if (const DocumentSelections* const selections = documentSelections()) {
        index.compute(selections->previous);
        index.compute(selections->picked);
    }
    return index.length();
}
