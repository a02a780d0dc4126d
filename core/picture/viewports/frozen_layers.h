// For walks over many entities.
#pragma once

#include <map>

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "regeneration/layer_colours.h"
#include "viewports/ZrViewport.h"

// Asks each layer once.
class FrozenLayers
{
public:
    // Without a viewport only the layer's own frozen state counts.
    FrozenLayers() = default;
    explicit FrozenLayers(const ZrViewport* viewport)
        : m_viewport(viewport) {} // also those that it has frozen

    bool hide(ZrDbStub* entity)
    {
        const auto* const object = static_cast<const ZrDbEntity*>(entity->slowObject());
        ZrDbStub* const layer = object ? object->impEntity()->layer : nullptr;
        // Neighbouring entities often share a layer, so a run of them skips the map. The starting
        // values agree with isFrozen for a null layer: not frozen.
        if (layer != m_last) {
            m_last = layer;
            m_lastIsFrozen = isFrozen(layer);
        }
        return m_lastIsFrozen;
    }

    bool isFrozen(ZrDbStub* layer)
    {
        // One lookup both finds and inserts. The false stays if the layer can't be opened. Answers
        // are never refreshed, so an object should not outlive a change to the layers.
        const auto [known, isNew] = m_known.try_emplace(layer, false);
        if (isNew) {
            const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layer);
            known->second =
                record && (record->isFrozen() ||
                           (m_viewport && m_viewport->isLayerFrozen(layerCache().indexOf(layer))));
        }
        return known->second;
    }

private:
    const ZrViewport* m_viewport = nullptr;
    std::map<ZrDbStub*, bool> m_known;
    ZrDbStub* m_last = nullptr;
    bool m_lastIsFrozen = false;
};
