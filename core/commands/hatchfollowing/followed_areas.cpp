/*
 * Carries the areas of a hatch over to its changed boundary and reports how well that went.
 * followBoundary runs followEdges and, if other objects now reach into the area, runs it again
 * with these and chooses between the results. followEdges first tries to update the loops
 * together; failing that, an AreaFollower takes each area through a row of attempts, from moving
 * it to tracing it anew. An area that none of them can carry stays where it was without a
 * boundary, and its lost loops are remembered, so that it can be bound again. The passes over all
 * areas that follow compare them one by one with their earlier state, so both lists must keep the
 * same order.
 */
#include "hatchfollowing/followed_areas.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <optional>
#include <set>

#include "boundaries/traced_area.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "geometry/box_tree.h"
#include "geometry/curve_net.h"
#include "geometry/curves3d.h"
#include "hatch/compared_areas.h"
#include "hatch/edge_places.h"
#include "hatch/gone_edges.h"
#include "hatch/hatch_maker.h"
#include "hatch/lost_areas.h"
#include "hatch/objects_around.h"
#include "hatch/shown_edges.h"
#include "hatchfollowing/areas_found_again.h"
#include "hatchfollowing/block_outlines.h"
#include "hatchfollowing/earlier_areas.h"
#include "hatchfollowing/edge_sides.h"
#include "hatchfollowing/openings.h"
#include "hatchfollowing/passed_ground.h"
#include "hatchfollowing/reached_objects.h"
#include "hatchfollowing/whole_regions.h"
#include "modeler/region.h"
#include "variables/system_variables.h"

using Part = ZrDbImpHatch::Part;

// Nothing if one of the objects hasn't changed, has no known move, or has moved otherwise than
// those before it. An empty list gives nothing, too.
std::optional<ZrGeMatrix3d> ChangedBoundary::moveOfAll(const ZrDbObjectIdArray& objects) const
{
    std::optional<ZrGeMatrix3d> common;
    for (const ZrDbObjectId id : objects) {
        const auto change = find(id);
        if (change == end() || !change->second.move || (common && !common->isEqualTo(*change->second.move)))
            return {};
        common = change->second.move;
    }
    return common;
}

std::optional<ZrGeMatrix3d> ChangedBoundary::moveOfAll() const
{
    ZrDbObjectIdArray all;
    for (const auto& [id, change] : *this)
        all.append(id);
    return moveOfAll(all);
}

// Of each loop one in every piece of edge between others that it meets. Corners don't tell whether it lies
// beyond an area: that may have a notch which reaches in between them.
static std::vector<Outline> placesBetweenMeetings(const std::vector<ZrDbHatchLoop>& loops, double allowed)
{
    // The number of its loop goes along as a tag, since the pieces of all loops are searched for
    // meetings together.
    std::vector<zr::NetCurve> edges;
    for (std::size_t loop = 0; loop < loops.size(); ++loop)
        for (std::size_t i = 0; i < loops[loop].count(); ++i)
            if (const ZrDbHatchLoop::Curve piece = loops[loop].piece(i))
                edges.emplace_back(piece, loop);
    zr::findMeetings(edges, allowed);
    std::vector<Outline> places(loops.size());
    for (zr::NetCurve& edge : edges) {
        const ZrGeInterval range = edge.curve->interval();
        // The ends are added to the meetings, so that the first and the last piece count as well.
        // A curve from 0 to 10 that is met at 4 gives places at 2 and 7.
        edge.places.insert(edge.places.end(), {range.lowerBound(), range.upperBound()});
        std::ranges::sort(edge.places);
        for (std::size_t i = 1; i < edge.places.size(); ++i)
            places[edge.tag].push_back(
                edge.curve->evalPoint(std::midpoint(edge.places[i - 1], edge.places[i])));
    }
    return places;
}

// An island that reaches beyond its area goes on cutting what it covers, as texts do, and fills nothing
// beside.
static void cutOnly(std::vector<ZrDbHatchLoop>& loops, int style)
{
    // Works in two rounds: first the islands that leave the outlines are marked, then those that
    // lie within one of these. The flags in `type` are the whole result; no loop is moved or
    // removed.
    std::vector<ZrDbHatchLoop*> islands;
    std::vector<IndexedOutline> outer;
    ZrDbObjectIdArray outerObjects; // the holes of a region stay in it
    double size = 0;
    for (ZrDbHatchLoop& loop : loops) {
        if (!(loop.type & ZrDbHatch::kExternal)) {
            islands.push_back(&loop);
            continue;
        }
        ZrGePoint2d min, max;
        loop.box().getMinMaxPoints(min, max);
        // The largest diagonal sets the tolerances for all loops below.
        size = std::max(size, min.distanceTo(max));
        outer.emplace_back(loop.outline(outlineWidth * min.distanceTo(max)));
        outerObjects.append(loop.sources);
    }
    // A loop that shares an object with an outline belongs to that object and is no island of its
    // own.
    std::erase_if(islands, [&](const ZrDbHatchLoop* island) {
        return std::ranges::any_of(island->sources,
                                   [&](ZrDbObjectId id) { return outerObjects.contains(id); });
    });
    const auto isWithin = [&](ZrGePoint2d place) {
        return std::ranges::any_of(outer, [=](const IndexedOutline& each) {
            return each.contains(place) || each.isOnEdge(place, 2 * outlineWidth * size);
        });
    };
    if (outer.empty())
        return;
    constexpr int cutsAsTexts = ZrDbHatch::kTextbox | ZrDbHatch::kDerived; // but is none
    // Has one entry per loop, in the order of `loops`; the lambda below looks them up by that
    // number.
    const std::vector<Outline> between = placesBetweenMeetings(loops, 1e-9 * size);
    const auto reachesBeyond = [&](const ZrDbHatchLoop& island, const Outline& corners) {
        // The number comes from the address, so this must be handed an element of `loops` itself,
        // never a copy.
        const auto number = static_cast<std::size_t>(&island - loops.data());
        return !std::ranges::all_of(corners, isWithin) || !std::ranges::all_of(between[number], isWithin);
    };
    // Holds pointers into `loops`, which must not grow or shrink until the end of the function.
    std::vector<std::pair<const ZrDbHatchLoop*, Outline>> leaving;
    for (ZrDbHatchLoop* const island : islands)
        if (Outline own = island->outline(outlineWidth * size);
            !island->isRoundText() && reachesBeyond(*island, own)) {
            island->type |= cutsAsTexts;
            leaving.emplace_back(island, std::move(own));
        }
    // What lies in such an island is filled again, and so has to cut as that does, or is never filled.
    const auto liesInLeaving = [&](const ZrDbHatchLoop& island) {
        // Demanding a larger area also keeps an island from counting as lying in itself.
        const Outline own = island.outline(outlineWidth * size);
        return std::ranges::any_of(leaving, [&](const auto& each) {
            return each.first->area() > island.area() && std::ranges::all_of(own, [&](ZrGePoint2d place) {
                       return zr::contains(each.second, place) ||
                              zr::isOnEdge(each.second, place, 2 * outlineWidth * size);
                   });
        });
    };
    // Needs the complete list of those that leave, which is why it can't be done in the loop
    // above.
    for (ZrDbHatchLoop* const island : islands)
        if (!island->isRoundText() && liesInLeaving(*island)) {
            if (style != ZrDbHatch::kOuter) // those that ignore islands show none of these
                island->type |= cutsAsTexts;
            else
                island->type &= ~(ZrDbHatch::kTextbox | ZrDbHatch::kOutermost);
        }
}

// Of the smaller one: 1 lies within the other.
static double sharedPart(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)
{
    // A loop of 10 that lies wholly in one of 100 gives 10 / 10 = 1; if only half of it does, 0.5.
    return areaInBoth({one}, {other}) / std::min(one.area(), other.area());
}

// A share of the areas, not a length: meeting along an edge gives no more than this.
constexpr double little = 1e-6;

static bool shareAnything(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)
{
    return sharedPart(one, other) > little;
}

// One lies across the other's edge, or just where that one does.
static bool overlap(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)
{
    // An island that crosses an edge with a share of 0.5 overlaps. One that lies wholly within a
    // larger one has a share of 1 and another area, and doesn't. Two that coincide have a share of
    // 1 and equal areas, and do.
    const double shared = sharedPart(one, other), area = one.area(), otherArea = other.area();
    return shared > little &&
           (shared < 1 - little || std::fabs(area - otherArea) <= little * std::min(area, otherArea));
}

using IsOf = bool (*)(const ZrDbHatchLoop& loop);
using Meet = std::function<bool(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)>;

// Some of them lie on each other that didn't before.
static bool haveMet(const std::vector<ZrDbHatchLoop>& now, const std::vector<ZrDbHatchLoop>& before,
                    IsOf isWanted, const Meet& meet)
{
    // Only pairs whose boxes meet are compared exactly. `before` is read by the same numbers as
    // `now`, so both must have the same order.
    std::vector<std::size_t> places;
    std::vector<zr::FlatBox> boxes;
    for (std::size_t i = 0; i < now.size(); ++i)
        if (isWanted(now[i])) {
            places.push_back(i);
            zr::FlatBox& box = boxes.emplace_back();
            now[i].box().getMinMaxPoints(box.min, box.max);
        }
    const auto wereApart = [&](std::size_t a, std::size_t b) {
        // If the numbers of loops differ, no pair can be looked up, and every meeting counts as
        // new. An empty `before` therefore asks whether any of them meet at all.
        return now.size() != before.size() || !meet(before[a], before[b]);
    };
    const zr::BoxTree tree(std::move(boxes));
    bool isFound = false;
    // Each box has the number of its entry in `places`. Taking only later ones leaves out the loop
    // itself and looks at each pair once.
    for (std::size_t i = 0; i < places.size() && !isFound; ++i)
        tree.visit(tree.box(i), [&](std::size_t other) {
            const std::size_t a = places[i], b = places[other];
            isFound = isFound || (other > i && meet(now[a], now[b]) && wereApart(a, b));
        });
    return isFound;
}

// What they have covered together from the beginning stays as it is.
static bool isIsland(const ZrDbHatchLoop& loop)
{
    return !(loop.type & (ZrDbHatch::kExternal | ZrDbHatch::kTextbox));
}

// What is left of it would be taken for an outline with a gap.
static bool isAnyCutBack(const std::vector<ZrDbHatchLoop>& loops, const ChangedBoundary& changed)
{
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& loop) {
        return std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) {
            const auto change = changed.find(id);
            // A curve that has merely moved can't have been cut back. In that case the null id
            // below opens nothing, and the earlier shape isn't read.
            const bool hasOtherShape =
                change != changed.end() && change->second.before && !change->second.move;
            const ZrDbObjectPointer<ZrDbCurve> now(hasOtherShape ? id : ZrDbObjectId());
            return now && isCutBack(*now, *change->second.before, outlineWidth * sizeOf({{loop}, {}}));
        });
    });
}

// False: its area has to be found again.
static bool follows(ZrDbImpHatch& data, const ChangedBoundary& changed)
{
    // Has to come before the update, which reads the curves as they are now.
    if (isAnyCutBack(data.loops, changed))
        return false;
    // The update writes into the loops. If they turn out to lie on each other afterwards, this
    // copy is put back.
    std::vector<ZrDbHatchLoop> before = data.loops;
    if (data.updateHatchBoundary({}, getSysVarReal(L"HPGAPTOL")) != Zorv::eOk)
        return false;
    const auto isChanged = [&](const ZrDbHatchLoop& loop) {
        return std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
    };
    // Islands that cross although neither has changed are left as they are.
    const auto overlapNow = [&](const ZrDbHatchLoop& one, const ZrDbHatchLoop& other) {
        return (isChanged(one) || isChanged(other)) && overlap(one, other);
    };
    // Islands may lie within each other but not newly cross; outlines may not newly share anything
    // at all.
    if (haveMet(data.loops, before, isIsland, overlapNow) ||
        haveMet(
            data.loops, before, [](const ZrDbHatchLoop& loop) { return loop.isOutline(); }, shareAnything)) {
        data.loops = std::move(before);
        return false;
    }
    cutOnly(data.loops, data.style);
    return true;
}

// Objects that have cut holes and left, or were hidden, go on being watched.
static ZrDbObjectIdArray thoseComingBack(const ZrDbObjectIdArray& boundary, const ChangedBoundary& changed)
{
    // Takes what is recorded as changed, still exists and is no longer part of the boundary.
    ZrDbObjectIdArray back;
    for (const auto& [id, move] : changed)
        if (!id.isErased() && !boundary.contains(id))
            back.append(id);
    return back;
}

// Or the hatch has come back to them.
static ZrDbObjectIdArray thoseReachedAgain(const ZrDbHatch& hatch, const ZrDbObjectIdArray& boundary)
{
    // `all` starts as the boundary and grows at its end, so what comes after the old length is
    // what has been found in addition.
    ZrDbObjectIdArray all = boundary, back;
    addWatched(objectsBounding(hatch), hatch, all);
    for (int i = boundary.length(); i < all.length(); ++i)
        back.append(all[i]);
    return back;
}

// Texts of dimensions stay upright and as large as they were when all else is turned or made larger.
static void leaveRoomForTexts(std::vector<ZrDbHatchLoop>& loops, const ZrGeVector3d& normal)
{
    std::map<ZrDbObjectId, std::vector<Outline>> framesOf; // one reference may show thousands
    for (ZrDbHatchLoop& loop : loops) {
        // Needs a single source, as the frame is looked up under its id.
        if (!loop.isRoundText() || loop.sources.length() != 1)
            continue;
        const auto middleOf = [](const Outline& corners) {
            // The corners 0 and 2 lie opposite each other: with (0, 0) and (4, 2) the middle is
            // (2, 1).
            return corners[0] + (corners[2] - corners[0]) / 2;
        };
        const auto distance = [&](const Outline& frame) {
            return middleOf(frame).distanceTo(middleOf(loop.points));
        };
        const auto [known, isNew] = framesOf.try_emplace(loop.sources[0]);
        std::vector<Outline>& frames = known->second;
        // The frames of a reference are collected once, for its first text, and serve the others
        // as well.
        if (isNew)
            frames = framesOfTexts(loop.sources[0], normal);
        // A reference may show several texts, and the nearest frame is taken for this one. Without
        // a frame, or with another number of corners, the loop stays as it was.
        if (const auto nearest = std::ranges::min_element(frames, {}, distance);
            nearest != frames.end() && loop.points.size() == nearest->size())
            loop.points = *nearest;
    }
}

// Of an area that stays as it is: that one takes it back by itself.
static bool isStillThere(const ZrDbHatchLoop& lost, const ZrDbHatch& hatch)
{
    // The remaining area has lost its sources but still has the same course, which is how it is
    // recognised.
    return std::ranges::any_of(hatch.impHatch()->loops, [&](const ZrDbHatchLoop& loop) {
        return loop.sources.isEmpty() && coincide(loop, lost);
    });
}

// Takes them out of the list.
static Part withLostHoles(Part part, std::vector<ZrDbHatchLoop>& lost)
{
    // Taken before any hole is added, and from the outline alone, so the holes found don't
    // influence the search.
    const Outline outline = part.loops.front().outline(outlineFineness * sizeOf(part));
    // The condition does the work as well: a hole inside is added to the part and leaves the list
    // in the same step.
    std::erase_if(lost, [&](const ZrDbHatchLoop& hole) {
        const auto isInside = [&](ZrGePoint2d place) { return zr::contains(outline, place); };
        // For a text one corner inside is enough; any other loop is judged by its starting point,
        // and outlines are never taken.
        const bool isWithin = hole.isRoundText() ? std::ranges::any_of(hole.points, isInside) // or partly
                                                 : !hole.isOutline() && isInside(hole.start());
        // A hole that the part has already is taken off the list, but not added twice.
        if (isWithin && !isAmong(hole, part.loops))
            part.loops.push_back(hole);
        return isWithin;
    });
    return part;
}

// Whoever looks for the area again begins there, other programs too: an island may lie there now.
static void keepSeedsInside(ZrDbImpHatch& data)
{
    // Leaves one point per area, in the order of the areas. A hatch without such points gets none.
    std::vector<ZrGePoint2d> inside;
    for (const Part& part : data.seedPoints.empty() ? std::vector<Part>() : data.parts()) {
        const FilledPlaces area(part.loops, outlineWidth * sizeOf(part));
        // The first of the old points that lies in the area is kept; if there is none, the middle
        // of the area takes its place. That is asked of a hatch with these loops alone.
        const auto seed =
            std::ranges::find_if(data.seedPoints, [&](ZrGePoint2d each) { return area.surrounds(each); });
        ZrDbHatch alone;
        alone.impHatch()->loops = part.loops;
        inside.push_back(seed == data.seedPoints.end() ? alone.impHatch()->middle() : *seed);
    }
    data.seedPoints = std::move(inside);
}

// Older drawings don't say which loops were picked for themselves in a hole: those with a point of the
// user's.
static void markPickedInHoles(ZrDbImpHatch& data)
{
    constexpr std::size_t fewest = 3; // an area, its hole, and what was picked there
    if (data.loops.size() < fewest || data.seedPoints.size() < 2)
        return;
    std::vector<Outline> outlines;
    for (const ZrDbHatchLoop& loop : data.loops)
        outlines.push_back(loop.outline(outlineWidth * sizeOf({{loop}, {}})));
    const auto areaOf = [&](std::size_t loop) { return data.loops[loop].area(); };
    // With a point inside an area, its hole and a loop in that hole, three loops lie around it.
    // The number is odd, so the smallest of them is filled for itself and becomes an outline. With
    // two around it the point lies in a hole, and nothing is marked.
    for (const ZrGePoint2d seed : data.seedPoints) {
        std::vector<std::size_t> around;
        for (std::size_t i = 0; i < outlines.size(); ++i)
            if (!data.loops[i].isRoundText() && zr::contains(outlines[i], seed))
                around.push_back(i);
        if (around.size() >= fewest && around.size() % 2)
            data.loops[*std::ranges::min_element(around, {}, areaOf)].type |= ZrDbHatch::kExternal;
    }
}

void leaveRoomForTexts(ZrDbHatch& hatch)
{
    leaveRoomForTexts(hatch.impHatch()->loops, hatch.normal());
}

bool hasRoomForTexts(const ZrDbHatch& hatch)
{
    // Tries it on a copy and compares the points alone: true if leaving room would change nothing.
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    std::vector<ZrDbHatchLoop> wanted = now;
    leaveRoomForTexts(wanted, hatch.normal());
    return std::ranges::equal(wanted, now, {}, &ZrDbHatchLoop::points, &ZrDbHatchLoop::points);
}

namespace
{

bool lieAlike(const Part& one, const Part& other)
{
    // Compares exactly, without a tolerance, and only the outlines. The passes below use it to
    // tell whether an area has changed its place or shape at all.
    const ZrDbHatchLoop &a = one.loops.front(), &b = other.loops.front();
    return a.points == b.points && a.bulges == b.bulges && a.curves == b.curves;
}

bool overlap(const Part& one, const Part& other)
{
    // The boxes rule out most pairs cheaply. After that the middle of one area has to lie in the
    // other, so areas that merely cross at their margins don't count.
    const auto boxOf = [](const Part& part) {
        zr::FlatBox box;
        part.loops.front().box().getMinMaxPoints(box.min, box.max);
        return box;
    };
    const auto holdsMiddleOf = [](const Part& part, const Part& another) {
        ZrDbHatch alone;
        alone.impHatch()->loops = another.loops;
        return FilledPlaces(part.loops, outlineWidth * sizeOf(part)).holds(alone.impHatch()->middle());
    };
    return boxOf(one).meets(boxOf(other)) && (holdsMiddleOf(one, other) || holdsMiddleOf(other, one));
}

// What has lost its outline lies there still: nothing would be filled in both.
bool hasGrownOver(const Part& left, const Part& now, const Part& before)
{
    // The area without a boundary must have been free of the other one before and be partly
    // covered by it now.
    return followsNothing(left) && shareAnything(now.loops.front(), left.loops.front()) &&
           !shareAnything(before.loops.front(), left.loops.front());
}

bool hasErasedEdges(const ZrDbHatchLoop& loop)
{
    return std::ranges::any_of(loop.sources, [](ZrDbObjectId id) { return id.isErased(); });
}

// Where its areas may be now: they go no farther than their edges have.
zr::FlatBox groundOf(const ZrDbHatch& hatch, ZrDbObjectIdArray edges)
{
    // `edges` is a copy of the caller's list, and the sources of present and lost loops are added
    // to it here.
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(hatch.normal());
    zr::FlatBox ground = boxAround(hatch.impHatch()->loops);
    for (const std::vector<ZrDbHatchLoop>* const loops :
         {&hatch.impHatch()->loops, &hatch.impHatch()->lostLoops})
        for (const ZrDbHatchLoop& loop : *loops)
            edges.append(loop.sources);
    for (const ZrDbObjectId id : edges)
        if (const auto box = boxIn(toPlane, id))
            ground.extend(*box);
    // Grows by its own diagonal, such as 50 for a box of 30 by 40, so that objects around the
    // areas are found as well.
    ground.swell(ground.min.distanceTo(ground.max));
    return ground;
}

// What a change makes of each area.
class AreaFollower
{
public:
    AreaFollower(const ZrDbHatch& hatch, const ChangedBoundary& changed, const ZrDbObjectIdArray& back,
                 LaterObjects& later)
        : m_hatch(hatch), m_changed(changed), m_back(back),
          m_later(
              later.near(hatch.ownerId(), ZrGeMatrix3d::worldToPlane(hatch.normal()), groundOf(hatch, back))),
          m_new(m_later.begin(), m_later.end()), m_lost(hatch.impHatch()->lostLoops),
          m_boundary(boundaryWith(back)), m_neighbours(hatch, m_boundary)
    {
        // The lost texts are brought to where they are shown now, as they are compared with
        // present places later.
        leaveRoomForTexts(m_lost, hatch.normal());
        // Collected from all areas: a hole of one may have moved into another, which follow() has
        // to notice.
        for (const ZrDbHatchLoop& loop : hatch.impHatch()->loops)
            if (!loop.isOutline())
                m_holes.insert(loop.sources.begin(), loop.sources.end());
    }

    // One that loses its outline stays.
    Part follow(Part part, bool isAlone)
    {
        // The attempts below go from the least change to a new trace, and the first that succeeds
        // ends the method. Those that can't take in another object are skipped if one cuts the
        // area again.
        const ZrDbObjectIdArray near = m_neighbours.around(part);
        // Either something has come back near the area, or an object that makes holes elsewhere in
        // the hatch has changed and is near now. If the returning object once bounded an area that
        // still lies there unbound, it doesn't count for areas that have a boundary.
        const bool isCutAgain =
            std::ranges::any_of(m_back,
                                [&](ZrDbObjectId id) {
                                    return near.contains(id) &&
                                           (followsNothing(part) || !hasBoundLostArea(id));
                                }) ||
            std::ranges::any_of(m_holes, [&](ZrDbObjectId id) { // from another area of the hatch
                return m_changed.contains(id) && near.contains(id) && !hasObject(part.loops, id);
            });
        if (!isCutAgain && !isAnyChanged(part))
            return part;
        // An area without a boundary can only be bound again. If that fails, it stays as it is and
        // isn't counted as newly lost.
        if (followsNothing(part))
            return boundAgain(m_hatch, part, m_lost, m_neighbours).value_or(part);
        // If all that bounds it moved alike, it goes along; but then something that cuts it again
        // would be overlooked.
        if (std::optional<Part> moved =
                isCutAgain ? std::nullopt : movedWithBoundary(m_hatch, part, m_changed, m_neighbours)) {
            leaveRoomForTexts(moved->loops, m_hatch.normal());
            return std::move(*moved);
        }
        // `before` has the lost holes in addition, and these have left m_lost. `part` stays
        // without them, because its loops are to be updated as they are.
        const Part before = withLostHoles(part, m_lost);
        if (std::optional<Part> closed = withinOutlineClosedAgain(part, before))
            return std::move(*closed);
        // The first of the three that succeeds is enough. followsByItself and followsItsPieces
        // write to `part` only then, so the later attempts still find the earlier loops.
        if (!isCutAgain && (followBlockOutlines(part.loops, m_hatch.normal(), m_changed) ||
                            followsByItself(part) || followsItsPieces(part)))
            return part;
        if (std::optional<Part> around = isCutAgain ? std::nullopt : besideChangedContents(part))
            return std::move(*around);
        // Remembers over which ground the edges have passed, so that gains and losses of a new
        // trace can be explained by it.
        const PassedGround ground(part, m_changed, m_hatch);
        // Openings are accepted only if the pieces cover nothing new that no edge has passed over.
        if (std::optional<Part> pieces =
                piecesBesideOpenings(m_hatch, part, m_changed, m_neighbours.around(part, m_later), m_later);
            pieces && ground.placesGained(pieces->loops).empty()) {
            keepAreasInOpenedHoles(part, *pieces);
            keepLostHoles(before, *pieces);
            m_hasOpened = true;
            return std::move(*pieces);
        }
        if (std::optional<Part> now = tracedAgain(m_hatch, part, before, m_changed, m_neighbours, m_later)) {
            // The trace may have stopped at an island that reaches across the area; this gives
            // back what lies beyond it.
            if (std::optional<Part> all = beyondIslands(part, *now))
                now = std::move(all);
            keepAreasInOpenedHoles(part, *now);
            // If some of the former area can't be accounted for, the new trace is dropped and the
            // boundary is given up below.
            if (!hasLeftOpen(part, *now, ground.placesLeft(now->loops))) {
                keepLostHoles(before, *now);
                // With several areas in the hatch the loops are adapted to those of the others,
                // which aren't known in this trace.
                if (!isAlone)
                    now->loops = loopsBesideOthers(std::move(now->loops), m_hatch.hatchStyle());
                return std::move(*now);
            }
        }
        lose(part);
        return part;
    }

    // What has lost its outline lay there as long as nothing else came: both together would be a hole.
    void makeRoom(std::vector<Part>& now, std::vector<Part>& before)
    {
        constexpr double all = 1 - 1e-6;
        // The other area must have a boundary, must have changed, and must cover practically all
        // of the place now but not before.
        const auto hasComeOver = [&](std::size_t i, const ZrDbHatchLoop& left) {
            return !followsNothing(now[i]) && !lieAlike(now[i], before[i]) &&
                   areaInBoth(now[i].loops, {left}) > all * left.area() &&
                   areaInBoth(before[i].loops, {left}) < all * left.area();
        };
        // Runs from the end, so that erasing an area doesn't shift those still to come. It is
        // erased from both lists, because they are compared by number.
        for (std::size_t left = now.size(); left-- > 0;) {
            const ZrDbHatchLoop outline = before[left].loops.front();
            bool isCovered = false;
            for (std::size_t i = 0; i < now.size() && !isCovered; ++i)
                isCovered =
                    followsNothing(before[left]) && followsNothing(now[left]) && hasComeOver(i, outline);
            if (!isCovered)
                continue;
            // The record of its lost outline goes with it, or it would be looked for again later.
            std::erase_if(m_lost, [&](const ZrDbHatchLoop& lost) { return coincide(lost, outline); });
            now.erase(now.begin() + static_cast<std::ptrdiff_t>(left));
            before.erase(before.begin() + static_cast<std::ptrdiff_t>(left));
        }
    }

    // What has lost its outline goes where most of that has gone, and lies in nobody's way.
    void takeLostAlong(std::vector<Part>& now, const std::vector<Part>& before)
    {
        // Concerns areas that lost their boundary in this very change and now lie where another
        // one has come. Each is moved along with its former outline, but only to a place that is
        // free.
        for (std::size_t left = 0; left < now.size(); ++left) {
            // Compares with the place before the change: what shared ground with the other area
            // already is not in its way.
            const auto isInTheWay = [&](const Part& area) {
                for (std::size_t i = 0; i < now.size(); ++i)
                    if (i != left && !lieAlike(now[i], before[i]) &&
                        shareAnything(now[i].loops.front(), area.loops.front()) &&
                        !shareAnything(before[i].loops.front(), before[left].loops.front()))
                        return true;
                return false;
            };
            if (!followsNothing(now[left]) || followsNothing(before[left]) || !isInTheWay(now[left]))
                continue;
            Part there = movedWithOutline(before[left], m_changed, m_hatch.normal());
            if (isInTheWay(there))
                continue;
            // The loops recorded for the old place are replaced by those of the new one.
            std::erase_if(m_lost, [&](const ZrDbHatchLoop& loop) {
                return std::ranges::any_of(now[left].loops, std::bind_front(coincide, loop));
            });
            loseBoundary(there.loops, m_lost);
            now[left] = std::move(there);
        }
    }

    // Areas that lay apart don't become one: what was between them has gone.
    void keepApart(std::vector<Part>& now, const std::vector<Part>& before)
    {
        // First all meetings are marked, then the areas are put back. Doing both at once would let
        // an area that was already reset hide the meeting from the other one.
        std::vector<bool> haveMet(now.size());
        for (std::size_t i = 0; i < now.size(); ++i)
            for (std::size_t other = 0; other < now.size() && !lieAlike(now[i], before[i]); ++other)
                if (other != i && ((overlap(now[i], now[other]) && !overlap(before[i], before[other])) ||
                                   hasGrownOver(now[other], now[i], before[i])))
                    haveMet[i] = true;
        for (std::size_t i = 0; i < now.size(); ++i)
            if (haveMet[i])
                lose(now[i] = before[i]);
    }

    bool hasLostAreas() const { return m_hasLost; }
    bool hasPartedAreas() const { return m_hasParted; }
    bool hasOpenedAreas() const { return m_hasOpened; }
    const std::vector<ZrDbHatchLoop>& lostLoops() const { return m_lost; }

private:
    ZrDbObjectIdArray boundaryWith(const ZrDbObjectIdArray& back)
    {
        // Runs while the members are being set up: it may use those declared before m_boundary,
        // but not m_neighbours, which is built from its result.
        ZrDbObjectIdArray boundary;
        m_hatch.getAssocObjIds(boundary);
        boundary.append(back);
        // Asked before the sources of lost loops are added, so objects erased in an earlier change
        // don't start the search for heirs.
        const bool hasErased = std::ranges::any_of(boundary, [](ZrDbObjectId id) { return id.isErased(); });
        for (const ZrDbHatchLoop& loop : m_lost)
            boundary.append(loop.sources);
        const ZrDbObjectIdArray nearby = objectsBounding(m_hatch);
        addWatched(nearby, m_hatch, boundary);
        for (const ZrDbObjectId id : drawnAgain(nearby, m_hatch))
            if (!boundary.contains(id))
                boundary.append(id);
        if (hasErased)
            addHeirs(nearby, m_hatch, boundary, m_later);
        const auto isUnknown = [&](ZrDbObjectId id) { // it has changed before the drawing was opened
            const auto change = m_changed.find(id);
            return change != m_changed.end() && !change->second.before && !change->second.move &&
                   id.objectClass()->isDerivedFrom(ZrDbCurve::desc());
        };
        // Without an earlier shape nobody can tell what such a curve has left open, so objects
        // that bridge a gap are added.
        if (std::ranges::any_of(boundary, isUnknown))
            addBridges(nearby, m_hatch, boundary);
        // Comes last, since it looks for moved edges in everything collected so far.
        addUncovered(nearby, boundary);
        return boundary;
    }

    // What has lain behind an edge that has moved bounds the area now. What stood within it was painted over.
    void addUncovered(const ZrDbObjectIdArray& nearby, ZrDbObjectIdArray& boundary) const
    {
        // Compares with the earlier places of the moved edges, and adds nearby objects that lay on
        // them.
        const std::vector<const ZrDbEntity*> moved = movedAmong(boundary);
        ZrDbObjectIdArray uncovered;
        if (!moved.empty())
            addThoseOn(GoneEdges(moved, m_hatch), nearby, boundary, uncovered);
        for (const ZrDbObjectId id : uncovered)
            if (!stoodWithin(m_hatch.impHatch()->loops, id, m_hatch.normal()))
                boundary.append(id);
    }

    // The pointers belong to the recorded changes and stay valid as long as these do. Edges whose
    // earlier shape isn't known are missing.
    std::vector<const ZrDbEntity*> movedAmong(const ZrDbObjectIdArray& edges) const // as they were
    {
        std::vector<const ZrDbEntity*> moved;
        for (const ZrDbObjectId id : edges)
            if (const auto change = m_changed.find(id); change != m_changed.end() && change->second.before)
                moved.push_back(change->second.before.get());
        return moved;
    }

    void lose(Part& part)
    {
        // followEdges reports this as Following::Some, whatever the other areas have done.
        m_hasLost = true;
        loseBoundary(part.loops, m_lost);
    }

    bool isAnyChanged(const Part& part) const
    {
        return std::ranges::any_of(part.loops, [this](const ZrDbHatchLoop& loop) {
            return std::ranges::any_of(loop.sources,
                                       [this](ZrDbObjectId id) { return m_changed.contains(id); });
        });
    }

    // Where the edge between an outline and its hole is cut, both are one outline. What is filled in that
    // hole lies beside it now.
    void keepAreasInOpenedHoles(const Part& before, Part& now)
    {
        // In the other styles nothing is filled inside a hole, so there is nothing to keep.
        // areasOf may call follow() again for these inner areas.
        if (m_hatch.hatchStyle() == ZrDbHatch::kNormal)
            for (Part& area : areasOf(loopsInOpenedHoles(before, now)))
                std::ranges::move(area.loops, std::back_inserter(now.loops));
    }

    // What stands in its holes is filled by itself, or not at all. Nothing: more than that has changed.
    std::optional<Part> besideChangedContents(const Part& part)
    {
        // The roles are marked in a copy that holds this part alone; its loops have the same
        // numbers as those of `part`.
        ZrDbHatch whole;
        whole.impHatch()->loops = part.loops;
        whole.impHatch()->markLoopRoles();
        constexpr int ofArea = ZrDbHatch::kExternal | ZrDbHatch::kOutermost | ZrDbHatch::kTextbox;
        Part around{{}, part.seedPoints};
        std::vector<ZrDbHatchLoop> contents;
        // What has one of these flags bounds the area itself or is a text, and the rest stands in
        // its holes.
        for (std::size_t i = 0; i < part.loops.size(); ++i)
            (whole.impHatch()->loops[i].type & ofArea ? around.loops : contents).push_back(part.loops[i]);
        // Gives up if the area's own loops have changed, if some content is gone altogether, or if
        // a changed object now reaches into what is filled around it.
        if (contents.empty() || isAnyChanged(around) || std::ranges::any_of(contents, isErased) ||
            reachInto(around, contents))
            return {};
        if (m_hatch.hatchStyle() == ZrDbHatch::kNormal)
            for (Part& area : areasOf(std::move(contents))) {
                // Without these flags the loops no longer begin an area of their own.
                if (!isAnyChanged(area) && !followsNothing(area)) // it belongs to the one around the hole
                    for (ZrDbHatchLoop& loop : area.loops)
                        loop.type &= ~(ZrDbHatch::kExternal | ZrDbHatch::kOutermost);
                std::ranges::move(area.loops, std::back_inserter(around.loops));
            }
        return around;
    }

    static bool isErased(const ZrDbHatchLoop& loop)
    {
        // A loop without sources counts as erased, too, as no object of it is left.
        return std::ranges::all_of(loop.sources, [](ZrDbObjectId id) { return id.isErased(); });
    }

    // Also where that one is bound again by now.
    bool hasBoundLostArea(ZrDbObjectId id) const
    {
        return std::ranges::any_of(m_hatch.impHatch()->lostLoops, [&](const ZrDbHatchLoop& lost) {
            return lost.sources.contains(id) && isStillThere(lost, m_hatch);
        });
    }

    bool reachInto(const Part& area, const std::vector<ZrDbHatchLoop>& contents) const
    {
        // Places closer to an edge than this width don't count, so an object that merely touches
        // the hole from inside doesn't reach into the area.
        const double width = outlineWidth * sizeOf(area);
        const FilledPlaces filled(area.loops, width / 4);
        const auto isWithin = [&](ZrGePoint2d place) {
            return filled.holds(place) && !filled.ends(place, width);
        };
        return std::ranges::any_of(contents, [&](const ZrDbHatchLoop& loop) {
            return std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) {
                return m_changed.contains(id) &&
                       std::ranges::any_of(placesSeenOn(id, m_hatch.normal()), isWithin);
            });
        });
    }

    // Of several together, each as it is now.
    std::vector<Part> areasOf(std::vector<ZrDbHatchLoop> loops)
    {
        // Takes loops that may form several areas, splits them, and carries over those that have
        // changed. An area is replaced by the loops that touched in it, by what follow() makes of
        // it, or loses its boundary if only a remnant is left.
        ZrDbHatch all;
        all.impHatch()->loops = std::move(loops);
        all.impHatch()->markLoopRoles();
        std::vector<Part> areas = all.impHatch()->parts();
        for (Part& area : areas) {
            if (!isAnyChanged(area))
                continue;
            if (std::vector<ZrDbHatchLoop> each = loopsThatTouched(area); !each.empty())
                area.loops = std::move(each);
            else if (Part now = follow(area, false); isLeftOf(area, now))
                lose(area);
            else
                area = std::move(now);
        }
        return areas;
    }

    // Desks that stood together are filled each by itself as soon as one changes: they may part. None: the
    // area was no such row, or they lie on each other now.
    std::vector<ZrDbHatchLoop> loopsThatTouched(const Part& area) const
    {
        constexpr double little = 1e-6;
        // Keeps the objects open as long as the plain pointers in `now` are in use.
        std::vector<ZrDbObjectPointer<ZrDbCurve>> open;
        ZrArray<const ZrDbEntity*> now, then;
        for (const ZrDbObjectId id : area.loops.front().sources) {
            const auto change = m_changed.find(id);
            now.append(open.emplace_back(id).object());
            // What hasn't changed is the same before and now. A missing earlier shape gives null,
            // and then nothing is returned.
            then.append(change == m_changed.end() ? now.last() : change->second.before.get());
        }
        std::vector<ZrDbHatchLoop> each, before;
        // Before and now the curves must form the same number of closed loops, at least two, and
        // the area may have no holes.
        if (area.loops.size() > 1 || now.contains(nullptr) || then.contains(nullptr) ||
            zr::joinIntoLoops(then, m_hatch.normal(), before) != Zorv::eOk || before.size() < 2 ||
            zr::joinIntoLoops(now, m_hatch.normal(), each) != Zorv::eOk || each.size() != before.size())
            return {};
        const double size = area.loops.front().area();
        // Desks of 2 and 3 that stood side by side have an outline of 5. If the sum is another,
        // the loops overlapped or weren't what bounded the area.
        const double together =
            std::accumulate(before.begin(), before.end(), 0.0,
                            [](double sum, const ZrDbHatchLoop& loop) { return sum + loop.area(); });
        const auto all = [](const ZrDbHatchLoop&) { return true; };
        return std::fabs(together - size) > little * size || haveMet(each, {}, all, shareAnything)
                   ? std::vector<ZrDbHatchLoop>()
                   : each;
    }

    // One of two desks that stood together: the other one has lost an edge, or its fill.
    bool isLeftOf(const Part& area, const Part& now) const
    {
        // Of two desks of 5 each the outline was 10. If one of them no longer bounds the area and
        // 5 is left, that is below 9.9, and it is a remnant.
        constexpr double little = 0.01;
        return std::ranges::any_of(area.loops.front().sources,
                                   [&](ZrDbObjectId id) { return !hasObject(now.loops, id); }) &&
               !followsNothing(now) && filledArea(now.loops) < (1 - little) * filledArea(area.loops);
    }

    static std::vector<ZrDbHatchLoop> loopsInOpenedHoles(const Part& before, const Part& now)
    {
        const double fineness = outlineWidth * sizeOf(before);
        std::vector<Outline> opened;
        std::vector<const ZrDbHatchLoop*> others;
        // Begins at 1, as the first loop is the outline. Loops that are still among the present
        // ones need no rescue and are passed over.
        for (std::size_t i = 1; i < before.loops.size(); ++i)
            if (const ZrDbHatchLoop& loop = before.loops[i]; hasBecomeOutline(loop, before, now))
                opened.push_back(loop.outline(fineness));
            else if (!isAmong(loop, now.loops))
                others.push_back(&loop);
        std::vector<ZrDbHatchLoop> inside;
        // Only what lies in an opened hole with all its corners is returned.
        for (const ZrDbHatchLoop* const loop : others)
            if (std::ranges::any_of(opened, [&, outline = loop->outline(fineness)](const Outline& hole) {
                    return std::ranges::all_of(outline,
                                               [&](ZrGePoint2d place) { return zr::contains(hole, place); });
                }))
                inside.push_back(*loop);
        return inside;
    }

    static bool hasBecomeOutline(const ZrDbHatchLoop& hole, const Part& before, const Part& now)
    {
        // One of its objects bounds an area from outside now, and didn't bound this one so before.
        return std::ranges::any_of(hole.sources, [&](ZrDbObjectId id) {
            return !before.loops.front().sources.contains(id) &&
                   std::ranges::any_of(now.loops, [&](const ZrDbHatchLoop& loop) {
                       return loop.isOutline() && loop.sources.contains(id);
                   });
        });
    }

    void keepLostHoles(const Part& before, const Part& now)
    {
        // Adds to m_lost the holes that the new area has no longer, including those that
        // withLostHoles had taken out of it.
        std::copy_if(before.loops.begin() + 1, before.loops.end(), std::back_inserter(m_lost),
                     [&](const ZrDbHatchLoop& hole) { return !isAmong(hole, now.loops); });
    }

    bool followsByItself(Part& part) const
    {
        // Works in a hatch of its own, so that `part` stays unchanged if it fails. Normal and
        // style are passed on, as the update and cutOnly depend on them.
        ZrDbHatch alone;
        alone.setNormal(m_hatch.normal());
        alone.setHatchStyle(m_hatch.hatchStyle());
        alone.impHatch()->loops = part.loops;
        if (!follows(*alone.impHatch(), m_changed))
            return false;
        part.loops = alone.impHatch()->loops;
        return true;
    }

    // A notch is cut into an outline in steps: TRIM, then JOIN. What lay along the piece between them has
    // bounded the area only for that while.
    std::optional<Part> withinOutlineClosedAgain(const Part& part, const Part& withAllHoles) const
    {
        // Looks among the edges for a curve that was open before, is closed now and runs along
        // most of the outline. The area is then traced with that curve and the holes alone.
        const ZrDbObjectIdArray& edges = part.loops.front().sources;
        const auto closed = std::ranges::find_if(edges, [&](ZrDbObjectId id) {
            const auto change = m_changed.find(id);
            const auto* const before =
                change != m_changed.end() ? ZrDbCurve::cast(change->second.before.get()) : nullptr;
            const ZrDbObjectPointer<ZrDbCurve> now(id);
            return before && !before->isClosed() && now && now->isClosed() && liesMostlyAlong(part, *now);
        });
        // If there is just one edge, no other object has helped to bound the area, and there is
        // nothing to leave out.
        if (edges.length() < 2 || closed == edges.end())
            return {};
        // The other edges are missing here on purpose: they would go on cutting the area where the
        // curve has closed.
        ZrDbObjectIdArray objects;
        objects.append(*closed);
        for (std::size_t i = 1; i < withAllHoles.loops.size(); ++i)
            objects.append(withAllHoles.loops[i].sources);
        Neighbours neighbours(m_hatch, objects);
        return tracedAgain(m_hatch, part, withAllHoles, m_changed, neighbours, {});
    }

    // And nowhere beyond it.
    bool liesMostlyAlong(const Part& part, const ZrDbCurve& outline) const
    {
        // At least 75 % of the outline has to lie on the curve. In return more than 99.9 % of the
        // curve has to lie in the area or on its edge, so a closed curve that leads far beyond it
        // is refused.
        constexpr double most = 0.75, all = 0.999;
        const double width = outlineWidth * sizeOf(part);
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        std::vector<ZrDbHatchLoop> loops;
        if (shareOf(part.loops.front().outline(width / 4),
                    [&](ZrGePoint2d place) { return isSeenOn(outline, toPlane, place, width); }) < most)
            return false;
        zr::joinIntoLoops({&outline}, m_hatch.normal(), loops);
        const FilledPlaces area({part.loops.front()}, width / 4);
        return !loops.empty() && shareOf(loops.front().outline(width / 4), [&](ZrGePoint2d place) {
                                     return area.holds(place) || area.ends(place, width);
                                 }) > all;
    }

    // An island that reaches from one edge to another parts the area, but takes away only what it covers.
    std::optional<Part> beyondIslands(const Part& part, const Part& now) const
    {
        // Separates the islands that have become part of the new outline from the rest, traces the
        // area as if they weren't there, and lets them cut it afterwards.
        Part ground{{part.loops.front()}, part.seedPoints}, islands;
        ZrDbObjectIdArray others = m_boundary;
        for (std::size_t i = 1; i < part.loops.size(); ++i) {
            const ZrDbHatchLoop& loop = part.loops[i];
            const bool reachesEdge = std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) {
                return now.loops.front().sources.contains(id) && !part.loops.front().sources.contains(id);
            });
            (reachesEdge ? islands : ground).loops.push_back(loop);
            // Taken out of the neighbours, or the new trace would end at them again.
            for (const ZrDbObjectId id : reachesEdge ? loop.sources : ZrDbObjectIdArray())
                others.removeFirst(id);
        }
        // The islands have to be updated for themselves, as the trace below knows nothing of them.
        if (islands.loops.empty() || !followsByItself(islands))
            return {};
        Neighbours neighbours(m_hatch, others);
        std::optional<Part> all = tracedAgain(m_hatch, ground, ground, m_changed, neighbours, {});
        if (!all)
            return {};
        std::ranges::move(islands.loops, std::back_inserter(all->loops));
        // cutOnly recognises outlines by this flag and does nothing without one.
        all->loops.front().type |= ZrDbHatch::kExternal;
        cutOnly(all->loops, m_hatch.hatchStyle());
        constexpr double little = 1e-3;
        // Is taken only if it costs no area: against 100 of the plain trace it needs more than
        // 99.9.
        return filledArea(all->loops) > (1 - little) * filledArea(now.loops) ? all : std::nullopt;
    }

    // What it was but isn't any more, though no edge has passed: other pieces, which something parts from it
    // now, or places where its edges have left it open.
    bool hasLeftOpen(const Part& part, const Part& now, std::vector<ZrGePoint2d> left)
    {
        const std::vector<ZrDbHatchLoop> holes(now.loops.begin() + 1, now.loops.end());
        // Traces from each place that the area has lost. A closed piece there means that the area
        // was parted, an open one that its edges have a gap.
        const ZrDbObjectIdArray near = m_neighbours.around(part);
        const bool isDrawnAnew = hasErasedEdges(part.loops.front()); // by a program that has placed a wall
        while (!left.empty()) {
            TracedArea piece = traceAgain(m_hatch, near, left.front(), sizeOf(part));
            if (piece.result != TraceResult::Found)
                return true;
            const std::vector<ZrDbHatchLoop> loops = hatchLoops(std::move(piece.loops));
            const FilledPlaces closed(loops, outlineWidth * sizeOf(part));
            // The clicked point would lie in the piece and not in the new area, so the area counts
            // as left open. After erased edges this isn't asked.
            if (!isDrawnAnew &&
                std::ranges::any_of(part.seedPoints, std::bind_front(&FilledPlaces::holds, &closed)))
                return true; // that is where it was clicked: it would jump behind what has moved
            // A piece that coincides with a hole of the new area hasn't been parted from it.
            m_hasParted =
                m_hasParted || std::ranges::none_of(holes, std::bind_front(coincide, loops.front()));
            // The first place goes by itself, so the loop comes to an end even if the piece
            // doesn't quite hold it.
            left.erase(left.begin());
            std::erase_if(left, [&](ZrGePoint2d place) { return closed.holds(place); });
        }
        return false;
    }

    // What it was made of was taken apart.
    bool followsItsPieces(Part& part)
    {
        // Works on a copy and takes it over only if the loops still run as they did. Otherwise
        // more has happened than that their objects were taken apart.
        Part now = part;
        for (ZrDbHatchLoop& loop : now.loops) // thousands of symbols may have been exploded at once
            if (hasErasedEdges(loop))
                loop.sources = piecesAlong(loop, m_neighbours.around({{loop}, {}}, m_later));
        // A loop without sources means that piecesAlong has found a gap, or nothing at all.
        if (std::ranges::any_of(now.loops, [](const auto& loop) { return loop.sources.isEmpty(); }) ||
            !followsByItself(now) || !std::ranges::equal(part.loops, now.loops, coincide))
            return false;
        part = std::move(now);
        return true;
    }

    // None: there is a gap now where an edge was.
    ZrDbObjectIdArray piecesAlong(const ZrDbHatchLoop& loop, const ZrDbObjectIdArray& near) const
    {
        // Starts with the sources that still exist and adds new objects that run along the loop.
        // Then each erased curve is checked for places that nothing covers any more.
        constexpr int samples = 21;
        const double width = outlineWidth * sizeOf({{loop}, {}});
        const IndexedOutline outline(loop.outline(width / 4));
        const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(m_hatch.normal());
        const auto isAlong = [&](const ZrGePoint3d& each) {
            const ZrGePoint3d place = toPlane * each;
            return outline.isOnEdge({place.x, place.y}, width);
        };
        ZrDbObjectIdArray sources;
        for (const ZrDbObjectId id : loop.sources)
            if (!id.isErased())
                sources.append(id);
        for (const ZrDbObjectId id : near) {
            // Older objects open as null here, since only those that have come since the last
            // change can be pieces.
            const ZrDbObjectPointer<ZrDbEntity> entity(m_new.contains(id) ? id : ZrDbObjectId());
            const auto* const curve = ZrDbCurve::cast(entity);
            // A curve has to lie on the loop at all of its samples; anything else has to show the
            // same outline.
            if (curve ? std::ranges::all_of(placesAlong(*curve, samples), isAlong)
                      : entity && hasOutline(*entity, loop))
                sources.append(id);
        }
        // A source that is no curve can't be tested point by point and counts as covering the
        // place.
        const auto isGap = [&](const ZrGePoint3d& place) {
            return isAlong(place) && std::ranges::none_of(sources, [&](ZrDbObjectId id) {
                       const ZrDbObjectPointer<ZrDbCurve> curve(id);
                       return !curve || isOn(*curve, place, width);
                   });
        };
        // The erased curves are opened all the same, because their former course shows where a gap
        // may be.
        for (const ZrDbObjectId id : loop.sources)
            if (const ZrDbObjectPointer<ZrDbCurve> gone(id.isErased() ? id : ZrDbObjectId(), ZrDb::kForRead,
                                                        true);
                gone && std::ranges::any_of(placesAlong(*gone, samples), isGap))
                return {};
        return sources;
    }

    // A region, or a block with the curve.
    bool hasOutline(const ZrDbEntity& entity, const ZrDbHatchLoop& wanted) const
    {
        std::vector<ZrDbHatchLoop> loops;
        return zr::joinIntoLoops({&entity}, m_hatch.normal(), loops) == Zorv::eOk &&
               std::ranges::any_of(loops, [&](const ZrDbHatchLoop& each) { return coincide(wanted, each); });
    }

    // The order of these members matters, as they are set up in it: boundaryWith uses the ones
    // above m_boundary, and m_neighbours needs its result.
    const ZrDbHatch& m_hatch;
    const ChangedBoundary& m_changed;
    const ZrDbObjectIdArray m_back;     // what has bounded it once
    ZrDbObjectIdArray m_later;          // came since the last change, or may have been joined to its edges
    // Copied before boundaryWith hands m_later on to addHeirs, so later additions don't appear
    // here.
    const std::set<ZrDbObjectId> m_new; // the former alone
    std::vector<ZrDbHatchLoop> m_lost;
    std::set<ZrDbObjectId> m_holes; // what makes them
    const ZrDbObjectIdArray m_boundary;
    Neighbours m_neighbours;
    bool m_hasLost = false, m_hasParted = false, m_hasOpened = false;
};

} // namespace

// `others` bound it now, too.
static Following followEdges(ZrDbHatch& hatch, const ChangedBoundary& allChanged, LaterObjects& later,
                             const ZrDbObjectIdArray& others)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const ChangedBoundary changed = followWholeRegions(hatch, allChanged);
    // Comes before the loops are split into areas, which depends on their roles.
    markPickedInHoles(data);
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    ZrDbObjectIdArray back = thoseComingBack(boundary, changed);
    back.append(others);
    const std::vector<ZrDbHatchLoop> loopsBefore = data.loops;
    // The short way for the whole hatch at once. It is taken only if no object has come back or
    // was handed in.
    if (back.isEmpty() && follows(data, changed)) {
        back = thoseReachedAgain(hatch, boundary);
        if (back.isEmpty()) {
            keepSeedsInside(data);
            return Following::All;
        }
        // Something else is reached after all, so the areas are followed one by one, starting from
        // the earlier loops.
        data.loops = loopsBefore;
    }
    std::vector<Part> parts = data.parts();
    // Has to be done before the follower copies the lost loops, or these texts would be missing
    // from its list.
    std::ranges::copy_if(data.loops, std::back_inserter(data.lostLoops), [&](const ZrDbHatchLoop& loop) {
        return loop.isRoundText() && // it has gone beside, and may come back
               std::ranges::none_of(parts, [&](const Part& part) { return isAmong(loop, part.loops); });
    });
    AreaFollower follower(hatch, changed, back, later);
    // Stays in step with `parts`: the same number means the same area in the three passes below.
    std::vector<Part> before = parts;
    for (Part& part : parts)
        part = follower.follow(std::move(part), parts.size() == 1);
    // Areas that are covered are removed first, then lost ones are taken along, and only what
    // still lies on another one afterwards is put back.
    follower.makeRoom(parts, before);
    follower.takeLostAlong(parts, before);
    follower.keepApart(parts, before);
    // If no area has kept a boundary, the new areas are not written into the hatch.
    if (std::ranges::all_of(parts, followsNothing))
        return Following::None;
    data.lostLoops = follower.lostLoops();
    data.loops.clear();
    data.seedPoints.clear();
    for (Part& part : parts) {
        std::ranges::move(part.loops, std::back_inserter(data.loops));
        std::ranges::copy(part.seedPoints, std::back_inserter(data.seedPoints));
    }
    keepSeedsInside(data);
    // Only one result can be reported: a lost area goes before a parted one, and that before an
    // opened one.
    return follower.hasLostAreas()     ? Following::Some
           : follower.hasPartedAreas() ? Following::Parted
           : follower.hasOpenedAreas() ? Following::Opened
                                       : Following::All;
}

// STRETCH may have taken the hatch along already.
static std::vector<ZrDbHatchLoop> loopsWhereTheyLay(std::vector<ZrDbHatchLoop> loops,
                                                    const ChangedBoundary& changed,
                                                    const ZrGeVector3d& normal)
{
    const ZrGeMatrix3d toPlane = ZrGeMatrix3d::worldToPlane(normal);
    // The loops lie in coordinates of the plane. They are taken out into the drawing, moved like
    // the other objects, and brought back, so the product is read from right to left.
    if ((changed.others * normal).isParallelTo(normal)) // else it has turned out of its plane
        for (ZrDbHatchLoop& loop : loops)
            loop.transformBy(toPlane * changed.others * toPlane.inverse());
    return loops;
}

Following followBoundary(ZrDbHatch& hatch, const ChangedBoundary& changed, LaterObjects& later)
{
    // Saved first, as the second attempt has to start from the same loops as the first one.
    const HatchedArea before(*hatch.impHatch());
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    const Following areas = followEdges(hatch, changed, later, {});
    // The comparison relies on the order in which Following lists its values. If the whole
    // boundary has moved alike, other objects in the way are not looked for.
    if (areas > Following::Parted || changed.moveOfAll(boundary))
        return areas;
    const ZrDbObjectIdArray reached =
        objectsReached(hatch, loopsWhereTheyLay(before.loops, changed, hatch.normal()), later);
    if (reached.isEmpty())
        return areas;
    ZrDbImpHatch& data = *hatch.impHatch();
    // The first result is kept, so that it can be put back if the second attempt is worse.
    const HatchedArea grown(data);
    before.putInto(data);
    const Following withThem = followEdges(hatch, changed, later, reached);
    // Bounding by the reached objects is accepted only if that keeps enough compared with the
    // first result and the earlier loops.
    if (withThem <= Following::Parted && keepsAsMuch(data.loops, grown.loops, before.loops))
        return withThem;
    const HatchedArea found(data);
    // Otherwise the first result is restored and the objects are to be left out of it. If that
    // works, what the first attempt reported still holds.
    grown.putInto(data);
    if (leaveOutReached(hatch, before.loops, reached))
        return areas;
    // Some areas at least were followed with the objects, so that result is taken before giving
    // up.
    if (withThem == Following::Some) {
        found.putInto(data);
        return withThem;
    }
    before.putInto(data); // else it would jump into a piece beyond them
    return Following::None;
}
