// What the middle grip of lofts, blends and patches offers besides moving them: how the skin leaves its
// sections and edges. Grips that change a size of a solid tell from where it counts, so that it can be typed.
#include <algorithm>

#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/ZrDbMultiModesGripPE.h"
#include "modeler/surface.h"

using Status = Zorv::ErrorStatus;

namespace
{

struct Choice {
    unsigned name;
    int normals; // of lofts; ruled ones have none
};
// Below 0, to mark the choices that are no Normals. For ruled, chosen raises the number to 0
// before the cast.
constexpr int ruled = -1, closes = -2;
// The order gives the numbers of the modes: mode 3 is entry 2, square at the start. What gripModes
// offers and what moveGrip looks up agree only because both go by this table.
constexpr Choice ofLofts[] = {{Message::SkinIsRuled, ruled},
                              {Message::SkinIsSmooth, zr::LoftWishes::Smooth},
                              {Message::SkinSquareAtStart, zr::LoftWishes::AtStart},
                              {Message::SkinSquareAtEnd, zr::LoftWishes::AtEnd},
                              {Message::SkinSquareAtBoth, zr::LoftWishes::AtEnds},
                              {Message::SkinSquareToAll, zr::LoftWishes::AtAll},
                              {Message::SkinHasDraft, zr::LoftWishes::Draft},
                              {Message::SkinCloses, closes}};
// The position is also the number that is stored for an edge: 0 touches, 1 is tangent, 2 is
// curved.
constexpr unsigned ofEdges[] = {Message::SkinTouches, Message::SkinIsTangent, Message::SkinIsCurved};

std::vector<double> chosen(const std::vector<double>& numbers, std::size_t from, const Choice& choice)
{
    // The wishes begin at from: 0 in the sizes of a solid, 1 in the numbers of a surface. What
    // stands before them is copied unchanged below, so there have to be at least that many
    // numbers.
    zr::LoftWishes wishes = zr::wishesOf(numbers, from);
    if (choice.normals == closes) {
        // Closing is a switch of its own and leaves the rest alone, while the other choices
        // replace each other and leave the closing as it is.
        wishes.isClosed = !wishes.isClosed;
    } else {
        wishes.isRuled = choice.normals == ruled;
        wishes.normals = static_cast<zr::LoftWishes::Normals>(std::max(choice.normals, 0));
    }
    std::vector<double> all(numbers.begin(), numbers.begin() + static_cast<std::ptrdiff_t>(from));
    for (const double number : zr::numbersOf(wishes))
        all.push_back(number);
    // With from 1 and four numbers of wishes, all has 5; of 7 old numbers the last two are then
    // added again.
    if (all.size() < numbers.size()) // how it leaves edges
        all.insert(all.end(), numbers.begin() + static_cast<std::ptrdiff_t>(all.size()), numbers.end());
    return all;
}

std::vector<GripMode> withMove()
{
    // Mode 0 is the plain move, so the choices begin with 1.
    return {{0, zr::databaseText(Message::SkinMoves)}};
}

void add(std::vector<GripMode>& modes, unsigned name, bool isInForce)
{
    // The number of modes so far is the next id. That is why the order of the calls has to follow
    // the tables.
    const auto id = static_cast<unsigned>(modes.size());
    modes.push_back({.id = id, .name = zr::databaseText(name), .actsAtOnce = true, .isInForce = isInForce});
}

std::vector<GripMode> waysOfLoft(const std::vector<double>& numbers, std::size_t from)
{
    std::vector<GripMode> modes = withMove();
    const zr::LoftWishes now = zr::wishesOf(numbers, from);
    // Closed can be in force together with one of the others. A ruled loft shows none of the
    // normals, whatever number is stored for them.
    for (const Choice& each : ofLofts)
        add(modes, each.name,
            each.normals == closes  ? now.isClosed
            : each.normals == ruled ? now.isRuled
                                    : !now.isRuled && each.normals == now.normals);
    return modes;
}

// None is in force where the edges have several.
std::vector<GripMode> waysAtEdges(const std::vector<double>& all, const std::vector<std::size_t>& numbers)
{
    // A grip without such numbers gets no list at all, not even the move.
    if (numbers.empty())
        return {};
    std::vector<GripMode> modes = withMove();
    const auto at = [&](std::size_t number) { // those of nets are left out as long as all are 0
        return number < all.size() ? all[number] : 0;
    };
    for (std::size_t i = 0; i < std::size(ofEdges); ++i)
        add(modes, ofEdges[i], std::ranges::all_of(numbers, [&](std::size_t number) {
                return at(number) == static_cast<double>(i);
            }));
    return modes;
}

std::vector<GripMeasure> measured(const std::vector<zr::SizeHandle>& sizes, const ZrDbGripData& grip)
{
    // Grip 0 is the middle of the body, so grip 3 belongs to sizes[2].
    if (grip.index < 1 || grip.index > static_cast<int>(sizes.size()))
        return {};
    const zr::SizeHandle& size = sizes[static_cast<std::size_t>(grip.index) - 1];
    // A handle that sits on the point it is measured from gives no direction.
    if (size.at == size.from)
        return {};
    return {{size.from, size.isRadius, true}};
}

// Offers the modes only where the last step of the history is a loft. The constructor registers
// the object itself with the class, so it has to last as long as the class is used.
struct SolidGrips : ZrDbMultiModesGripPE {
    SolidGrips() { ZrDb3dSolid::rxInit()->addX(ZrDbMultiModesGripPE::rxInit(), this); }

    std::vector<GripMode> gripModes(const ZrDbEntity& entity, const ZrDbGripData& grip) const override
    {
        const zr::Piece& history = static_cast<const ZrDb3dSolid&>(entity).history();
        if (!history || history.step->kind != zr::Step::Loft)
            return {};
        // The middle grip is for the loft as a whole, the others for the edges at one handle.
        return grip.index == 0 ? waysOfLoft(history.step->sizes, 0)
                               : waysAtEdges(history.step->sizes, zr::smoothnessAt(history, grip.index - 1));
    }
    Status moveGrip(ZrDbEntity& entity, const ZrDbGripData& grip, unsigned mode,
                    const ZrGeVector3d&) const override
    {
        auto& solid = static_cast<ZrDb3dSolid&>(entity);
        const zr::Piece& loft = solid.history();
        const bool isWhole = grip.index == 0;
        // Mode 0 is refused, as moving is not done here. The highest mode depends on which of the
        // two tables the grip offers.
        if (mode == 0 || mode > (isWhole ? std::size(ofLofts) : std::size(ofEdges)) || !loft)
            return Zorv::eBadArgument;
        // A copy is changed; the solid gets a new piece made from it.
        std::vector<double> sizes =
            isWhole ? chosen(loft.step->sizes, 0, ofLofts[mode - 1]) : loft.step->sizes;
        // Mode 2, tangent, is stored as 1.
        for (const std::size_t number : zr::smoothnessAt(loft, grip.index - 1))
            sizes[number] = mode - 1;
        // A piece made from its step alone doesn't know where the old one stood, so it is moved to
        // that place.
        return solid.changeHistory(
            zr::movedPiece(zr::pieceOf(zr::Step::Loft, std::move(sizes), loft.step->pieces), loft.place));
    }
    std::vector<GripMeasure> measures(const ZrDbEntity& entity, const ZrDbGripData& grip,
                                      unsigned) const override
    {
        // The sizes come in the order in which the solid adds its grips after the middle one.
        return measured(static_cast<const ZrDb3dSolid&>(entity).sizeGrips(), grip);
    }
};

bool hasWaysOfLoft(const zr::SurfaceRecipe& recipe, const ZrDbGripData& grip)
{
    return recipe.kind == zr::SurfaceRecipe::Lofted && grip.index == 0;
}

// Does for surfaces what SolidGrips does for solids, but by the recipe: it is copied, changed and
// set again as a whole.
struct SurfaceGrips : ZrDbMultiModesGripPE {
    SurfaceGrips() { ZrDbSurface::rxInit()->addX(ZrDbMultiModesGripPE::rxInit(), this); }

    std::vector<GripMode> gripModes(const ZrDbEntity& entity, const ZrDbGripData& grip) const override
    {
        const zr::SurfaceRecipe& recipe = static_cast<const ZrDbSurface&>(entity).recipe();
        if (hasWaysOfLoft(recipe, grip))
            return waysOfLoft(recipe.numbers, 1);
        return waysAtEdges(recipe.numbers, zr::smoothnessAt(recipe, grip.index - 1));
    }
    Status moveGrip(ZrDbEntity& entity, const ZrDbGripData& grip, unsigned mode,
                    const ZrGeVector3d&) const override
    {
        auto& surface = static_cast<ZrDbSurface&>(entity);
        zr::SurfaceRecipe recipe = surface.recipe();
        const bool isLoft = hasWaysOfLoft(recipe, grip);
        if (mode == 0 || mode > (isLoft ? std::size(ofLofts) : std::size(ofEdges)))
            return Zorv::eBadArgument;
        if (isLoft)
            recipe.numbers = chosen(recipe.numbers, 1, ofLofts[mode - 1]);
        else
            for (const std::size_t number : zr::smoothnessAt(recipe, grip.index - 1)) {
                // Numbers that were left out are filled up with 0, which is what waysAtEdges takes
                // them for. With 3 numbers and number 5 wanted the list grows to 6, and 3 and 4
                // become 0.
                recipe.numbers.resize(std::max(recipe.numbers.size(), number + 1));
                recipe.numbers[number] = mode - 1;
            }
        return surface.setRecipe(recipe);
    }
    std::vector<GripMeasure> measures(const ZrDbEntity& entity, const ZrDbGripData& grip,
                                      unsigned) const override
    {
        return measured(zr::sizeHandles(static_cast<const ZrDbSurface&>(entity).recipe()), grip);
    }
};

// Making these two registers them, so they stand at the level of the file and last until the
// program ends.
const SolidGrips solidGrips;
const SurfaceGrips surfaceGrips;

} // namespace
