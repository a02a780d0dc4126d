/*
 * Lets dimensions follow the objects they are tied to. For objects changed in the drawing,
 * measureAgain() gathers the feet as they were, asks what has become of each one, and gives up if
 * the size can't be told any more. For a block reference whose pieces may have been replaced,
 * followCorners() looks for the corners among those followed, in the former pieces or by what the
 * ties remember. Both give updateDimension() a lookup by object and former place, and write known
 * depths into the feet after it.
 */
#include "text/measured_again.h"

#include <algorithm>

#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_arc.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbDimension.h"
#include "text/changed_views.h"
#include "text/line_beside_outline.h"
#include "text/new_views.h"
#include "text/places_on_paper.h"

namespace
{
// The space is the one through which the end is seen now, while the place before, with its sight
// and direction, is taken through the view as it was ahead of the change.
struct Foot {
    zr::TiedEnd end;
    zr::MeasuredSpace space;
    zr::MeasuredPlace before;
    std::optional<ZrGeMatrix3d> besideTurn; // see FollowedChange
};
// The object and the place before are the key by which footBefore() finds this foot again when
// updateDimension() asks for it.
struct LaterFoot {
    int index;
    ZrDbObjectId object;
    ZrGePoint3d before; // beside the object
    std::optional<zr::LaterPlace> now = {};
    std::optional<double> depth = {}; // under the sheet. Nothing: it lies beside that, or nobody knows
    ZrGeVector3d way = {};            // that it takes the second end away from the first one
    bool staysAside = false;          // of a circle that has turned, and is another point of it now
};
using LaterFeet = std::vector<LaterFoot>;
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
    // For a length from 0 to 100 along x, end 0 gets -x and end 1 gets +x. Where both ends
    // coincide, the direction is returned as it stands.
    return along.dotProduct(end - other) < 0 ? -along : along;
}

static std::optional<zr::LaterPlace> placeNow(ZrDbObjectId object, const zr::MeasuredPlace& before,
                                              const AnnotationRound& round)
{
    // In a round that joins, or for an object without an old state, the place is returned
    // unaltered. So an empty result means that the object has an old state, but its change can't
    // tell where the place went.
    const OldState* const old = round.joins ? nullptr : stateBefore(object, round.before);
    return old ? old->change.placeNow(object, before) : zr::LaterPlace{before.place};
}

static std::optional<ZrGeMatrix3d> moveBesideTurn(const ZrDbDimension& dimension, ZrDbObjectId object,
                                                  const zr::MeasuredPlace& before, const OldStates& states)
{
    // For a dimension that measures a circle no such move is looked up, so its feet go with the
    // whole change of the object.
    const OldState* const old = zr::measuresCircle(dimension) ? nullptr : stateBefore(object, states);
    return old ? old->change.moveBesideTurn(object, before) : std::nullopt;
}

// Of a symbol or solid, on which only its place tells the point, and where the view that is gone had shown
// that nobody knows: the drawing was opened since.
static bool isUnclear(const Foot& foot, ZrDbObjectId ties)
{
    return foot.space.isOnSheet && !foot.end.point.geometry.objectClass()->isDerivedFrom(ZrDbCurve::desc()) &&
           !knowsView(ties, foot.space.through) && !placeInLostView(ties);
}

// From another side it counts how deep a place lies that was seen on the sheet, and also where its object has
// turned otherwise than that. False: it doesn't, or the object has another shape.
static bool findDepth(zr::MeasuredPlace& seen, const ZrGeVector3d& sight, const ZrDbPointRef& point,
                      const AnnotationRound& round)
{
    // An object that isn't in round.before counts as unmoved.
    const auto move = round.before.contains(point.geometry) ? moveOf(point.geometry, round.before)
                                                            : std::optional(ZrGeMatrix3d());
    if (!move || seen.sight.isZeroLength() || (*move * seen.sight).isParallelTo(sight))
        return false;
    // The depth is looked up among what is shown now, so the place goes there with the move of the
    // object and comes back by its inverse: it remains a place before the change.
    seen.place = move->inverse() *
                 round.shown.withDepth(point, seen.kind, *move * seen.place, (*move * seen.sight).normal());
    return true;
}

static Foot footAt(const zr::TiedEnd& end, const zr::MeasuredSpace& space, const ZrDbDimAssoc& ties,
                   const ZrDbDimension& dimension, const AnnotationRound& round)
{
    // The view may have changed in this round too, so place, sight and direction are all taken
    // through it as it was then.
    const zr::MeasuredSpace then = spaceBefore(space, ties, round.before);
    const ZrGeVector3d away = then.toDimension.inverse() * awayFromOther(dimension, end.index, end.place);
    zr::MeasuredPlace before{zr::kindOfMeasured(dimension, end.index, end.point), then.there(end.foot),
                             then.sight(), away.normal()};
    // findDepth() has to be asked first, as it also puts the depth into the place. The other test
    // only counts if that finds none.
    before.knowsDepth =
        findDepth(before, space.sight(), end.point, round) || (space.isOnSheet && zr::knowsDepths(dimension));
    return {end, space, before, moveBesideTurn(dimension, end.point.geometry, before, round.before)};
}

static std::vector<Foot> feetOf(const ZrDbDimAssoc& ties, const ZrDbDimension& dimension,
                                const AnnotationRound& round)
{
    std::vector<Foot> feet;
    const ZrDbObjectId view = zr::viewOf(ties, dimension);
    for (const zr::TiedEnd& end : zr::tiedEnds(ties, dimension)) {
        // With a view, an end that has no space of its own counts as one on the sheet. With
        // neither, it gets no foot at all.
        const bool isOnSheet = !view.isNull() && (!end.space || end.space->isOnSheet);
        // Another new view, or none, may lie under this end.
        if (const auto space = isOnSheet ? zr::throughView(view) : end.space)
            feet.push_back(footAt(end, *space, ties, dimension, round));
    }
    const bool knowDepths =
        std::ranges::any_of(feet, [](const Foot& each) { return each.before.knowsDepth; });
    for (Foot& each : feet) // one may lie just in the plane of the sheet
        each.before.knowsDepth = knowDepths && each.space.isOnSheet;
    return feet;
}

// Moves count as the same if they bring this one place to the same spot, whatever they do
// elsewhere. A caller has to try each place that matters to it.
static bool isSameMove(const ZrGeMatrix3d& one, const ZrGeMatrix3d& other, const ZrGePoint3d& place)
{
    return (one * place).distanceTo(other * place) <= zr::blurAt(place);
}

// False for a single foot, or if one of the objects has no single move. Each move is tried on the
// places of all feet: an object turned about one end agrees with an unmoved one there, but not at
// the other end.
static bool areMovedAlike(const std::vector<Foot>& feet, const OldStates& before)
{
    const auto moveOfFoot = [&](const Foot& each) { return moveOf(each.end.point.geometry, before); };
    const std::optional<ZrGeMatrix3d> move = feet.size() > 1 ? moveOfFoot(feet.front()) : std::nullopt;
    return move && std::ranges::all_of(feet, [&](const Foot& each) {
               const std::optional<ZrGeMatrix3d> own = moveOfFoot(each);
               return own && std::ranges::all_of(feet, [&](const Foot& other) {
                          return isSameMove(*own, *move, other.before.place);
                      });
           });
}

// Of a hole, or the wall of a pipe.
static bool areAboutOneAxis(const std::vector<Foot>& feet, const OldStates& before)
{
    // The first foot that can stay aside gives the move to compare with. The others count with
    // their own one beside the turn or, if they have none, with the whole move of their object,
    // each at its own place only.
    const auto onCircle =
        std::ranges::find_if(feet, [](const Foot& each) { return each.besideTurn.has_value(); });
    return onCircle != feet.end() && std::ranges::all_of(feet, [&](const Foot& each) {
               const auto own = each.besideTurn ? each.besideTurn : moveOf(each.end.point.geometry, before);
               return own && isSameMove(*own, *onCircle->besideTurn, each.before.place);
           });
}

static std::optional<double> depthOf(const ZrGePoint3d& place, const zr::MeasuredSpace& space,
                                     bool knowsDepth)
{
    return knowsDepth ? std::optional((space.toDimension * place).z) : std::nullopt;
}

static LaterFoot laterFoot(const Foot& foot, bool staysAside, const AnnotationRound& round)
{
    const auto& [index, point, place, onObject, shown] = foot.end;
    LaterFoot later{.index = index, .object = point.geometry, .before = foot.space.there(place)};
    later.staysAside = staysAside;
    // staysAside is only passed for a foot that has a move beside the turn, so this can be
    // dereferenced.
    later.now = staysAside ? zr::LaterPlace{*foot.besideTurn * foot.before.place}
                           : placeNow(point.geometry, foot.before, round);
    if (later.now) {
        // The way of the first end counts negative, so the sum over both is the change of the
        // vector between them. If both go by 5 along x, -5 and 5 cancel out; if only the second
        // one does, 5 remains.
        later.way = (foot.space.here(later.now->place, onObject) - onObject) * (index == 0 ? -1 : 1);
        later.depth = depthOf(later.now->place, foot.space, foot.before.knowsDepth);
    }
    return later;
}

// What goes as one keeps its sizes, though these turn with it. Those about one axis needn't even do that.
static LaterFeet laterFeet(const std::vector<Foot>& feet, bool goAlike, const AnnotationRound& round)
{
    // If all feet went alike, those on circles take the whole move too, and the dimension turns
    // with its objects. Otherwise such a foot takes only the move beside the turn, and isn't
    // carried around its circle.
    const bool allTurn = goAlike && !areAboutOneAxis(feet, round.before);
    LaterFeet later;
    for (const Foot& each : feet)
        later.push_back(laterFoot(each, each.besideTurn && !allTurn, round));
    return later;
}

// A beam may end in a mitre: its length ends there, but its width isn't measured aslant.
static bool canFollow(const ZrDbDimension& dimension, const LaterFeet& feet)
{
    ZrGeVector3d change;
    int neighbours = 0; // with two of them what was measured may be gone
    for (const LaterFoot& each : feet) {
        if (!each.now)
            return false;
        change += each.way;
        neighbours += each.now->isNeighbour;
    }
    const auto* const length = ZrDbLinearDimension::cast(&dimension);
    if (!length || neighbours == 0)
        return true;
    // A change along the normal can't be seen in this dimension, so it doesn't count as aslant.
    change -= length->normal() * change.dotProduct(length->normal());
    if (neighbours > 1)
        return change.isZeroLength();
    const ZrGeVector3d along = length->direction();
    const bool turns = !length->isKindOf(ZrDbRotatedDimension::desc()); // with its ends
    // For a size along x, a change of (3, 0) only makes it longer and is followed. One of (0, 2)
    // leaves a rotated size at its value but would turn an aligned one, so only the former accepts
    // it; (3, 2) is refused for both.
    return change.isZeroLength() || change.isParallelTo(along) || (!turns && change.isPerpendicularTo(along));
}

// Its quadrants have turned with the circle, and the ends of its arcs. What isn't in a block has quadrants
// anywhere.
static void tieBesideQuadrants(ZrDbDimAssoc& ties, const LaterFeet& feet)
{
    for (const LaterFoot& each : feet) {
        ZrDbPointRef point = ties.pointRef(each.index);
        const bool isInBlock = each.object.objectClass()->isDerivedFrom(ZrDbBlockReference::desc());
        const int place = isInBlock ? ZrDbPointRef::Nearest : ZrDbPointRef::Quadrant;
        // upgradeOpen() comes last, so the ties are opened for writing only if a foot has stayed
        // aside and is still tied to another kind of point.
        if (!each.staysAside || point.place == place || ties.upgradeOpen() != Zorv::eOk)
            continue;
        point.place = place;
        ties.setPointRef(each.index, point);
    }
}

// Where several corners lie one behind the other, this tells later which of them is meant.
static void keepDepths(ZrDbObjectId id, const LaterFeet& feet)
{
    // Without any depth the id below is null, and the dimension isn't opened for writing.
    const bool hasAny =
        std::ranges::any_of(feet, [](const LaterFoot& each) { return each.depth.has_value(); });
    const ZrDbObjectPointer<ZrDbLinearDimension> dimension(hasAny ? id : ZrDbObjectId(), ZrDb::kForWrite);
    // Only z is replaced, while x and y are read from the foot as it is. So this has to come after
    // updateDimension(), when the feet lie in their new places.
    for (const LaterFoot& each : feet)
        if (ZrGePoint3d foot; dimension && each.depth && dimension->findMeasured(each.index, foot))
            dimension->setFoot(each.index, {foot.x, foot.y, *each.depth});
}

// Null: that was no foot.
static const LaterFoot* footBefore(const LaterFeet& feet, ZrDbObjectId object, const ZrGePoint3d& place)
{
    // The result points into the list, so that has to outlive it unchanged. If both ends had the
    // same object and place, the first one is found for either.
    const auto known = std::ranges::find_if(
        feet, [&](const LaterFoot& each) { return each.object == object && each.before.isEqualTo(place); });
    return known == feet.end() ? nullptr : &*known;
}

// Both ends are seen through the same one from here on.
static void listenToView(ZrDbObjectId view, ZrDbObjectId ties)
{
    if (!view.isNull() && !knowsView(ties, view))
        zr::listenTo(view, ties);
}

namespace
{
struct LaterSize {
    LaterFeet feet;
    bool isOfOne; // of one object, or of several that went alike
};
} // namespace

// Nothing: what it measured was cut away, or nobody knows it.
static std::optional<LaterSize> laterSize(const ZrDbDimAssoc& ties, const AnnotationRound& round)
{
    const bool isOfOne = ties.pointRef(0).geometry == ties.pointRef(1).geometry;
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    // Empty feet pass as a result here: without a dimension no foot can be refused.
    if (!dimension)
        return LaterSize{{}, isOfOne};
    const std::vector<Foot> feet = feetOf(ties, *dimension, round);
    // This has to be asked before listenToView(), since isUnclear() goes by which views the ties
    // know already.
    if (std::ranges::any_of(feet, [&](const Foot& each) { return isUnclear(each, ties.objectId()); }))
        return {};
    listenToView(zr::viewOf(ties, *dimension), ties.objectId());
    const bool goAlike = areMovedAlike(feet, round.before);
    LaterFeet later = laterFeet(feet, goAlike, round);
    return canFollow(*dimension, later) ? std::optional(LaterSize{std::move(later), isOfOne || goAlike})
                                        : std::nullopt;
}

static std::optional<LineBesideOutline> lineBesideOutline(const ZrDbDimAssoc& ties,
                                                          const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    return dimension ? std::optional<LineBesideOutline>(
                           std::in_place, ties, *dimension,
                           [&, measured = ties.pointRef(0).geometry](ZrDbObjectId object) {
                               // What went along with the measured object counts with the move of
                               // that one, so reachAround() takes it as scaled with the outline.
                               // The function refers to the round, so the result mustn't outlive
                               // that.
                               return moveOf(round.wentAlong(object) ? measured : object, round.before);
                           })
                     : std::nullopt;
}

// True also if the ties can't be opened or round.hasMoved() holds for them, as nothing is done
// then. False tells the caller that the size is lost, and the dimension hasn't been updated.
bool measureAgain(ZrDbObjectId id, const ChangedObjects& changed, const AnnotationRound& round)
{
    const ZrDbObjectPointer<ZrDbDimAssoc> ties(id);
    if (!ties || round.hasMoved(*ties))
        return true;
    const std::optional<LaterSize> later = laterSize(*ties, round);
    if (!later)
        return false;
    tieBesideQuadrants(*ties, later->feet);
    const auto placeOf = [&](ZrDbObjectId object, const ZrGePoint3d& place) {
        // A foot found here does have its new place, as canFollow() refuses the whole size if one
        // is missing.
        const LaterFoot* const foot = footBefore(later->feet, object, place);
        return (foot ? foot->now : placeNow(object, {.place = place}, round))->place;
    };
    // Only a size of one object, or of several that went alike, is given up for this reason.
    // Between objects that went different ways the new size is taken as it comes.
    if (later->isOfOne && ties->wouldTellNothing(placeOf))
        return false;
    const PlacesOnPaper places(*ties, round);
    // This reads the old width and line distance, so it has to be made before updateDimension()
    // and can follow only after it. Where places on paper are kept, the line isn't moved a second
    // time.
    const std::optional<LineBesideOutline> line =
        places.areKept() ? std::nullopt : lineBesideOutline(*ties, round);
    ties->updateDimension(places.areKept() ? ZrDbDimAssoc::Line::KeepsDistance : ZrDbDimAssoc::Line::Moves,
                          placeOf, wayOfView(id, changed, round.before).value_or(ZrGeMatrix3d()));
    keepDepths(ties->dimObjId(), later->feet);
    places.follow();
    // Without a line the id is null and nothing is opened, so the line is only used if there is
    // one. keepDepths() has closed the dimension again by now, which lets it be opened for writing
    // here.
    if (const ZrDbObjectPointer<ZrDbDimension> following(line ? ties->dimObjId() : ZrDbObjectId(),
                                                         ZrDb::kForWrite);
        following)
        line->follow(*following, round.shown);
    return true;
}

// In the block, as if its pieces lay in this drawing. Nothing: it was cut away, or they have parted.
static std::optional<ZrGePoint3d> placeOnPieces(const std::vector<zr::FormerPiece>& pieces,
                                                const zr::MeasuredPlace& before)
{
    std::optional<ZrGePoint3d> found;
    for (const zr::FormerPiece& piece : pieces) {
        if (piece.now.isErased() || piece.now.objectClass() != piece.before->isA())
            return {};
        // The former piece serves as the old state of the present one, so that the search for
        // objects changed in the drawing works here as well.
        FollowedChange change(piece.before.get());
        change.beginChange();
        // Place, sight and direction go into the piece as it lay in the block before; the place
        // found comes back by where the piece lies now.
        const ZrGeMatrix3d toPiece = piece.wasToBlock.inverse();
        zr::MeasuredPlace own = before;
        own.kind = piece.kind;
        own.place = toPiece * before.place;
        own.sight = (toPiece * before.sight).normal();
        own.away = (toPiece * before.away).normal();
        const std::optional<zr::LaterPlace> now = change.placeNow(piece.now, own);
        const ZrGePoint3d place = now ? piece.toBlock * now->place : ZrGePoint3d();
        // A neighbour isn't enough here. Where two lines met in the corner, both have to lead to
        // the same spot within the blur, or nobody can tell which of them is meant.
        if (!now || now->isNeighbour ||
            (found && zr::wayAside(*found, place, before.sight) > zr::blurAt(place)))
            return {};
        found = place;
    }
    return found;
}

// Nothing: nobody knows.
static std::optional<ZrGePoint3d> cornerNow(const ZrDbBlockReference& reference, const zr::TiedEnd& end,
                                            const ZrDbDimAssoc& ties, const ZrDbDimension& dimension,
                                            FormerCorners& corners, Known known)
{
    // First the corner itself is asked for among those followed. Then come the former pieces or,
    // only if there are none, the corner that the ties remember. The last resort is the end in the
    // measured direction, for ends of objects only and not if just corners count as known.
    CornerOfBlock corner{end.space->there(end.foot), zr::kindOfMeasured(dimension, end.index, end.point)};
    if (const auto now = corners.placeNow(reference, corner))
        return now;
    const std::vector<zr::FormerPiece> pieces = zr::formerPieces(ties, end.index);
    // FormerCorners takes places beside the reference, but pieces and remembered corners lie in
    // the block. So what is asked goes through the inverse, and what is found comes back through
    // the transform itself.
    const ZrGeMatrix3d toBlock = reference.blockTransform().inverse();
    const ZrGeVector3d away =
        end.space->toDimension.inverse() * awayFromOther(dimension, end.index, end.place);
    const zr::MeasuredPlace before{.place = toBlock * corner.place,
                                   .sight = (toBlock * end.space->sight()).normal(),
                                   .away = (toBlock * away).normal(),
                                   .knowsDepth = end.space->isOnSheet && zr::knowsDepths(dimension)};
    if (const auto inFile = pieces.empty() ? ties.rememberedCorner(end.index) : placeOnPieces(pieces, before))
        return reference.blockTransform() * *inFile;
    if (known == Known::Corners || corner.kind != ZrDbPointRef::End)
        return {};
    // If the dimension measures no direction this stays zero, and the corner itself is asked for
    // once more.
    corner.measured = end.space->toDimension.inverse() * directionOf(dimension);
    return corners.placeNow(reference, corner);
}

// Nothing: one of them is gone, or nobody sees it.
static std::optional<LaterFeet> cornersNow(const ZrDbBlockReference& reference, const ZrDbDimAssoc& ties,
                                           FormerCorners& corners, Known known)
{
    LaterFeet feet;
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    for (const zr::TiedEnd& end : dimension ? zr::tiedEnds(ties, *dimension) : std::vector<zr::TiedEnd>()) {
        // Ends on other objects get no foot, and followCorners() leaves them where they are. But a
        // single corner of this reference that isn't found gives up all of them, so that a size is
        // never moved at one end by halves.
        if (end.point.geometry != reference.objectId())
            continue;
        const auto now =
            end.space ? cornerNow(reference, end, ties, *dimension, corners, known) : std::nullopt;
        if (!now)
            return {};
        const bool knowsDepth = end.space->isOnSheet && zr::knowsDepths(*dimension);
        feet.push_back({end.index, end.point.geometry, end.space->there(end.place), zr::LaterPlace{*now},
                        depthOf(*now, *end.space, knowsDepth)});
    }
    return feet;
}

// False if the reference can't be opened, one of its corners isn't known or the update fails;
// depths are written only after an update that worked. With no dimension, or no end on this
// reference, the feet are empty, and the update is still tried.
bool followCorners(ZrDbDimAssoc& ties, ZrDbObjectId id, FormerCorners& corners, Known known)
{
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    const std::optional<LaterFeet> feet =
        reference ? cornersNow(*reference, ties, corners, known) : std::nullopt;
    if (!feet)
        return false;
    const auto line = known == Known::Corners ? ZrDbDimAssoc::Line::Moves : ZrDbDimAssoc::Line::Stays;
    const auto placeOf = [&](ZrDbObjectId object, const ZrGePoint3d& place) {
        const LaterFoot* const foot = footBefore(*feet, object, place);
        return foot ? foot->now->place : place;
    };
    if (ties.updateDimension(line, placeOf) != Zorv::eOk)
        return false;
    keepDepths(ties.dimObjId(), *feet);
    return true;
}
