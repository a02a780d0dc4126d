/*
 * Gathers what is told of hatches and their edges while commands run, and lets the hatches follow
 * once changesRest reports rest. The free functions hand each report to the one HatchFollower,
 * which keeps changes by hatch in m_waiting, moves by object in m_moves and successors of edges in
 * m_heirs. At rest the moves are copied into the waiting changes first, then heirs take the place
 * of their edges, and then followChange works on one hatch after another. What can't be followed
 * yet goes on waiting. After an undo or redo the waiting changes are dropped instead.
 */
#include "hatchfollowing/hatch_following.h"

#include <algorithm>
#include <map>
#include <set>
#include <vector>

#include "application/current_drawing.h"
#include "database/heirs.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpHatch.h"
#include "display/display_queue.h"
#include "display/partial_regeneration.h"
#include "hatch/lost_areas.h"
#include "hatch/objects_around.h"
#include "hatch/old_hatches.h"
#include "hatchfollowing/followed_hatch.h"
#include "hatchfollowing/heirs_of_edges.h"
#include "hatchfollowing/moved_blocks.h"
#include "hatchfollowing/staying_hatches.h"
#include "notices/followers_behind.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "undo/ZrDocUndoController.h"

namespace
{

bool isErased(ZrDbObjectId id)
{
    return id.isErased();
}

// Lives as long as the program and serves all drawings, so what it keeps by object id has to go
// when a drawing is closed. Its entries are filled by the reports and emptied by the two
// followNow, one for a single hatch at once, the other for all at the end of a command.
class HatchFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId hatch, ZrDbObjectId changed)
    {
        // What m_moves knows of the changed object can show that its frame or shape is kept, and
        // then the hatch needn't wait. This has an effect only if keepPlace or keepRemade was
        // called for the object before.
        if (const auto known = m_moves.find(changed);
            known != m_moves.end() &&
            (known->second.keepsFrame(changed) || known->second.keepsShape(changed)))
            return;
        // A new change makes another attempt worthwhile, even if an earlier one was in vain.
        HatchChange& change = m_waiting[hatch];
        change.wasTried = false;
        if (changed == hatch)
            change.isMoved = true;
        else
            change.boundary.insert(changed);
    }

    void addMove(ZrDbObjectId hatch, const ZrGeMatrix3d& move)
    {
        add(hatch, hatch);
        ZrGeMatrix3d& all = m_waiting[hatch].move;
        // Later moves go to the left, since the right factor acts first: a turn after a shift is
        // turn * shift.
        all = move * all;
    }

    void takeAway(ZrDbObjectId hatch)
    {
        // Marks a hatch that waits already. For any other nothing is kept, so the report of its
        // change has to come before this one.
        if (const auto waiting = m_waiting.find(hatch); waiting != m_waiting.end())
            waiting->second.isTakenAway = true;
    }

    void keepPlace(const ZrDbObject* object)
    {
        // The first call for an object keeps how it was at rest. Further calls don't replace that,
        // they just begin another change of it.
        m_moves.try_emplace(object->objectId(), object).first->second.beginChange();
    }
    void keepMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
    {
        // A move counts only for an object whose place was kept before. Without that there is
        // nothing it could be added to.
        if (const auto known = m_moves.find(object->objectId()); known != m_moves.end())
            known->second.add(move);
    }
    void keepRemade(const ZrDbBlockReference* reference)
    {
        m_moves.try_emplace(reference->objectId(), reference).first->second.showOthers();
    }

    void addHeirs(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs) { m_heirs.add(edge, heirs); }

    bool waits(ZrDbObjectId hatch) const { return m_waiting.contains(hatch); }
    bool forget(ZrDbObjectId hatch) { return m_waiting.erase(hatch) > 0; }
    bool followNow(ZrDbObjectId hatch)
    {
        if (!waits(hatch))
            return false;
        // Moves go first: an heir inherits the moves of its edge from the change of the hatch, so
        // they must be in there by then.
        takeMoves();
        takeHeirs(m_waiting);
        // Taken out before it is followed, so that what following causes makes a new entry, which
        // can be erased below without touching this one.
        auto change = m_waiting.extract(hatch);
        // With no command name and as the last, so all that was drawn or changed since the last
        // rest may serve to close the area.
        const RestOfChanges rest{L"", true};
        FollowingRound round{rest, laterObjects(rest), m_earlier, m_hatchesOfUnited};
        followChange(hatch, change.mapped(), round);
        m_waiting.erase(hatch); // what it has caused itself
        round.tell();
        return true;
    }

    void followNow(const RestOfChanges& rest)
    {
        // Has to come before followAll, which takes the waiting changes with their moves, and
        // before m_moves is cleared below.
        takeMoves();
        addRoundRestyledTexts();
        followAll(rest);
        m_moves.clear(); // what they have caused themselves
        movedBlocks().forget();
        // Marks where the next command of the program begins. If 7 objects are noted by now, its
        // own start at index 7.
        m_changedBefore = m_changed.size();
        // The next handle the drawing will give out: what is drawn from now on has this one or a
        // higher one.
        m_firstOfCommand = curDwg ? curDwg->imp()->handseed() : 0;
        // Within a program, heirs and noted objects stay, since hatches that are still waiting may
        // need them at its end.
        if (!rest.isLast)
            return;
        movedBlocks().end();
        m_heirs.clear();
        m_hatchesOfUnited.clear();
        m_changed.clear();
        m_changedBefore = 0;
        // From here on, m_firstHandle stays put until the next end, while m_firstOfCommand goes on
        // with each command of a program.
        m_drawing = curDwg;
        m_firstHandle = m_firstOfCommand;
    }
    void commandWillStart(const wchar_t*) override { movedBlocks().begin(); }
    void lispWillStart(const wchar_t*) override { movedBlocks().begin(); }
    void endDwgOpen(const wchar_t*, ZrDbDatabase* database) override
    {
        watchOldHatches(database);
        tieOldHatches(database);
        m_behind.add(hatchesLeftBehind(database));
    }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        // Serves the maps whose keys are object ids, of hatches or of edges. These ids mean
        // nothing once their database is gone.
        const auto isOfIt = [=](const auto& each) { return each.first.database() == database; };
        std::erase_if(m_waiting, isOfIt);
        m_erased.forgetAllOf(database);
        m_behind.forgetAllOf(database);
        std::erase_if(m_moves, isOfIt);
        std::erase_if(m_incomplete, [=](ZrDbObjectId id) { return id.database() == database; });
        m_earlier.forgetAllOf(database);
    }

    void noteChange(ZrDbObjectId object)
    {
        // Leaves out repetitions in a row only, which is cheap: A, A, B, A is kept as A, B, A.
        if (m_changed.empty() || m_changed.back() != object)
            m_changed.push_back(object);
    }

private:
    // Each command of a program is followed as if it were typed: what was drawn before bounds nothing. At the
    // end all may be needed to close what has opened.
    LaterObjects laterObjects(const RestOfChanges& rest) const
    {
        const std::uint64_t first = rest.isLast ? m_firstHandle : m_firstOfCommand;
        const auto begin = m_changed.begin() + (rest.isLast ? 0 : m_changedBefore);
        // If something was followed last in another drawing, the handle kept is of that one and
        // says nothing here. The highest number there is then keeps handles from counting as
        // later, and just the noted objects remain.
        return LaterObjects(m_drawing == curDwg ? first : ~std::uint64_t{}, {begin, m_changed.end()});
    }

    // Some hatches wait for several commands of a program, while others follow each.
    void takeMoves()
    {
        // Done before the moves are copied, so that each hatch gets them with the limit heeded.
        for (auto& [id, move] : m_moves)
            move.heedLimit(id);
        // Each hatch gets its own copy of the moves of its edges. If it has waited since an
        // earlier command and knows the edge, the new move goes on from the earlier one, which
        // keeps the state at rest. An edge can bound several hatches, so m_moves is cleared only
        // after all have taken theirs.
        for (auto& [hatch, change] : m_waiting)
            for (const ZrDbObjectId id : change.boundary)
                if (const auto known = m_moves.find(id); known != m_moves.end())
                    if (const auto [earlier, isNew] = change.moves.insert(*known); !isNew)
                        earlier->second.goOn(known->second);
        m_moves.clear();
    }

    void addRoundRestyledTexts()
    {
        // A restyled text changes no edge, so the hatch round it may not be waiting yet. The entry
        // is made here if there is none.
        for (const ZrDbObjectId id : takeHatchesRoundRestyledTexts())
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && !hasRoomForTexts(*hatch))
                m_waiting[id].lacksRoom = true;
    }

    // As if it had come back.
    bool addDrawnAgain(std::map<ZrDbObjectId, HatchChange>& hatches) const
    {
        // True only if some hatch got an object that wasn't in its change already. The caller then
        // has the queued graphics drawn before it looks for areas.
        bool hasAdded = false;
        LaterObjects drawn(m_drawing == curDwg ? m_firstHandle : ~std::uint64_t{});
        for (const ZrDbObjectId id : m_incomplete)
            if (const ZrDbObjectPointer<ZrDbHatch> hatch(id); hatch && hatch->database() == m_drawing)
                for (const ZrDbObjectId each : drawnAgain(drawn.in(hatch->ownerId()), *hatch))
                    hasAdded = hatches[id].boundary.insert(each).second || hasAdded;
        return hasAdded;
    }

    void forgetMoves()
    {
        m_earlier.forgetMoves();
        // After an undo the kept moves describe a state that is no longer there, so they are
        // dropped for erased hatches and for those left behind alike.
        for (FollowersBehind<HatchChange>* const all : {&m_erased, &m_behind})
            for (auto& [hatch, change] : all->behind())
                change.moves.clear();
        for (auto& [hatch, change] : m_behind.behind())
            if (!hatch.isErased()) { // they haven't missed what was taken back
                // Starts anew with the edges that are elsewhere now. Of the old change just the
                // lack of room for texts is kept.
                HatchChange left;
                left.boundary = edgesElsewhere(hatch);
                left.lacksRoom = change.lacksRoom;
                change = std::move(left);
            }
    }

    void takeHeirs(std::map<ZrDbObjectId, HatchChange>& hatches)
    {
        // Runs through all hatches before the second loop, which looks for heirs among the edges
        // and copies the loops as they are after the takeover.
        for (auto& [hatch, change] : hatches)
            m_heirs.takeOver(hatch, change);
        // For an heir that counts as united, the loops of each hatch it bounds are kept by edge
        // and hatch. For any other edge the null id opens no hatch, and nothing is kept.
        for (const auto& [id, change] : hatches)
            for (const ZrDbObjectId edge : change.boundary)
                if (const ZrDbObjectPointer<ZrDbHatch> hatch(m_heirs.isUnited(edge) ? id : ZrDbObjectId());
                    hatch)
                    m_hatchesOfUnited[edge][id] = hatch->impHatch()->loops;
    }

    void followAll(const RestOfChanges& rest)
    {
        // Leaves m_waiting empty, so that what followChange sets off gathers apart from the
        // changes being worked on and can be dropped at the end.
        std::map<ZrDbObjectId, HatchChange> hatches = std::exchange(m_waiting, {});
        if (isOneOf(rest.command, {L"U", L"UNDO", L"REDO", L"MREDO"})) { // these bring hatches back as well
            m_erased.followUndo();
            m_behind.followUndo();
            return forgetMoves();
        }
        // Hatches that were erased or left behind may take part again. Those left behind join just
        // at the last rest, when the whole program is done.
        m_erased.joinWith(hatches);
        if (rest.isLast)
            m_behind.joinWith(hatches);
        // Noted before takeFrom sorts out the erased ones, so that a hatch that comes back still
        // tells that it was gone.
        for (auto& [hatch, change] : hatches)
            change.wasErased = change.wasErased || hatch.isErased();
        m_erased.takeFrom(hatches);
        const bool isDrawnAgain = rest.isLast && addDrawnAgain(hatches);
        if (hatches.empty())
            return;
        const auto hasLostEdges = [](const auto& each) {
            return std::ranges::any_of(each.second.boundary, [](ZrDbObjectId id) { return id.isErased(); });
        };
        if (isDrawnAgain || std::ranges::any_of(hatches, hasLostEdges))
            generateQueuedGraphics(true); // others have them now, and are found where they are drawn
        takeHeirs(hatches);
        FollowingRound round{rest, laterObjects(rest), m_earlier, m_hatchesOfUnited};
        std::map<ZrDbObjectId, HatchChange> left;
        for (auto& [hatch, change] : hatches) {
            // Sets the mark and reads the former one in one go. A hatch tried in vain isn't tried
            // again at each command of a program, unless add has reported a change since. At the
            // last rest each gets its attempt.
            const bool isInVain = std::exchange(change.wasTried, true) && !rest.isLast;
            if (isInVain || !followChange(hatch, change, round))
                left.emplace(hatch, std::move(change));
            else if (round.behind.contains(hatch))
                m_behind.add(hatch, std::move(change));
        }
        // Overwrites what has gathered during the loop. Only hatches that were skipped or couldn't
        // follow go on waiting.
        m_waiting = std::move(left); // without what they have caused themselves
        m_incomplete.merge(round.incomplete);
        round.tell();
    }

    // By hatch. An entry stays until followChange has dealt with it, the hatch is told to leave,
    // an undo comes or its drawing is closed.
    std::map<ZrDbObjectId, HatchChange> m_waiting;
    FollowersBehind<HatchChange> m_erased{isErased}, m_behind{isShutIn};
    FollowedChanges m_moves;             // since the last command
    std::vector<ZrDbObjectId> m_changed; // or new, whether anything follows them or not
    HeirsOfEdges m_heirs;
    HatchesOfUnited m_hatchesOfUnited;
    EarlierAreas m_earlier;
    std::set<ZrDbObjectId> m_incomplete;     // what they have lost may be drawn again
    const ZrDbDatabase* m_drawing = nullptr; // where something was followed last
    std::uint64_t m_firstHandle = 0;         // of what was drawn there since
    std::uint64_t m_firstOfCommand = 0;      // the same of the last one in a program
    std::ptrdiff_t m_changedBefore = 0;      // it
};

HatchFollower& follower()
{
    static HatchFollower one;
    return one;
}

// Exists for its initializer, which signs up at program start. The follower itself is made at the
// first call.
[[maybe_unused]] const bool follows =
    changesRest.follow([](const RestOfChanges& rest) { follower().followNow(rest); });

} // namespace

void followBoundaryLater(ZrDbObjectId hatch, ZrDbObjectId changed)
{
    if (!isUndoWalking()) // that brings hatches back as they were, also when others are drawn anew for it
        follower().add(hatch, changed);
}

void handHatchesOver(ZrDbObjectId edge, const ZrDbObjectIdArray& heirs)
{
    follower().addHeirs(edge, heirs);
}

void handFollowersOver(ZrDbObjectId curve, const ZrDbObjectIdArray& heirs)
{
    handHatchesOver(curve, heirs);
    // Fields and surfaces can go over to one object only, and just to a curve or region. With two
    // heirs, or a solid, hatches alone are handed over.
    if (heirs.length() != 1 || !isFlat(heirs[0]))
        return;
    zrdbHandFieldsOver(curve, heirs[0]);
    zrdbHandSurfacesOver(curve, heirs[0]);
}

void keepHatchMove(ZrDbObjectId hatch, const ZrGeMatrix3d& move)
{
    follower().addMove(hatch, move);
}

void takeHatchAway(ZrDbObjectId hatch)
{
    follower().takeAway(hatch);
}

void keepBoundaryPlace(const ZrDbObject* object)
{
    follower().keepPlace(object);
}

void keepBoundaryMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
{
    follower().keepMove(object, move);
}

void keepBoundaryRemade(const ZrDbBlockReference* reference)
{
    follower().keepRemade(reference);
}

void noteChangeBesideHatches(ZrDbObjectId object)
{
    follower().noteChange(object);
}

bool hatchWaits(ZrDbObjectId hatch)
{
    return follower().waits(hatch);
}

bool leaveHatch(ZrDbObjectId hatch)
{
    return follower().forget(hatch);
}

bool followBoundaryNow(ZrDbObjectId hatch)
{
    return follower().followNow(hatch);
}

void startHatchFollowing()
{
    hearEditor(&follower());
}

void stopHatchFollowing()
{
    hearEditorNoMore(&follower());
}
