// Leaders follow their notes, dimensions what they measure, and surfaces what they were made of, as soon as
// these have come to rest.
#include "text/annotation_following.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <span>
#include <utility>

#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/editor_hooks.h"
#include "database/follower_changes.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbDimAssoc.h"
#include "documents/dimension_updates.h"
#include "geometry/curves3d.h"
#include "modeler/moved_places.h"
#include "modeler/surface.h"
#include "notices/following.h"
#include "notices/succession.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "text/message_names.h"
#include "variables/system_variables.h"

namespace
{
using ChangedObjects = std::set<ZrDbObjectId>;
using Names = ZrDbDimAssoc::Names;

// An id without a class is of no kind, so callers needn't check for null ids first.
template <class Kind> bool isKind(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(Kind::desc());
}

bool isOfDimension(ZrDbObjectId id) // or its ties
{
    return isKind<ZrDbDimAssoc>(id) || isKind<ZrDbDimension>(id);
}

// The upper end of the parameter range serves as the number: a range from 0 to 4 gives 4. Objects
// without segments give 0, so two of them compare as equal.
int cornersOf(const ZrDbObject* object) // of a polyline
{
    const std::unique_ptr<ZrGeCurve3d> segments = zrdbSegmentsOf(object);
    return segments ? static_cast<int>(segments->interval().upperBound()) : 0;
}

// A null object gives null as well; placeNowOf() relies on this when it has opened nothing.
zr::SharedShape shapeOf(const ZrDbObject* object) // null: it is no body
{
    const auto* const body = dynamic_cast<const ZrDbShapedEntity*>(object);
    return body ? body->shape() : nullptr;
}

// What dimensions measure, before a command changes it.
class OldState
{
public:
    explicit OldState(const ZrDbObject* object) : m_corners(cornersOf(object)), m_shape(shapeOf(object)) {}

    int corners() const { return m_corners; }
    const zr::SharedShape& shape() const { return m_shape; } // null: it is no body
    // Checks that the change before this one was a move. If a second change begins and add()
    // wasn't called since the first, m_isMove turns false and stays so, whatever moves come later.
    void beginChange() { m_isMove = m_isMove && std::exchange(m_hasMoved, false); }
    void add(const ZrGeMatrix3d& move)
    {
        // The newer move stands on the left, so it is applied after the earlier ones.
        m_move = move * m_move;
        m_hasMoved = true;
    }
    // There is also no answer while the latest change has brought no move.
    std::optional<ZrGeMatrix3d> move() const // as a whole; nothing: it has another shape
    {
        return m_isMove && m_hasMoved ? std::optional(m_move) : std::nullopt;
    }

private:
    const int m_corners;
    const zr::SharedShape m_shape;
    ZrGeMatrix3d m_move;
    // m_hasMoved starts as true because there is no change before the first; otherwise the first
    // beginChange() would already rule out a move.
    bool m_isMove = true, m_hasMoved = true;
};

// Gathers, while a command runs, who must follow which changed objects and how these looked
// before. When the changes have come to rest, followNow() takes the waiting followers out and
// works through them: surfaces first, then notes and dimensions, then breaks. Following changes
// objects in turn and so calls add() again; that is why m_waiting is emptied before each pass.
class AnnotationFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId follower, ZrDbObjectId changed) { m_waiting[follower].insert(changed); }
    void keepAsItWas(const ZrDbObject* object)
    {
        // Copies are kept just for objects that some dimension is tied to. try_emplace leaves the
        // first state in place when the object changes again, but beginChange() must run for every
        // change.
        if (std::ranges::any_of(object->reactors(), isKind<ZrDbDimAssoc>))
            m_before.try_emplace(object->objectId(), object).first->second.beginChange();
    }
    void keepMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
    {
        // A move counts only after keepAsItWas() for the same object; for others there is no state
        // to add it to.
        if (const auto known = m_before.find(object->objectId()); known != m_before.end())
            known->second.add(move);
    }
    void keepRemade(ZrDbObjectId reference) { m_remade.insert(reference); }
    void keepHeirs(ZrDbObjectId old, const ZrDbObjectIdArray& heirs) { m_heirs[old].append(heirs); }

    bool waits(ZrDbObjectId id) const { return m_waiting.contains(id); }
    bool forget(ZrDbObjectId id) { return m_waiting.erase(id) > 0; }
    bool followNow(ZrDbObjectId id)
    {
        const auto changed = m_waiting.extract(id);
        if (!changed)
            return false;
        // The others are set aside, so that whatever this follower stirs up can be thrown away
        // without touching them. The old states stay, since the others may still need them.
        Followers others = std::exchange(m_waiting, {});
        follow(id, changed.mapped(), L"");
        tellLosses();
        m_waiting = std::move(others); // without what it has caused
        return true;
    }
    void followNow(const RestOfChanges& rest)
    {
        // Taken out at once: add() may run during the loops below and must not alter the map they
        // walk through.
        Followers followers = std::exchange(m_waiting, {}), left;
        ZrDocGlobals* const document = GetDocGlobals();
        const bool dimensionsWait = document && !document->part<DimensionUpdates>().areOn;
        // After an undo both the waiting followers and the old states are dropped, as nothing has
        // to be worked out again.
        if (followers.empty() ||
            isOneOf(rest.command, {L"U", L"UNDO", L"REDO", L"MREDO"})) // these bring all of them back
            return forgetStates();
        followSurfaces(followers);
        // While dimensions are held back they go to left, with their changed objects, until
        // someone asks for them or they are let go.
        for (const auto& [follower, changed] : followers)
            if (dimensionsWait && isOfDimension(follower))
                left.emplace(follower, changed);
            else if (!isKind<ZrDbBreakData>(follower))
                follow(follower, changed, rest.command);
        // Adds what the first pass has stirred up. Of this only breaks are followed; the rest is
        // dropped, so followers can't set each other off without end.
        followers.merge(std::exchange(m_waiting, {}));
        for (const auto& [follower, changed] : followers) // gaps lie on what has followed by now
            if (isKind<ZrDbBreakData>(follower))
                follow(follower, changed, rest.command);
        tellLosses();
        // Replaces whatever the second pass has added.
        m_waiting = std::move(left);
        // Dimensions that still wait need the old states to find their points later.
        if (m_waiting.empty())
            forgetStates();
    }

    void saveComplete(ZrDbDatabase* database, const wchar_t*) override
    {
        // Dimensions of the saved drawing stop waiting and stay as they are, if the document is
        // set so. Other followers and other drawings are untouched.
        ZrDocGlobals* const document = GetDocGlobals();
        if (document && document->part<DimensionUpdates>().endWithSave)
            std::erase_if(m_waiting, [=](const auto& each) {
                return each.first.database() == database && isOfDimension(each.first);
            });
    }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        // Entries go while their database can still be asked for; afterwards their ids would lead
        // to nothing.
        const auto isIn = [=](const auto& each) { return each.first.database() == database; };
        std::erase_if(m_waiting, isIn);
        std::erase_if(m_before, isIn);
        std::erase_if(m_heirs, isIn);
        std::erase_if(m_remade, [=](ZrDbObjectId id) { return id.database() == database; });
    }

private:
    using Followers = std::map<ZrDbObjectId, ChangedObjects>;

    // The pointer leads into m_before and holds until the entry is erased. Null: nothing was kept
    // for this object.
    const OldState* stateBefore(ZrDbObjectId id) const
    {
        const auto known = m_before.find(id);
        return known == m_before.end() ? nullptr : &known->second;
    }
    std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id) const // as a whole
    {
        const OldState* const old = stateBefore(id);
        return old ? old->move() : std::nullopt;
    }

    // What measures them follows with all others, once they have followed their curves.
    void followSurfaces(Followers& followers)
    {
        for (const auto& [follower, changed] : followers)
            if (isKind<ZrDbSurface>(follower))
                follow(follower, changed, L"");
        // Taken out after the loop, so that the main pass doesn't follow them a second time.
        std::erase_if(followers, [](const auto& each) { return isKind<ZrDbSurface>(each.first); });
        // What the surfaces have changed joins the main pass, merged with what already waits
        // there. Surfaces stirred up by surfaces are left out, which ends the chain here.
        for (auto& [follower, changed] : std::exchange(m_waiting, {}))
            if (!isKind<ZrDbSurface>(follower))
                followers[follower].merge(changed);
    }

    void follow(ZrDbObjectId follower, const ChangedObjects& changed, const wchar_t* command)
    {
        // Lives until the end of the function, so it also covers zrdbFollow().
        const zr::FollowerChanges evenIfLocked;
        if (follower.isErased())
            return;
        // Adds one at most, however many ends were lost, because m_losses counts dimensions.
        if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite); ties)
            m_losses += !ties->dimObjId().isErased() && keepTies(*ties, changed, command) > 0;
        // Only for a dimension whose own grips were pulled; one that was moved as a whole is left
        // out.
        if (isKind<ZrDbDimension>(follower) && isOneOf(command, {L"GRIP_STRETCH"}) && !moveOf(follower))
            leaveMovedFeet(follower);
        if (const ZrDbObjectPointer<ZrDbBreakData> breaks(follower, ZrDb::kForWrite); breaks)
            for (const ZrDbObjectId id : changed)
                breaks->updateAssociativity(heirsOf(id));
        // Comes last, when the ties already name the new geometry. The pointers above have closed
        // their objects by then.
        zrdbFollow(follower);
    }

    // Answers how many ends of the dimension follow nothing any more. Those of erased objects come back with
    // them.
    int keepTies(ZrDbDimAssoc& ties, const ChangedObjects& changed, const wchar_t* command) const
    {
        int lost = 0;
        // A set, because two ends often lie on the same object, which must be handled once.
        ChangedObjects measured;
        for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
            if (const ZrDbObjectId id = ties.pointRef(i).geometry;
                changed.contains(id) ||
                isKind<ZrDbBlockReference>(id)) // something in its block may have changed
                measured.insert(id);
        // After these commands the ties to the body are given up, and no new place is looked for.
        for (const ZrDbObjectId id : measured)
            if (isOneOf(command, {L"UNION", L"SUBTRACT", L"INTERSECT", L"SOLIDEDIT"}))
                lost += ties.leave(id);
            else
                lost += ties.keepPoints(id, heirsOf(id), namesOf(id, command), placeNowOf(id));
        if (lost > 0 && !waitsForErased(ties))
            ties.removeAssociativity(); // with one end alone it would turn, and tell another size
        return lost;
    }

    // An end with a null id follows nothing and isn't waited for; one with an erased object may
    // get it back.
    static bool waitsForErased(const ZrDbDimAssoc& ties)
    {
        for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
            if (const ZrDbObjectId id = ties.pointRef(i).geometry; !id.isNull() && id.isErased())
                return true;
        return false;
    }

    // Corners and edges of bodies go where the command has put them.
    ZrDbDimAssoc::PlaceNow placeNowOf(ZrDbObjectId id) const
    {
        // The move is copied into the function, which therefore doesn't depend on m_before.
        if (const std::optional<ZrGeMatrix3d> move = moveOf(id))
            return [=](int, const ZrGePoint3d& before, const ZrGeVector3d&) { return *move * before; };
        const OldState* const old = stateBefore(id);
        // A null id opens nothing, so an object that was no body before ends in the empty answer
        // below.
        const ZrDbObjectPointer<ZrDbObject> body(old && old->shape() ? id : ZrDbObjectId());
        const zr::SharedShape now = shapeOf(body.object());
        if (!now)
            return {};
        // Both shapes are shared by the function and outlive the open object. A place without a
        // counterpart on the new body stays where it was.
        return [now, before = old->shape()](int kind, const ZrGePoint3d& place, const ZrGeVector3d& sight) {
            return zr::placeAfterChange(*before, *now, {kind, place, sight}).value_or(place);
        };
    }

    // How far the old numbers of corners and edges can still be relied on. The gravest case is
    // tested first: a polyline that went from 4 to 5, a remade reference, or a body that changed
    // other than by a move.
    Names namesOf(ZrDbObjectId id, const wchar_t* command) const
    {
        const OldState* const old = stateBefore(id);
        const ZrDbObjectPointer<ZrDbObject> now(old ? id : ZrDbObjectId());
        if (m_remade.contains(id) || (now && cornersOf(now.object()) != old->corners()) ||
            (old && old->shape() && !moveOf(id)))
            return Names::AreGone;
        if (isOneOf(command, {L"FILLET", L"CHAMFER"}))
            return Names::MayBeCutOff;
        const bool changesEnds = isOneOf(
            command, {L"BREAK", L"BREAKATPOINT", L"EXTEND", L"LENGTHEN", L"PEDIT", L"REVERSE", L"TRIM"});
        return changesEnds || m_heirs.contains(id) ? Names::MayMeanOthers : Names::Hold;
    }

    // These may have been cut or joined in turn.
    ZrDbObjectIdArray heirsOf(ZrDbObjectId id) const
    {
        ZrDbObjectIdArray all;
        if (const auto known = m_heirs.find(id); known != m_heirs.end())
            all = known->second;
        // The list grows while it is walked, so its length is read anew each time. If A became B
        // and C, and B became D, the answer for A is B, C, D. The check for known heirs also ends
        // circles.
        for (int i = 0; i < all.length(); ++i)
            if (const auto known = m_heirs.find(all[i]); known != m_heirs.end())
                for (const ZrDbObjectId heir : known->second)
                    if (!all.contains(heir))
                        all.append(heir);
        return all;
    }

    void leaveMovedFeet(ZrDbObjectId dimension)
    {
        ZrDbObjectId id;
        if (const ZrDbObjectPointer<ZrDbDimension> open(dimension); open)
            id = zrdbAttached(open.object(), ZrDbDimAssoc::dictionaryKey);
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(id, ZrDb::kForWrite);
        // One measured object with a kept state is enough to leave all feet tied, as the ordinary
        // following deals with it.
        for (int i = 0; ties && i < ZrDbDimAssoc::mostPoints; ++i)
            if (stateBefore(ties->pointRef(i).geometry)) // that has moved, too
                return;
        m_losses += ties && ties->leaveMovedFeet() > 0;
    }

    void tellLosses()
    {
        // The count is reset even when EXPERT silences the message, so old losses don't turn up
        // after a later command.
        if (const int lost = std::exchange(m_losses, 0); lost && !getSysVarInt(L"EXPERT"))
            sayLoss(Message::TiesLost, lost);
    }

    void forgetStates()
    {
        m_before.clear();
        m_heirs.clear();
        m_remade.clear();
    }

    // Each follower with the objects whose change it has to answer.
    Followers m_waiting;
    std::map<ZrDbObjectId, OldState> m_before;
    // From an object to those that took its place; these may be keys themselves, which heirsOf()
    // follows up.
    std::map<ZrDbObjectId, ZrDbObjectIdArray> m_heirs;
    std::set<ZrDbObjectId> m_remade; // references whose blocks are others now
    int m_losses = 0;                // of dimensions
};

AnnotationFollower& follower()
{
    // Built at the first call, so it doesn't matter which static object of the program comes
    // first.
    static AnnotationFollower one;
    return one;
}

// These two exist for their initializers, which connect the follower while the program loads. The
// hook and the reactor wait for startAnnotationFollowing().
[[maybe_unused]] const bool follows =
    changesRest.follow([](const RestOfChanges& rest) { follower().followNow(rest); });
[[maybe_unused]] const bool hearsOfHeirs = objectSucceeded.follow(
    [](ZrDbObjectId old, const ZrDbObjectIdArray& heirs) { follower().keepHeirs(old, heirs); });

} // namespace

void keepFollowedAsItWas(const ZrDbObject* object)
{
    follower().keepAsItWas(object);
}

void keepFollowedMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
{
    follower().keepMove(object, move);
}

void keepFollowedRemade(const ZrDbBlockReference* reference)
{
    follower().keepRemade(reference->objectId());
}

bool dimensionWaits(ZrDbObjectId ties)
{
    return follower().waits(ties);
}

bool leaveDimension(ZrDbObjectId ties)
{
    return follower().forget(ties);
}

bool followDimensionNow(ZrDbObjectId ties)
{
    return follower().followNow(ties);
}

void startAnnotationFollowing()
{
    // Fills m_waiting from the database side; the reactor brings word of saved and closing
    // drawings.
    zrdbEditorHooks().mustFollow = [](ZrDbObjectId id, ZrDbObjectId changed) { follower().add(id, changed); };
    hearEditor(&follower());
}

void stopAnnotationFollowing()
{
    // New followers are no longer taken in, but those that wait already stay in the list.
    zrdbEditorHooks().mustFollow = nullptr;
    hearEditorNoMore(&follower());
}
