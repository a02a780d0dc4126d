#include "hatchfollowing/whole_regions.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/curves3d.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "modeler/region.h"

using Loops = std::vector<ZrDbHatchLoop>;

static zr::FlatBox boxOf(const ZrDbHatchLoop& loop)
{
    zr::FlatBox box;
    loop.box().getMinMaxPoints(box.min, box.max);
    return box;
}

// All pieces of the region that it touches, with their holes. The region had the edges then.
static bool wereFilledWhole(const Loops& loops, const std::vector<std::unique_ptr<ZrGeCurve3d>>& edges,
                            const ZrGeMatrix3d& toPlane)
{
    zr::FlatBox box = boxOf(loops.front());
    double filled = 0, along = 0;
    for (const ZrDbHatchLoop& loop : loops) {
        box.extend(boxOf(loop));
        filled += loop.length();
    }
    const double width = outlineWidth * box.min.distanceTo(box.max);
    const FilledPlaces area(loops, width / 4);
    for (const auto& edge : edges) {
        const ZrGeInterval all = edge->interval();
        const ZrGePoint3d middle = toPlane * edge->evalPoint((all.lowerBound() + all.upperBound()) / 2);
        if (area.ends({middle.x, middle.y}, width))
            along += edge->length();
        else if (area.holds({middle.x, middle.y})) // a hole that the user has filled
            return false;
    }
    return std::fabs(along - filled) <= outlineWidth * filled;
}

static bool shareGround(const Loops& piece, const Loops& filled)
{
    constexpr double little = 1e-6;
    Loops near;
    std::ranges::copy_if(filled, std::back_inserter(near),
                         [box = boxOf(piece.front())](const auto& loop) { return boxOf(loop).meets(box); });
    return !near.empty() &&
           areaInBoth(piece, near) > little * std::min(piece.front().area(), filledArea(near));
}

ChangedBoundary followWholeRegions(ZrDbHatch& hatch, ChangedBoundary changed)
{
    Loops& loops = hatch.impHatch()->loops;
    std::erase_if(changed, [&](const auto& each) {
        const auto& [id, change] = each;
        const ZrDbObjectPointer<ZrDbRegion> region(change.edges ? id : ZrDbObjectId());
        const auto isOfRegion = [only = id](const ZrDbHatchLoop& loop) {
            return loop.sources.length() == 1 && loop.sources[0] == only;
        };
        Loops before, now;
        std::ranges::copy_if(loops, std::back_inserter(before), isOfRegion);
        if (!region || region->isNull() || before.empty() ||
            !wereFilledWhole(before, *change.edges, ZrGeMatrix3d::worldToPlane(hatch.normal())))
            return false;
        ZrDbHatch whole;
        whole.setNormal(hatch.normal());
        whole.setElevation(hatch.elevation());
        addLoopsOf({id}, whole);
        whole.impHatch()->markLoopRoles(); // else it would count as an island beside other areas
        for (ZrDbImpHatch::Part& piece : whole.impHatch()->parts())
            if (shareGround(piece.loops, before))
                std::ranges::move(piece.loops, std::back_inserter(now));
        if (now.empty() || (now.size() == before.size() && std::ssize(now) == whole.numLoops()))
            return false; // as any other object
        const bool isIsland = std::ranges::none_of(before, &ZrDbHatchLoop::isOutline);
        for (ZrDbHatchLoop& loop : now)
            if (isIsland)
                loop.type = before.front().type;
        std::erase_if(loops, isOfRegion);
        loops.insert(isIsland ? loops.end() : loops.begin(), now.begin(), now.end());
        return !isIsland;
    });
    return changed;
}

bool showsRegionsWhole(const ZrDbHatch& hatch, const ZrDbObjectIdArray& objects)
{
    constexpr double little = 1e-6; // beside each other: where they lie over each other, islands have a say
    double whole = 0;
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbRegion> region(id);
        double area = 0;
        if (!region || region->getArea(area) != Zorv::eOk)
            return false;
        whole += area;
    }
    return std::fabs(filledArea(hatch.impHatch()->loops) - whole) <= little * whole;
}
