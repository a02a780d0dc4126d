/*
 * Sorts a set's objects by layer and uses this to drop hidden ones from the picked set. compute()
 * fills the map that the other methods read. A callback, registered when the program starts,
 * builds such an index whenever layers are hidden and culls what lies on them.
 */
#include "selection/SSetLayerIndex.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "regeneration/highlight.h"
#include "regeneration/layer_colours.h"
#include "selected/document_selections.h"
#include "selection/pick_first.h"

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
    for (const ZrDbObjectId entity : objectsOn(layer))
        mentdehilit(entity);
    // A layer gets into the map only together with an object, so its presence proves that it has
    // some.
    return m_layers.contains(layer);
}

const std::set<ZrDbObjectId>& SSetLayerIndex::objectsOn(ZrDbObjectId layer) const
{
    static const std::set<ZrDbObjectId> none;
    // Looked up with find(), since operator[] would add an empty layer and falsify length().
    const auto found = m_layers.find(layer);
    return found == m_layers.end() ? none : found->second;
}

// Objects on layers that were hidden are picked no more: the user couldn't see it.
static void letGoOfHidden(const ZrDbObjectIdArray& layers)
{
    const DocumentSelections* const selections = documentSelections();
    if (!selections || selections->picked.is_empty())
        return;
    SSetLayerIndex index;
    index.compute(selections->picked);
    // Collected first, so that the picked set is changed once for all layers, and not at all if
    // nothing was hidden.
    SSet hidden;
    for (const ZrDbObjectId layer : layers)
        for (const ZrDbObjectId object : index.objectsOn(layer))
            hidden.add(object);
    if (!hidden.is_empty())
        pickedFirst().cull(hidden);
}

[[maybe_unused]] static const bool followsLayers = whenLayersHide(letGoOfHidden);
