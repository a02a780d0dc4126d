/*
 * Brings the ties of one dimension up to date after what it measures was moved, reshaped, split,
 * joined, cut or erased. followTies runs the steps: ties are first carried over to what is left or
 * has taken over, then points whose place no longer exists are untied, and at last the dimension
 * measures again. Most steps open the ties themselves and close them before the next, which may
 * need them for writing. The states from before and the facts about the command come in the round,
 * and what can't be followed is added up in the losses.
 */
#include "text/followed_ties.h"

#include <algorithm>
#include <tuple>

#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_arc.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "geometry/folding.h"
#include "text/changed_views.h"
#include "text/measured_again.h"
#include "text/moved_feet.h"

// What may go on where the dimension measured a polyline that is gone, or meets that there.
static ZrDbObjectIdArray successorsOf(ZrDbObjectId id, const ZrGeCurve3d& segments, const ZrDbDimAssoc& ties,
                                      CurvesByPlace& successors)
{
    ZrDbObjectIdArray found;
    // Successors are looked for at the end, the middle and the start of the segment a point is
    // tied to: for segment 3 at the parameters 2, 2.5 and 3 in reverse. Segments below 1 are taken
    // as the first.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        for (const double fromEnd : {0., 0.5, 1.})
            if (const ZrDbPointRef& point = ties.pointRef(i); point.geometry == id)
                for (const ZrDbObjectId each :
                     successors.at(segments.evalPoint(std::max(point.segment, 1) - fromEnd)))
                    if (!found.contains(each))
                        found.append(each);
    return found;
}

// What is left may have taken over what is gone, so points that it had itself come first.
static std::vector<ZrDbObjectId> livingFirst(const ChangedObjects& changed)
{
    std::vector<ZrDbObjectId> ids(changed.begin(), changed.end());
    std::ranges::stable_partition(ids, [](ZrDbObjectId id) { return !id.isErased(); });
    return ids;
}

// Corners that came or went have given the others other numbers, and viewports another scale. Answers how
// many points are tied to nothing any more.
static int keepTiesTo(ZrDbObjectId id, const OldState& old, ZrDbDimAssoc& ties, const AnnotationRound& round)
{
    if (isReversed(id, old))
        ties.swapEnds(id);
    // An erased object is replaced by what lies in its place, one that is still there shares its
    // segments with the pieces split off.
    int lost = old.segments
                   ? ties.keepSegments(id, *old.segments,
                                       id.isErased() ? successorsOf(id, *old.segments, ties, round.successors)
                                                     : round.pieces,
                                       round.corners)
                   : 0;
    // Something that moved as a whole takes its points along, and keeping their places would hold
    // them back.
    const bool keepsPlaces = round.corners == ZrDbDimAssoc::Corners::LeaveTheirSides || round.joins;
    if (keepsPlaces && !id.isErased() && !old.change.moveOf(id))
        lost += ties.keepPlaces(id, round.pieces);
    if (old.scale > 0)
        ties.rememberScale(id, old.scale);
    return lost;
}

// Only these can have taken over what the dimension measures.
static ZrDbObjectIdArray piecesAt(const ZrDbDimAssoc& ties, const AnnotationRound& round)
{
    // The first piece stands for all of them when the space is found, so there must be one;
    // keepTies calls this only then.
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    ZrDbObjectIdArray there;
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i)
        if (ZrGePoint3d place; dimension->findMeasured(i, place))
            if (const auto space = zr::measuredSpace(*dimension, round.pieces.first(), place)) {
                if (!space->isOnSheet) // else its height isn't known
                    dimension->findOnObject(i, place);
                there.append(round.piecesByPlace.at(space->there(place), space->sight()));
            }
    return there;
}

static void keepTies(ZrDbObjectId follower, const ChangedObjects& changed, const AnnotationRound& round,
                     AnnotationLosses& losses)
{
    int lost = 0;
    for (const ZrDbObjectId id : livingFirst(changed))
        if (const OldState* const old = stateBefore(id, round.before))
            if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite); ties)
                lost += keepTiesTo(id, *old, *ties, round);
    const bool hasPieces = !round.pieces.isEmpty();
    // Closed after each object above and opened anew here, for writing only if pieces can take
    // something over.
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, hasPieces ? ZrDb::kForWrite : ZrDb::kForRead);
    if (!ties)
        return;
    if (hasPieces)
        ties->updateAssociativity(piecesAt(*ties, round));
    losses.add(*ties, changed, lost);
}

static void leaveErasedReferences(ZrDbObjectId follower, const ChangedObjects& changed)
{
    for (const ZrDbObjectId id : changed) {
        const bool isReference = id.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(isReference && id.isErased() ? follower : ZrDbObjectId(),
                                                   ZrDb::kForWrite);
        if (ties)
            ties->leaveErasedReference(id);
    }
}

// These points of the dimension stay where they are, and the user hears that.
static void leave(ZrDbObjectId follower, const std::vector<int>& points, AnnotationLosses& losses)
{
    // Without points nothing is opened and no loss is told, so callers hand over their lists
    // without looking whether they are empty.
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(points.empty() ? ZrDbObjectId() : follower, ZrDb::kForWrite);
    if (!ties)
        return;
    for (const int i : points)
        ties->removePointRef(i);
    // Counted after the points were removed, so that the losses see what is still tied.
    losses.add(*ties, {}, static_cast<int>(points.size()));
}

static void leaveAll(ZrDbObjectId follower, AnnotationLosses& losses)
{
    // The list below names each point, and one more in the ties would otherwise stay tied
    // unnoticed.
    static_assert(ZrDbDimAssoc::mostPoints == 4);
    leave(follower, {0, 1, 2, 3}, losses);
}

constexpr int tip = 2; // of an angle between three points

// How many straight sides of it run through the place, or would if they were longer.
static int sidesTowards(ZrDbObjectId id, const ZrGePoint3d& place)
{
    // The cross product is the distance from the line times the length of the side, so both sides
    // of the comparison carry that length. For a side from (0, 0) to (10, 0), the place (15,
    // 0.001) gives 0.01, compared with ten times the blur; that it lies behind the end doesn't
    // matter.
    const auto leads = [&](const ZrGePoint3d& from, const ZrGePoint3d& to) {
        const ZrGeVector3d way = to - from;
        return !way.isZeroLength() &&
               (place - from).crossProduct(way).length() <= zr::blurAt(place) * way.length();
    };
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (const auto* const line = ZrDbLine::cast(entity.object()))
        return leads(line->startPoint(), line->endPoint());
    const std::unique_ptr<ZrGeCurve3d> segments = entity ? zrdbSegmentsOf(entity.object()) : nullptr;
    int count = 0;
    for (int i = 1; segments && i <= segments->interval().upperBound(); ++i) {
        const ZrGePoint3d from = segments->evalPoint(i - 1), to = segments->evalPoint(i);
        // Only straight segments count. The middle of a straight one of length 10 is 5 from its
        // start, and twice that is 10; on a half circle over the same ends it is about 7.07, and
        // twice that exceeds 10.
        count += leads(from, to) &&
                 from.distanceTo(segments->evalPoint(i - 0.5)) * 2 <= from.distanceTo(to) + zr::blurAt(place);
    }
    return count;
}

// Though a rounding or a gap lies there.
static bool isWhereSidesMeet(const ZrDbDimension& angle, const ZrDbDimAssoc& ties, const ZrGePoint3d& place)
{
    const ZrDbObjectId one = ties.pointRef(0).geometry, other = ties.pointRef(1).geometry;
    const auto sides = [&](ZrDbObjectId id) {
        const auto space = id.isNull() ? std::nullopt : zr::measuredSpace(angle, id, place);
        return space && !space->isOnSheet ? sidesTowards(id, space->there(place)) : 0;
    };
    // If both points are on one outline, two of its sides must lead to the place, for a single
    // side makes no angle. Otherwise each object needs one. Sides seen through a view on a sheet
    // aren't counted.
    return one == other ? sides(one) > 1 : sides(one) > 0 && sides(other) > 0;
}

// An angle between three points whose tip was rounded or cut off. No side has turned, but where they would
// meet there is nothing to follow.
static bool hasLostTip(ZrDbObjectId follower, const AnnotationRound& round)
{
    const bool areCut = round.corners == ZrDbDimAssoc::Corners::LeaveTheirSides;
    // Null ids pass on the answer: unless corners were cut, nothing is opened and the result is
    // false.
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(areCut ? follower : ZrDbObjectId());
    const ZrDbObjectPointer<ZrDb3PointAngularDimension> angle(ties ? ties->dimObjId() : ZrDbObjectId());
    return angle && ties->follows(tip) && !round.shown.isOn(ties->pointRef(tip), *angle, tip);
}

// Older drawings, and whoever has moved the tip there later, have tied both sides alone. Both have gone
// alike.
static void tieTipAfterMove(ZrDbObjectId follower, const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    if (!ties || round.hasMoved(*ties) || !ties->pointRef(tip).geometry.isNull())
        return;
    const auto move = moveOf(ties->pointRef(0).geometry, round.before),
               other = moveOf(ties->pointRef(1).geometry, round.before);
    // Only if both sides made the same motion is the tip known to have made it too.
    const ZrDbObjectPointer<ZrDb3PointAngularDimension> angle(
        move && other && move->isEqualTo(*other) ? ties->dimObjId() : ZrDbObjectId());
    // The tip is moved on a copy first, to see whether something can be tied there, while the
    // dimension itself stays unchanged.
    const std::unique_ptr<ZrRxObject> copy(angle ? angle->clone() : nullptr);
    auto* const moved = ZrDbDimension::cast(copy.get());
    ZrGePoint3d place;
    if (!moved || !moved->findMeasured(tip, place) || moved->setFoot(tip, *move * place) != Zorv::eOk)
        return;
    ZrDbPointRef points[] = {ties->pointRef(0), ties->pointRef(1), {}};
    zr::tieTip(*moved, points);
    // A tip that is tied now is found when followTies measures again. If there is nothing to tie
    // it to, but the sides still meet there, the dimension is moved here as a whole.
    if (!points[tip].geometry.isNull() && ties->upgradeOpen() == Zorv::eOk &&
        ties->setPointRef(tip, points[tip]) == Zorv::eOk)
        zr::listenTo(points[tip].geometry, follower);
    else if (isWhereSidesMeet(*moved, *ties, *move * place) && angle->upgradeOpen() == Zorv::eOk)
        std::ignore = angle->transformBy(*move);
}

// It goes on where both sides still lead there.
static void leaveLostTip(ZrDbObjectId follower, AnnotationLosses& losses)
{
    {
        // This block closes the ties before leaveAll opens them for writing again.
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite);
        const ZrDbObjectPointer<ZrDbDimension> angle(ties ? ties->dimObjId() : ZrDbObjectId());
        ZrGePoint3d place;
        if (angle && angle->findMeasured(tip, place) && isWhereSidesMeet(*angle, *ties, place)) {
            // Only the tip is untied, and no loss is told, since the sides still lead to where it
            // is.
            ties->removePointRef(tip);
            return;
        }
    }
    leaveAll(follower, losses);
}

static bool hasFewerCornersOn(ZrDbObjectId id, const ZrGePoint3d& place, const OldStates& before)
{
    const OldState* const old = stateBefore(id, before);
    // Something that only moved has all its corners still, so its shape needn't be compared.
    const bool hasOtherShape = old && old->segments && !old->change.moveOf(id);
    const ZrDbObjectPointer<ZrDbObject> polyline(hasOtherShape ? id : ZrDbObjectId());
    const std::unique_ptr<ZrGeCurve3d> now = polyline ? zrdbSegmentsOf(polyline.object()) : nullptr;
    double param = 0;
    // The upper bound of the parameters is the number of segments. An outline that went from 4 to
    // 3 and still runs through the old place has lost a corner there, though its line goes on.
    return now && now->interval().upperBound() < old->segments->interval().upperBound() &&
           now->isOn(place, param);
}

// Where it was, its object has no such point any more, but perhaps elsewhere.
static bool wouldJump(const zr::TiedEnd& end, const ZrGeVector3d& normal)
{
    const ZrGePoint3d before = end.space->there(end.place);
    // Both places are compared in the space of the object, so the direction of sight is brought
    // there from the dimension too. A point that isn't found at all counts as not jumping.
    const ZrGeVector3d sight = (end.space->toDimension.inverse() * normal).normal();
    ZrGePoint3d now = before;
    return end.point.find(now, sight) && zr::wayAside(before, now, sight) > zr::blurAt(before);
}

// Two sides have become one, and the corner between them is none any more.
static bool hasMelted(const zr::TiedEnd& end, const ZrGeVector3d& normal, const AnnotationRound& round)
{
    // The space is asked for first, as the other conditions use it without looking.
    return end.space &&
           (round.joins ||
            hasFewerCornersOn(end.point.geometry, end.space->there(end.place), round.before)) &&
           wouldJump(end, normal);
}

// The dimension doesn't go on to where both sides end, nor to another circle where a hole was filled.
static std::vector<int> meltedCorners(ZrDbObjectId follower, const AnnotationRound& round)
{
    const bool areCut = round.corners == ZrDbDimAssoc::Corners::LeaveTheirSides;
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(areCut ? ZrDbObjectId() : follower);
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties && !round.hasMoved(*ties) ? ties->dimObjId()
                                                                                    : ZrDbObjectId());
    const bool isOfCircle = dimension && zr::measuresCircle(*dimension); // curves are measured as a whole
    std::vector<int> melted;
    // Angles are left out here; the lost tip of one between three points is handled by hasLostTip.
    if (dimension && !dimension->isAngular())
        for (const zr::TiedEnd& end : zr::tiedEnds(*ties, *dimension))
            if (!(isOfCircle && end.point.geometry.objectClass()->isDerivedFrom(ZrDbCurve::desc())) &&
                hasMelted(end, dimension->normal(), round))
                melted.push_back(end.index);
    // Both ends of a circle's dimension go together: if only end 1 has melted, 0 is untied as
    // well.
    return isOfCircle && !melted.empty() ? std::vector{0, 1} : melted;
}

// What is left of the curve still has others, but in other places. Those of a rounding go with its radius.
static std::vector<int> roundSidesCutOff(ZrDbObjectId follower, const ChangedObjects& changed,
                                         const AnnotationRound& round)
{
    // Where the command cuts corners, keepWidth deals with the dimension instead.
    const bool areCut = round.corners == ZrDbDimAssoc::Corners::LeaveTheirSides && !round.atCutCorners;
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(areCut ? follower : ZrDbObjectId());
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties ? ties->dimObjId() : ZrDbObjectId());
    std::vector<int> gone;
    if (dimension && !zr::measuresCircle(*dimension))
        for (const zr::TiedEnd& end : zr::tiedEnds(*ties, *dimension))
            if ((end.point.place == ZrDbPointRef::Quadrant || end.point.place == ZrDbPointRef::Centre) &&
                changed.contains(end.point.geometry) && end.space && wouldJump(end, dimension->normal()))
                gone.push_back(end.index);
    return gone;
}

// Outlines with as many sides as before got another radius there.
ZrDbObjectIdArray curvesAtCutCorners(const ZrDbObjectIdArray& curves, const OldStates& before)
{
    ZrDbObjectIdArray cut;
    for (const ZrDbObjectId id : curves) {
        const OldState* const old = stateBefore(id, before);
        const ZrDbObjectPointer<ZrDbObject> curve(id);
        const std::unique_ptr<ZrGeCurve3d> now = curve ? zrdbSegmentsOf(curve.object()) : nullptr;
        // A rectangle rounded at one corner has 5 sides instead of 4 and is taken. Curves without
        // segments or without a former state are taken too, as there is nothing to compare.
        if (!now || !old || !old->segments ||
            now->interval().upperBound() > old->segments->interval().upperBound())
            cut.append(id);
    }
    return cut;
}

static void keepWidth(ZrDbObjectId follower, const AnnotationRound& round, AnnotationLosses& losses)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(round.atCutCorners ? follower : ZrDbObjectId(),
                                               ZrDb::kForWrite);
    // Opened only if there are cut corners, so the pointer is followed only when it isn't null.
    // Each dimension that can't keep its width counts once.
    losses.narrower += ties && !ties->keepWidth(*round.atCutCorners);
}

// Of an outline that lay level with the dimension and has turned.
static std::optional<ZrGeMatrix3d> foldOfOutline(ZrDbObjectId id, const ZrGeVector3d& normal,
                                                 const OldStates& states)
{
    const OldState* const old = stateBefore(id, states);
    const ZrDbObjectPointer<ZrDbPolyline> outline(old && old->segments ? id : ZrDbObjectId());
    ZrGePlane before, now;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    // Both planes must be certain: the old segments have to be flat and parallel to the dimension,
    // and the outline must still span a plane of its own. Otherwise there is no fold to turn by.
    const bool wasLevel = outline && old->segments->isPlanar(before) && before.normal().isParallelTo(normal);
    const bool isFlat =
        wasLevel && outline->getPlane(now, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    return isFlat ? zr::foldBetween(before, now) : std::nullopt;
}

static ZrGeVector3d normalOf(ZrDbObjectId dimension)
{
    const ZrDbObjectPointer<ZrDbDimension> open(dimension);
    // The dimension is closed again on return, so that the caller can open it for writing. If it
    // can't be opened, the answer is the plan's normal, with which turnWithOutline does nothing.
    return open ? open->normal() : ZrGeVector3d::kZAxis;
}

// A dimension on the slope of an outline turns with it; one in the plan measures that.
static void turnWithOutline(ZrDbObjectId follower, const ChangedObjects& changed,
                            const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    if (!ties || round.hasMoved(*ties))
        return;
    const ZrGeVector3d normal = normalOf(ties->dimObjId());
    if (normal.isParallelTo(ZrGeVector3d::kZAxis))
        return;
    for (const ZrDbObjectId id : changed)
        if (const auto fold = foldOfOutline(id, normal, round.before)) {
            const ZrDbObjectPointer<ZrDbDimension> dimension(ties->dimObjId(), ZrDb::kForWrite);
            // The first fold that succeeds ends the search, as a second outline would turn the
            // dimension once more.
            if (dimension && dimension->transformBy(*fold) == Zorv::eOk)
                return;
        }
}

static bool showsOthers(ZrDbObjectId reference, const AnnotationRound& round)
{
    const OldState* const old = stateBefore(reference, round.before);
    return !reference.isErased() &&
           (round.remade.contains(reference) || (old && old->change.showsOthers(reference)));
}

// Which corner of the new block is meant nobody knows, unless there is one in the same place.
static std::vector<int> cornersLostOn(ZrDbObjectId reference, ZrDbObjectId follower,
                                      const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite);
    if (!ties)
        return {};
    // Tried in this order, up to the first that succeeds: corners known from the former block, the
    // points as they are shown now, and last the reach of the former block. Then the corners are
    // remembered for the next change.
    if (followCorners(*ties, reference, round.formerCorners, Known::Corners) ||
        round.shown.areOn(reference, *ties) ||
        followCorners(*ties, reference, round.formerCorners, Known::Reach)) {
        ties->rememberCorners(round.shown);
        return {};
    }
    std::vector<int> lost;
    // Only points on this reference are given up; those on other objects stay tied.
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties->pointRef(i).geometry == reference)
            lost.push_back(i);
    return lost;
}

void followTies(ZrDbObjectId id, const ChangedObjects& changed, const AnnotationRound& round,
                AnnotationLosses& losses)
{
    leaveErasedReferences(id, changed);
    // Stored before anything is measured, since the placement of an erased view is known only from
    // the states before.
    keepLostViews(id, changed, round.before);
    // Read before the steps below change the dimension, to be compared with what it tells after
    // them.
    const ZrString told = toldThroughView(id, changed, round.before);
    keepTies(id, changed, round, losses);
    if (hasLostTip(id, round))
        leaveLostTip(id, losses);
    leave(id, meltedCorners(id, round), losses);
    leave(id, roundSidesCutOff(id, changed, round), losses);
    keepWidth(id, round, losses);
    turnWithOutline(id, changed, round);
    takeFreeFeetWithView(id, changed, round);
    tieTipAfterMove(id, round);
    // It measures only after the points without a place were untied and the tip was tied, so that
    // it goes by ties that still hold. If that fails, all points are given up.
    if (!measureAgain(id, changed, round))
        leaveAll(id, losses);
    const ZrString toldNow = toldThroughView(id, changed, round.before);
    // Counted only if the text differs: 5.00 that has become 4.33 is told, 5.00 that stayed isn't.
    // An empty text means that nothing turned in the view.
    losses.aslant += !toldNow.empty() && toldNow != told;
    losses.unseen += hasLostView(id, changed);
    for (const ZrDbObjectId reference : changed)
        if (!id.isErased() && showsOthers(reference, round))
            leave(id, cornersLostOn(reference, id, round), losses);
}
