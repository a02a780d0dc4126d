/*
 * Brings a hatch up to date after objects at its boundary have changed. followBoundary first tries
 * to move all loops at once, which is enough unless that fails, islands meet or objects come back
 * to cut it. Otherwise it goes through the parts one by one: untouched ones stay, some can be
 * followed alone, and the rest are traced again. Holes that a new trace lacks wait in the list of
 * lost loops, from which later calls take them again. Loops and seed points are put together from
 * the parts at the end.
 */
#include "hatch/followed_areas.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "boundaries/traced_area.h"
#include "database/ZrDbImpHatch.h"
#include "geometry/area.h"
#include "geometry/box_tree.h"
#include "hatch/areas_found_again.h"
#include "hatch/compared_areas.h"
#include "hatch/hatch_maker.h"
#include "hatch/lost_areas.h"
#include "hatch/objects_around.h"
#include "variables/system_variables.h"

using Part = ZrDbImpHatch::Part;

std::optional<ZrGeMatrix3d> ChangedBoundary::moveOfAll(const ZrDbObjectIdArray& objects) const
{
    // Stays empty for an empty list; a single object that is unchanged, has no move or moved
    // differently rules out a common one.
    std::optional<ZrGeMatrix3d> common;
    for (const ZrDbObjectId id : objects) {
        const auto change = find(id);
        if (change == end() || !change->second.move || (common && !common->isEqualTo(*change->second.move)))
            return {};
        common = change->second.move;
    }
    return common;
}

// An island that reaches beyond its area goes on cutting what it covers, as texts do, and fills nothing
// beside.
static void cutOnly(std::vector<ZrDbHatchLoop>& loops)
{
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
        // The largest diagonal of an outer loop sets the tolerance for all islands, so a tiny
        // island isn't measured by its own size.
        size = std::max(size, min.distanceTo(max));
        outer.emplace_back(loop.outline(outlineWidth * min.distanceTo(max)));
        outerObjects.append(loop.sources);
    }
    std::erase_if(islands, [&](const ZrDbHatchLoop* island) {
        return std::ranges::any_of(island->sources,
                                   [&](ZrDbObjectId id) { return outerObjects.contains(id); });
    });
    // Each place may lie in a different outer loop, so an island across two adjoining areas is
    // still within. Twice the outline's width is allowed: with a size of 50 that is 0.01, and an
    // island that touches the edge doesn't count as leaving.
    const auto isWithin = [&](ZrGePoint2d place) {
        return std::ranges::any_of(outer, [=](const IndexedOutline& each) {
            return each.contains(place) || each.isOnEdge(place, 2 * outlineWidth * size);
        });
    };
    // With no outer loop every island would seem to leave.
    if (outer.empty())
        return;
    constexpr int cutsAsTexts = ZrDbHatch::kTextbox | ZrDbHatch::kDerived; // but is none
    std::vector<Outline> leaving;
    // Texts cut in this way already. For the others a single place outside is enough.
    for (ZrDbHatchLoop* const island : islands)
        if (Outline own = island->outline(outlineWidth * size);
            !(island->type & ZrDbHatch::kTextbox) && !std::ranges::all_of(own, isWithin)) {
            island->type |= cutsAsTexts;
            leaving.push_back(std::move(own));
        }
    // What lies in such an island is filled again: so it has to cut as that does.
    for (ZrDbHatchLoop* const island : islands)
        if (std::ranges::any_of(leaving,
                                [&](const Outline& around) {
                                    // The whole island has to lie in one and the same leaving
                                    // outline; one that is merely crossed by it keeps its type.
                                    return std::ranges::all_of(
                                        island->outline(outlineWidth * size),
                                        [&](ZrGePoint2d place) { return zr::contains(around, place); });
                                }) &&
            !island->isRoundText())
            island->type |= cutsAsTexts;
}

// One lies across the other's edge, or just where that one does.
static bool overlap(const ZrDbHatchLoop& one, const ZrDbHatchLoop& other)
{
    ZrDbHatch both;
    both.impHatch()->loops = {one, other};
    // What both cover is filled by neither, so the sum of the areas exceeds the filled one by
    // twice the shared part. Areas of 10 and 6 that fill 12 together share (16 - 12) / 2 = 2.
    const double area = one.area(), otherArea = other.area(), smaller = std::min(area, otherArea),
                 shared = (area + otherArea - both.impHatch()->area()) / 2, little = 1e-6 * smaller;
    // With areas 10 and 6, a share of 2 is an overlap, while a share of 6 means that the smaller
    // lies wholly inside and is fine. Two equal areas that share everything do overlap, as they
    // would cancel each other out.
    return shared > little && (shared < smaller - little || std::fabs(area - otherArea) <= little);
}

// Islands found round furniture that now stands over other furniture are one hole: their outlines alone would
// fill what both cover.
static bool haveIslandsMet(const std::vector<ZrDbHatchLoop>& loops)
{
    std::vector<const ZrDbHatchLoop*> islands;
    std::vector<zr::FlatBox> boxes;
    for (const ZrDbHatchLoop& loop : loops) {
        // Outer loops and texts are passed over, and so are islands that weren't found by
        // themselves.
        if (loop.type & (ZrDbHatch::kExternal | ZrDbHatch::kTextbox) || !(loop.type & ZrDbHatch::kDerived))
            continue;
        islands.push_back(&loop);
        zr::FlatBox& box = boxes.emplace_back();
        loop.box().getMinMaxPoints(box.min, box.max);
    }
    const zr::BoxTree tree(std::move(boxes));
    bool haveMet = false;
    for (std::size_t i = 0; i < islands.size() && !haveMet; ++i)
        tree.visit(tree.box(i), [&](std::size_t other) {
            // Comparing just with later ones takes each pair once and no island with itself. Once
            // a pair has met, the costly area test is skipped.
            haveMet = haveMet || (other > i && overlap(*islands[i], *islands[other]));
        });
    return haveMet;
}

// False: its area has to be found again.
static bool follows(ZrDbImpHatch& data)
{
    // The update writes into the loops themselves, so they are kept to be put back if islands turn
    // out to have met.
    std::vector<ZrDbHatchLoop> before = data.loops;
    if (data.updateHatchBoundary({}, getSysVarReal(L"HPGAPTOL")) != Zorv::eOk)
        return false;
    if (haveIslandsMet(data.loops)) {
        data.loops = std::move(before);
        return false;
    }
    // Done after the islands were compared, since the flags set here take an island out of that
    // comparison.
    cutOnly(data.loops);
    return true;
}

// Objects that have cut holes and left, or were hidden, go on being watched.
static ZrDbObjectIdArray thoseComingBack(const ZrDbObjectIdArray& boundary, const ChangedBoundary& changed)
{
    ZrDbObjectIdArray back;
    for (const auto& [id, move] : changed)
        if (!id.isErased() && !boundary.contains(id))
            back.append(id);
    return back;
}

// Or the hatch has come back to them.
static ZrDbObjectIdArray thoseReachedAgain(const ZrDbHatch& hatch, const ZrDbObjectIdArray& boundary)
{
    // What addWatched appends stands behind the boundary's own objects, so the position tells the
    // new ones.
    ZrDbObjectIdArray all = boundary, back;
    addWatched(objectsAt(hatch), hatch, all);
    for (int i = boundary.length(); i < all.length(); ++i)
        back.append(all[i]);
    return back;
}

// All objects of the hole have to be in one single loop; spread over several they don't count. A
// hole without objects is among any loops there are.
static bool isAmong(const ZrDbHatchLoop& hole, const std::vector<ZrDbHatchLoop>& loops)
{
    return std::ranges::any_of(loops, [&](const ZrDbHatchLoop& loop) {
        return std::ranges::all_of(hole.sources, [&](ZrDbObjectId id) { return loop.sources.contains(id); });
    });
}

// Takes them out of the list.
static Part withLostHoles(Part part, std::vector<ZrDbHatchLoop>& lost)
{
    // A coarse outline will do, as it just has to tell in which part a hole lies.
    const Outline outline = part.loops.front().outline(outlineFineness * sizeOf(part));
    std::erase_if(lost, [&](const ZrDbHatchLoop& hole) {
        // One point stands for the whole hole. Loops given as mere outlines are passed over and
        // stay in the list.
        const bool isWithin = !hole.isOutline() && zr::contains(outline, hole.piece(0)->startPoint());
        if (isWithin && !isAmong(hole, part.loops))
            part.loops.push_back(hole);
        // Leaves the list even if the part has it already, or it would be kept twice.
        return isWithin;
    });
    return part;
}

// Whoever looks for the area again begins there, other programs too: an island may lie there now.
static void keepSeedsInside(ZrDbImpHatch& data)
{
    std::vector<ZrGePoint2d> inside;
    // A hatch without seed points gets none here. Otherwise each part ends up with exactly one, in
    // the order of the parts.
    for (const Part& part : data.seedPoints.empty() ? std::vector<Part>() : data.parts()) {
        const FilledPlaces area(part.loops, outlineWidth * sizeOf(part));
        const auto seed =
            std::ranges::find_if(data.seedPoints, [&](ZrGePoint2d each) { return area.holds(each); });
        ZrDbHatch alone;
        alone.impHatch()->loops = part.loops;
        // The first old seed that still lies in the filled area is kept, so the user's own point
        // survives where it can; else the middle of the part alone is taken.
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
    for (const ZrGePoint2d seed : data.seedPoints) {
        std::vector<std::size_t> around;
        for (std::size_t i = 0; i < outlines.size(); ++i)
            if (!data.loops[i].isRoundText() && zr::contains(outlines[i], seed))
                around.push_back(i);
        // A seed within an area, its hole and a loop picked there has three around it, and the
        // smallest is marked as an area of its own. With an even number the seed lies in a hole,
        // which says nothing about a pick.
        if (around.size() >= fewest && around.size() % 2)
            data.loops[*std::ranges::min_element(around, {}, areaOf)].type |= ZrDbHatch::kExternal;
    }
}

// Texts of dimensions stay upright and as large as they were when all else is turned or made larger.
void leaveRoomForTexts(ZrDbHatch& hatch)
{
    for (ZrDbHatchLoop& loop : hatch.impHatch()->loops) {
        if (!loop.isRoundText() || loop.sources.length() != 1)
            continue;
        // Halfway along the diagonal from the first corner to the third, so it needs a frame of at
        // least three points.
        const auto middleOf = [](const Outline& corners) {
            return corners[0] + (corners[2] - corners[0]) / 2;
        };
        const auto distance = [&](const Outline& frame) {
            return middleOf(frame).distanceTo(middleOf(loop.points));
        };
        const std::vector<Outline> frames = framesOfTexts(loop.sources[0], hatch.normal());
        // An object may show several texts; the frame whose middle is nearest to the old one is
        // taken as its successor. The number of points has to agree, else the loop stays as it is.
        if (const auto nearest = std::ranges::min_element(frames, {}, distance);
            nearest != frames.end() && loop.points.size() == nearest->size())
            loop.points = *nearest;
    }
}

Following followBoundary(ZrDbHatch& hatch, const ChangedBoundary& changed, LaterObjects& later)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    // Comes before the loops are copied, so that the marks survive when the copy is put back.
    markPickedInHoles(data);
    ZrDbObjectIdArray boundary;
    hatch.getAssocObjIds(boundary);
    ZrDbObjectIdArray back = thoseComingBack(boundary, changed);
    const std::vector<ZrDbHatchLoop> loopsBefore = data.loops;
    std::vector<ZrDbHatchLoop> lostLoops = data.lostLoops;
    // Moving all at once is tried just when nothing comes back, because moved edges alone would
    // not show a new hole.
    if (back.isEmpty() && follows(data)) {
        // Asked after the move, as it depends on where the hatch lies now.
        back = thoseReachedAgain(hatch, boundary);
        if (back.isEmpty()) {
            keepSeedsInside(data);
            return Following::All;
        }
        // The parts below are to be followed from where they were, not moved twice.
        data.loops = loopsBefore;
    }
    boundary.append(back);
    // Asked before the objects of lost holes are added: an erased one among those is no erased
    // edge.
    const bool hasErasedEdges = std::ranges::any_of(boundary, [](ZrDbObjectId id) { return id.isErased(); });
    for (const ZrDbHatchLoop& loop : lostLoops)
        boundary.append(loop.sources);
    const ZrDbObjectIdArray nearby = objectsAt(hatch);
    addWatched(nearby, hatch, boundary);
    for (const ZrDbObjectId id : drawnAgain(nearby, hatch))
        if (!boundary.contains(id))
            boundary.append(id);
    ZrDbObjectIdArray laterObjects = later.in(hatch.ownerId());
    // Heirs are looked for just when an edge is gone that they could replace.
    if (hasErasedEdges)
        addHeirs(nearby, boundary, laterObjects);
    Neighbours neighbours(hatch, boundary);
    std::vector<Part> parts = data.parts();
    bool hasLost = false;
    for (Part& part : parts) {
        const auto isChanged = [&](const ZrDbHatchLoop& loop) {
            return std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
        };
        const ZrDbObjectIdArray near = neighbours.around(part);
        const bool isCutAgain = std::ranges::any_of(back, [&](ZrDbObjectId id) { return near.contains(id); });
        // Parts that neither changed nor have a returning object nearby keep their loops as they
        // are.
        if (!isCutAgain && std::ranges::none_of(part.loops, isChanged))
            continue;
        // Such a part has no boundary to lose: if it can't be bound again it stays unchanged, and
        // the answer isn't lowered to Some.
        if (followsNothing(part)) {
            if (std::optional<Part> again = boundAgain(hatch, part, lostLoops, neighbours))
                part = std::move(*again);
            continue;
        }
        // A hatch of its own lets one part follow its edges even though the hatch as a whole could
        // not. The normal has to be the same, as the loops are given in its plane.
        ZrDbHatch alone;
        alone.setNormal(hatch.normal());
        alone.impHatch()->loops = part.loops;
        if (!isCutAgain && follows(*alone.impHatch())) {
            part.loops = alone.impHatch()->loops;
            continue;
        }
        // Holes lost earlier take part in the new trace, and leave the list of lost ones for now.
        const Part before = withLostHoles(part, lostLoops);
        if (std::optional<Part> now = tracedAgain(hatch, part, before, changed, neighbours, laterObjects)) {
            // Holes that the trace didn't find go back to the lost ones. If the part had A and B,
            // regained C, and the trace has A and C, then B is kept there. The first loop is the
            // outer one and is skipped.
            std::copy_if(before.loops.begin() + 1, before.loops.end(), std::back_inserter(lostLoops),
                         [&](const ZrDbHatchLoop& hole) { return !isAmong(hole, now->loops); });
            part = std::move(*now);
            if (parts.size() > 1)
                part.loops = loopsBesideOthers(std::move(part.loops), hatch.hatchStyle());
        } else {
            hasLost = true;
            loseBoundary(part.loops, lostLoops);
        }
    }
    // Returns before anything gathered from the parts is written, so the stored lost loops and
    // seed points stay as they were.
    if (std::ranges::all_of(parts, followsNothing))
        return Following::None;
    data.lostLoops = std::move(lostLoops);
    data.loops.clear();
    data.seedPoints.clear();
    for (Part& part : parts) {
        std::ranges::move(part.loops, std::back_inserter(data.loops));
        std::ranges::copy(part.seedPoints, std::back_inserter(data.seedPoints));
    }
    // Has to wait until the loops are put together again, as it splits them into parts anew.
    keepSeedsInside(data);
    return hasLost ? Following::Some : Following::All;
}
