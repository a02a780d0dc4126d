// How viewports show what is dragged away from them.
#pragma once

#include <set>

#include "runtime/ZrDbObjectId.h"

bool hasViewport(bool withSurfaces); // that is seen; else with plain lines

// Originals that would hide what is dragged behind their own surfaces: views with surfaces show their lines
// instead, until the drag ends.
class WireframeEntities
{
public:
    WireframeEntities() = default;
    ~WireframeEntities();
    WireframeEntities(const WireframeEntities&) = delete;
    WireframeEntities& operator=(const WireframeEntities&) = delete;

    void add(ZrDbObjectId entity);

private:
    std::set<ZrDbObjectId> m_entities;
};
