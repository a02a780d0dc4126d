/*
 * Finds objects that a hatch has grown over since its earlier outline, and traces its areas again
 * with these as boundaries. Places sampled on each object are tested against the areas before and
 * now, with a tolerance that follows the size of the area. The new outline is accepted only if it
 * keeps nearly all of what was filled before and does not run out of the present area.
 */
#include "hatch/reached_objects.h"

#include <algorithm>
#include <functional>
#include <iterator>

#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatch/objects_around.h"

namespace
{

// Inside, not on an edge.
class Filled
{
public:
    Filled(const std::vector<ZrDbHatchLoop>& loops, double width) : m_places(loops, width / 4), m_width(width)
    {
    }
    // The band of `width` along the outline is left out, so objects that merely touch the edge
    // don't count as inside.
    bool operator()(ZrGePoint2d place) const { return m_places.holds(place) && !ends(place); }
    bool ends(ZrGePoint2d place) const { return m_places.ends(place, m_width); }

private:
    const FilledPlaces m_places;
    const double m_width;
};

constexpr double little = 0.02; // of an object's edges

// The slightest share of one outline is enough. Round text is passed over.
template <class IsThere> bool hasEdgeWhere(const IsThere& isThere, const std::vector<ZrDbHatchLoop>& loops)
{
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& loop) {
        const double fineness = outlineWidth / 4 * sizeOf({{loop}, {}});
        return !loop.isRoundText() && shareOf(loop.outline(fineness), isThere) > 0;
    });
}

} // namespace

bool stoodWithin(const std::vector<ZrDbHatchLoop>& area, ZrDbObjectId id, const ZrGeVector3d& normal)
{
    const Filled filled(area, outlineWidth * sizeOf({area, {}}));
    const std::vector<ZrGePoint2d> places = placesSeenOn(id, normal);
    // Of 100 places, 3 must be inside, as 2 are not more than the limit. An object without places
    // gives 0 > 0, which is false.
    return static_cast<double>(std::ranges::count_if(places, std::cref(filled))) >
           little * static_cast<double>(places.size());
}

// What bounds the hatch already, or has itself changed, is not something that the hatch has newly
// reached.
static bool mayBeReached(ZrDbObjectId id, const ZrDbObjectIdArray& boundary, const LaterObjects& later)
{
    return mayBound(*id.objectClass()) && !boundary.contains(id) && !later.haveChanged(id);
}

ZrDbObjectIdArray objectsReached(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                                 const LaterObjects& later)
{
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    const double width = outlineWidth * sizeOf({now, {}});
    const Filled filled(now, width), filledBefore(before, width);
    // The algorithms copy their predicates, so references are handed to them.
    const auto isFilled = std::cref(filled), wasFilled = std::cref(filledBefore); // they are large
    ZrDbObjectIdArray reached, boundary;
    const auto isGained = [&](ZrGePoint2d place) {
        return !filledBefore(place) && !filledBefore.ends(place);
    };
    // Growth shows in an old edge that now lies inside, or a new edge that lies outside what was
    // filled. Testing this first spares the search through objects.
    if (!hasEdgeWhere(isFilled, before) && !hasEdgeWhere(isGained, now))
        return reached; // it has grown nowhere
    hatch.getAssocObjIds(boundary);
    for (const ZrDbObjectId id : objectsBounding(hatch)) {
        if (!mayBeReached(id, boundary, later))
            continue;
        const std::vector<ZrGePoint2d> places = placesSeenOn(id, hatch.normal());
        const double most = little * static_cast<double>(places.size());
        // With 100 places, at least 3 lie inside now and at most 2 did before. An object that
        // already stood in the area is thus not reported.
        if (std::ranges::count_if(places, isFilled) > most &&
            std::ranges::count_if(places, wasFilled) <= most)
            reached.append(id);
    }
    return reached;
}

constexpr double nearlyAll = 0.95; // what was reached may lie a little in what was filled before

// Both are measured by what they share with the earlier area: if `others` covers 100 of it, `some`
// must cover at least 95.
bool keepsAsMuch(const std::vector<ZrDbHatchLoop>& some, const std::vector<ZrDbHatchLoop>& others,
                 const std::vector<ZrDbHatchLoop>& before)
{
    return areaInBoth(before, some) >= nearlyAll * areaInBoth(before, others);
}

// All or nothing: the loops are replaced after the last part has succeeded, so false leaves the
// hatch as it was.
bool leaveOutReached(ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                     const ZrDbObjectIdArray& reached)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    ZrDbObjectIdArray objects;
    hatch.getAssocObjIds(objects);
    objects.append(reached);
    std::vector<ZrDbHatchLoop> all;
    const std::vector<ZrDbImpHatch::Part> parts = data.parts();
    for (const ZrDbImpHatch::Part& part : parts) {
        if (part.seedPoints.empty())
            return false;
        TracedArea traced = traceAgain(hatch, objects, part.seedPoints.front(), sizeOf(part));
        if (traced.result != TraceResult::Found)
            return false;
        std::vector<ZrDbHatchLoop> area = hatchLoops(std::move(traced.loops));
        // The second test wants the new area to lie within the old part: if it measures 100 and
        // shares 94 with the part, it is refused.
        if (!keepsAsMuch(area, part.loops, before) ||
            areaInBoth(part.loops, area) < nearlyAll * filledArea(area)) // it has run out
            return false;
        // The style is applied to each part by itself, before its loops are joined with those of
        // the others.
        if (parts.size() > 1)
            area = loopsBesideOthers(std::move(area), hatch.hatchStyle());
        std::ranges::move(area, std::back_inserter(all));
    }
    data.loops = std::move(all);
    return true;
}
