#include "surfaces/moved_sources.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "geometry/curves3d.h"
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

static ZrGeLine3d axisOf(const std::vector<double>& turn)
{
    return {{turn[0], turn[1], turn[2]}, ZrGeVector3d(turn[3], turn[4], turn[5])};
}

// The new place of its line doesn't tell whether that was turned or mirrored, and so to which side the
// surface turns round it. On itself it has moved no axis.
static void takeAxisAlong(ZrDbSurface& surface, const MoveOf& moveOf)
{
    Recipe recipe = surface.recipe();
    const auto line = std::ranges::find(recipe.sources, zr::SurfaceSource::Mark, &zr::SurfaceSource::role);
    const bool hasAxis = recipe.kind == Recipe::Revolved && line != recipe.sources.end();
    const std::optional<ZrGeMatrix3d> move = hasAxis ? moveOf(line->object) : std::nullopt;
    if (!move)
        return;
    const std::vector<double> before = recipe.numbers;
    recipe.numbers = zr::movedRecipe({recipe.kind, before, {}}, *move).numbers;
    recipe.isTurnedOver ^= move->det() < 0;
    if (!axisOf(recipe.numbers).isColinearTo(axisOf(before)))
        std::ignore = surface.follow(recipe);
}

// Where they were they run the other way, or a path opens or closes.
static void takeAsTheyLie(ZrDbSurface& surface, const std::set<ZrDbObjectId>& changed,
                          const CurveBefore& curveBefore)
{
    Recipe recipe = surface.recipe();
    bool isAny = false;
    for (zr::SurfaceSource& source : recipe.sources) {
        const auto before = changed.contains(source.object) ? curveBefore(source.object) : nullptr;
        const ZrDbObjectPointer<ZrDbCurve> now(before ? source.object : ZrDbObjectId());
        if (now && source.role == zr::SurfaceSource::Path) {
            const zr::PathChange change = zr::keepSideOfPath(recipe, *before, *now);
            if (change == zr::PathChange::Unclear)
                return surface.stayBehind();
            isAny |= change == zr::PathChange::Followed;
        } else if (now && runAgainstEachOther(*before, *now)) {
            source.place = {}; // else a section that looks the same from its other end counts as turned
            isAny = true;
        }
    }
    if (isAny)
        std::ignore = surface.follow(recipe);
}

void settleSurface(ZrDbObjectId id, const std::set<ZrDbObjectId>& changed, const MoveOf& moveOf,
                   const CurveBefore& curveBefore)
{
    const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
    if (!surface || surface->recipe().kind == Recipe::None)
        return;
    if (surface->wasMoved()) {
        if (std::ranges::all_of(changed, [&](auto each) { return isMark(each, surface->recipe()); }))
            surface->waitForOutline();
    } else if (const auto move = moveOfAll(surface->recipe(), moveOf)) {
        std::ignore = surface->transformBy(*move);
    } else {
        takeAxisAlong(*surface, moveOf);
        takeAsTheyLie(*surface, changed, curveBefore);
    }
}
