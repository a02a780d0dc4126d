/*
 * Decides whether an area found for a hatch is a piece of furniture drawn meanwhile rather than
 * the changed room. The size is compared first, then who bounds the new outline, then whether old
 * walls that still stand have been left. Edges answers the last two, as the share of a line that
 * lies on given objects.
 */
#include "hatchfollowing/later_furniture.h"

#include <algorithm>
#include <iterator>
#include <memory>

#include "database/ZrDbCurve.h"
#include "hatch/compared_areas.h"
#include "hatch/gone_edges.h"

namespace
{

class Edges
{
public:
    Edges(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, double width)
    {
        for (const ZrDbObjectId id : objects)
            m_edges.push_back(std::make_unique<EdgeNow>(id, normal, width));
    }
    double shareOn(const Outline& line) const
    {
        return shareOf(line, [this](ZrGePoint2d place) {
            return std::ranges::any_of(m_edges, [=](const auto& edge) { return edge->holds(place); });
        });
    }

private:
    std::vector<std::unique_ptr<EdgeNow>> m_edges;
};

// A side of the area that stands still, and no longer ends it anywhere.
bool leavesWallBeside(const Outline& found, const ZrDbHatchLoop& area, const Edges& walls, double width)
{
    // A side counts as still standing if more than half of it lies on the walls of today. It is
    // left if no part of it lies on the new outline.
    constexpr double most = 0.5;
    const IndexedOutline edge(found);
    for (std::size_t i = 0; i < area.count(); ++i) {
        const ZrDbHatchLoop::Curve piece = area.piece(i);
        const Outline side = piece ? thereAndBack(*piece, width) : Outline();
        if (!side.empty() && walls.shareOn(side) > most &&
            !isMoreThere(side, 0, [&](ZrGePoint2d place) { return edge.isOnEdge(place, width); }))
            return true;
    }
    return false;
}

} // namespace

bool isLaterFurniture(const std::vector<ZrDbHatchLoop>& found, const ZrDbImpHatch::Part& area,
                      const ZrDbObjectIdArray& later, const ZrGeVector3d& normal)
{
    constexpr double most = 0.5, all = 0.99;
    const double width = outlineWidth * sizeOf(area);
    const Outline outline = found.front().outline(width / 4);
    const ZrDbHatchLoop& before = area.loops.front();
    // Sharing more than half of the old area, it is the room itself: of 20, 11 are too many, 6 go
    // on to the tests below.
    if (sharedArea(outline, before.outline(width / 4)) > most * before.area())
        return false;
    ZrDbObjectIdArray drawn;
    for (const ZrDbObjectId id : found.front().sources)
        if (later.contains(id))
            drawn.append(id);
    // Either later objects close it nearly alone, or it has left a standing wall. Without later
    // sources the first share is 0.
    return Edges(drawn, normal, width).shareOn(outline) >= all ||
           leavesWallBeside(outline, before, Edges(before.sources, normal, width), width);
}
