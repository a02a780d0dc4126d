#include "text/followed_ties.h"

#include <algorithm>
#include <cmath>

#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/follower_changes.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbViewport.h"
#include "geometry/folding.h"
#include "selected/locked_layers.h"
#include "text/line_beside_outline.h"
#include "text/new_views.h"

// What may go on where the dimension measured a polyline that is gone, or meets that there.
static ZrDbObjectIdArray successorsOf(ZrDbObjectId id, const ZrGeCurve3d& segments, const ZrDbDimAssoc& ties,
                                      CurvesByPlace& successors)
{
    ZrDbObjectIdArray found;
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

static bool isView(ZrDbObjectId id)
{
    return id.objectClass() == ZrDbViewport::desc();
}

// Corners that came or went have given the others other numbers, and viewports another scale. Answers how
// many points are tied to nothing any more.
static int keepTies(ZrDbObjectId follower, const ChangedObjects& changed, const AnnotationRound& round,
                    AnnotationLosses& losses)
{
    int lost = 0;
    for (const ZrDbObjectId id : livingFirst(changed)) {
        const auto old = round.before.find(id);
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(old == round.before.end() ? ZrDbObjectId() : follower,
                                                   ZrDb::kForWrite);
        if (!ties)
            continue;
        const auto& [segments, ends, scale, toSheet, change, feet] = old->second;
        if (isReversed(id, old->second))
            ties->swapEnds(id);
        if (segments)
            lost += ties->keepSegments(id, *segments,
                                       id.isErased() ? successorsOf(id, *segments, *ties, round.successors)
                                                     : round.pieces,
                                       round.corners);
        if (scale > 0)
            ties->rememberScale(id, scale);
    }
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(std::ranges::any_of(changed, isView) ? follower
                                                                                    : ZrDbObjectId());
    losses.unclear += ties && zr::mayTellPaper(*ties);
    return lost;
}

static bool isTurned(ZrDbObjectId id, const AnnotationRound& round) // a view on a sheet
{
    const auto old = round.before.find(id);
    const ZrDbObjectPointer<ZrDbViewport> viewport(old == round.before.end() ? ZrDbObjectId() : id);
    if (!viewport || !(old->second.scale > 0) || !(viewport->customScale() > 0))
        return false;
    return turnsPlan(zr::fromModel(*viewport) * old->second.toSheet.inverse());
}

static bool isSeenTurned(const ZrDbDimAssoc& ties, const ChangedObjects& changed,
                         const AnnotationRound& round)
{
    const auto isTurnedView = [&](ZrDbObjectId id) { return isTurned(id, round); };
    if (std::ranges::all_of(changed, isView))
        return std::ranges::any_of(changed, isTurnedView);
    const auto hasTurned = [&](const ZrDbPointRef& point) {
        const std::optional<ZrGeMatrix3d> move = moveOf(point.geometry, round);
        return move && turnsPlan(*move);
    };
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties.follows(i) && !hasTurned(ties.pointRef(i)))
            return false;
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    return dimension && !zr::viewOf(ties, *dimension).isNull();
}

// Dimensions measure along the sheet, also where the view of a slanted wall was laid straight, or the plan
// was turned. Empty: neither was, or what they measure has changed as well.
static ZrString toldThroughView(ZrDbObjectId follower, const ChangedObjects& changed,
                                const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    const ZrDbObjectPointer<ZrDbDimension> dimension(
        ties && isSeenTurned(*ties, changed, round) ? ties->dimObjId() : ZrDbObjectId());
    return dimension ? dimension->shownText() : ZrString();
}

// It stays tied, and follows again once another view shows that there.
static bool hasLostView(ZrDbObjectId follower, const ChangedObjects& changed)
{
    const auto isErasedView = [](ZrDbObjectId id) { return id.isErased() && isView(id); };
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(std::ranges::any_of(changed, isErasedView) ? follower
                                                                                          : ZrDbObjectId());
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties ? ties->dimObjId() : ZrDbObjectId());
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i)
        if (ZrGePoint3d place; ties->follows(i) && dimension->findMeasured(i, place) &&
                               !zr::measuredSpace(*dimension, ties->pointRef(i).geometry, place))
            return true;
    return false;
}

static void keepLostViews(ZrDbObjectId follower, const ChangedObjects& changed, const AnnotationRound& round)
{
    for (const ZrDbObjectId id : changed)
        if (const auto old = round.before.find(id);
            old != round.before.end() && id.isErased() && old->second.scale > 0)
            keepLostView(follower, old->second.toSheet);
}

// Of an outline that lay level with the dimension and has turned.
static std::optional<ZrGeMatrix3d> foldOfOutline(ZrDbObjectId id, const ZrGeVector3d& normal,
                                                 const AnnotationRound& round)
{
    const auto old = round.before.find(id);
    const ZrDbObjectPointer<ZrDbPolyline> outline(old == round.before.end() ? ZrDbObjectId() : id);
    ZrGePlane before, now;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    const bool wasLevel = outline && old->second.segments && old->second.segments->isPlanar(before) &&
                          before.normal().isParallelTo(normal);
    const bool isFlat =
        wasLevel && outline->getPlane(now, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar;
    return isFlat ? zr::foldBetween(before, now) : std::nullopt;
}

static ZrGeVector3d normalOf(ZrDbObjectId dimension)
{
    const ZrDbObjectPointer<ZrDbDimension> open(dimension);
    return open ? open->normal() : ZrGeVector3d::kZAxis;
}

// A dimension on the slope of an outline turns with it; one in the plan measures that.
static void turnWithOutline(ZrDbObjectId follower, const ChangedObjects& changed,
                            const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    if (!ties || round.followers.contains(ties->dimObjId()))
        return;
    const ZrGeVector3d normal = normalOf(ties->dimObjId());
    if (normal.isParallelTo(ZrGeVector3d::kZAxis))
        return;
    for (const ZrDbObjectId id : changed)
        if (const auto fold = foldOfOutline(id, normal, round)) {
            const ZrDbObjectPointer<ZrDbDimension> dimension(ties->dimObjId(), ZrDb::kForWrite);
            if (dimension && dimension->transformBy(*fold) == Zorv::eOk)
                return;
        }
}

std::optional<ZrGeMatrix3d> moveOf(ZrDbObjectId id, const AnnotationRound& round)
{
    const auto old = round.before.find(id);
    return old == round.before.end() ? std::nullopt : old->second.change.moveOf(id);
}

std::shared_ptr<const ZrDbCurve> curveBefore(ZrDbObjectId id, const AnnotationRound& round)
{
    const auto old = round.before.find(id);
    return old == round.before.end() ? nullptr : old->second.change.curveBefore();
}

// The dimension stays where it is, and the user hears that.
static void leaveAll(ZrDbObjectId follower, AnnotationLosses& losses)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite);
    int lost = 0;
    for (int i = 0; ties && i < ZrDbDimAssoc::mostPoints; ++i)
        lost += ties->removePointRef(i) == Zorv::eOk;
    if (ties)
        losses.add(*ties, {}, lost);
}

namespace
{
struct Foot {
    int index;
    ZrDbObjectId object;
    zr::MeasuredSpace space;
    ZrGePoint3d place, onObject; // as the dimension shows it, and as high as the object
    zr::MeasuredPlace before;
    std::optional<ZrGeMatrix3d> besideTurn; // see FollowedChange
    bool isDeep = false;                    // on a sheet, where somebody knows how deep its object lies
};
struct MeasuredPoint {
    int index;
    ZrDbObjectId object;
    ZrGePoint3d before; // beside the object
    std::optional<zr::LaterPlace> now;
    ZrGeVector3d way = {};   // that it takes the second end away from the first one
    bool staysAside = false; // of a circle that has turned, and is another point of it now
    // Below the sheet, or above. Nothing: it lies beside that, or nobody knows.
    std::optional<double> depth = {};
};
} // namespace

static ZrGeVector3d directionOf(const ZrDbDimension& dimension) // zero: it measures none
{
    const auto* const length = ZrDbLinearDimension::cast(&dimension);
    const auto* const ordinate = ZrDbOrdinateDimension::cast(&dimension);
    return length ? length->direction() : ordinate ? ordinate->direction() : ZrGeVector3d();
}

// From the other end of a size to this one. Zero: it is none.
static ZrGeVector3d awayFromOther(const ZrDbDimension& dimension, int index, const ZrGePoint3d& end)
{
    ZrGePoint3d other;
    const ZrGeVector3d along = directionOf(dimension);
    if (index > 1 || along.isZeroLength() || !dimension.findMeasured(1 - index, other))
        return {};
    return along.dotProduct(end - other) < 0 ? -along : along;
}

static std::optional<zr::LaterPlace> placeNow(ZrDbObjectId object, const zr::MeasuredPlace& before,
                                              const AnnotationRound& round)
{
    const auto old = round.before.find(object);
    return old == round.before.end() || round.joins ? zr::LaterPlace{before.place}
                                                    : old->second.change.placeNow(object, before);
}

static std::optional<ZrGeMatrix3d> moveBesideTurn(ZrDbObjectId object, const zr::MeasuredPlace& before,
                                                  const AnnotationRound& round)
{
    const auto old = round.before.find(object);
    return old == round.before.end() ? std::nullopt : old->second.change.moveBesideTurn(object, before);
}

static bool knowsView(ZrDbObjectId ties, ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> view(id);
    return view && view->hasPersistentReactor(ties);
}

// What lies on a sheet was put there through the view as it was, or the one that is gone.
static zr::MeasuredSpace spaceBefore(zr::MeasuredSpace space, const ZrDbDimAssoc& ties,
                                     const AnnotationRound& round)
{
    if (!space.isOnSheet)
        return space;
    if (!knowsView(ties.objectId(), space.through)) {
        space.toDimension = placeInLostView(ties.objectId()).value_or(space.toDimension);
        return space;
    }
    const auto view = round.before.find(space.through);
    if (view != round.before.end() && view->second.scale > 0)
        space.toDimension = view->second.toSheet;
    return space;
}

// Of a symbol or solid, on which only its place tells the point, and where the view that is gone had shown
// that nobody knows: the drawing was opened since.
static bool isUnclear(const Foot& foot, ZrDbObjectId ties)
{
    return foot.space.isOnSheet && !foot.object.objectClass()->isDerivedFrom(ZrDbCurve::desc()) &&
           !knowsView(ties, foot.space.through) && !placeInLostView(ties);
}

// From another side it counts how deep a place lies that was seen on the sheet, and also where its object has
// turned otherwise than that. False: it doesn't, or the object has another shape.
static bool findDepth(zr::MeasuredPlace& seen, const ZrGeVector3d& sight, const ZrDbPointRef& point,
                      const AnnotationRound& round)
{
    const auto move =
        round.before.contains(point.geometry) ? moveOf(point.geometry, round) : std::optional(ZrGeMatrix3d());
    if (!move || seen.sight.isZeroLength() || (*move * seen.sight).isParallelTo(sight))
        return false;
    seen.place = move->inverse() *
                 round.shown.withDepth(point, seen.kind, *move * seen.place, (*move * seen.sight).normal());
    return true;
}

static std::vector<Foot> feetOf(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension,
                                const AnnotationRound& round)
{
    std::vector<Foot> feet;
    const ZrDbObjectId view = zr::viewOf(ties, dimension);
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
        const ZrDbPointRef& point = ties.pointRef(i);
        ZrGePoint3d place;
        if (!ties.follows(i) || !dimension.findMeasured(i, place))
            continue;
        auto space = zr::measuredSpace(dimension, point.geometry, place);
        if (!view.isNull() &&
            (!space || space->isOnSheet)) // another new view, or none, may lie under this end
            space = zr::throughView(view);
        if (!space)
            continue;
        const zr::MeasuredSpace then = spaceBefore(*space, ties, round);
        const ZrGeVector3d away = then.toDimension.inverse() * awayFromOther(dimension, i, place);
        ZrGePoint3d foot = place;
        dimension.findOnObject(i, foot);
        zr::MeasuredPlace before{zr::kindOfMeasured(dimension, i, point), then.there(foot), then.sight(),
                                 away.normal()};
        const bool isDeep = findDepth(before, space->sight(), point, round) ||
                            (space->isOnSheet && zr::knowsDepths(dimension));
        feet.push_back(
            {i, point.geometry, *space, place, foot, before,
             zr::measuresCircle(dimension) ? std::nullopt : moveBesideTurn(point.geometry, before, round),
             isDeep});
    }
    if (std::ranges::any_of(feet, &Foot::isDeep)) // one may lie just in the plane of the sheet
        for (Foot& each : feet)
            each.isDeep = each.before.knowsDepth = each.space.isOnSheet;
    return feet;
}

static bool isSameMove(const ZrGeMatrix3d& one, const ZrGeMatrix3d& other, const ZrGePoint3d& place)
{
    return (one * place).distanceTo(other * place) <= zr::blurAt(place);
}

static bool areMovedAlike(const std::vector<Foot>& feet, const AnnotationRound& round)
{
    const std::optional<ZrGeMatrix3d> move =
        feet.size() > 1 ? moveOf(feet.front().object, round) : std::nullopt;
    return move && std::ranges::all_of(feet, [&](const Foot& each) {
               const std::optional<ZrGeMatrix3d> own = moveOf(each.object, round);
               return own && std::ranges::all_of(feet, [&](const Foot& other) {
                          return isSameMove(*own, *move, other.before.place);
                      });
           });
}

// Of a hole, or the wall of a pipe.
static bool areAboutOneAxis(const std::vector<Foot>& feet, const AnnotationRound& round)
{
    const auto onCircle =
        std::ranges::find_if(feet, [](const Foot& each) { return each.besideTurn.has_value(); });
    return onCircle != feet.end() && std::ranges::all_of(feet, [&](const Foot& each) {
               const auto own = each.besideTurn ? each.besideTurn : moveOf(each.object, round);
               return own && isSameMove(*own, *onCircle->besideTurn, each.before.place);
           });
}

// What goes as one keeps its sizes, though these turn with it. Those about one axis needn't even do that.
static std::vector<MeasuredPoint> pointsNow(const std::vector<Foot>& feet, bool goAlike,
                                            const AnnotationRound& round)
{
    const bool allTurn = goAlike && !areAboutOneAxis(feet, round);
    std::vector<MeasuredPoint> points;
    for (const Foot& each : feet) {
        const bool staysAside = each.besideTurn && !allTurn;
        const auto now = staysAside ? zr::LaterPlace{*each.besideTurn * each.before.place}
                                    : placeNow(each.object, each.before, round);
        points.push_back(
            {each.index, each.object, each.space.there(each.place), now,
             now ? (each.space.here(now->place, each.onObject) - each.onObject) * (each.index == 0 ? -1 : 1)
                 : ZrGeVector3d(),
             staysAside,
             now && each.isDeep ? std::optional((each.space.toDimension * now->place).z) : std::nullopt});
    }
    return points;
}

// A beam may end in a mitre: its length ends there, but its width isn't measured aslant.
static bool canFollow(const ZrDbDimension& dimension, const std::vector<MeasuredPoint>& points)
{
    ZrGeVector3d change;
    int neighbours = 0; // with two of them what was measured may be gone
    for (const MeasuredPoint& each : points) {
        if (!each.now)
            return false;
        change += each.way;
        neighbours += each.now->isNeighbour;
    }
    const auto* const length = ZrDbLinearDimension::cast(&dimension);
    if (!length || neighbours == 0)
        return true;
    change -= length->normal() * change.dotProduct(length->normal());
    if (neighbours > 1)
        return change.isZeroLength();
    const ZrGeVector3d along = length->direction();
    const bool turns = !length->isKindOf(ZrDbRotatedDimension::desc()); // with its ends
    return change.isZeroLength() || change.isParallelTo(along) || (!turns && change.isPerpendicularTo(along));
}

// Its quadrants have turned with the circle, and the ends of its arcs. What isn't in a block has quadrants
// anywhere.
static void tieBesideQuadrants(ZrDbDimAssoc& ties, const std::vector<MeasuredPoint>& points)
{
    for (const MeasuredPoint& each : points) {
        ZrDbPointRef point = ties.pointRef(each.index);
        const bool isInBlock = each.object.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
        const int place = isInBlock ? ZrDbPointRef::Nearest : ZrDbPointRef::Quadrant;
        if (!each.staysAside || point.place == place || ties.upgradeOpen() != Zorv::eOk)
            continue;
        point.place = place;
        ties.setPointRef(each.index, point);
    }
}

// Where several corners lie one behind the other, this tells later which of them is meant.
static void keepDepths(ZrDbObjectId id, const std::vector<MeasuredPoint>& points)
{
    const bool hasAny =
        std::ranges::any_of(points, [](const MeasuredPoint& each) { return each.depth.has_value(); });
    const ZrDbObjectPointer<ZrDbLinearDimension> dimension(hasAny ? id : ZrDbObjectId(), ZrDb::kForWrite);
    for (const MeasuredPoint& each : points)
        if (ZrGePoint3d foot; dimension && each.depth && dimension->findMeasured(each.index, foot))
            dimension->setFoot(each.index, {foot.x, foot.y, *each.depth});
}

// On the sheet. Nothing: the one through which it measures shows the same there.
static std::optional<ZrGeMatrix3d> wayOfView(ZrDbObjectId ties, const ChangedObjects& changed,
                                             const AnnotationRound& round)
{
    for (const ZrDbObjectId each : changed) {
        const auto old = round.before.find(each);
        const bool isView = old != round.before.end() && old->second.scale > 0 && knowsView(ties, each);
        if (const ZrDbObjectPointer<ZrDbViewport> view(isView ? each : ZrDbObjectId()); view)
            return zr::fromModel(*view) * old->second.toSheet.inverse();
    }
    return {};
}

// A dimension that was moved itself has its points with the objects already. False: what it measured was cut
// away.
static bool measureAgain(const ZrDbObjectId follower, const ChangedObjects& changed,
                         const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
    if (!ties || round.followers.contains(ties->dimObjId()))
        return true;
    std::vector<MeasuredPoint> points;
    bool areOne = ties->pointRef(0).geometry == ties->pointRef(1).geometry;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(ties->dimObjId()); dimension) {
        const std::vector<Foot> feet = feetOf(*ties, *dimension, round);
        if (std::ranges::any_of(feet, [&](const Foot& each) { return isUnclear(each, follower); }))
            return false;
        if (const ZrDbObjectId view = zr::viewOf(*ties, *dimension);
            !view.isNull() && !knowsView(follower, view))
            zr::listenTo(view, follower); // from here on both ends are seen through this one
        const bool goAlike = areMovedAlike(feet, round);
        points = pointsNow(feet, goAlike, round);
        areOne = areOne || goAlike;
        if (!canFollow(*dimension, points))
            return false;
    }
    tieBesideQuadrants(*ties, points);
    const auto placeOf = [&](ZrDbObjectId id, const ZrGePoint3d& place) {
        const auto known = std::ranges::find_if(points, [&](const MeasuredPoint& each) {
            return each.object == id && each.before.isEqualTo(place);
        });
        return known == points.end() ? placeNow(id, {.place = place}, round)->place : known->now->place;
    };
    if (areOne && ties->wouldTellNothing(placeOf))
        return false;
    const LineBesideOutline line(*ties, [&](ZrDbObjectId id) { return moveOf(id, round); });
    ties->updateDimension(ZrDbDimAssoc::Line::Moves, placeOf,
                          wayOfView(follower, changed, round).value_or(ZrGeMatrix3d()));
    keepDepths(ties->dimObjId(), points);
    line.follow(round.shown);
    return true;
}

static bool hasChanged(ZrDbObjectId object, ZrDbObjectId ties, const AnnotationRound& round)
{
    const auto known = round.followers.find(ties);
    return known != round.followers.end() && known->second.contains(object);
}

// Where they were moved to, another corner of the same object may be nearer.
static void putFeetBack(ZrDbDimAssoc& ties, const std::vector<ZrGePoint3d>& before,
                        const AnnotationRound& round)
{
    std::vector<std::pair<ZrGePoint3d, ZrGePoint3d>> places; // now and before, beside the objects
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId()); dimension)
        for (int i = 0; i < static_cast<int>(before.size()); ++i) {
            const ZrDbObjectId object = ties.pointRef(i).geometry;
            const ZrGePoint3d& foot = before[static_cast<std::size_t>(i)];
            const auto space = hasChanged(object, ties.objectId(), round)
                                   ? std::nullopt
                                   : zr::measuredSpace(*dimension, object, foot);
            ZrGePoint3d now;
            if (!space || !dimension->findMeasured(i, now))
                continue;
            const ZrGePoint3d there = space->there(now), then = spaceBefore(*space, ties, round).there(foot);
            const bool hasViewLeftIt = !there.isEqualTo(then);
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

static std::vector<int> freeFeetOf(const ZrDbDimAssoc& ties, int count)
{
    std::vector<int> free;
    for (int i = 0; i < count; ++i)
        if (!ties.follows(i))
            free.push_back(i);
    return static_cast<int>(free.size()) == count ? std::vector<int>() : free;
}

// At the end that nothing holds, while the other one goes back to what it measures. What lies there may have
// been taken along, or moved before.
static void keepFreeFeet(const ZrDbDimAssoc& ties, const std::vector<ZrGePoint3d>& before,
                         const AnnotationRound& round)
{
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (ties.follows(i) && hasChanged(ties.pointRef(i).geometry, ties.objectId(), round))
            return; // it goes along with that

    std::vector<int> free = freeFeetOf(ties, static_cast<int>(before.size()));
    std::erase_if(free, [&](int i) { return ties.hasCornerUnder(i, round.shown); });
    const ZrDbObjectPointer<ZrDbDimension> dimension(free.empty() ? ZrDbObjectId() : ties.dimObjId(),
                                                     ZrDb::kForWrite);
    for (const int i : free)
        if (ZrGePoint3d now; dimension && dimension->findMeasured(i, now) &&
                             !round.movedWhole->surround(now, dimension->normal()))
            dimension->setFoot(i, before[static_cast<std::size_t>(i)]);
}

static bool areAsFarApart(const std::vector<ZrGePoint3d>& feet, const std::vector<ZrGePoint3d>& before)
{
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

// Whoever moves the whole dimension means its line, and whoever moves one foot another corner.
void settleFeet(ZrDbObjectId id, const AnnotationRound& round, AnnotationLosses& losses)
{
    const zr::FollowerChanges evenIfLocked;
    const auto old = round.before.find(id);
    ZrDbObjectIdArray listeners;
    std::optional<int> foot;
    bool hasOtherSize = false;
    if (const ZrDbObjectPointer<ZrDbDimension> dimension(old == round.before.end() ? ZrDbObjectId() : id);
        dimension && !old->second.feet.empty()) {
        foot = round.stretchesPlan ? std::nullopt : footMovedAlone(*dimension, old->second);
        hasOtherSize = !areAsFarApart(dimension->feet(), old->second.feet);
        listeners = dimension->reactors();
    }
    for (const ZrDbObjectId listener : listeners) {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(listener, ZrDb::kForWrite);
        if (!ties || ties->dimObjId() != id)
            continue;
        const bool isHeld = foot && round.hasWindows &&
                            (round.holdsOthers || isLocked(ties->pointRef(*foot).geometry)) &&
                            !ties->hasCornerUnder(*foot, round.shown);
        if (!foot || isHeld)
            putFeetBack(*ties, old->second.feet, round);
        else if (ties->follows(*foot) && !hasChanged(ties->pointRef(*foot).geometry, listener, round))
            losses.freeEnds += !ties->tieToCornerUnder(*foot, round.shown);
        if (round.movedWhole)
            keepFreeFeet(*ties, old->second.feet, round);
        if (hasOtherSize)
            ties->tellLengthsSeenThere();
    }
}

// What ends where FILLET or CHAMFER has made two corners of one, and what lies between. Outlines with as many
// sides as before got another radius there.
ZrDbObjectIdArray curvesAtCutCorners(const ZrDbObjectIdArray& curves, const OldStates& before)
{
    ZrDbObjectIdArray cut;
    for (const ZrDbObjectId id : curves) {
        const auto old = before.find(id);
        const ZrDbObjectPointer<ZrDbObject> curve(id);
        const std::unique_ptr<ZrGeCurve3d> now = curve ? zrdbSegmentsOf(curve.object()) : nullptr;
        if (!now || old == before.end() || !old->second.segments ||
            now->interval().upperBound() > old->second.segments->interval().upperBound())
            cut.append(id);
    }
    return cut;
}

static bool showsOthers(ZrDbObjectId reference, const AnnotationRound& round)
{
    const auto old = round.before.find(reference);
    return !reference.isErased() &&
           (round.remade.contains(reference) ||
            (old != round.before.end() && old->second.change.showsOthers(reference)));
}

// Whether all corners that the dimension measures on it are known in the new block, or at least how far that
// reaches. Then it has followed them.
enum class Known { Corners, Reach };
static bool followCorners(ZrDbDimAssoc& ties, ZrDbObjectId id, FormerCorners& corners, Known known)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    if (!reference)
        return false;
    std::vector<MeasuredPoint> points;
    {
        const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
        for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
            const ZrDbPointRef& point = ties.pointRef(i);
            ZrGePoint3d place, foot;
            if (point.geometry != id || !dimension->findMeasured(i, place) ||
                !dimension->findOnObject(i, foot))
                continue;
            const auto space = zr::measuredSpace(*dimension, id, place);
            if (!space)
                return false;
            CornerOfBlock corner{space->there(foot), zr::kindOfMeasured(*dimension, i, point)};
            std::optional<ZrGePoint3d> now = corners.placeNow(*reference, corner);
            if (!now)
                if (const auto inFile = ties.rememberedCorner(i))
                    now = reference->blockTransform() * *inFile;
            if (!now && known == Known::Reach && corner.kind == ZrDbPointRef::End) {
                corner.measured = space->toDimension.inverse() * directionOf(*dimension);
                now = corners.placeNow(*reference, corner);
            }
            if (!now)
                return false;
            const bool isDeep = space->isOnSheet && zr::knowsDepths(*dimension);
            points.push_back({.index = i,
                              .object = id,
                              .before = space->there(place),
                              .now = zr::LaterPlace{*now},
                              .depth = isDeep ? std::optional((space->toDimension * *now).z) : std::nullopt});
        }
    }
    const auto line = known == Known::Corners ? ZrDbDimAssoc::Line::Moves : ZrDbDimAssoc::Line::Stays;
    const Zorv::ErrorStatus status =
        ties.updateDimension(line, [&](ZrDbObjectId object, const ZrGePoint3d& place) {
            const auto moved = std::ranges::find_if(
                points, [&](const MeasuredPoint& each) { return each.before.isEqualTo(place); });
            return object == id && moved != points.end() ? moved->now->place : place;
        });
    keepDepths(ties.dimObjId(), points);
    return status == Zorv::eOk;
}

// Which corner of the new block is meant nobody knows, unless there is one in the same place.
static void loseCorners(ZrDbObjectId follower, const ChangedObjects& changed, const AnnotationRound& round,
                        AnnotationLosses& losses)
{
    for (const ZrDbObjectId reference : changed) {
        if (!showsOthers(reference, round))
            continue;
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower, ZrDb::kForWrite);
        if (!ties)
            continue;
        if (followCorners(*ties, reference, round.formerCorners, Known::Corners) ||
            round.shown.areOn(reference, *ties) ||
            followCorners(*ties, reference, round.formerCorners, Known::Reach)) {
            ties->rememberCorners(round.shown);
            continue;
        }
        int lost = 0;
        for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
            lost += ties->pointRef(i).geometry == reference && ties->removePointRef(i) == Zorv::eOk;
        losses.add(*ties, {}, lost);
    }
}

// An angle between three points whose tip was rounded or cut off. No side has turned, but where they would
// meet there is nothing to follow.
static void loseTip(ZrDbObjectId follower, const AnnotationRound& round, AnnotationLosses& losses)
{
    constexpr int tip = 2;
    if (round.corners != ZrDbDimAssoc::Corners::LeaveTheirSides)
        return;
    {
        const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
        const ZrDbObjectPointer<ZrDb3PointAngularDimension> angle(ties ? ties->dimObjId() : ZrDbObjectId());
        if (!angle || !ties->follows(tip) || round.shown.isOn(ties->pointRef(tip), *angle, tip))
            return;
    }
    leaveAll(follower, losses);
}

static bool hasFewerCornersOn(ZrDbObjectId id, const ZrGePoint3d& place, const AnnotationRound& round)
{
    const auto old = round.before.find(id);
    const bool hasOtherShape =
        old != round.before.end() && old->second.segments && !old->second.change.moveOf(id);
    const ZrDbObjectPointer<ZrDbObject> polyline(hasOtherShape ? id : ZrDbObjectId());
    const std::unique_ptr<ZrGeCurve3d> now = polyline ? zrdbSegmentsOf(polyline.object()) : nullptr;
    double param = 0;
    return now && now->interval().upperBound() < old->second.segments->interval().upperBound() &&
           now->isOn(place, param);
}

// Two sides have become one, and the corner between them is none any more.
static bool hasMelted(const ZrDbPointRef& point, const ZrDbDimension& dimension, int index,
                      const AnnotationRound& round)
{
    ZrGePoint3d foot;
    const auto space = dimension.findMeasured(index, foot)
                           ? zr::measuredSpace(dimension, point.geometry, foot)
                           : std::nullopt;
    const ZrGePoint3d before = space ? space->there(foot) : foot;
    if (!space || !(round.joins || hasFewerCornersOn(point.geometry, before, round)))
        return false;
    const ZrGeVector3d sight = (space->toDimension.inverse() * dimension.normal()).normal();
    ZrGePoint3d now = before;
    return point.find(now, sight) && zr::wayAside(before, now, sight) > zr::blurAt(before);
}

// The dimension doesn't go on to where both sides end.
static void loseMelted(ZrDbObjectId follower, const AnnotationRound& round, AnnotationLosses& losses)
{
    std::vector<int> melted;
    if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(follower);
        ties && !round.followers.contains(ties->dimObjId()) &&
        round.corners != ZrDbDimAssoc::Corners::LeaveTheirSides) {
        const ZrDbObjectPointer<ZrDbDimension> dimension(ties->dimObjId());
        const bool endsAtCorners = dimension && !dimension->isAngular() && !zr::measuresCircle(*dimension);
        for (int i = 0; endsAtCorners && i < ZrDbDimAssoc::mostPoints; ++i)
            if (ties->follows(i) && hasMelted(ties->pointRef(i), *dimension, i, round))
                melted.push_back(i);
    }
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(melted.empty() ? ZrDbObjectId() : follower, ZrDb::kForWrite);
    for (const int i : melted)
        ties->removePointRef(i);
    if (ties)
        losses.add(*ties, {}, static_cast<int>(melted.size()));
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

// Only these can have taken over what the dimension measures.
static ZrDbObjectIdArray piecesAt(const ZrDbDimAssoc& ties, const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    ZrDbObjectIdArray there;
    for (int i = 0; dimension && i < ZrDbDimAssoc::mostPoints; ++i) {
        ZrGePoint3d place;
        const auto space = dimension->findMeasured(i, place)
                               ? zr::measuredSpace(*dimension, round.pieces.first(), place)
                               : std::nullopt;
        if (!space)
            continue;
        there.append(round.piecesByPlace.at(space->there(place), space->sight()));
    }
    return there;
}

// An end on the sheet that nothing holds shows a place of the model all the same, and goes on showing it. One
// of a dimension that was moved itself lies elsewhere already.
static void takeFreeFeetWithView(ZrDbObjectId id, const ChangedObjects& changed, const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
    const auto moved = ties && round.followers.contains(ties->dimObjId())
                           ? round.before.find(ties->dimObjId())
                           : round.before.end();
    const auto way = moved == round.before.end() ? std::nullopt : wayOfView(id, changed, round);
    const ZrDbObjectPointer<ZrDbDimension> dimension(way ? ties->dimObjId() : ZrDbObjectId(),
                                                     ZrDb::kForWrite);
    if (!dimension)
        return;
    const std::vector<ZrGePoint3d>& feet = moved->second.feet;
    for (const int i : freeFeetOf(*ties, static_cast<int>(feet.size())))
        dimension->setFoot(i, *way * feet[static_cast<std::size_t>(i)]);
}

void followTies(ZrDbObjectId id, const ChangedObjects& changed, const AnnotationRound& round,
                AnnotationLosses& losses)
{
    leaveErasedReferences(id, changed);
    keepLostViews(id, changed, round);
    const ZrString told = toldThroughView(id, changed, round);
    const int lost = keepTies(id, changed, round, losses);
    const ZrDbObjectIdArray& pieces = round.pieces;
    if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(id, pieces.isEmpty() ? ZrDb::kForRead : ZrDb::kForWrite);
        ties) {
        if (!pieces.isEmpty())
            ties->updateAssociativity(piecesAt(*ties, round));
        losses.add(*ties, changed, lost);
    }
    loseTip(id, round, losses);
    loseMelted(id, round, losses);
    if (const ZrDbObjectPointer<ZrDbDimAssoc> ties(round.atCutCorners ? id : ZrDbObjectId(), ZrDb::kForWrite);
        ties)
        losses.narrower += !ties->keepWidth(*round.atCutCorners);
    turnWithOutline(id, changed, round);
    takeFreeFeetWithView(id, changed, round);
    if (!measureAgain(id, changed, round))
        leaveAll(id, losses);
    const ZrString toldNow = toldThroughView(id, changed, round);
    losses.aslant += !toldNow.empty() && toldNow != told;
    losses.unseen += hasLostView(id, changed);
    if (!id.isErased())
        loseCorners(id, changed, round, losses);
}
