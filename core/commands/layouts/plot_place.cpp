/*
 * Turns the origin in plot settings into a place on the paper and back, and finds the thickest pen
 * in the current space. Both directions take their turn from turnOf and apply its steps in
 * opposite order, so a change to one needs the matching change in the other. Millimetres become
 * paper units before the turn on the way there, and paper units become millimetres after it on the
 * way back.
 */
#include "layouts/plot_place.h"

#include <map>
#include <utility>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "variables/system_variables.h"
#include "viewports/paper_geometry.h"

using Settings = ZrDbPlotSettings;

namespace
{
// PLOTROTMODE: how the origin turns with the sheet.
struct Turn {
    bool swaps, fromRight, fromTop;
    double sign;
};

Turn turnOf(const Settings& settings)
{
    constexpr int likeLayouts = 2;
    const int mode = getSysVarInt(L"PLOTROTMODE");
    const auto rotation = settings.plotRotation();
    const bool countsFromEnd = mode == 0 || mode == likeLayouts;
    // Mode 0 never swaps, 1 never counts from an end, and 2 does both with the sign reversed: with
    // 10 free and an origin of 3 at a half turn it gives 10 - 3 = 7, where mode 0 gives 13.
    return {mode != 0 && isTurned(rotation),
            countsFromEnd && (rotation == Settings::kHalfTurn || rotation == Settings::kThreeQuarterTurn),
            countsFromEnd && (rotation == Settings::kHalfTurn || rotation == Settings::kQuarterTurn),
            mode == likeLayouts ? -1. : 1.};
}
} // namespace

ZrGePoint2d placeOnPaper(const Settings& settings, ZrGePoint2d left)
{
    const Turn turn = turnOf(settings);
    ZrGePoint2d place;
    settings.getPlotOrigin(place.x, place.y);
    place.x /= millimetresPerUnit(settings);
    place.y /= millimetresPerUnit(settings);
    if (turn.swaps)
        std::swap(place.x, place.y);
    return {turn.fromRight ? left.x + turn.sign * place.x : place.x,
            turn.fromTop ? left.y + turn.sign * place.y : place.y};
}

// Undoes placeOnPaper: place 7 with 10 free in mode 2 is -(7 - 10) = 3 again.
ZrGePoint2d originForPlace(const Settings& settings, ZrGePoint2d place, ZrGePoint2d left)
{
    const Turn turn = turnOf(settings);
    ZrGePoint2d origin(turn.fromRight ? turn.sign * (place.x - left.x) : place.x,
                       turn.fromTop ? turn.sign * (place.y - left.y) : place.y);
    if (turn.swaps)
        std::swap(origin.x, origin.y);
    return {origin.x * millimetresPerUnit(settings), origin.y * millimetresPerUnit(settings)};
}

double widestPen(const Settings& settings)
{
    constexpr double hundredths = 0.01;
    if (!settings.printLineweights())
        return 0;
    const int usual = getSysVarInt(L"LWDEFAULT");
    std::map<ZrDbObjectId, int> layers;
    const auto weightOf = [&](ZrDbObjectId id) {
        // Opens each layer once; one that can't be opened keeps the usual weight.
        const auto [known, isNew] = layers.try_emplace(id, usual);
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(isNew ? id : ZrDbObjectId()); layer)
            known->second = layer->lineWeight();
        return known->second;
    };
    // Starting here, an empty space gives LWDEFAULT, 25 becoming 0.25 mm, and nothing thinner is
    // returned.
    int widest = usual;
    ZrDbQuickSpaceIterator each;
    for (each.setSpace(curDwg->currentSpaceId()); each.currentStub(); each.nextStub())
        if (const ZrDbEntity* const entity = each.impEntity()) {
            const int own = entity->lineWeight();
            widest = std::max(widest, own == ZrDb::kWidthByLayer ? weightOf(entity->layerId()) : own);
        }
    return widest * hundredths;
}
