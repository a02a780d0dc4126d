#include "hatchfollowing/moved_pattern.h"

#include <algorithm>

#include "database/ZrDbImpHatch.h"
#include "geometry/classic_vectors.h"
#include "hatch/compared_areas.h"
#include "hatchfollowing/turned_outline.h"

namespace
{

void movePatternAlone(ZrDbHatch& hatch, const ZrGeMatrix3d& move)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const double elevation = hatch.elevation(); // the boundary has told it
    const std::vector<ZrDbHatchLoop> loops = data.loops;
    const std::vector<ZrGePoint2d> seeds = data.seedPoints;
    if (hatch.transformBy(move) != Zorv::eOk)
        return;
    data.loops = loops;
    data.seedPoints = seeds;
    hatch.setElevation(elevation);
}

// Tiles of a room that is made larger, or laid into another plane, stay as they are.
bool keepsPattern(const ZrGeMatrix3d& move, const ZrGeVector3d& normal)
{
    return move.isUniScaledOrtho() && fuzzeq(move.scale(), 1) && (move * normal).isEqualTo(normal);
}

std::optional<ZrGeMatrix3d> moveOfOutline(const ZrDbHatch& hatch, const HatchChange& change)
{
    const auto move = changesFor(hatch, change).moveOfAll(edgesOfOutline(hatch));
    return move && keepsPattern(*move, hatch.normal()) ? move : std::nullopt;
}
ZrGeMatrix3d inPlaneOf(const ZrDbHatch& hatch, const ZrGeMatrix3d& move)
{
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    return toWorld.inverse() * move * toWorld;
}

std::vector<ZrGePoint2d> cornersOf(const std::vector<ZrDbHatchLoop>& loops, double width)
{
    std::vector<ZrGePoint2d> corners;
    for (const ZrDbHatchLoop& loop : loops)
        if (loop.isOutline())
            for (const ZrGePoint2d& corner : loop.outline(width))
                if (corners.empty() || corner.distanceTo(corners.back()) > width)
                    corners.push_back(corner);
    return corners;
}

// Of a plan that was moved and changed at once, as an architect sends it: nothing is where it was, but at
// least half of the corners have gone the same way. Where others have gone another one, the corner leads at
// which the pattern begins.
std::optional<ZrGeVector2d> wayOfMost(std::vector<ZrGePoint2d> before, const std::vector<ZrGePoint2d>& now,
                                      ZrGePoint2d begin, double width)
{
    constexpr std::ptrdiff_t most = 40; // each is compared with each
    const auto isThere = [&](const ZrGePoint2d& place) {
        return std::ranges::any_of(now,
                                   [&](const ZrGePoint2d& each) { return each.distanceTo(place) <= width; });
    };
    if (std::max(std::ssize(before), std::ssize(now)) > most || std::ranges::any_of(before, isThere))
        return {};
    std::ranges::sort(before, {}, [&](const ZrGePoint2d& corner) { return corner.distanceTo(begin); });
    for (const ZrGePoint2d& corner : before)
        for (const ZrGePoint2d& there : now) {
            const ZrGeVector2d way = there - corner;
            const auto isThereNow = [&](const ZrGePoint2d& each) { return isThere(each + way); };
            if (2 * std::ranges::count_if(before, isThereNow) >= std::ssize(before))
                return way;
        }
    return {};
}

} // namespace

MovedPattern::MovedPattern(const ZrDbHatch& hatch, const HatchChange& change)
    : m_isMoved(change.isMoved), m_move(m_isMoved ? change.move : moveOfOutline(hatch, change)),
      m_wanted(hatch.impHatch()->loops)
{
    if (!m_isMoved && m_move)
        for (ZrDbHatchLoop& loop : m_wanted)
            loop.transformBy(inPlaneOf(hatch, *m_move));
}

void MovedPattern::settle(ZrDbHatch& hatch) const
{
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    if (m_move) {
        if (haveSameOutlines(m_wanted, now) != m_isMoved)
            movePatternAlone(hatch, m_isMoved ? m_move->inverse() : *m_move);
        return;
    }
    const double width = outlineWidth * sizeOf({m_wanted, {}});
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    if (const auto way =
            wayOfMost(cornersOf(m_wanted, width), cornersOf(now, width), hatch.originPoint(), width))
        movePatternAlone(hatch, toWorld * ZrGeMatrix3d::translation({way->x, way->y, 0}) * toWorld.inverse());
}
