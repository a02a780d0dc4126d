// Selected objects by their layers.
#pragma once

#include <map>
#include <set>

#include "selected/SSet.h"

class SSetLayerIndex
{
public:
    int compute(const SSet& set); // adds the set's objects, each once; how many layers there are then
    void empty() { m_layers.clear(); }
    bool isEmpty() const { return m_layers.empty(); }
    int length() const { return static_cast<int>(m_layers.size()); }

    // Its objects no longer look selected. False: none of them is on that layer.
    bool unhighlightLayer(ZrDbObjectId layer) const;
    const std::set<ZrDbObjectId>& objectsOn(ZrDbObjectId layer) const;

private:
    std::map<ZrDbObjectId, std::set<ZrDbObjectId>> m_layers;
};
