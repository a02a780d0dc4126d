// What commands make of other objects, and those objects.
#pragma once

#include "modeler/shape.h"
#include "selection/ZrEntitySelector.h"

// What the user selects. Empty: nothing, or cancelled.
std::vector<ZrDbObjectId> askObjects(unsigned question, ZrEntitySelectorPrompts prompts = {});

bool addBody(const zr::SharedShape& shape); // a solid or a surface; false: there is none
void eraseSource(ZrDbObjectId id);          // if DELOBJ says so
