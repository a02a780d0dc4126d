/*
 * Finds the way the contents of a block have gone by comparing the boxes of its pieces before and
 * after. wayBetween takes two candidates, from the lowest and the highest corner of the whole, and
 * countMoved tells how many former pieces each of them explains, set against staying put. mayHold
 * stands apart and only searches the drawing's class table.
 */
#include "text/moved_blocks.h"

#include <algorithm>
#include <utility>

#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpDatabase.h"

namespace
{
constexpr double blur = 1e-6;
constexpr int mostPieces = 5000; // else a plan of a town takes too long

double leftOf(const ZrDbExtents& box)
{
    return box.minPoint().x;
}
} // namespace

bool mayHold(const ZrDbDatabase& drawing, const ZrRxClass* kind)
{
    const ZrDbImpDatabase& imp = *drawing.imp();
    // Compared by identity, so a class derived from this kind doesn't count as a match.
    for (std::uint32_t i = 0; i < imp.classCount(); ++i)
        if (imp.classAt(i) == kind)
            return true;
    return false;
}

// Of the former ones, those that have one of their kind and size there now.
static std::ptrdiff_t countMoved(const std::vector<PieceOfBlock>& before,
                                 const std::vector<PieceOfBlock>& now, const ZrGeVector3d& way)
{
    return std::ranges::count_if(before, [&](const PieceOfBlock& piece) {
        const ZrGePoint3d low = piece.box.minPoint() + way, high = piece.box.maxPoint() + way;
        const auto isThere = [&](const PieceOfBlock& each) {
            return each.kind == piece.kind && each.box.minPoint().distanceTo(low) <= blur &&
                   each.box.maxPoint().distanceTo(high) <= blur;
        };
        const auto left = [](const PieceOfBlock& each) { return leftOf(each.box); };
        // Only those whose left edge is within blur are looked at, which needs now sorted by
        // leftOf, as wayBetween does.
        return std::any_of(std::ranges::lower_bound(now, low.x - blur, {}, left),
                           std::ranges::upper_bound(now, low.x + blur, {}, left), isThere);
    });
}

std::optional<WayOfBlock> wayBetween(const std::vector<PieceOfBlock>& before, std::vector<PieceOfBlock> now)
{
    if (std::max(std::ssize(before), std::ssize(now)) > mostPieces)
        return {};
    std::ranges::sort(now, {}, [](const PieceOfBlock& each) { return leftOf(each.box); });
    ZrDbExtents all, allNow;
    for (const PieceOfBlock& each : before)
        all.grow(each.box);
    for (const PieceOfBlock& each : now)
        allNow.grow(each.box);
    if (!all.isValid() || !allNow.isValid())
        return {};
    const ZrGeVector3d low = allNow.minPoint() - all.minPoint(), high = allNow.maxPoint() - all.maxPoint();
    std::optional<WayOfBlock> best;
    // Staying sets the mark, and a way has to beat it: ten rooms in a row, each 4 wide and all
    // moved by 4, match nine times where they stood and ten times along that way.
    std::ptrdiff_t most = countMoved(before, now, {});
    for (const ZrGeVector3d& way : {low, high})
        if (const std::ptrdiff_t moved = countMoved(before, now, way); moved > most) {
            best = {way, (high - low).length() > blur};
            most = moved;
        }
    return best;
}
