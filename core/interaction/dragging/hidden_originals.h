// How viewports show what is dragged away from them.
#pragma once

#include <optional>
#include <vector>

#include "regeneration/FacesLeftOut.h"

bool hasViewport(bool withSurfaces); // that is seen; else with plain lines

// Originals that would hide what is dragged behind their own surfaces: views with surfaces show their lines
// instead, until the drag ends.
class WireframeEntities
{
public:
    explicit WireframeEntities(std::vector<ZrDbObjectId> entities);
    ~WireframeEntities();
    WireframeEntities(const WireframeEntities&) = delete;
    WireframeEntities& operator=(const WireframeEntities&) = delete;

private:
    const std::vector<ZrDbObjectId> m_entities;
    std::optional<FacesLeftOut> m_gaps; // none: nothing marks their lines
};
