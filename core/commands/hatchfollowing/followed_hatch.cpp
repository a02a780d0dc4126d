/*
 * Brings one hatch after a change and answers whether that is finished: true ends it, false leaves
 * it for another try with the same HatchChange. Hatches without a boundary, with a reason to stay,
 * or settled by what is shown are sorted out first. One that went as a whole together with its
 * boundary needs no search, and one that parted from it waits or stands alone. The rest are first
 * brought into the plane of their outline and only then look for their boundary. Messages to be
 * told and ids of hatches left behind or incomplete gather in the FollowingRound.
 */
#include "hatchfollowing/followed_hatch.h"

#include <algorithm>
#include <memory>
#include <optional>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "database/ZrDbViewport.h"
#include "hatch/compared_areas.h"
#include "hatch/lost_areas.h"
#include "hatch/message_names.h"
#include "hatch/old_hatches.h"
#include "hatch/shown_edges.h"
#include "hatchfollowing/filled_faces.h"
#include "hatchfollowing/new_boundary.h"
#include "hatchfollowing/own_solid.h"
#include "hatchfollowing/shown_changes.h"
#include "hatchfollowing/staying_hatches.h"
#include "hatchfollowing/stretched_pattern.h"
#include "hatchfollowing/turned_outline.h"
#include "regeneration/seen_parts.h"
#include "viewports/ZrViewport.h"

namespace
{

// They take all that is selected the same way.
constexpr auto wholeMoves = {
    L"MOVE",      L"ROTATE",      L"SCALE",      L"MIRROR",      L"3DMOVE", L"3DROTATE", L"3DSCALE",
    L"GRIP_MOVE", L"GRIP_ROTATE", L"GRIP_SCALE", L"GRIP_MIRROR", L"COPY",   L"ARRAY",    L"-ARRAY",
    L"EXPLODE",   L"PASTECLIP",   L"PASTEORIG",  L"PASTEBLOCK",  L"INSERT", L"-INSERT",  L"BLOCK",
    L"-BLOCK",    L"XREF",        L"-XREF",      L"LAYOUT",      L"-LAYOUT"};

// Narrows change.boundary, so all later steps that count or search it no longer see the objects
// that leaveOtherSolids has let go.
void stayOnOwnSolid(ZrDbHatch& hatch, HatchChange& change)
{
    if (change.isMoved)
        return;
    // Unchanged is not the same as unknown: an object outside change.boundary gets the identity,
    // one inside it without an entry in change.moves gets nothing.
    const auto moveOf = [&](ZrDbObjectId id) {
        const auto known = change.moves.find(id);
        return !change.boundary.contains(id) ? std::optional(ZrGeMatrix3d())
               : known == change.moves.end() ? std::nullopt
                                             : known->second.moveOf(id);
    };
    for (const ZrDbObjectId left : leaveOtherSolids(hatch, moveOf))
        change.boundary.erase(left);
}

// What has bounded it may be back.
void followAgain(ZrDbObjectId id, const HatchChange& change, FollowingRound& round)
{
    ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->assertWriteEnabled() != Zorv::eOk)
        return;
    ZrDbImpHatch& data = *hatch->impHatch();
    // Taken before bringBack and followAreas alter the hatch, as both may have changed it by the
    // time they turn out to have failed.
    const HatchedArea before(data);
    const ChangedBoundary changed = changesFor(*hatch, change);
    const bool isAllBack =
        round.earlier.bringBack(*hatch, changed, round.later) && hatch->evaluateHatch() == Zorv::eOk;
    // The areas are only followed if not all came back. Finding none, or areas that all follow
    // nothing, counts as failure: the hatch gets its former areas again and goes on waiting, with
    // takeAlong carrying what is remembered of it.
    if (!isAllBack &&
        (followAreas(*hatch, changed, round) == Following::None || followsNothing({data.loops, {}}))) {
        before.putInto(data);
        return round.earlier.takeAlong(*hatch, changed, round.later);
    }
    hatch->setAssociative(true);
    hatch.close();
    zrdbWatchBoundary(id);
    rememberShownEdges(id, round.shown);
}

bool waitsForBoundary(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    return hatch && hatch->impHatch()->waitsForBoundary();
}

// Looks through all moves, not just those of the boundary. A reference counts if it still exists
// and has no known move of its own.
bool showsOthers(const HatchChange& change) // a block was made anew, or read again
{
    return std::ranges::any_of(change.moves, [](const auto& each) {
        const auto& [id, move] = each;
        return id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc()) && !id.isErased() &&
               !move.moveOf(id);
    });
}

// In the view of a sheet where it was made, and in blocks that have changed those that were hidden then. But
// none of its boundary: they may have been frozen since. Nothing: it was made in the model, and saw them all.
std::optional<std::set<ZrDbObjectId>> layersFrozenFor(ZrDbObjectId id, const HatchChange& change)
{
    const ZrDbObjectPointer<ZrDbHatch> hatch(id);
    if (!hatch || hatch->ownerId() != curDwg->modelSpaceId())
        return {};
    // Without a reference that shows something else the layers hidden earlier don't matter, and
    // only the view of a sheet can still freeze any.
    const ZrDbObjectIdArray hidden =
        showsOthers(change) ? hatch->impHatch()->hiddenLayers : ZrDbObjectIdArray();
    const ZrViewport* const current = hidden.isEmpty() ? nullptr : GetCurVP();
    const bool isOnSheet = !hatch->impHatch()->view.isNull();
    // The view kept in the hatch goes first. The current one stands in only if there are hidden
    // layers and it is floating; otherwise the id is null and no view opens.
    const ZrDbObjectPointer<ZrDbViewport> view(isOnSheet                          ? hatch->impHatch()->view
                                               : current && current->isFloating() ? current->vportEntityId()
                                                                                  : ZrDbObjectId());
    if (!view && hidden.isEmpty())
        return {};
    std::set<ZrDbObjectId> layers(hidden.begin(), hidden.end());
    if (view)
        layers.insert(view->getFrozenLayerList().begin(), view->getFrozenLayerList().end());
    // Boundary layers are taken out last, so they win over both sources: with A and B hidden, C
    // frozen in the view and an edge on B, A and C remain. The set may end up empty, which is
    // still an answer and not nothing.
    ZrDbObjectIdArray boundary;
    hatch->getAssocObjIds(boundary);
    for (const ZrDbObjectId edge : boundary)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(edge, ZrDb::kForRead, true); entity)
            layers.erase(entity->layerId());
    return layers;
}

// The order matters: a waiting hatch has no boundary either, and would be made to forget it if the
// second case came first.
void followWithoutBoundary(ZrDbObjectId id, const HatchChange& change, FollowingRound& round)
{
    if (waitsForBoundary(id))
        followAgain(id, change, round);
    else if (change.boundary.empty())
        forgetBoundaryOf(id);
    else if (isOldHatch(id))
        convertOldHatch(id);
}

void closeAndWatch(ZrDbObjectPointer<ZrDbHatch>& hatch, FollowingRound& round) // it may be made of others now
{
    // The id has to be read while the hatch is open. Callers must not use the pointer after this,
    // only the id.
    const ZrDbObjectId id = hatch->objectId();
    hatch.close();
    zrdbWatchBoundary(id);
    rememberShownEdges(id, round.shown);
}

// All of a program together, whichever it has moved first.
bool haveMovedAlike(const ZrDbHatch& hatch, const HatchChange& change, const ZrDbObjectIdArray& boundary)
{
    // One common move is not enough, it must be the identity: changesFor reckons with the hatch's
    // own move, so nothing may be left between the two.
    const auto apart = changesFor(hatch, change).moveOfAll(boundary);
    return apart && apart->isEqualTo(ZrGeMatrix3d());
}

// By itself. False: that may come along before the program ends.
bool leaveBoundary(ZrDbObjectPointer<ZrDbHatch>& hatch, HatchChange& change, FollowingRound& round)
{
    // Stays set in the caller's change. On the next try followChange therefore asks haveMovedAlike
    // even if the whole boundary has come along by then.
    change.hasLeft = true;
    if (!round.rest.isLast)
        return false;
    // If part of the boundary changed too, the hatch may be bounded where it is now. With no
    // changed boundary at all it is not even looked for.
    if (!change.boundary.empty() && isBoundedThere(*hatch, change, round)) {
        closeAndWatch(hatch, round); // of a copy the wall that it shares with the first one knows nothing yet
        return true;
    }
    stayAlone(*hatch);
    ++round.reasons[Message::HatchLeftBoundary];
    return true;
}

// Into the plane in which its outline lies now, or up and down with the face below. Answers the change from
// there on. Nothing: it can't.
struct HatchInPlace {
    HatchChange change;
    bool isFolded = false;
};
// Works on a copy of the change, so the caller's stays as it was for another try. Each step builds
// on the plane that the one before has left, and the later ones are skipped once the hatch counts
// as moved.
std::optional<HatchInPlace> goWhereOutlineLies(ZrDbHatch& hatch, const HatchChange& change)
{
    HatchInPlace there{change};
    HatchChange& rest = there.change;
    if (const auto turn = turnOfOutline(hatch); turn && hatch.transformBy(*turn) != Zorv::eOk)
        return {};
    if (const auto height = rest.isMoved ? std::nullopt : heightOnThick(hatch, rest.moves))
        hatch.setElevation(*height);
    stayOnOwnSolid(hatch, rest);
    auto move = moveOutOfPlane(hatch, rest);
    // A fold is only tried if there is no move out of the plane. It is remembered because the
    // pattern must not be settled after it.
    there.isFolded = !move && (move = foldOfOutline(hatch, change.moves));
    if (move && hatch.transformBy(*move) == Zorv::eOk) {
        // The new move stands on the left, so it acts after the one the hatch had already made.
        // Without an earlier one the identity is used, whatever rest.move holds.
        rest.move = *move * (rest.isMoved ? rest.move : ZrGeMatrix3d());
        rest.isMoved = true;
    }
    if (const auto lift = rest.isMoved ? std::nullopt : moveOfFaceBelow(hatch, rest)) {
        const ZrGeVector3d normal = hatch.normal();
        const double before = hatch.elevation();
        if (hatch.transformBy(*lift) != Zorv::eOk)
            return {};
        // Elevations are measured along the normal and can only be compared while it stays the
        // same: from 3 to 5 is a rise of 2, but after a tilt the difference says nothing.
        if (hatch.normal().isEqualTo(normal))
            rest.rise = hatch.elevation() - before;
    }
    return there;
}

bool followOutline(ZrDbObjectPointer<ZrDbHatch>& hatch, const HatchChange& change, bool isStretched,
                   FollowingRound& round)
{
    // Needed only while another try can follow. By the time the search fails the hatch has already
    // been transformed, and a second try would otherwise move it twice.
    const std::unique_ptr<ZrDbHatch> before(round.rest.isLast ? nullptr
                                                              : static_cast<ZrDbHatch*>(hatch->clone()));
    const std::optional<HatchInPlace> there = goWhereOutlineLies(*hatch, change);
    // Counts as finished: a further try would meet the same transformation.
    if (!there)
        return true;
    // Has to be made before the search, while the hatch still has its old outline; settle then
    // uses it on the new one.
    const StretchedPattern pattern(*hatch, there->change);
    const bool isDone = followNewBoundary(*hatch, there->change, round);
    if (!isDone)
        hatch->copyFrom(before.get()); // in its plane, too
    else if (isStretched && !there->isFolded)
        pattern.settle(*hatch);
    if (!hatch->impHatch()->lostLoops.empty())
        round.incomplete.insert(hatch->objectId());
    // Only for a hatch that has not moved in any of the steps above, hence the changed copy and
    // not the caller's change.
    if (isDone && !there->change.isMoved && hasLeftFaces(*hatch, changesFor(*hatch, there->change)))
        ++round.reasons[Message::AreaLeftFace];
    closeAndWatch(hatch, round);
    return isDone;
}

// In what references show now, though nobody knows which of their objects have bounded it. Where it knew
// them before, much else is another room.
void judgeFoundBoundary(ZrDbObjectId id, const ZrDbHatch& before, FollowingRound& round)
{
    // Measured against the larger of the two areas, so that a small room inside a big one doesn't
    // pass. Of 100 before and 80 now, 70 in common reach the 60 needed; 100 grown to 200 shares
    // only 100 of the 120 needed.
    constexpr double most = 0.6;
    const ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    const std::vector<ZrDbHatchLoop>& former = before.impHatch()->loops;
    if (!hatch || !hatch->associative() || haveSameOutlines(former, hatch->impHatch()->loops))
        return;
    const std::vector<ZrDbHatchLoop>& now = hatch->impHatch()->loops;
    const bool isThere = areaInBoth(former, now) >= most * std::max(filledArea(former), filledArea(now));
    // Without edges remembered from before there is nothing to hold against the find, so it is
    // kept and merely told.
    if (isThere || before.impHatch()->shownEdges.empty()) {
        ++round.reasons[Message::FollowedByPlace];
        return;
    }
    hatch->copyFrom(&before);
    stayAlone(*hatch);
    ++round.reasons[Message::BoundaryLost];
}

} // namespace

bool followChange(ZrDbObjectId id, HatchChange& change, FollowingRound& round)
{
    // Has a name so that it lives until the return, through all the searches below.
    const FrozenInView frozen(layersFrozenFor(id, change));
    ZrDbObjectIdArray boundary;
    if (!hasBoundary(id, boundary)) {
        followWithoutBoundary(id, change, round);
        return true;
    }
    if (const std::optional<unsigned> reason = reasonToStay(id, boundary)) {
        keepNewNames(id, change, round.shown);
        ++round.reasons[*reason];
        // What is not loaded has no layer to be opened, so such a hatch is told of but not noted
        // as behind.
        if (*reason != Message::BoundaryIsNotLoaded)
            round.behind.insert(id);
        return true;
    }
    // An answer ends it, unless texts still need room; then the hatch must be opened for writing
    // all the same, and the answer is given after that.
    const std::optional<bool> isDone = followShownChange(id, change, round);
    if (isDone && !change.lacksRoom)
        return *isDone;
    ZrDbObjectPointer<ZrDbHatch> hatch(id, ZrDb::kForWrite);
    if (!hatch || hatch->assertWriteEnabled() != Zorv::eOk)
        return true;
    if (change.lacksRoom) {
        leaveRoomForTexts(*hatch);
        if (isDone || (change.boundary.empty() && !change.isMoved))
            return isDone.value_or(true);
    }
    if (change.isBuiltOver) {
        stayAlone(*hatch);
        ++round.reasons[Message::BoundaryLost];
        return true;
    }
    const bool isStretched = isOneOf(round.rest.command, {L"STRETCH", L"GRIP_STRETCH"});
    const bool isDraggedAlone = isOneOf(round.rest.command, {L"GRIP_STRETCH"}) && change.boundary.empty();
    // A stretch may move the hatch though its outline only changes shape, so it is not taken as
    // having left. Dragged by its own grip with no boundary changed, or taken away, it is.
    const bool staysHere = isStretched && !isDraggedAlone && !change.isTakenAway;
    // With 3 of 4 boundary objects changed the hatch has left. With all 4 it has not, unless an
    // earlier try said so and they still don't match its move.
    if (change.isMoved && !staysHere &&
        (std::ssize(change.boundary) < boundary.length() ||
         (change.hasLeft && !haveMovedAlike(*hatch, change, boundary))))
        return leaveBoundary(hatch, change, round);
    // These commands give hatch and boundary one and the same move, so no new search is needed,
    // only what comes back along with it.
    if (change.isMoved && std::ssize(change.boundary) == boundary.length() &&
        isOneOf(round.rest.command, wholeMoves)) {
        if (comesBackAlong(*hatch, change, round))
            closeAndWatch(hatch, round);
        return true;
    }
    // Copied here because followOutline changes the hatch and closes it; the judgement afterwards
    // opens it anew by its id.
    const std::unique_ptr<ZrDbHatch> before(showsOthersOnly(change) ? static_cast<ZrDbHatch*>(hatch->clone())
                                                                    : nullptr);
    const bool isFollowed = followOutline(hatch, change, isStretched, round);
    if (isFollowed && before)
        judgeFoundBoundary(id, *before, round);
    return isFollowed;
}
