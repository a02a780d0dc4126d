// What the middle grip of lofts, blends and patches offers besides moving them: how the skin leaves its
// sections and edges. Grips that change a size of a solid tell from where it counts, so that it can be typed.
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
constexpr int ruled = -1, closes = -2;
constexpr Choice ofLofts[] = {{Message::SkinIsRuled, ruled},
                              {Message::SkinIsSmooth, zr::LoftWishes::Smooth},
                              {Message::SkinSquareAtStart, zr::LoftWishes::AtStart},
                              {Message::SkinSquareAtEnd, zr::LoftWishes::AtEnd},
                              {Message::SkinSquareAtBoth, zr::LoftWishes::AtEnds},
                              {Message::SkinSquareToAll, zr::LoftWishes::AtAll},
                              {Message::SkinHasDraft, zr::LoftWishes::Draft},
                              {Message::SkinCloses, closes}};
constexpr unsigned ofEdges[] = {Message::SkinTouches, Message::SkinIsTangent, Message::SkinIsCurved};

std::vector<double> chosen(const std::vector<double>& numbers, std::size_t from, const Choice& choice)
{
    zr::LoftWishes wishes = zr::wishesOf(numbers, from);
    if (choice.normals == closes) {
        wishes.isClosed = !wishes.isClosed;
    } else {
        wishes.isRuled = choice.normals == ruled;
        wishes.normals = static_cast<zr::LoftWishes::Normals>(std::max(choice.normals, 0));
    }
    std::vector<double> all(numbers.begin(), numbers.begin() + static_cast<std::ptrdiff_t>(from));
    for (const double number : zr::numbersOf(wishes))
        all.push_back(number);
    if (all.size() < numbers.size()) // how it leaves edges
        all.insert(all.end(), numbers.begin() + static_cast<std::ptrdiff_t>(all.size()), numbers.end());
    return all;
}

template <class Names> std::vector<GripMode> modesOf(const Names& names)
{
    std::vector<GripMode> modes{{0, zr::databaseText(Message::SkinMoves)}};
    for (const auto& each : names) {
        GripMode& mode = modes.emplace_back();
        mode.id = static_cast<unsigned>(modes.size()) - 1;
        if constexpr (std::is_same_v<std::remove_cvref_t<decltype(each)>, Choice>)
            mode.name = zr::databaseText(each.name);
        else
            mode.name = zr::databaseText(each);
        mode.actsAtOnce = true;
    }
    return modes;
}

std::vector<GripMeasure> measured(const std::vector<zr::SizeHandle>& sizes, const ZrDbGripData& grip)
{
    if (grip.index < 1 || grip.index > static_cast<int>(sizes.size()))
        return {};
    const zr::SizeHandle& size = sizes[static_cast<std::size_t>(grip.index) - 1];
    return {{size.from, size.isRadius, true}};
}

struct SolidGrips : ZrDbMultiModesGripPE {
    SolidGrips() { ZrDb3dSolid::rxInit()->addX(ZrDbMultiModesGripPE::rxInit(), this); }

    std::vector<GripMode> gripModes(const ZrDbEntity& entity, const ZrDbGripData& grip) const override
    {
        const zr::Piece& history = static_cast<const ZrDb3dSolid&>(entity).history();
        const bool isLoft = grip.index == 0 && history && history.step->kind == zr::Step::Loft;
        return isLoft ? modesOf(ofLofts) : std::vector<GripMode>();
    }
    Status moveGrip(ZrDbEntity& entity, const ZrDbGripData&, unsigned mode,
                    const ZrGeVector3d&) const override
    {
        auto& solid = static_cast<ZrDb3dSolid&>(entity);
        const zr::Piece& loft = solid.history();
        if (mode == 0 || mode > std::size(ofLofts) || !loft)
            return Zorv::eBadArgument;
        return solid.setHistory(zr::movedPiece(
            zr::pieceOf(zr::Step::Loft, chosen(loft.step->sizes, 0, ofLofts[mode - 1]), loft.step->pieces),
            loft.place));
    }
    std::vector<GripMeasure> measures(const ZrDbEntity& entity, const ZrDbGripData& grip,
                                      unsigned) const override
    {
        return measured(static_cast<const ZrDb3dSolid&>(entity).sizeGrips(), grip);
    }
};

struct SurfaceGrips : ZrDbMultiModesGripPE {
    SurfaceGrips() { ZrDbSurface::rxInit()->addX(ZrDbMultiModesGripPE::rxInit(), this); }

    std::vector<GripMode> gripModes(const ZrDbEntity& entity, const ZrDbGripData& grip) const override
    {
        const zr::SurfaceRecipe::Kind kind = static_cast<const ZrDbSurface&>(entity).recipe().kind;
        if (grip.index != 0 && kind != zr::SurfaceRecipe::Blend)
            return {};
        switch (kind) {
        case zr::SurfaceRecipe::Lofted: return modesOf(ofLofts);
        case zr::SurfaceRecipe::OverEdges:
        case zr::SurfaceRecipe::Blend: return modesOf(ofEdges);
        default: return {};
        }
    }
    Status moveGrip(ZrDbEntity& entity, const ZrDbGripData& grip, unsigned mode,
                    const ZrGeVector3d&) const override
    {
        auto& surface = static_cast<ZrDbSurface&>(entity);
        zr::SurfaceRecipe recipe = surface.recipe();
        const bool isLoft = recipe.kind == zr::SurfaceRecipe::Lofted;
        if (mode == 0 || mode > (isLoft ? std::size(ofLofts) : std::size(ofEdges)))
            return Zorv::eBadArgument;
        if (isLoft)
            recipe.numbers = chosen(recipe.numbers, 1, ofLofts[mode - 1]);
        else
            for (std::size_t i = 0; i < recipe.numbers.size(); i += 2) // of a blend at both ends, or at that
                if (grip.index == 0 || i == 2 * (static_cast<std::size_t>(grip.index) - 1))
                    recipe.numbers[i] = mode - 1;
        return surface.setRecipe(recipe);
    }
    std::vector<GripMeasure> measures(const ZrDbEntity& entity, const ZrDbGripData& grip,
                                      unsigned) const override
    {
        return measured(zr::sizeHandles(static_cast<const ZrDbSurface&>(entity).recipe()), grip);
    }
};

const SolidGrips solidGrips;
const SurfaceGrips surfaceGrips;

} // namespace
