#include "hatchfollowing/moved_pattern.h"

#include <algorithm>

#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "geometry/boxes.h"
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

using Outlines = std::vector<std::vector<ZrGePoint2d>>;

Outlines outlinesOf(const std::vector<ZrDbHatchLoop>& loops, double width)
{
    Outlines outlines;
    for (const ZrDbHatchLoop& loop : loops)
        if (loop.isOutline())
            outlines.push_back(loop.outline(width));
    return outlines;
}

constexpr std::size_t mostCorners = 40; // each is compared with each

// Each once, and none where there are too many.
std::vector<ZrGePoint2d> cornersOf(const Outlines& outlines, double width)
{
    std::vector<ZrGePoint2d> corners;
    for (const std::vector<ZrGePoint2d>& outline : outlines)
        for (const ZrGePoint2d& corner : outline) {
            if (std::ranges::none_of(
                    corners, [&](const ZrGePoint2d& each) { return each.distanceTo(corner) <= width; }))
                corners.push_back(corner);
            if (corners.size() > mostCorners)
                return {};
        }
    return corners;
}

bool isAnyOnEdge(const std::vector<ZrGePoint2d>& corners, const Outlines& outlines, double width)
{
    return std::ranges::any_of(corners, [&](const ZrGePoint2d& corner) {
        return std::ranges::any_of(outlines,
                                   [&](const auto& outline) { return zr::isOnEdge(outline, corner, width); });
    });
}

ZrGePoint2d middleOf(const std::vector<ZrGePoint2d>& corners)
{
    ZrGeBoundBlock2d box;
    for (const ZrGePoint2d& corner : corners)
        box.extend(corner);
    ZrGePoint2d min, max;
    box.getMinMaxPoints(min, max);
    return min + (max - min) / 2;
}

// All ways that lead from a corner to one of the others, from left to right.
class Ways
{
public:
    Ways(const std::vector<ZrGePoint2d>& before, const std::vector<ZrGePoint2d>& now)
    {
        for (const ZrGePoint2d& corner : before)
            for (const ZrGePoint2d& there : now)
                m_ways.push_back(there - corner);
        std::ranges::sort(m_ways, {}, &ZrGeVector2d::x);
    }

    std::size_t countOf(const ZrGeVector2d& way, double width) const
    {
        std::size_t count = 0;
        for (auto each = std::ranges::lower_bound(m_ways, way.x - width, {}, &ZrGeVector2d::x);
             each != m_ways.end() && each->x <= way.x + width; ++each)
            count += (*each - way).length() <= width;
        return count;
    }

private:
    std::vector<ZrGeVector2d> m_ways;
};

// Of a plan that was moved and changed at once, as an architect sends it: nothing is where it was, but at
// least half of the corners have gone the same way. Where others have gone another one, the corner leads at
// which the pattern begins. Where corners lie on the same walls still, these were moved along them, and the
// pattern runs on in the next room.
std::optional<ZrGeVector2d> wayOfMost(const Outlines& outlinesBefore, const Outlines& outlinesNow,
                                      ZrGePoint2d begin, double width)
{
    std::vector<ZrGePoint2d> before = cornersOf(outlinesBefore, width), now = cornersOf(outlinesNow, width);
    if (before.empty() || now.empty() || isAnyOnEdge(before, outlinesNow, width) ||
        isAnyOnEdge(now, outlinesBefore, width))
        return {};
    const Ways ways(before, now);
    const ZrGeVector2d wayOfMiddle = middleOf(now) - middleOf(before);
    std::ranges::sort(before, {}, [&](const ZrGePoint2d& corner) { return corner.distanceTo(begin); });
    for (const ZrGePoint2d& corner : before) {
        // The left end of a room hasn't become its right one.
        std::ranges::sort(now, {},
                          [&](const ZrGePoint2d& there) { return there.distanceTo(corner + wayOfMiddle); });
        for (const ZrGePoint2d& there : now)
            if (2 * ways.countOf(there - corner, width) >= before.size())
                return there - corner;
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
            wayOfMost(outlinesOf(m_wanted, width), outlinesOf(now, width), hatch.originPoint(), width))
        movePatternAlone(hatch, toWorld * ZrGeMatrix3d::translation({way->x, way->y, 0}) * toWorld.inverse());
}
