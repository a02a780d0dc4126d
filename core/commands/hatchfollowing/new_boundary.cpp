#include "hatchfollowing/new_boundary.h"

#include <algorithm>
#include <cmath>

#include "database/ZrDbImpHatch.h"
#include "hatch/compared_areas.h"
#include "hatch/lost_areas.h"
#include "hatch/message_names.h"
#include "hatchfollowing/filled_faces.h"
#include "hatchfollowing/heirs_of_edges.h"
#include "hatchfollowing/reached_objects.h"
#include "regeneration/seen_parts.h"

namespace
{

// Its region or solid has become one with that of another hatch, and nothing ends them towards each other.
bool runsOverNeighbour(const ZrDbHatch& hatch, const FollowingRound& round)
{
    constexpr double little = 1e-6;
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    return std::ranges::any_of(round.hatchesOfUnited, [&](const auto& region) {
        const auto& hatches = region.second;
        const auto own = hatches.find(hatch.objectId());
        return own != hatches.end() && std::ranges::any_of(hatches, [&](const auto& other) {
                   return other.first != own->first &&
                          areaInBoth(now, other.second) >
                              areaInBoth(own->second, other.second) + little * filledArea(other.second);
               });
    });
}

// Over it or under it, as the upper end of a tapered column lies over its foot.
bool hadEdgesWithin(const BoundaryChange& solid, const HatchedArea& area, const ZrDbHatch& hatch)
{
    const double width = outlineWidth * sizeOf({area.loops, {}});
    const FilledPlaces filled(area.loops, width / 4);
    zr::PlaceInPlane plane{ZrGeMatrix3d::worldToPlane(hatch.normal()), {}, HUGE_VAL};
    if (!hatch.normal().isParallelTo(ZrGeVector3d::kZAxis))
        plane.height = hatch.elevation(); // on walls it ends at nothing else
    return std::ranges::any_of(*solid.edges, [&](const auto& edge) {
        return std::ranges::any_of(zr::seenFromAbove(*edge, plane), [&](const auto& seen) {
            const ZrGeInterval all = seen->interval();
            const ZrGePoint2d middle = seen->evalPoint(std::midpoint(all.lowerBound(), all.upperBound()));
            return filled.holds(middle) && !filled.ends(middle, width);
        });
    });
}

// From the face of a solid on which it lies, or from the outline of which one was made, to its other edges.
bool jumpsOnSolid(const ZrDbHatch& hatch, const HatchedArea& before, const ChangedBoundary& changed)
{
    constexpr double all = 1 - 1e-6;
    const std::vector<ZrDbHatchLoop>& now = hatch.impHatch()->loops;
    return std::ranges::any_of(changed, [&](const auto& each) {
        const auto& [id, change] = each;
        return change.edges && !isFlat(id) &&
               std::ranges::any_of(before.loops,
                                   [&, solid = id](const ZrDbHatchLoop& loop) {
                                       return loop.isOutline() && loop.sources.contains(solid);
                                   }) &&
               (change.before || hadEdgesWithin(change, before, hatch)) &&
               areaInBoth(before.loops, now) < all * std::max(filledArea(before.loops), filledArea(now));
    });
}

} // namespace

Following followAreas(ZrDbHatch& hatch, const ChangedBoundary& changed, FollowingRound& round)
{
    const HatchedArea before(*hatch.impHatch());
    const Following areas = followBoundary(hatch, changed, round.later);
    const bool isUnited = std::ranges::any_of(
        changed, [&](const auto& each) { return round.hatchesOfUnited.contains(each.first); });
    const std::optional<Following> onFaces =
        followFaces(hatch, before, areas, changed, round.later, isUnited ? Faces::AsBefore : Faces::Any);
    const bool isOnFace = onFaces && onFaces != Following::None;
    const Following now = isOnFace ? *onFaces : areas;
    round.hasJumped =
        !isOnFace && (onFaces || (areas != Following::None && jumpsOnSolid(hatch, before, changed)));
    if (round.hasJumped || (now != Following::None && runsOverNeighbour(hatch, round))) {
        before.putInto(*hatch.impHatch());
        return Following::None;
    }
    return now == Following::None || hatch.evaluateHatch() == Zorv::eOk ? now : Following::None;
}

void stayAlone(ZrDbHatch& hatch)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    loseBoundary(data.loops, data.lostLoops);
    hatch.setAssociative(false);
}

namespace
{

// A piece of it was left when something parted it, which has gone, or no longer reaches across.
bool isWholeAgain(ZrDbHatch& hatch, const ChangedBoundary& changed, FollowingRound& round)
{
    for (EarlierArea& earlier : round.earlier.of(hatch, changed)) {
        earlier.area.putInto(*hatch.impHatch());
        if (followAreas(hatch, earlier.changed, round) == Following::All)
            return true;
    }
    return false;
}

// The same for one that was parted before the drawing was opened. An edge that has moved since is found in
// the midst of the area, which then stays alone.
bool isWholeAsStored(ZrDbHatch& hatch, const HatchedArea& piece, ChangedBoundary changed,
                     FollowingRound& round)
{
    if (piece.wholeLoops.empty())
        return false;
    ZrDbImpHatch& data = *hatch.impHatch();
    piece.putInto(data);
    data.loops = std::exchange(data.wholeLoops, {});
    const bool hasEdge = std::ranges::any_of(data.loops, [&](const ZrDbHatchLoop& loop) {
        return loop.isOutline() &&
               std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return changed.contains(id); });
    });
    for (auto& [id, change] : changed)
        if (!hasEdge && !change.before) // a solid has stood elsewhere in the whole area
            change.move.reset();
    for (const ZrDbHatchLoop& loop : data.loops)
        for (const ZrDbObjectId edge : loop.sources)
            changed.try_emplace(edge, BoundaryChange{.move = ZrGeMatrix3d(), .before = nullptr})
                .first->second.before.reset(); // that was when it parted the area
    constexpr double most = 0.5;
    const Following areas = followAreas(hatch, changed, round);
    if (areas == Following::Parted) // by something else
        data.wholeLoops = piece.wholeLoops;
    return areas < Following::Parted || (areas == Following::Parted && areaInBoth(piece.loops, data.loops) >
                                                                           most * filledArea(piece.loops));
}

// A door that swings into a room takes its floor away. One in a hatched wall parts that, as everybody wants.
bool isCutOffAtOpening(const std::vector<ZrDbHatchLoop>& before, const std::vector<ZrDbHatchLoop>& now)
{
    constexpr double little = 1e-6;
    constexpr double leastOfRoom = 2; // times the passage through its wall
    const double all = filledArea(before), lost = all - filledArea(now);
    const auto isEdge = [&](const ZrDbHatchLoop& loop) { // and no stone behind the door, or in its way
        return !loop.isRoundText() && (loop.isOutline() || loop.area() > leastOfRoom * lost) &&
               std::ranges::any_of(loop.sources, [&](ZrDbObjectId id) { return hasObject(now, id); });
    };
    return lost > little * all && std::ranges::count_if(now, isEdge) == std::ranges::count_if(before, isEdge);
}

} // namespace

void leaveOut(const ZrDbObjectIdArray& objects, ZrDbHatch& hatch, FollowingRound& round)
{
    ChangedBoundary back;
    for (const ZrDbObjectId id : objects)
        back[id] = {};
    const HatchedArea covering(*hatch.impHatch());
    if (back.empty() || followAreas(hatch, back, round) == Following::All)
        return;
    covering.putInto(*hatch.impHatch());
    hatch.evaluateHatch();
}

namespace
{

// STRETCH takes some hatches along that only went on following before: then all may lie where it did though
// the hatch has moved.
bool isAllBackThere(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round)
{
    if (!change.isMoved)
        return false;
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea moved(data);
    const std::unique_ptr<ZrDbHatch> left(static_cast<ZrDbHatch*>(hatch.clone()));
    if (left->transformBy(change.move.inverse()) != Zorv::eOk)
        return false;
    HatchedArea(*left->impHatch()).putInto(data);
    HatchChange ofOthers = change;
    ofOthers.isMoved = false;
    if (round.earlier.bringBack(hatch, changesFor(hatch, ofOthers), round.later))
        return true;
    moved.putInto(data);
    return false;
}

// In an earlier area, but for what has come into that.
bool settlesBack(ZrDbHatch& hatch, const HatchedArea& before, FollowingRound& round)
{
    if (hatch.evaluateHatch() != Zorv::eOk)
        return false;
    leaveRoomForTexts(hatch);
    leaveOut(objectsCovered(hatch, before.loops), hatch, round);
    return true;
}

// Where it runs below texts, it still does when these say something else.
bool isBelowRewritten(const HatchedArea& area, const ChangedBoundary& changed)
{
    return !changed.empty() && std::ranges::all_of(changed, [&](const auto& each) {
        const auto& [id, change] = each;
        return isRewritten(id, change) && !hasObject(area.loops, id) && !hasObject(area.lostLoops, id);
    });
}

} // namespace

bool followNewBoundary(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea before(data);
    const ChangedBoundary changed = changesFor(hatch, change);
    if (isBelowRewritten(before, changed))
        return true;
    if (change.wasErased && !change.isMoved && EarlierAreas::isStillBound(hatch, changed)) {
        leaveRoomForTexts(hatch);
        return true; // looked for again, it would end at what was drawn over it since
    }
    if ((isAllBackThere(hatch, change, round) || round.earlier.bringBack(hatch, changed, round.later)) &&
        settlesBack(hatch, before, round))
        return true;
    Following areas = followAreas(hatch, changed, round);
    if (areas == Following::None && !round.hasJumped &&
        (isWholeAgain(hatch, changed, round) || isWholeAsStored(hatch, before, changed, round)))
        areas = Following::All;
    if (areas <= Following::Parted)
        leaveOut(objectsAlong(hatch, before.loops, changed, round.later), hatch, round);
    if (areas == Following::Parted) {
        ++round.reasons[Message::AreaParted];
        if (data.wholeLoops.empty())
            data.wholeLoops = before.loops;
    }
    if (areas == Following::Opened) {
        if (isCutOffAtOpening(before.loops, data.loops))
            ++round.reasons[Message::EndsAtOpening];
        round.earlier.forget(hatch.objectId());
        data.wholeLoops.clear();
        return true;
    }
    if (areas <= Following::Parted) {
        round.earlier.keep(hatch, before, changed, round.later);
        return true;
    }
    if (areas == Following::None || !round.rest.isLast)
        before.putInto(data);
    if (!round.rest.isLast)
        return false;
    if (areas == Following::None) {
        stayAlone(hatch);
        round.earlier.keep(hatch, before, changed, round.later);
    } else {
        round.earlier.forget(hatch.objectId());
    }
    ++round.reasons[areas == Following::None ? Message::BoundaryLost : Message::PartOfBoundaryLost];
    return true;
}

bool isBoundedThere(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round)
{
    ZrDbImpHatch& data = *hatch.impHatch();
    const HatchedArea before(data);
    const ChangedBoundary changed = changesFor(hatch, change);
    if (round.earlier.bringBack(hatch, changed, round.later) && settlesBack(hatch, before, round))
        return true;
    if (followAreas(hatch, changed, round) == Following::All && haveSameOutlines(before.loops, data.loops)) {
        round.earlier.keep(hatch, before, changed, round.later);
        return true;
    }
    before.putInto(data);
    return false;
}

bool comesBackAlong(ZrDbHatch& hatch, const HatchChange& change, FollowingRound& round)
{
    const HatchedArea before(*hatch.impHatch());
    const ChangedBoundary changed = changesFor(hatch, change);
    if (round.earlier.bringBack(hatch, changed, round.later) && settlesBack(hatch, before, round))
        return true;
    round.earlier.takeAlong(hatch, changed, round.later);
    leaveRoomForTexts(hatch);
    return false;
}
