// Leaders follow their notes, and dimensions what they measure, as soon as these have come to rest.
#include "text/annotation_following.h"

#include <algorithm>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <tuple>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/clone/arrivals.h"
#include "database/dimensions/shown_points.h"
#include "database/editor_hooks.h"
#include "database/follower_changes.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbField.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbTable.h"
#include "documents/dimension_updates.h"
#include "documents/DocumentActivity.h"
#include "documents/doubts_of_sums.h"
#include "documents/field_updates.h"
#include "documents/ZrApDocManager.h"
#include "hatch/hatch_following.h"
#include "modeler/surface.h"
#include "notices/followed_changes.h"
#include "notices/followers_behind.h"
#include "notices/following.h"
#include "notices/ZrEditor.h"
#include "notices/ZrEditorReactor.h"
#include "text/followed_ties.h"
#include "text/moved_feet.h"
#include "text/new_views.h"
#include "text/typed_measures.h"

namespace
{

bool isSurface(ZrDbObjectId id)
{
    return id.objectClass() && id.objectClass()->isDerivedFrom(ZrDbSurface::desc());
}

bool isField(ZrDbObjectId id) // or a table with some
{
    return id.objectClass() == ZrDbField::desc() || id.objectClass() == ZrDbTable::desc();
}

bool isOfDimension(ZrDbObjectId id) // or its ties
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDbDimAssoc::desc()) || kind->isDerivedFrom(ZrDbDimension::desc()));
}

int countMissingAnswers(const ZrString& shown)
{
    const ZrString missing = L"####";
    int count = 0;
    for (std::size_t at = shown.find(missing); at != ZrString::npos;
         at = shown.find(missing, at + missing.size()))
        ++count;
    return count;
}

int countMissingAnswers(const ZrDbTable& table)
{
    int count = 0;
    for (int row = 0; row < table.numRows(); ++row)
        for (int column = 0; column < table.numColumns(); ++column)
            for (int i = 0; i < table.numContents({row, column}); ++i)
                if (table.hasField({row, column}, i))
                    count += countMissingAnswers(table.textString({row, column}, i));
    return count;
}

// Of a text with fields, or of a table.
int countMissingAnswers(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbObject> open(isField(id) ? id : ZrDbObjectId());
    const auto* const table = ZrDbTable::cast(open);
    const auto* const field = ZrDbField::cast(open);
    return table   ? countMissingAnswers(*table)
           : field ? countMissingAnswers(field->getFieldCode(ZrDbField::kEvaluatedText))
                   : 0;
}

// What ties a dimension goes on, and keeps up with corners that come and go.
bool isErased(ZrDbObjectId follower)
{
    const bool isOfText = follower.objectClass() == ZrDbField::desc();
    const ZrDbObjectId shown = isOfText ? zrdbTextOfField(follower) : follower;
    return !shown.isNull() && shown.isErased();
}

// Those of an erased symbol are still there.
bool isSeen(ZrDbObjectId text)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(text);
    return entity && !entity->ownerId().isErased();
}

bool tellsOfPiece(const ChangedObjects& changed, const AnnotationRound& round)
{
    return std::ranges::any_of(changed, [&](ZrDbObjectId id) {
        return !id.isErased() && round.partedKinds.contains(id.objectClass());
    });
}

// Another unit of the drawing has given these dimensions other values, for one, but nobody has moved them:
// they go with what they measure.
void leaveOutThoseThatStay(std::map<ZrDbObjectId, ChangedObjects>& followers, const OldStates& before)
{
    std::set<ZrDbObjectId> staying;
    for (const auto& [follower, changed] : followers) {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
        const ZrDbObjectId dimension = ties ? ties->dimObjId() : ZrDbObjectId();
        if (const OldState* const old = stateBefore(dimension, before);
            old && old->change.keepsPlaces(dimension))
            staying.insert(dimension);
    }
    for (const ZrDbObjectId dimension : staying)
        followers.erase(dimension);
}

void follow(ZrDbObjectId follower, const ChangedObjects& changed, const AnnotationRound& round,
            AnnotationLosses& losses)
{
    const zr::FollowerChanges evenIfLocked;
    if (isField(follower) && !zredIsFieldUpdateEnabled(zrDocManagerPtr()->document(follower.database())))
        return;
    if (!follower.isErased() && follower.objectClass()->isDerivedFrom(ZrDbDimAssoc::desc()))
        followTies(follower, changed, round, losses);
    if (const ZrDbObjectPointer<ZrDbBreakData> breaks(round.pieces.isEmpty() ? ZrDbObjectId() : follower,
                                                      ZrDb::kForWrite);
        breaks)
        breaks->updateAssociativity(round.pieces);
    if (isSurface(follower) && std::ranges::any_of(changed, &ZrDbObjectId::isErased))
        losses.incomplete.insert(follower);
    const int before = countMissingAnswers(follower);
    zrdbFollow(follower);
    tellDoubtsOfSums(follower);
    if (isField(follower) && !round.partedKinds.empty())
        losses.ofPieces += tellsOfPiece(changed, round);
    else if (isField(follower))
        losses.ofOpen +=
            std::ranges::any_of(changed, [&](ZrDbObjectId id) { return hasOpened(id, round.before); });
    if (countMissingAnswers(follower) <= before)
        return;
    const bool isTable = follower.objectClass() == ZrDbTable::desc();
    if (isSeen(isTable ? follower : zrdbTextOfField(follower)))
        ++(isTable ? losses.tables : losses.texts);
}

class AnnotationFollower : public ZrEditorReactor
{
public:
    void add(ZrDbObjectId follower, ZrDbObjectId changed) { m_waiting[follower].insert(changed); }
    void keepRemade(const ZrDbBlockReference* reference)
    {
        m_remade.insert(reference->objectId());
        m_drawingsOfRemade.insert(reference->database());
    }
    void keepAsItWas(const ZrDbObject* object)
    {
        const auto needsThat = [](ZrDbObjectId id) {
            return id.objectClass() == ZrDbDimAssoc::desc() || isField(id) || isSurface(id);
        };
        if (std::ranges::none_of(object->reactors(), needsThat))
            return;
        auto known = m_before.find(object->objectId());
        if (known == m_before.end())
            known = m_before.emplace(object->objectId(), oldStateOf(object)).first;
        known->second.change.beginChange();
    }
    void forgetAsItWas(ZrDbObjectId object) { m_before.erase(object); }
    void keepMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
    {
        if (const auto known = m_before.find(object->objectId()); known != m_before.end())
            known->second.change.add(move);
    }

    void keepPartsMoved(ZrDbObjectId object)
    {
        if (const auto known = m_before.find(object); known != m_before.end())
            known->second.change.moveParts();
    }

    void keepStretched(const ZrDbObject& object) { m_takenAlong.hold(object); }

    void commandWillStart(const wchar_t* name) override
    {
        if (runsInsideAnother())
            return;
        m_command = name;
        m_splitOff.begin(name);
        m_takenAlong.begin(name);
        m_typed.begin();
        m_formerCorners.begin();
    }
    void lispWillStart(const wchar_t*) override { m_formerCorners.begin(); }
    using ZrEditorReactor::preXrefLockFile;
    void preXrefLockFile(ZrDbObjectId block) override { m_formerCorners.keep(block); }
    bool waits(ZrDbObjectId id) const { return m_waiting.contains(id); }
    bool forget(ZrDbObjectId id) { return m_waiting.erase(id) > 0; }
    bool followNow(ZrDbObjectId id)
    {
        const auto changed = m_waiting.extract(id);
        if (!changed)
            return false;
        std::map<ZrDbObjectId, ChangedObjects> others = std::exchange(m_waiting, {});
        AnnotationLosses losses;
        CurvesByPlace none;
        zr::ShownPoints shown(leftCorners());
        follow(id, changed.mapped(),
               {m_before,
                {},
                none,
                none,
                others,
                ZrDbDimAssoc::Corners::KeepTheirOrder,
                m_remade,
                m_formerCorners,
                shown},
               losses);
        losses.tell();
        forgetWhatFollowersCaused();
        m_waiting.merge(others);
        return true;
    }
    // What has come with references to blocks that are others here. These got another scale for the unit of
    // their block, which moves nothing. No surface follows a reference.
    void followNow(const std::vector<zr::OtherBlock>& blocks, const std::set<ZrDbObjectId>& followers)
    {
        std::map<ZrDbObjectId, ChangedObjects> arrived;
        ChangedObjects remade;
        for (const ZrDbObjectId id : followers)
            if (auto changed = m_waiting.extract(id)) {
                remade.insert(changed.mapped().begin(), changed.mapped().end());
                arrived.insert(std::move(changed));
            }
        for (const ZrDbObjectId id : remade) {
            m_before.erase(id);
            m_remade.erase(id);
        }
        std::map<ZrDbObjectId, ChangedObjects> others = std::exchange(m_waiting, {});
        FormerCorners corners;
        for (const zr::OtherBlock& each : blocks)
            corners.keepAsThere(each);
        zr::ShownPoints shown([&](ZrDbObjectId block, const ZrGePoint3d& place, zr::EndOf now) {
            return corners.haveLeft(block, place, now);
        });
        CurvesByPlace none;
        const AnnotationRound round{
            {}, {}, none, none, arrived, ZrDbDimAssoc::Corners::KeepTheirOrder, remade, corners, shown};
        AnnotationLosses losses;
        for (const auto& [id, changed] : arrived)
            follow(id, changed, round, losses);
        losses.tell();
        forgetWhatFollowersCaused();
        m_waiting.merge(others);
    }
    void followNow(const RestOfChanges& rest)
    {
        followAll(rest);
        if (!rest.isLast || isAnswer(rest))
            return;
        m_typed.end(!bringsBack(rest.command));
        m_formerCorners.end();
        m_drawing = curDwg;
        m_firstHandle = curDwg ? curDwg->imp()->handseed() : 0;
    }
    void saveComplete(ZrDbDatabase* database, const wchar_t*) override
    {
        ZrDocGlobals* const document = GetDocGlobals();
        if (document && document->part<DimensionUpdates>().endWithSave)
            std::erase_if(m_waiting, [=](const auto& each) {
                return each.first.database() == database && isOfDimension(each.first);
            });
    }
    void databaseToBeDestroyed(ZrDbDatabase* database) override
    {
        std::erase_if(m_waiting, [=](const auto& each) { return each.first.database() == database; });
        m_erased.forgetAllOf(database);
        std::erase_if(m_before, [=](const auto& each) { return each.first.database() == database; });
        if (m_drawingsOfRemade.erase(database)) // hatches are tried in thousands that hold none
            std::erase_if(m_remade, [=](ZrDbObjectId id) { return id.database() == database; });
        std::erase_if(m_incomplete, [=](ZrDbObjectId id) { return id.database() == database; });
    }

private:
    static bool isAnswer(const RestOfChanges& rest) // to a command, which goes on
    {
        return activity().commandDepth && isOneOf(rest.command, {L"LISP"});
    }

    void followAll(const RestOfChanges& rest)
    {
        const bool goesOn = isAnswer(rest);
        const wchar_t* const command = goesOn ? m_command.c_str() : rest.command;
        const ZrDbObjectIdArray curves = m_splitOff.successors();
        CurvesByPlace successors(curves);
        const std::set<const ZrRxClass*> partedKinds = m_splitOff.partedKinds();
        const ZrDbObjectIdArray pieces = goesOn ? m_splitOff.pieces() : m_splitOff.end();
        CurvesByPlace piecesByPlace(pieces);
        const bool holdsOthers = !goesOn && m_takenAlong.holdsOthers();
        const bool movesWhole = !goesOn && m_takenAlong.movesWhole();
        CurvesByPlace movedWhole(movesWhole ? m_takenAlong.moved() : ZrDbObjectIdArray());
        const bool stretchesPlan = !goesOn && m_takenAlong.end();
        std::map<ZrDbObjectId, ChangedObjects> followers = std::exchange(m_waiting, {});
        OldStates before = std::exchange(m_before, {});
        const ChangedObjects remade = std::exchange(m_remade, {});
        if (bringsBack(rest.command))
            return m_erased.followUndo();
        m_erased.joinWith(followers);
        m_erased.takeFrom(followers);
        if (rest.isLast)
            addThoseSeenAgain(followers);
        ZrDocGlobals* const document = GetDocGlobals();
        const bool dimensionsWait = document && !document->part<DimensionUpdates>().areOn;
        zr::ShownPoints shown(leftCorners());
        const bool cutsCorners = isOneOf(command, {L"FILLET", L"CHAMFER"});
        const ZrDbObjectIdArray atCutCorners = curvesAtCutCorners(curves, before);
        const AnnotationRound round{before,
                                    pieces,
                                    piecesByPlace,
                                    successors,
                                    followers,
                                    cornersAfter(command),
                                    remade,
                                    m_formerCorners,
                                    shown,
                                    partedKinds,
                                    stretchesPlan,
                                    cutsCorners ? &atCutCorners : nullptr,
                                    isOneOf(command, {L"JOIN", L"UNION"}),
                                    isOneOf(command, {L"STRETCH"}),
                                    holdsOthers,
                                    movesWhole ? &movedWhole : nullptr};
        std::map<ZrDbObjectId, ChangedObjects> left;
        AnnotationLosses losses;
        for (const auto& [follower, changed] : followers)
            if (isSurface(follower))
                follow(follower, changed, round, losses);
        addThoseOfSurfaces(followers, before, round);
        leaveOutThoseThatStay(followers, before);
        for (const auto& [follower, changed] : followers)
            if (!dimensionsWait)
                settleFeet(follower, round, losses);
        for (const auto& [follower, changed] : followers)
            if (dimensionsWait && isOfDimension(follower))
                left.emplace(follower, changed);
            else if (!isSurface(follower))
                follow(follower, changed, round, losses);
        if (!remade.empty())
            m_formerCorners.forget();
        m_incomplete.merge(losses.incomplete);
        followWhatTellsOfFields(round, losses);
        losses.tell();
        forgetWhatFollowersCaused();
        m_before.clear(); // feet that have sprung back
        m_waiting.merge(left);
    }

    // What measures a surface follows with all others, once that has followed its curves. Surfaces made of it
    // have done so already.
    void addThoseOfSurfaces(std::map<ZrDbObjectId, ChangedObjects>& followers, OldStates& before,
                            const AnnotationRound& round)
    {
        for (auto& [follower, changed] : std::exchange(m_waiting, {}))
            if (isSurface(follower))
                continue;
            else if (isErased(follower))
                m_erased.add(follower, std::move(changed));
            else
                followers[follower].merge(changed);
        for (auto& [surface, old] : std::exchange(m_before, {})) {
            const auto own = moveOf(surface, round.before);
            const auto [known, isNew] = before.try_emplace(surface, std::move(old));
            FollowedChange& change = known->second.change;
            if (!isNew)
                change.goOn(old.change);
            if (own)
                std::ignore = change.takeMove(surface, *own);
        }
    }

    // A text may tell what another one tells, and so on; two of them each other.
    void followWhatTellsOfFields(const AnnotationRound& round, AnnotationLosses& losses)
    {
        constexpr int longestChain = 100;
        for (int link = 0; link < longestChain && !m_waiting.empty(); ++link) {
            forgetWhatFollowersCaused();
            for (const auto& [field, changed] : std::exchange(m_waiting, {}))
                ::follow(field, changed, round, losses);
        }
    }

    void forgetWhatFollowersCaused() // but fields may tell of them
    {
        std::erase_if(m_waiting, [](const auto& each) { return !isField(each.first); });
    }

    zr::ShownPoints::IsAnother leftCorners()
    {
        return [this](ZrDbObjectId block, const ZrGePoint3d& place, zr::EndOf now) {
            return m_formerCorners.haveLeft(block, place, now);
        };
    }

    ZrString m_command; // that runs, or ran last
    std::map<ZrDbObjectId, ChangedObjects> m_waiting;
    FollowersBehind<ChangedObjects> m_erased{isErased};
    OldStates m_before;
    ChangedObjects m_remade;
    std::set<const ZrDbDatabase*> m_drawingsOfRemade;
    SplitOff m_splitOff;
    TakenWithDimensions m_takenAlong;
    TypedMeasures m_typed;
    FormerCorners m_formerCorners;
    std::set<ZrDbObjectId> m_incomplete;     // what they have lost may be drawn again
    const ZrDbDatabase* m_drawing = nullptr; // where something was followed last
    std::uint64_t m_firstHandle = 0;         // of what was drawn there since
};

AnnotationFollower& follower()
{
    static AnnotationFollower one;
    return one;
}

[[maybe_unused]] const bool follows =
    changesRest.follow([](const RestOfChanges& rest) { follower().followNow(rest); });

} // namespace

void keepFollowedAsItWas(const ZrDbObject* object)
{
    follower().keepAsItWas(object);
}

void forgetFollowedAsItWas(ZrDbObjectId part)
{
    follower().forgetAsItWas(part);
}

void keepFollowedMove(const ZrDbObject* object, const ZrGeMatrix3d& move)
{
    follower().keepMove(object, move);
}

void keepFollowedPartsMoved(ZrDbObjectId object)
{
    follower().keepPartsMoved(object);
}

void keepFollowedRemade(const ZrDbBlockReference* reference)
{
    follower().keepRemade(reference);
}

void keepFollowedStretched(const ZrDbObject& object)
{
    follower().keepStretched(object);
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
    zrdbEditorHooks().mustFollow = [](ZrDbObjectId id, ZrDbObjectId changed) { follower().add(id, changed); };
    zr::arrivalHooks().followOtherBlocks = [](const std::vector<zr::OtherBlock>& blocks,
                                              const std::set<ZrDbObjectId>& followers) {
        for (const ZrDbObjectId id : followers)
            followBoundaryNow(id);
        follower().followNow(blocks, followers);
    };
    hearEditor(&follower());
}

void stopAnnotationFollowing()
{
    zrdbEditorHooks().mustFollow = nullptr;
    zr::arrivalHooks().followOtherBlocks = nullptr;
    hearEditorNoMore(&follower());
}
