// Surfaces that commands work on.
#pragma once

#include <vector>

#include "modeler/surface_recipe.h"
#include "runtime/ZrDbObjectId.h"
#include "selection/ZrEntitySelector.h"

struct SelectedSheet {
    ZrDbObjectId id;
    zr::SharedShape shape;
};

// Surfaces and regions among what the user selects. Empty: cancelled, or nothing was selected.
enum class Bodies { Sheets, SolidsToo }; // these, and meshes as surfaces
std::vector<SelectedSheet> askSheets(unsigned question, Bodies takes = Bodies::Sheets,
                                     ZrEntitySelectorPrompts prompts = {});
std::vector<zr::SharedShape> shapesOf(const std::vector<SelectedSheet>& sheets);

zr::SharedShape sheetShape(ZrDbObjectId id);                 // null: it is neither a surface nor a region
bool reshape(ZrDbObjectId id, const zr::SharedShape& shape); // false: it stays as it is
// The surface goes on following what it is made of, and what trims it, unless SURFACEASSOCIATIVITY is off.
bool reshape(ZrDbObjectId id, const zr::SharedShape& shape, const zr::SurfaceTrim& trim);

zr::SurfaceRecipe recipeOf(ZrDbObjectId id);
void followAgain(ZrDbObjectId id, const zr::SurfaceRecipe& recipe); // its shape is that of the recipe
bool giveBack(ZrDbObjectId id, const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe); // the same
bool followWhole(ZrDbObjectId id); // without all that trims it; false: nothing does, or it can't be made so
