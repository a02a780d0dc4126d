/*
 * Settles the feet of dimensions that were moved themselves, by the states kept from before.
 * settleFeet finds out whether one foot alone has moved; that one is tied to the corner it lies on
 * now, while otherwise putFeetBack returns the feet to what they measured, carried along with
 * objects that STRETCH moved as a whole. keepFreeFeet then deals with the feet that nothing holds.
 * takeFreeFeetWithView is called on its own, for free feet that go along with a view.
 */
#include "text/moved_feet.h"

#include <algorithm>
#include <cmath>

#include "database/dimensions/measured_space.h"
#include "database/follower_changes.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "selected/locked_layers.h"
#include "text/changed_views.h"

static bool hasChanged(ZrDbObjectId object, ZrDbObjectId ties, const AnnotationRound& round)
{
    const auto known = round.followers.find(ties);
    return known != round.followers.end() && known->second.contains(object);
}

// Of a circle or ellipse that was dragged by its centre. Nothing: it is none, or has another size now.
static std::optional<ZrGeMatrix3d> moveByCentre(ZrDbObjectId id, const OldStates& before)
{
    const std::shared_ptr<const ZrDbCurve> old = curveBefore(id, before);
    const ZrDbObjectPointer<ZrDbCurve> now(old ? id : ZrDbObjectId());
    ZrArray<ZrGePoint3d> centre, centreNow;
    ZrGePoint3d start, startNow;
    // A single stretch point is what tells a centre here; curves with more of them give nothing.
    if (!now || old->getStretchPoints(centre) != Zorv::eOk || centre.length() != 1 ||
        now->getStretchPoints(centreNow) != Zorv::eOk || centreNow.length() != 1 ||
        old->getStartPoint(start) != Zorv::eOk || now->getStartPoint(startNow) != Zorv::eOk)
        return {};
    const ZrGeVector3d way = centreNow.first() - centre.first();
    // The start point has to go the same way as the centre. From (0, 0) to (10, 0) it goes from
    // (5, 0) to (15, 0), but with a new radius of 6 it is at (16, 0), which gives nothing.
    return startNow.isEqualTo(start + way) ? std::optional(ZrGeMatrix3d::translation(way)) : std::nullopt;
}

// STRETCH takes symbols and circles along as a whole, also where a foot on them lies beside its window.
// Nothing: the object has changed otherwise.
static std::optional<ZrGeMatrix3d> moveAsWhole(ZrDbObjectId object, ZrDbObjectId ties,
                                               const AnnotationRound& round)
{
    // An unchanged object counts as moved by nothing, so that its feet go back to where they were;
    // an empty result would leave them out.
    if (!hasChanged(object, ties, round))
        return ZrGeMatrix3d();
    if (!round.stretchesPlan)
        return {};
    const std::optional<ZrGeMatrix3d> move = moveOf(object, round.before);
    return move ? move : moveByCentre(object, round.before);
}

// Where they were moved to, another corner of the same object may be nearer.
static void putFeetBack(ZrDbDimAssoc& ties, const std::vector<ZrGePoint3d>& before,
                        const AnnotationRound& round)
{
    std::vector<std::pair<ZrGePoint3d, ZrGePoint3d>> places; // now and before, beside the objects
    // The pointer lives only within this statement, so the dimension isn't held open here when
    // updateDimension runs.
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId()); dimension)
        for (int i = 0; i < static_cast<int>(before.size()); ++i) {
            const ZrDbObjectId object = ties.pointRef(i).geometry;
            const ZrGePoint3d& foot = before[static_cast<std::size_t>(i)];
            const std::optional<ZrGeMatrix3d> move = moveAsWhole(object, ties.objectId(), round);
            const auto space = move ? zr::measuredSpace(*dimension, object, foot) : std::nullopt;
            ZrGePoint3d now;
            if (!space || !dimension->findMeasured(i, now))
                continue;
            const ZrGePoint3d there = space->there(now),
                              then = *move * spaceBefore(*space, ties, round.before).there(foot);
            const bool hasViewLeftIt = !there.isEqualTo(then);
            // A foot that is right already is listed too if it has moved, since an empty list ends
            // without an update. Say its object went by (2, 0): found at (2, 0) it is where it
            // belongs, yet differs from its old (0, 0).
            if (hasViewLeftIt || !now.isEqualTo(foot))
                places.emplace_back(there, then);
        }
    if (places.empty())
        return;
    ties.updateDimension(ZrDbDimAssoc::Line::Stays, [&](ZrDbObjectId, const ZrGePoint3d& place) {
        const auto known =
            std::ranges::find_if(places, [&](const auto& each) { return each.first.isEqualTo(place); });
        return known == places.end() ? place : known->second;
    });
}

// Of so many. None of them where the dimension follows nothing at all.
static std::vector<int> freeFeetOf(const ZrDbDimAssoc& ties, std::size_t count)
{
    std::vector<int> free;
    for (int i = 0; i < static_cast<int>(count); ++i)
        if (!ties.follows(i))
            free.push_back(i);
    // Of two feet of which only the first follows something this gives the index 1. If neither
    // does, the list comes back empty and callers leave the dimension alone.
    return free.size() == count ? std::vector<int>() : free;
}

// At the end that nothing holds, while the other one goes back to what it measures. What lies there may have
// been taken along, or moved before.
static void keepFreeFeet(const ZrDbDimAssoc& ties, const std::vector<ZrGePoint3d>& before,
                         const AnnotationRound& round)
{
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties.follows(i) && hasChanged(ties.pointRef(i).geometry, ties.objectId(), round))
            return; // it goes along with that

    std::vector<int> free = freeFeetOf(ties, before.size());
    std::erase_if(free, [&](int i) { return ties.hasCornerUnder(i, round.shown); });
    const ZrDbObjectPointer<ZrDbDimension> dimension(free.empty() ? ZrDbObjectId() : ties.dimObjId(),
                                                     ZrDb::kForWrite);
    // movedWhole is used without a test, so callers have to check it first, as settleFeet does. A
    // foot that it surrounds keeps its new place.
    for (const int i : free)
        if (ZrGePoint3d now; dimension && dimension->findMeasured(i, now) &&
                             !round.movedWhole->surround(now, dimension->normal()))
            dimension->setFoot(i, before[static_cast<std::size_t>(i)]);
}

static bool areAsFarApart(const std::vector<ZrGePoint3d>& feet, const std::vector<ZrGePoint3d>& before)
{
    // Goes by the distance to the first foot, so shifting or turning them all changes nothing: (0,
    // 0) and (5, 0) moved to (2, 1) and (7, 1) are still 5 apart. Another number of feet gives
    // false.
    const auto isSame = [&](const ZrGePoint3d& now, const ZrGePoint3d& old) {
        return std::abs(now.distanceTo(feet.front()) - old.distanceTo(before.front())) <
               ZrGeContext::gTol.equalPoint();
    };
    return std::ranges::equal(feet, before, isSame);
}

static bool isLocked(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    return entity && isOnLockedLayer(*entity);
}

// STRETCH had it in a window with what it measures, which stayed.
static bool isHeld(const ZrDbDimAssoc& ties, int foot, const AnnotationRound& round)
{
    return round.hasWindows && (round.holdsOthers || isLocked(ties.pointRef(foot).geometry)) &&
           !ties.hasCornerUnder(foot, round.shown);
}

// Whoever moves the whole dimension means its line, and whoever moves one foot another corner.
void settleFeet(ZrDbObjectId id, const AnnotationRound& round, AnnotationLosses& losses)
{
    const zr::FollowerChanges evenIfLocked;
    const OldState* const old = stateBefore(id, round.before);
    ZrDbObjectIdArray listeners;
    std::optional<int> foot;
    bool hasOtherSize = false;
    // Without old feet the listeners stay empty and the loop below doesn't run, which is why old
    // needs no test there. The pointer is gone before the ties are opened for writing.
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(old && !old->feet.empty() ? id : ZrDbObjectId());
        dimension) {
        foot = round.stretchesPlan ? std::nullopt : footMovedAlone(*dimension, *old);
        // Has to be asked here, as the feet may be put back below.
        hasOtherSize = !areAsFarApart(dimension->feet(), old->feet);
        listeners = dimension->reactors();
    }
    for (const ZrDbObjectId listener : listeners) {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener, ZrDb::kForWrite);
        if (!ties || ties->dimObjId() != id)
            continue;
        // No foot is known after STRETCH, or if several or none have moved; then all go back. One
        // whose object has changed as well is neither tied anew nor put back.
        if (!foot || isHeld(*ties, *foot, round))
            putFeetBack(*ties, old->feet, round);
        else if (ties->follows(*foot) && !hasChanged(ties->pointRef(*foot).geometry, listener, round))
            losses.freeEnds += !ties->tieToCornerUnder(*foot, round.shown);
        // Comes after the feet were tied or put back, as it goes by what the ties follow by then.
        if (round.movedWhole)
            keepFreeFeet(*ties, old->feet, round);
        if (hasOtherSize)
            ties->tellLengthsSeenThere();
    }
}

void takeFreeFeetWithView(ZrDbObjectId id, const ChangedObjects& changed, const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
    const OldState* const moved =
        ties && round.hasMoved(*ties) ? stateBefore(ties->dimObjId(), round.before) : nullptr;
    const auto way = moved ? wayOfView(id, changed, round.before) : std::nullopt;
    const ZrDbObjectPointer<ZrDbDimension> dimension(way ? ties->dimObjId() : ZrDbObjectId(),
                                                     ZrDb::kForWrite);
    if (!dimension)
        return;
    // Reckoned from the old foot, so its present place is overwritten. moved can't be null here:
    // without it there is no way, and without a way no dimension.
    for (const int i : freeFeetOf(*ties, moved->feet.size()))
        dimension->setFoot(i, *way * moved->feet[static_cast<std::size_t>(i)]);
}
