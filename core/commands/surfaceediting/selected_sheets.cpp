/*
 * Reads the shapes of selected surfaces and writes changed ones back, with or without the recipe
 * that a surface follows. Everything that touches a recipe goes through openFollower(), which
 * opens only plain surfaces; for regions and other bodies the calls fall back to setting the bare
 * shape, or do nothing. Objects are opened for the length of one call and closed again, so the
 * functions here can call one another on the same id.
 */
#include "surfaceediting/private/selected_sheets.h"

#include <algorithm>

#include "application/say.h"
#include "database/open_objects.h"
#include "modeler/mesh.h"
#include "modeler/region.h"
#include "modeler/surface.h"
#include "questions/questions.h"
#include "surfaceediting/message_names.h"
#include "surfaces/bodies.h"
#include "surfaces/mesh_conversion.h"
#include "throat/machine.h"
#include "variables/system_variables.h"

static zr::SharedShape shapeOf(ZrDbObjectId id, Bodies takes)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (const auto* const mesh = ZrDbSubDMesh::cast(entity.object()); mesh && takes == Bodies::SolidsToo)
        return convertedShape(*mesh, eMeshConversionOption::Surfaces);
    // The casts prove the type before the static_cast below. In Sheets mode a mesh gets here as
    // well and is turned down.
    const bool serves = entity && (ZrDbSurface::cast(entity) || ZrDbRegion::cast(entity) ||
                                   (takes == Bodies::SolidsToo && ZrDb3dSolid::cast(entity)));
    return serves ? static_cast<const ZrDbShapedEntity*>(entity.object())->shape() : nullptr;
}

zr::SharedShape sheetShape(ZrDbObjectId id)
{
    return shapeOf(id, Bodies::Sheets);
}

bool reshape(ZrDbObjectId id, const zr::SharedShape& shape)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite);
    auto* const body = dynamic_cast<ZrDbShapedEntity*>(entity.object());
    return body && shape && body->setShape(shape) == Zorv::eOk;
}

// Those that the user bends by their control points follow nothing.
static ZrDbObjectPointer<ZrDbSurface> openFollower(ZrDbObjectId id, ZrDb::OpenMode mode = ZrDb::kForWrite)
{
    // Compares the exact class, so classes derived from ZrDbSurface are left out too. The id tells
    // its class before anything is opened.
    return id.objectClass() == ZrDbSurface::desc() ? ZrDbObjectPointer<ZrDbSurface>(id, mode)
                                                   : ZrDbObjectPointer<ZrDbSurface>();
}

bool reshape(ZrDbObjectId id, const zr::SharedShape& shape, const zr::SurfaceTrim& trim)
{
    if (getSysVarInt(L"SURFACEASSOCIATIVITY") != 0)
        if (const auto surface = openFollower(id); surface && shape)
            return surface->setTrimmed(shape, trim) == Zorv::eOk;
    return reshape(id, shape);
}

zr::SurfaceRecipe recipeOf(ZrDbObjectId id)
{
    const auto surface = openFollower(id, ZrDb::kForRead);
    return surface ? surface->recipe() : zr::SurfaceRecipe();
}

void followAgain(ZrDbObjectId id, const zr::SurfaceRecipe& recipe)
{
    if (const auto surface = openFollower(id); surface && recipe.kind != zr::SurfaceRecipe::None)
        surface->follow(recipe);
}

bool giveBack(ZrDbObjectId id, const zr::SharedShape& shape, const zr::SurfaceRecipe& recipe)
{
    const auto surface = openFollower(id);
    // What can't follow gets its shape back and the recipe is dropped.
    return surface ? surface->setShape(shape, recipe) == Zorv::eOk : reshape(id, shape);
}

bool followWhole(ZrDbObjectId id)
{
    zr::SurfaceRecipe recipe = recipeOf(id);
    // Finds the first trim without ends and drops it with all that come after. With ends of {3},
    // {} and {5}, only the first trim stays, though the third has ends. A body that follows
    // nothing has an empty recipe, and so gives false here.
    const auto cut = std::ranges::find_if(recipe.trims, &std::vector<int>::empty, &zr::SurfaceTrim::ends);
    if (cut == recipe.trims.end())
        return false;
    recipe.trims.erase(cut, recipe.trims.end()); // what went on beyond new edges has lost them
    // A kept shape with no trims left is set as it is, with an empty recipe, instead of being made
    // anew.
    if (recipe.kind == zr::SurfaceRecipe::Kept && recipe.trims.empty())
        return giveBack(id, recipe.kept, {}); // nothing is left that it could follow
    const auto surface = openFollower(id);
    return surface && surface->setRecipe(recipe) == Zorv::eOk;
}

std::vector<SelectedSheet> askSheets(unsigned question, Bodies takes, ZrEntitySelectorPrompts prompts)
{
    std::vector<SelectedSheet> sheets;
    // Asks again until something fits. If one of three objects fits, it is returned and the other
    // two are reported; if none fits, the question comes back, unless the user breaks off.
    while (sheets.empty()) {
        const std::vector<ZrDbObjectId> selected = askObjects(question, prompts);
        if (selected.empty())
            return {};
        int refused = 0;
        for (const ZrDbObjectId id : selected) {
            const zr::SharedShape shape = shapeOf(id, takes);
            shape ? sheets.push_back({id, shape}) : void(++refused);
        }
        if (refused > 0)
            sayOfRest(!sheets.empty(), Message::NoSurfaces, refused);
        if (sheets.empty() && usrbrk())
            return {};
    }
    return sheets;
}

std::vector<zr::SharedShape> shapesOf(const std::vector<SelectedSheet>& sheets)
{
    std::vector<zr::SharedShape> shapes;
    for (const SelectedSheet& sheet : sheets)
        shapes.push_back(sheet.shape);
    return shapes;
}
