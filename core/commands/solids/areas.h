// Flat areas that solids are made of.
#pragma once

#include <memory>
#include <vector>

#include "modeler/region.h"

// Null: the curves make no loop, or several.
std::unique_ptr<ZrDbRegion> areaWithin(const std::vector<const ZrDbEntity*>& curves);
std::unique_ptr<ZrDbRegion> areaOf(const ZrDbEntity& entity); // a region's own, or that of a closed curve
