// What drawing asks about layers for each object: kept by number, so that no record has to be opened.
#pragma once

#include <vector>

#include "database/stub.h"
#include "database/ZrDbLayerTableRecord.h"
#include "graphics/words.h"

class ZrDbEntity;

struct LayerLook {
    ZrDbStub* layer = nullptr;                    // its record; null for an erased one
    ComplexColor colour = ComplexColor::index(7); // as it is seen while the layer is on
    bool isFrozen = false;
    bool isOff = false;
    bool isLocked = false;
    bool isPlottable = true;
    std::uint8_t weightIndex = 0;
    ZrDbStub* linetype = nullptr; // null: continuous
    VrelTransparency transparency;
    ZrDbStub* plotStyle = nullptr; // by name
    ZrDbStub* material = nullptr;
    bool isOfReference = false;       // of a referenced drawing, whose colours are drawn paler
    bool leavesPointsToBlock = false; // points on it lie where their block lies, except on paper

    std::vector<ZrDbLayerOverride> overrides; // in single viewports

    bool isHidden() const { return isFrozen || isOff; }
    bool operator==(const LayerLook&) const = default;
};

class ZrLayerCache
{
public:
    const LayerLook& operator[](int layer) const
    {
        static const LayerLook unknown;
        const auto index = static_cast<std::size_t>(layer);
        return index < m_layers.size() ? m_layers[index] : unknown;
    }
    int count() const { return static_cast<int>(m_layers.size()); }
    int indexOf(ZrDbStub* layer) const;                    // 0 for what is no layer
    bool hasOverrides() const { return m_hasOverrides; }   // some layer that isn't frozen
    double lockedFactor() const { return m_lockedFactor; } // what is left of a colour on locked layers

private:
    friend void blcolor();
    std::vector<LayerLook> m_layers;
    double m_lockedFactor = 1;
    bool m_hasOverrides = false;
    mutable ZrDbStub* m_last = nullptr; // neighbours mostly lie on the same layer
    mutable int m_lastIndex = 0;
};

ZrLayerCache& layerCache(); // of the current document

// In a block it is seen as the reference is. A referenced drawing has a layer 0 of its own.
bool liesOnLayerZero(const ZrDbEntity& entity);

// Reads the layers again. What is on the display follows without being drawn anew.
void blcolor();
void layersChanged(ZrDbObjectId record = {}); // the next call below reads it; null: all
void updateLayerColors();                     // does nothing while they are as they were

// Who wants to know which layers aren't seen any more registers. True, so that a constant can do it.
using HiddenLayerFollower = void (*)(const ZrDbObjectIdArray& layers);
bool whenLayersHide(HiddenLayerFollower follower);

// While a command changes many layers.
void lockLcolor();
void unlockLcolor();
