#include "hatchfollowing/stretched_pattern.h"

#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatchfollowing/turned_outline.h"

namespace
{

void movePatternAlone(ZrDbHatch& hatch, const ZrGeMatrix3d& move)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const std::vector<ZrDbHatchLoop> loops = data.loops;
    const std::vector<ZrGePoint2d> seeds = data.seedPoints;
    if (hatch.transformBy(move) != Zorv::eOk)
        return;
    data.loops = loops;
    data.seedPoints = seeds;
}

std::optional<ZrGeMatrix3d> moveOfOutline(const ZrDbHatch& hatch, const HatchChange& change)
{
    return changesFor(hatch, change).moveOfAll(edgesOfOutline(hatch));
}
ZrGeMatrix3d inPlaneOf(const ZrDbHatch& hatch, const ZrGeMatrix3d& move)
{
    const ZrGeMatrix3d toWorld = hatch.impHatch()->toWorld();
    return toWorld.inverse() * move * toWorld;
}

} // namespace

StretchedPattern::StretchedPattern(const ZrDbHatch& hatch, const HatchChange& change)
    : m_isMoved(change.isMoved), m_move(m_isMoved ? change.move : moveOfOutline(hatch, change)),
      m_wanted(hatch.impHatch()->loops)
{
    if (!m_isMoved && m_move)
        for (ZrDbHatchLoop& loop : m_wanted)
            loop.transformBy(inPlaneOf(hatch, *m_move));
}

void StretchedPattern::settle(ZrDbHatch& hatch) const
{
    if (m_move && haveSameOutlines(m_wanted, hatch.impHatch()->loops) != m_isMoved)
        movePatternAlone(hatch, m_isMoved ? m_move->inverse() : *m_move);
}
