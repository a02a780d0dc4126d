/*
 * Tells which objects a changed hatch area has come to hold, and can trace the area again around
 * them. objectsReached and objectsAlong share thoseHeldNow, which compares the places seen on
 * nearby objects with the old and the new fill; the second one first undoes the common move.
 * objectsCovered looks for former islands that are filled over now. leaveOutReached replaces the
 * loops if each part keeps nearly all it had, and otherwise leaves the hatch as it was.
 */
#include "hatchfollowing/reached_objects.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <optional>

#include "database/ZrDbHatch.h"
#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatch/objects_around.h"
#include "hatchfollowing/followed_areas.h"

namespace
{

// Inside, not on an edge.
class Filled
{
public:
    // The outlines are four times finer than the strip along the edges that doesn't count as
    // inside.
    Filled(const std::vector<ZrDbHatchLoop>& loops, double width) : m_places(loops, width / 4), m_width(width)
    {
    }
    bool operator()(ZrGePoint2d place) const { return m_places.holds(place) && !ends(place); }
    bool ends(ZrGePoint2d place) const { return m_places.ends(place, m_width); }
    // Lies on one of its edges, all along. Larger ones than the area may leave theirs between two corners.
    bool hasEdge(const ZrDbHatchLoop& loop, double fineness) const
    {
        // The fineness comes from the loop's size and own from the area's, so this refuses loops
        // larger than the area.
        const double own = m_width / 4;
        return fineness <= own && m_places.hasOutline(loop.outline(own), own);
    }

private:
    const FilledPlaces m_places;
    const double m_width;
};

constexpr double little = 0.02; // of an object's edges

// Nowhere on the edges of the other area. Of thousands of islands nearly all are still the same, and needn't
// be followed place by place.
template <class IsThere>
bool hasEdgeWhere(const IsThere& isThere, const std::vector<ZrDbHatchLoop>& loops, const Filled& other)
{
    // Loops that lie on the other area's edges are skipped before their places are tested one by
    // one.
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& loop) {
        const double fineness = outlineWidth / 4 * sizeOf({{loop}, {}});
        return !loop.isRoundText() && !other.hasEdge(loop, fineness) &&
               isMoreThere(loop.outline(fineness), 0, isThere);
    });
}

} // namespace

bool stoodWithin(const std::vector<ZrDbHatchLoop>& area, ZrDbObjectId id, const ZrGeVector3d& normal)
{
    // Of 200 places seen on the object more than 4 have to be inside. An object with no places
    // isn't within.
    const Filled filled(area, outlineWidth * sizeOf({area, {}}));
    const std::vector<ZrGePoint2d> places = placesSeenOn(id, normal);
    return static_cast<double>(std::ranges::count_if(places, std::cref(filled))) >
           little * static_cast<double>(places.size());
}

// Of what hasn't changed with its edges, or of what has come along by that move.
static ZrDbObjectIdArray thoseHeldNow(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                                      const LaterObjects& later, const std::optional<ZrGeMatrix3d>& along)
{
    // Without a seed point, or with islands ignored, nothing is looked for.
    if (hatch.numSeedPoints() == 0 || hatch.hatchStyle() == ZrDbHatch::kIgnore)
        return {};
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    const double width = outlineWidth * sizeOf({now, {}});
    const Filled filled(now, width), filledBefore(before, width);
    const auto isFilled = std::cref(filled); // it is large
    ZrDbObjectIdArray reached, boundary;
    // A place on the old edge is not inside by the first test, so it has to be excluded by itself.
    const auto isGained = [&](ZrGePoint2d place) {
        return !filledBefore(place) && !filledBefore.ends(place);
    };
    // Either an old edge lies inside the fill now, or a new edge lies where nothing was filled.
    // This is settled before the objects around are looked at.
    if (!hasEdgeWhere(isFilled, before, filled) && !hasEdgeWhere(isGained, now, filledBefore))
        return reached; // it has grown nowhere
    hatch.getAssocObjIds(boundary);
    // Read from the right: from the plane to the world, the move undone, and into the plane again.
    // After a move by (5,0) in the plane, the place (12,3) is looked up at (7,3). Without a move
    // it stays where it is.
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal()),
                       back = toPlane * along.value_or(ZrGeMatrix3d()).inverse() * toPlane.inverse();
    const auto hasStoodInside = [&](ZrGePoint2d place) {
        const ZrGePoint3d there = back * ZrGePoint3d(place.x, place.y, 0);
        return filledBefore({there.x, there.y});
    };
    // With a move the candidates are those that have moved, without one those that haven't
    // changed. What bounds the hatch already is no news.
    for (const ZrDbObjectId id : along ? movedObjectsBounding(hatch, later) : objectsBounding(hatch)) {
        if ((!along && later.haveChanged(id)) || !mayBound(*id.objectClass()) || boundary.contains(id))
            continue;
        const std::vector<ZrGePoint2d> places = placesSeenOn(id, hatch.normal());
        const double most = little * static_cast<double>(places.size());
        const auto held = std::ranges::count_if(places, isFilled),
                   heldBefore = std::ranges::count_if(places, hasStoodInside);
        // Of 100 places, 50 inside now and 2 before count as reached. With 3 now and 2 before it
        // has hardly changed, as twice 2 isn't less than 3.
        if (held > most && heldBefore <= most && 2 * heldBefore < held) // a long pipe was hardly less inside
            reached.append(id);
    }
    return reached;
}

ZrDbObjectIdArray objectsReached(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                                 const LaterObjects& later)
{
    return thoseHeldNow(hatch, before, later, {});
}

ZrDbObjectIdArray objectsAlong(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                               const ChangedBoundary& changed, const LaterObjects& later)
{
    ZrDbObjectIdArray along;
    const std::optional<ZrGeMatrix3d> move = changed.moveOfAll();
    // If the others have moved just the same, nothing has come along in particular.
    if (move && !move->isEqualTo(changed.others))
        for (const ZrDbObjectId id : thoseHeldNow(hatch, before, later, move))
            if (!changed.contains(id))
                along.append(id);
    return along;
}

ZrDbObjectIdArray objectsCovered(const ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before)
{
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    ZrDbObjectIdArray covered;
    // Sources of outlines are passed over, as they bound the area from outside and can't be
    // covered by it.
    for (const ZrDbHatchLoop& loop : before)
        for (const ZrDbObjectId id : loop.isOutline() ? ZrDbObjectIdArray() : loop.sources)
            if (!hasObject(now, id) && !covered.contains(id) && stoodWithin(now, id, hatch.normal()))
                covered.append(id);
    return covered;
}

constexpr double nearlyAll = 0.95; // what was reached may lie a little in what was filled before

bool keepsAsMuch(const std::vector<ZrDbHatchLoop>& some, const std::vector<ZrDbHatchLoop>& others,
                 const std::vector<ZrDbHatchLoop>& before)
{
    constexpr double rounding = 1e-6; // decides nothing where neither lies in what was filled before
    // If the others share 100 with the former fill, some has to share about 95. The rounding lets
    // two areas that share nothing with it pass as equal.
    return areaInBoth(before, some) >= nearlyAll * areaInBoth(before, others) - rounding * filledArea(before);
}

bool leaveOutReached(ZrDbHatch& hatch, const std::vector<ZrDbHatchLoop>& before,
                     const ZrDbObjectIdArray& reached)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    ZrDbObjectIdArray objects;
    hatch.getAssocObjIds(objects);
    objects.append(reached);
    // The new loops are gathered here, so a part that fails leaves the hatch untouched.
    std::vector<ZrDbHatchLoop> all;
    const std::vector<ZrDbImpHatch::Part> parts = data.parts();
    for (const ZrDbImpHatch::Part& part : parts) {
        if (part.seedPoints.empty())
            return false;
        TracedArea traced = traceAgain(hatch, objects, part.seedPoints.front(), sizeOf(part));
        if (traced.result != TraceResult::Found)
            return false;
        std::vector<ZrDbHatchLoop> area = hatchLoops(std::move(traced.loops));
        // Both directions are tested. The new area must keep what the part had of the former fill,
        // and 95 of 100 of it must lie in the part, or it has spread beyond it.
        if (!keepsAsMuch(area, part.loops, before) ||
            areaInBoth(part.loops, area) < nearlyAll * filledArea(area)) // it has run out
            return false;
        if (parts.size() > 1)
            area = loopsBesideOthers(std::move(area), hatch.hatchStyle());
        std::ranges::move(area, std::back_inserter(all));
    }
    data.loops = std::move(all);
    return true;
}
