#include "layouts/plot_place.h"

#include <utility>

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

ZrGePoint2d originForPlace(const Settings& settings, ZrGePoint2d place, ZrGePoint2d left)
{
    const Turn turn = turnOf(settings);
    ZrGePoint2d origin(turn.fromRight ? turn.sign * (place.x - left.x) : place.x,
                       turn.fromTop ? turn.sign * (place.y - left.y) : place.y);
    if (turn.swaps)
        std::swap(origin.x, origin.y);
    return {origin.x * millimetresPerUnit(settings), origin.y * millimetresPerUnit(settings)};
}
