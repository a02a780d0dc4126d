#include "surfaces/moved_sources.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "database/open_objects.h"
#include "modeler/surface.h"

using Recipe = zr::SurfaceRecipe;

static std::vector<ZrDbObjectId> madeOf(const Recipe& recipe) // and what cuts it
{
    std::vector<ZrDbObjectId> objects;
    for (const zr::SurfaceSource& source : recipe.sources)
        objects.push_back(source.object);
    for (const zr::SurfaceTrim& trim : recipe.trims)
        for (const zr::SurfaceTrim::Cutter& cutter : trim.cutters)
            objects.push_back(cutter.object);
    return objects;
}

static std::optional<ZrGeMatrix3d> moveOfAll(const Recipe& recipe, const MoveOf& moveOf)
{
    const bool isLed =
        recipe.kind == Recipe::Revolved || recipe.kind == Recipe::Swept || recipe.kind == Recipe::Lofted;
    const std::vector<ZrDbObjectId> objects = madeOf(recipe);
    if (!isLed || objects.empty() || std::ranges::count(objects, objects.front()) == std::ssize(objects))
        return {};
    const std::optional<ZrGeMatrix3d> move = moveOf(objects.front());
    const bool haveGoneTogether = move && std::ranges::all_of(objects, [&](ZrDbObjectId each) {
                                      const auto own = moveOf(each);
                                      return own && own->isEqualTo(*move);
                                  });
    return haveGoneTogether ? move : std::nullopt;
}

static bool isMark(ZrDbObjectId object, const Recipe& recipe)
{
    const auto source = std::ranges::find(recipe.sources, object, &zr::SurfaceSource::object);
    return source != recipe.sources.end() && source->isMark();
}

void settleSurface(ZrDbObjectId id, const std::set<ZrDbObjectId>& changed, const MoveOf& moveOf)
{
    const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
    if (!surface || surface->recipe().kind == Recipe::None)
        return;
    if (surface->wasMoved()) {
        if (std::ranges::all_of(changed, [&](auto each) { return isMark(each, surface->recipe()); }))
            surface->waitForOutline();
    } else if (const auto move = moveOfAll(surface->recipe(), moveOf)) {
        std::ignore = surface->transformBy(*move);
    }
}
