/*
 * Lets a surface follow when objects that it was made of have moved or changed. A surface that was
 * moved itself only has its unmoved sources put back; one whose sources all moved alike is
 * transformed as a whole. Otherwise its axis, its sources and its trims are settled in turn, and a
 * warning may follow. Each of these steps takes a fresh copy of the recipe and hands it back to
 * the surface if needed, so a later step builds on what an earlier one stored. moveOf gives an
 * object's move, or nothing.
 */
#include "surfaces/moved_sources.h"

#include <algorithm>
#include <tuple>
#include <vector>

#include "application/say.h"
#include "database/curve_joining.h"
#include "database/open_objects.h"
#include "geometry/curves3d.h"
#include "modeler/surface.h"
#include "surfaces/message_names.h"

using Recipe = zr::SurfaceRecipe;

// Sources come before cutters, as moveOfAll measures the others by the first. An object used twice
// is in the list twice.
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

// Goes by the first source with this object; a mere cutter is no mark.
static bool isMark(ZrDbObjectId object, const Recipe& recipe)
{
    const auto source = std::ranges::find(recipe.sources, object, &zr::SurfaceSource::object);
    return source != recipe.sources.end() && source->isMark();
}

// Needs at least six numbers, a point and then a direction, as a revolved recipe has them.
static ZrGeLine3d axisOf(const std::vector<double>& turn)
{
    return {{turn[0], turn[1], turn[2]}, ZrGeVector3d(turn[3], turn[4], turn[5])};
}

// Whoever mirrors an outline about its axis has gone with that, whether he took it along or not.
static bool keepsAxis(const Recipe& recipe, const ZrGeMatrix3d& move)
{
    // The kind is tested first because only here are the numbers read as an axis. With the z axis,
    // a move by 5 along z keeps the line, one by 5 along x doesn't.
    return recipe.kind == Recipe::Revolved &&
           axisOf(zr::movedRecipe({recipe.kind, recipe.numbers, {}}, move).numbers)
               .isColinearTo(axisOf(recipe.numbers));
}

static std::optional<ZrGeMatrix3d> moveOfAll(const Recipe& recipe, const std::set<ZrDbObjectId>& changed,
                                             const MoveOf& moveOf)
{
    const bool isLed =
        recipe.kind == Recipe::Revolved || recipe.kind == Recipe::Swept || recipe.kind == Recipe::Lofted;
    std::vector<ZrDbObjectId> objects = madeOf(recipe);
    // The first object's move is the candidate for all; if it has none, the surface can't go as a
    // whole.
    const std::optional<ZrGeMatrix3d> move =
        isLed && !objects.empty() ? moveOf(objects.front()) : std::nullopt;
    if (!move)
        return {};
    const bool isOnAxis = keepsAxis(recipe, *move);
    // An axis line that wasn't changed needn't have moved when the move leaves the axis where it
    // is.
    if (isOnAxis)
        std::erase_if(objects,
                      [&](ZrDbObjectId each) { return isMark(each, recipe) && !changed.contains(each); });
    // A single object always moves "together" with itself, which proves nothing about the whole.
    // Such a surface is left to the single steps, unless the axis was kept.
    if (!isOnAxis && std::ranges::count(objects, objects.front()) == std::ssize(objects))
        return {};
    // Cutters count as well: if the outline moved by 5 and a cutting curve stayed, there is no
    // common move.
    const bool haveGoneTogether = std::ranges::all_of(objects, [&](ZrDbObjectId each) {
        const auto own = moveOf(each);
        return own && own->isEqualTo(*move);
    });
    return haveGoneTogether ? move : std::nullopt;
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
    // A negative determinant means mirrored; a second mirroring turns the flag back.
    recipe.isTurnedOver ^= move->det() < 0;
    // If the axis still lies on the same line, the copy is dropped, and the flipped flag with it.
    if (!axisOf(recipe.numbers).isColinearTo(axisOf(before)))
        std::ignore = surface.follow(recipe);
}

// With which the surface goes. Nothing: it has none, or that stays or has another form.
static std::optional<ZrGeMatrix3d> moveOfPath(const Recipe& recipe, const MoveOf& moveOf)
{
    // The path is used without a test for the end of the list, so goesWithPath may only hold for
    // recipes that have one.
    const auto path = std::ranges::find(recipe.sources, zr::SurfaceSource::Path, &zr::SurfaceSource::role);
    return zr::goesWithPath(recipe) ? moveOf(path->object) : std::nullopt;
}

// A surface that was moved with its path took its section along, though that may have stayed.
static void leaveSection(ZrDbSurface& surface, const std::set<ZrDbObjectId>& changed, const MoveOf& moveOf)
{
    Recipe recipe = surface.recipe();
    const std::optional<ZrGeMatrix3d> move = moveOfPath(recipe, moveOf);
    if (!move)
        return;
    // Undoes the surface's move for sources that stayed: if it went 5 along x with its path, an
    // unchanged section gets 5 back the other way.
    for (zr::SurfaceSource& source : recipe.sources)
        if (!changed.contains(source.object))
            source.move = move->inverse() * source.move;
    surface.takeMoves(recipe);
}

// What SLICE cut off stays away, and so does what curves cut off that have moved together with the surface.
static zr::GoesAlong cutsThatMove(const ZrGeMatrix3d& move, const MoveOf& moveOf)
{
    // Holds both arguments by reference, so the result must not outlive them. A trim with ends or
    // a radius never goes along; one without cutters does, as all_of is true for an empty list.
    return [&](const zr::SurfaceTrim& trim) {
        const bool isCut = trim.ends.empty() && trim.radius == 0;
        return isCut && std::ranges::all_of(trim.cutters, [&](const zr::SurfaceTrim::Cutter& cutter) {
                   const std::optional<ZrGeMatrix3d> own = moveOf(cutter.object);
                   return own && own->isEqualTo(move);
               });
    };
}

// A path takes the surface along. Else they run the other way where they were, or a path opens or closes.
static void takeAsTheyLie(ZrDbSurface& surface, const std::set<ZrDbObjectId>& changed, const MoveOf& moveOf,
                          const CurveBefore& curveBefore)
{
    Recipe recipe = surface.recipe();
    const std::optional<ZrGeMatrix3d> withPath = moveOfPath(recipe, moveOf);
    // Stays the identity without a moved path, and is then not used.
    const ZrGeMatrix3d along = withPath ? zr::moveWithPath(recipe, *withPath) : ZrGeMatrix3d();
    bool isAny = false;
    for (zr::SurfaceSource& source : recipe.sources) {
        if (!changed.contains(source.object))
            continue;
        const auto before = curveBefore(source.object);
        // Opens nothing unless the earlier curve is known, so where now is set, before can be used
        // too.
        const ZrDbObjectPointer<ZrDbCurve> now(before ? source.object : ZrDbObjectId());
        if (const std::optional<ZrGeMatrix3d> move = moveOf(source.object)) {
            // A source that moved just as the path did goes where the path takes the surface. For
            // others moveApart decides, and where it gives nothing, only the start of the curve is
            // kept.
            const bool goesAlong = withPath && move->isEqualTo(*withPath);
            if (const auto elsewhere = goesAlong ? along : zr::moveApart(recipe, source, *move)) {
                zr::moveSource(recipe, source, *elsewhere, cutsThatMove(*move, moveOf));
                isAny = true;
            } else if (before) {
                isAny |= zr::keepStartOfMoved(recipe, source, *before, *move);
            }
        } else if (now && source.role == zr::SurfaceSource::Path) {
            const zr::PathChange change = zr::keepSideOfPath(recipe, *before, *now);
            // Gives up on the whole surface. What the loop has changed so far was in the copy and
            // is lost with it.
            if (change == zr::PathChange::Unclear)
                return surface.stayBehind();
            isAny |= change == zr::PathChange::Followed;
        } else if (now && runAgainstEachOther(*before, *now)) {
            source.place = {}; // else a section that looks the same from its other end counts as turned
            // The section has to be reversed in the recipe as well; other curves only lose their
            // stored place.
            if (source.role == zr::SurfaceSource::Section)
                zr::reverseSection(recipe);
            isAny = true;
        }
    }
    // Without a change the surface isn't made anew.
    if (isAny)
        std::ignore = surface.follow(recipe);
}

// How all that it was made of has moved together.
static std::optional<ZrGeMatrix3d> moveOfSources(const Recipe& recipe, const MoveOf& moveOf)
{
    // Stays empty if there are no sources but marks, and so gives no move. Two sections that both
    // moved by 5 give that move; if one stayed, there is none.
    std::optional<ZrGeMatrix3d> move;
    for (const zr::SurfaceSource& source : recipe.sources) {
        if (source.isMark())
            continue;
        const std::optional<ZrGeMatrix3d> own = moveOf(source.object);
        if (!own || (move && !own->isEqualTo(*move)))
            return {};
        move = own;
    }
    return move;
}

// Also those of surfaces that were made of this one, such as the inner face of a wall.
static void takeTrimsAlong(ZrDbSurface& surface, const MoveOf& moveOf)
{
    Recipe recipe = surface.recipe();
    const std::optional<ZrGeMatrix3d> move = moveOfSources(recipe, moveOf);
    if (!move || recipe.kind == Recipe::Swept)
        return;
    // Changes the trims in the recipe and tells how the surface itself moves, which the surfaces
    // made of it need below.
    const ZrGeMatrix3d ownMove = zr::takeTrimsAlong(recipe, *move, cutsThatMove(*move, moveOf));
    if (!recipe.trims.empty())
        surface.takeMoves(recipe);
    // To its dependents this surface counts as a source that has moved, though moveOf needn't know
    // of it.
    const MoveOf withThis = [&](ZrDbObjectId id) {
        return id == surface.objectId() ? std::optional(ownMove) : moveOf(id);
    };
    // Goes through a copy of the list, as the surfaces in it are opened and changed on the way.
    // Those that were moved themselves are passed over, and the rest hand the move on to their own
    // dependents.
    for (const ZrDbObjectId id : ZrDbObjectIdArray(surface.reactors())) {
        const ZrDbObjectPointer<ZrDbSurface> other(id, ZrDb::kForWrite);
        if (other && !other->wasMoved() &&
            std::ranges::count(other->recipe().sources, surface.objectId(), &zr::SurfaceSource::object))
            takeTrimsAlong(*other.object(), withThis);
    }
}

// A section that was mirrored alone may mean that, or that its path comes next.
static void tellOfOtherSide(const ZrDbSurface& surface, const std::set<ZrDbObjectId>& changed,
                            const MoveOf& moveOf)
{
    constexpr double near = 1e-3;
    Recipe recipe = surface.recipe();
    const bool isMirrored = std::ranges::any_of(recipe.sources, [&](const zr::SurfaceSource& source) {
        const auto move = source.role == zr::SurfaceSource::Section ? moveOf(source.object) : std::nullopt;
        return move && move->det() < 0;
    });
    const bool staysPath = std::ranges::any_of(recipe.sources, [&](const zr::SurfaceSource& source) {
        return source.role == zr::SurfaceSource::Path && !changed.contains(source.object);
    });
    // All must hold: a mirrored section, a path that stayed, and a surface beside that path. Only
    // then is the shape made.
    if (!zr::liesBesidePath(recipe) || !isMirrored || !staysPath || !zr::findPlaces(recipe))
        return;
    // Made only to compare; the surface keeps the shape that it has.
    const zr::SharedShape now = zr::shapeOf(recipe, surface.objectId()).shape;
    if (!now || surface.isNull())
        return;
    const ZrDbExtents &is = now->box(), &was = surface.shape()->box();
    // Compares the boxes by their corners. If the lowest one goes from 0 to -2 along x, that is 2
    // and gets told; a shape that fills the same box again isn't noticed.
    if (std::max(is.minPoint().distanceTo(was.minPoint()), is.maxPoint().distanceTo(was.maxPoint())) > near)
        sayLoss(Message::SurfaceChangesSide);
}

void settleSurface(ZrDbObjectId id, const std::set<ZrDbObjectId>& changed, const MoveOf& moveOf,
                   const CurveBefore& curveBefore)
{
    const ZrDbObjectPointer<ZrDbSurface> surface(id, ZrDb::kForWrite);
    if (!surface || surface->recipe().kind == Recipe::None)
        return;
    if (surface->wasMoved()) {
        // If nothing but marks has changed, the outline may still be on its way.
        if (std::ranges::all_of(changed, [&](auto each) { return isMark(each, surface->recipe()); }))
            surface->waitForOutline();
        leaveSection(*surface, changed, moveOf);
    } else if (const auto move = moveOfAll(surface->recipe(), changed, moveOf)) {
        // Takes everything along at once, so none of the steps below may follow, or the move would
        // count twice.
        std::ignore = surface->transformBy(*move);
    } else {
        // The order matters: the sources are placed against the new axis, the trims after them,
        // and the last step compares with what came of it all.
        takeAxisAlong(*surface, moveOf);
        takeAsTheyLie(*surface, changed, moveOf, curveBefore);
        takeTrimsAlong(*surface, moveOf);
        tellOfOtherSide(*surface, changed, moveOf);
    }
}

// Only tells the move and changes nothing. A move common to all sources but marks comes first,
// else what the path alone would do; an id that is no surface has an empty recipe.
std::optional<ZrGeMatrix3d> moveWithSources(ZrDbObjectId id, const MoveOf& moveOf)
{
    const ZrDbObjectPointer<ZrDbSurface> surface(id);
    const Recipe recipe = surface ? surface->recipe() : Recipe();
    if (const std::optional<ZrGeMatrix3d> move = moveOfSources(recipe, moveOf))
        return move;
    const std::optional<ZrGeMatrix3d> withPath = moveOfPath(recipe, moveOf);
    return withPath ? std::optional(zr::moveWithPath(recipe, *withPath)) : std::nullopt;
}
