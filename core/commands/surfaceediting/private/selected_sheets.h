// Surfaces that commands work on.
#pragma once

#include <vector>

#include "modeler/shape.h"
#include "runtime/ZrDbObjectId.h"
#include "selection/ZrEntitySelector.h"

struct Sheet {
    ZrDbObjectId id;
    zr::SharedShape shape;
};

// Surfaces and regions among what the user selects. Empty: cancelled, or nothing was selected.
enum class Bodies { Sheets, SolidsToo }; // these, and meshes as surfaces
std::vector<Sheet> askSheets(unsigned question, Bodies takes = Bodies::Sheets,
                             ZrEntitySelectorPrompts prompts = {});
std::vector<zr::SharedShape> shapesOf(const std::vector<Sheet>& sheets);

zr::SharedShape sheetShape(ZrDbObjectId id);                 // null: it is neither a surface nor a region
bool reshape(ZrDbObjectId id, const zr::SharedShape& shape); // false: it stays as it is
