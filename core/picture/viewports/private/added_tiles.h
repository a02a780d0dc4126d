#pragma once

#include <memory>
#include <vector>

#include "viewports/ZrViewport.h"

// All viewports of a document but its first one, which is part of the document's state.
struct AddedTiles {
    std::vector<std::unique_ptr<ZrViewport>> tiles;
};
