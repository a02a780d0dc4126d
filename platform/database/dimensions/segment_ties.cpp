// Where the points of a dimension go when what it measures is cut, joined, turned or gets other corners.
#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "database/dimensions/dimension_ties.h"
#include "database/dimensions/measured_arc.h"
#include "database/dimensions/measured_space.h"
#include "database/entity/setters.h"
#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "geometry/curves3d.h"
#include "geometry/rounding.h"

using Status = Zorv::ErrorStatus;

// Null for whatever isn't a polyline, which callers here also use to ask whether a curve has
// numbered corners at all. The caller owns the curve.
std::unique_ptr<ZrGeCurve3d> zrdbSegmentsOf(const ZrDbObject* object)
{
    const bool isPolyline =
        ZrDbPolyline::cast(object) || ZrDb2dPolyline::cast(object) || ZrDb3dPolyline::cast(object);
    return std::unique_ptr<ZrGeCurve3d>(isPolyline ? ZrDbCurve::cast(object)->toGeCurve() : nullptr);
}

namespace
{

using Segments = std::unique_ptr<ZrGeCurve3d>;

Segments segmentsOf(ZrDbObjectId curve)
{
    const ZrDbObjectPointer<ZrDbObject> open(curve);
    return open ? zrdbSegmentsOf(open.object()) : nullptr;
}

// Parameters count vertices: segment n runs from n - 1 to n, so a polyline with 3 segments has the
// interval 0 to 3 and corners 0, 1, 2 and 3.
int countOf(const ZrGeCurve3d& segments)
{
    return static_cast<int>(segments.interval().upperBound());
}

// Goes by places, not by a closed flag: an open polyline whose last point lies on its first one is
// a ring too.
bool isRing(const ZrGeCurve3d& segments)
{
    return zr::isSamePlace(segments.evalPoint(countOf(segments)), segments.evalPoint(0));
}

// Reads the corners of the present one backwards against the old ones. Both need the same number
// of segments, which haveOtherNumbers() compares first.
bool hasTurned(const ZrGeCurve3d& before, const ZrGeCurve3d& now)
{
    const auto isTurned = [&](int corners) {
        for (int i = 0; i < corners; ++i)
            if (!zr::isSamePlace(now.evalPoint(corners - 1 - i), before.evalPoint(i)))
                return false;
        return true;
    };
    const int count = countOf(before);
    // A ring may be turned with its vertices listed backwards: A B C becomes C B A. With the
    // closing corner counted, the present corner 3 is C and not A, so the second try leaves that
    // corner out and compares the 3 vertices alone.
    return isTurned(count + 1) || (isRing(before) && isTurned(count));
}

// One corner went and another one came, or a closed polyline was cut: corners have other numbers now.
bool isRenumbered(const ZrGeCurve3d& before, const ZrGeCurve3d& now)
{
    // The two ends are not asked about. A corner that merely moved has its old place under no
    // number now and doesn't count; one whose old place is found under another number does.
    for (int i = 1; i < countOf(before); ++i) {
        const ZrGePoint3d corner = before.evalPoint(i);
        if (zr::isSamePlace(now.evalPoint(i), corner))
            continue;
        for (int other = 0; other <= countOf(now); ++other)
            if (zr::isSamePlace(now.evalPoint(other), corner))
                return true;
    }
    return false;
}

// Other places, such as the middle, stay as they are. hasLeft() relies on this to tell whether a
// point is an end.
void turnEnds(ZrDbPointRef& reference)
{
    if (reference.place == ZrDbPointRef::Start || reference.place == ZrDbPointRef::End)
        reference.place = reference.place == ZrDbPointRef::Start ? ZrDbPointRef::End : ZrDbPointRef::Start;
}

// On the same side, or against it. Far from the origin the ends of a short one are as far off as its
// direction.
bool runAlike(const ZrGeVector3d& one, const ZrGeVector3d& other, const ZrGePoint3d& place)
{
    // If each end may be off by r, directions of lengths a and b may be off by about r / a + r /
    // b. Multiplied by a * b, which the cross product contains, that is r * (a + b): for lengths 2
    // and 3 it may reach 5r.
    return one.isParallelTo(other) ||
           one.crossProduct(other).length() <= zr::roundingOnCurves(place) * (one.length() + other.length());
}

// Whose piece the parameter of the old polyline lies on, if any.
bool findPiece(const ZrGeCurve3d& before, double param, ZrDbObjectId curve, const ZrGeCurve3d& now,
               ZrDbPointRef& reference)
{
    constexpr double nearCorner = 1e-6; // two segments meet there
    double place = 0;
    // Close to a corner the number of the segment and the direction are both ambiguous, so such a
    // point is refused and callers try another one.
    if (!now.isOn(before.evalPoint(param), place) || std::abs(place - std::round(place)) < nearCorner)
        return false;
    const ZrGeVector3d old = before.derivative(param, 1), present = now.derivative(place, 1);
    if (!runAlike(old, present, before.evalPoint(param)))
        return false;
    // Written only after each test has passed, so a failed try leaves the reference as it was and
    // the next curve can be tried with it. Parameter 2.3 becomes segment 3 with share 0.3.
    reference.geometry = curve;
    reference.segment = static_cast<int>(place) + 1;
    reference.share = place - static_cast<int>(place);
    // The share was taken along the present segment and is right already; only the names of the
    // ends depend on the old direction.
    const bool isTurned = old.dotProduct(present) < 0;
    if (isTurned)
        turnEnds(reference);
    return true;
}

// A corner inside a polyline belongs to two segments. It is named as the end of the one before it,
// so corner 2 is the end of segment 2; corner 0 has none before it and is the start of segment 1.
bool findCorner(const ZrGePoint3d& point, ZrDbObjectId curve, const ZrGeCurve3d& now, ZrDbPointRef& reference)
{
    for (int i = 0; i <= countOf(now); ++i)
        if (zr::isSamePlace(now.evalPoint(i), point)) {
            reference.geometry = curve;
            reference.segment = std::max(i, 1);
            reference.place = i > 0 ? ZrDbPointRef::End : ZrDbPointRef::Start;
            return true;
        }
    return false;
}

// It is longer or shorter now, and perhaps has another one's number.
bool liesAlong(const ZrGeCurve3d& before, const ZrGeCurve3d& now, int segment)
{
    // If it grew, its old middle lies on the present one; if it shrank past that middle, the
    // present middle lies on the old one. Either way the number found has to be the same,
    // otherwise it is another segment. The null id is never looked at.
    constexpr double half = 0.5;
    ZrDbPointRef found;
    return (findPiece(before, segment - half, {}, now, found) ||
            findPiece(now, segment - half, {}, before, found)) &&
           found.segment == segment;
}

// Another radius or bevel has come between the same two sides.
bool liesBetweenSameSides(const ZrGeCurve3d& before, const ZrGeCurve3d& now, int segment)
{
    // In a ring the neighbours wrap around: of 4 segments, side 0 is segment 4 and side 5 is
    // segment 1. The first and last segments of an open polyline lack a neighbour, so they are
    // never between two sides.
    const int count = countOf(before), beside[] = {segment - 1, segment + 1};
    return std::ranges::all_of(beside, [&](int side) {
        const bool isThere = (isRing(before) && isRing(now)) || (side >= 1 && side <= count);
        return isThere && liesAlong(before, now, (side - 1 + count) % count + 1);
    });
}

// False as well when the dimension can't be opened.
bool isBetweenEnds(const ZrDbPointRef& reference, const ZrDbDimAssoc& ties)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    return dimension && zr::isBetweenEnds(reference, *dimension);
}

// A segment went into a line or an arc that lies over it, and whose ends count from then on.
bool findWhole(const ZrGeCurve3d& before, const ZrDbObjectIdArray& curves, bool isBetweenEnds,
               ZrDbPointRef& reference)
{
    constexpr double half = 0.5;
    // A reference with segment 0 means the polyline as a whole, which can go into one line or arc
    // only if it had a single segment.
    const bool isOfOne = reference.segment > 0 || countOf(before) == 1;
    if (!isOfOne)
        return false;
    // A point between the ends is sought at its own place, others by the middle of their segment:
    // segment 3 with share 0.3 gives 2.3, without it 2.5.
    const double middle = std::max(reference.segment, 1) - (isBetweenEnds ? 1 - reference.share : half);
    for (const ZrDbObjectId id : curves) {
        const ZrDbObjectPointer<ZrDbCurve> curve(id);
        const bool isWhole = ZrDbLine::cast(curve) || ZrDbArc::cast(curve);
        const Segments now(isWhole ? curve->toGeCurve() : nullptr);
        double place = 0;
        if (!now || !now->isOn(before.evalPoint(middle), place))
            continue;
        const ZrGeVector3d old = before.derivative(middle, 1), present = now->derivative(place, 1);
        if (!runAlike(old, present, before.evalPoint(middle)))
            continue;
        // A line or an arc has no numbered segments, hence 0. From here on the reference is
        // changed even if the share can't be set, so callers have to pass a copy and drop it on
        // failure.
        reference.geometry = id;
        reference.segment = 0;
        if (old.dotProduct(present) < 0)
            turnEnds(reference);
        // The new curve may be longer or shorter than the segment was, so the share is measured
        // anew along it.
        return !isBetweenEnds || zr::setShare(reference, *curve, before.evalPoint(middle));
    }
    return false;
}

// Others may have been joined to an end of the whole polyline, or it is closed by now: that end is one of the
// corners then. None: it is an end still, or gone.
std::optional<ZrDbPointRef> cornerAtOldEnd(const ZrGeCurve3d& before, ZrDbPointRef end,
                                           const std::vector<std::pair<ZrDbObjectId, Segments>>& curves)
{
    if (end.segment != 0 || (end.place != ZrDbPointRef::Start && end.place != ZrDbPointRef::End))
        return {};
    const auto paramIn = [&](const ZrGeCurve3d& segments) {
        return end.place == ZrDbPointRef::Start ? 0 : countOf(segments);
    };
    // A polyline that still exists comes first in the list, which must not be empty. If its end is
    // where it was, the tie needs no change.
    const auto& [curve, now] = curves.front();
    if (curve == end.geometry &&
        zr::isSamePlace(now->evalPoint(paramIn(*now)), before.evalPoint(paramIn(before))))
        return {};
    // findCorner() writes to the same end that paramIn() reads, but only when it succeeds, and the
    // search stops there.
    const bool isThere = std::ranges::any_of(curves, [&](const auto& each) {
        return findCorner(before.evalPoint(paramIn(before)), each.first, *each.second, end);
    });
    return isThere ? std::optional(end) : std::nullopt;
}

// Whoever measures from one of its corners means the segment that ends there, not all that is joined to it.
std::vector<std::pair<int, ZrDbPointRef>> endsOfSegments(const ZrDbDimAssoc& ties, ZrDbObjectId polyline,
                                                         const ZrGeCurve3d& segments)
{
    std::vector<std::pair<int, ZrDbPointRef>> ends;
    bool measuresCorner = false;
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i) {
        ZrDbPointRef each = ties.pointRef(i);
        if (each.geometry != polyline)
            continue;
        // Whether any point is on a corner is known only after the last one was looked at, so the
        // ends are collected first and dropped below if none is. Of 4 segments, the start becomes
        // the start of segment 1 and the end becomes the end of segment 4.
        measuresCorner = measuresCorner || each.segment > 0;
        if (each.segment == 0 && (each.place == ZrDbPointRef::Start || each.place == ZrDbPointRef::End)) {
            each.segment = each.place == ZrDbPointRef::Start ? 1 : countOf(segments);
            ends.emplace_back(i, each);
        }
    }
    return measuresCorner ? ends : decltype(ends)();
}

// The ends of one segment are meant, though each may be called the end of another one that meets it there.
void tieToOneSegment(ZrDbDimAssoc& ties, ZrDbObjectId polyline, const ZrGeCurve3d& segments)
{
    // Has to come first: the test below knows corners by their segment numbers, and an end of the
    // whole polyline has none yet.
    for (const auto& [index, end] : endsOfSegments(ties, polyline, segments))
        ties.setPointRef(index, end);
    ZrDbPointRef ends[] = {ties.pointRef(0), ties.pointRef(1)};
    const auto isCorner = [=](const ZrDbPointRef& each) {
        return each.geometry == polyline && each.segment > 0 &&
               (each.place == ZrDbPointRef::Start || each.place == ZrDbPointRef::End);
    };
    // Nothing to do if both already name the same segment. With a third point tied, the first two
    // are left alone.
    if (!std::ranges::all_of(ends, isCorner) || ends[0].segment == ends[1].segment ||
        !ties.pointRef(2).geometry.isNull())
        return;
    const int count = countOf(segments);
    // In a ring the last corner is the first one again: of 4 segments, corner 4 is corner 0.
    const auto inRing = [&](int corner) { return isRing(segments) ? corner % count : corner; };
    const auto cornerOf = [&](const ZrDbPointRef& each) {
        return inRing(each.segment - (each.place == ZrDbPointRef::Start));
    };
    // Either point may come first along the polyline, so both orders are tried. The ends of
    // segments 1 and 2 are corners 1 and 2, and become the start and the end of segment 2. In a
    // ring of 4, corners 3 and 0 make segment 4. Corners that aren't neighbours keep their ties.
    for (const int first : {0, 1}) {
        ZrDbPointRef &start = ends[first], &end = ends[1 - first];
        if (inRing(cornerOf(start) + 1) != cornerOf(end))
            continue;
        start.segment = end.segment = cornerOf(start) + 1;
        start.place = ZrDbPointRef::Start;
        end.place = ZrDbPointRef::End;
        for (const int i : {0, 1})
            ties.setPointRef(i, ends[i]);
        return;
    }
}

// The end of one of these that meets this one.
std::optional<ZrDbPointRef> endMeeting(const ZrDbPointRef& end, const ZrDbObjectIdArray& curves)
{
    ZrGePoint3d place, other;
    if (!end.find(place))
        return {};
    for (const ZrDbObjectId id : curves)
        for (const int near : {ZrDbPointRef::Start, ZrDbPointRef::End})
            if (const ZrDbPointRef found{.geometry = id, .place = near};
                id != end.geometry && found.find(other) && zr::isSamePlace(other, place))
                return found;
    return {};
}

// Where a corner was rounded or cut off, the side beyond what has come there. None: there is no corner.
std::optional<ZrDbPointRef> sideBeyond(ZrDbPointRef end, const ZrDbObjectIdArray& cut)
{
    // The rounding or bevel is a segment of the same polyline, so the side beyond is two numbers
    // away and meets it with its opposite end. In a ring of 5, the end of segment 4 leads to 6,
    // which wraps to the start of segment 1. In an open polyline a number that had to wrap means
    // there is no such side.
    if (const Segments segments = end.segment > 0 ? segmentsOf(end.geometry) : nullptr) {
        const int count = countOf(*segments), next = end.segment + (end.place == ZrDbPointRef::End ? 2 : -2);
        end.segment = (next - 1 + count) % count + 1;
        turnEnds(end);
        const bool isThere = cut.contains(end.geometry) && (end.segment == next || isRing(*segments));
        return isThere ? std::optional(end) : std::nullopt;
    }
    // With separate curves, it goes from this end to the curve that meets it, along that to its
    // other end, and on to what meets it there. If nothing does, that other end is the answer.
    std::optional<ZrDbPointRef> between = endMeeting(end, cut);
    if (!between)
        return {};
    turnEnds(*between);
    const std::optional<ZrDbPointRef> side = endMeeting(*between, cut);
    return side ? side : between;
}

// Or height. None: it measures something else.
std::optional<double> widthOf(const ZrDbDimension* dimension)
{
    const bool measures = ZrDbLinearDimension::cast(dimension) || ZrDbOrdinateDimension::cast(dimension);
    return measures ? std::optional(dimension->measurement()) : std::nullopt;
}

// The side ends before it now.
bool hasLeft(const ZrDbDimension& dimension, const ZrDbPointRef& end, const ZrGePoint3d& corner)
{
    // Compares lengths from the far end of the side, both as the dimension sees them. A side from
    // 0 to 10 that now ends at 8 has left the corner at 10; one lengthened to 12 has not.
    ZrDbPointRef otherEnd = end;
    turnEnds(otherEnd);
    const auto space = zr::measuredSpace(dimension, end.geometry, corner);
    ZrGePoint3d from, to;
    if (otherEnd.place == end.place || !space || !otherEnd.find(from) || !end.find(to))
        return false;
    from = space->here(from, corner);
    return from.distanceTo(space->here(to, corner)) <
           from.distanceTo(corner) - ZrGeContext::gTol.equalPoint();
}

} // namespace

// On failure the point stays unchanged. On success its place is overwritten only near an end;
// elsewhere the one it came with is kept, and its geometry is the caller's to set.
bool zr::setShare(ZrDbPointRef& point, const ZrDbCurve& curve, const ZrGePoint3d& place)
{
    double param = 0, start = 0, end = 0, length = 0, whole = 0;
    if (curve.getParamAtPoint(place, param) != Zorv::eOk || curve.paramRange(start, end) != Zorv::eOk)
        return false;
    if (zrdbSegmentsOf(&curve)) { // parameters count vertices
        // Parameter 2.3 is segment 3 with share 0.3. Parameter 2 is the end of segment 2 with
        // share 1, and parameter 0, which would round up to no segment, is the start of segment 1.
        point.segment = std::max(static_cast<int>(std::ceil(param)), 1);
        point.share = param - (point.segment - 1);
    } else if (curve.lengthAt(param, length) == Zorv::eOk && curve.lengthAt(end, whole) == Zorv::eOk &&
               whole > 0) {
        // On other curves the share is one of length, not of parameter. A curve without length has
        // no shares and is refused above.
        point.segment = 0;
        point.share = length / whole;
    } else {
        return false;
    }
    constexpr double nearCorner = 1e-6; // it is meant then
    if (point.share < nearCorner || point.share > 1 - nearCorner)
        point.place = point.share < nearCorner ? ZrDbPointRef::Start : ZrDbPointRef::End;
    return true;
}

void ZrDbDimAssoc::leaveErasedReference(ZrDbObjectId gone)
{
    // Opened although it is erased, because its block still tells which of the measured objects
    // were seen through it.
    const ZrDbObjectPointer<ZrDbBlockReference> reference(gone, ZrDb::kForRead, true);
    const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
    for (int i = 0; reference && dimension && i < mostPoints; ++i) {
        const ZrDbObjectPointer<ZrDbEntity> measured(pointRef(i).geometry);
        ZrGePoint3d place;
        if (!measured || measured->ownerId() != reference->blockTableRecord() ||
            !dimension->findMeasured(i, place))
            continue;
        const std::optional<zr::MeasuredSpace> space =
            zr::measuredSpace(*dimension, measured->objectId(), place);
        const ZrDbObjectPointer<ZrDbEntity> other(space ? space->through : ZrDbObjectId());
        // Of the old tie only the place is kept. Segment and share return to their defaults, as
        // the point is now one of the reference and not of an object in its block.
        if (!other || !other->hasPersistentReactor(objectId())) // else it measures through that one
            setPointRef(i, {.geometry = gone, .place = pointRef(i).place});
    }
}

Status ZrDbDimAssoc::updateAssociativity(const ZrDbObjectIdArray& splitOff)
{
    // Collected while the dimension is open and set only after it is closed again. The first
    // failure ends the loop, and the ties set before it stay set.
    std::vector<std::pair<int, ZrDbPointRef>> changes;
    {
        const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
        if (!dimension)
            return dimension.openStatus();
        changes = zr::lostPointsOn(splitOff, *this, *dimension);
    }
    for (const auto& [index, reference] : changes) {
        if (const Status status = setPointRef(index, reference); status != Zorv::eOk)
            return status;
        zr::listenTo(reference.geometry, objectId());
    }
    return Zorv::eOk;
}

static bool haveOtherNumbers(const ZrDbDimAssoc& ties, ZrDbObjectId polyline, const ZrGeCurve3d& before,
                             const ZrGeCurve3d& now, ZrDbDimAssoc::Corners corners)
{
    // The count is compared first because hasTurned() reads the present polyline by the old
    // numbers. A different count is enough by itself to look for the points again.
    if (countOf(now) != countOf(before) || hasTurned(before, now))
        return true;
    if (corners != ZrDbDimAssoc::Corners::LeaveTheirSides)
        return corners == ZrDbDimAssoc::Corners::ChangePlaces && isRenumbered(before, now);
    // Segments that nobody measures may change as they like. A measured one has left if it neither
    // lies along its old self nor sits between the same two neighbours.
    const auto hasLeft = [&](const ZrDbPointRef& each) {
        return each.geometry == polyline && each.segment > 0 && !liesAlong(before, now, each.segment) &&
               !liesBetweenSameSides(before, now, each.segment);
    };
    for (int i = 0; i < ZrDbDimAssoc::mostPoints; ++i)
        if (hasLeft(ties.pointRef(i)))
            return true;
    // An end of the whole polyline may stand for its first or last segment, so that segment is
    // asked about as well.
    return std::ranges::any_of(endsOfSegments(ties, polyline, before),
                               [&](const auto& each) { return hasLeft(each.second); });
}

// A radius has nothing to measure where the outline is straight by now.
static int leaveStraightened(ZrDbDimAssoc& ties, ZrDbObjectId polyline)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(ties.dimObjId());
    const ZrDbObjectPointer<ZrDbEntity> outline(polyline);
    // Counts the ties that were really removed, which keepSegments() returns as lost.
    int left = 0;
    for (int i = 0; dimension && outline && zr::measuresCircle(*dimension) && i < ZrDbDimAssoc::mostPoints;
         ++i)
        if (const ZrDbPointRef& each = ties.pointRef(i);
            each.geometry == polyline && each.segment > 0 && !zr::arcOf(*outline, each.segment))
            left += ties.removePointRef(i) == Zorv::eOk;
    return left;
}

int ZrDbDimAssoc::keepSegments(ZrDbObjectId polyline, const ZrGeCurve3d& before,
                               const ZrDbObjectIdArray& splitOff, Corners corners)
{
    std::vector<std::pair<ZrDbObjectId, Segments>> curves;
    if (polyline.isErased()) { // perhaps joined to others, or in pieces
        // Both calls here need the old numbers, so they come before any tie is changed to a new
        // curve. Points that find a whole line or arc no longer name the polyline, and the loop
        // further down passes them by.
        tieToOneSegment(*this, polyline, before);
        for (int i = 0; i < mostPoints; ++i)
            if (ZrDbPointRef reference = pointRef(i);
                reference.geometry == polyline &&
                findWhole(before, splitOff, isBetweenEnds(reference, *this), reference) &&
                setPointRef(i, reference) == Zorv::eOk)
                zr::listenTo(reference.geometry, objectId());
    } else {
        curves.emplace_back(polyline, segmentsOf(polyline));
        // The usual case: the numbers still hold and nothing is sought. Only a radius on a segment
        // that became straight is given up.
        if (const ZrGeCurve3d* const now = curves.front().second.get();
            !now || !haveOtherNumbers(*this, polyline, before, *now, corners))
            return leaveStraightened(*this, polyline);
        tieToOneSegment(*this, polyline, before);
    }
    // Lines and arcs among the pieces have no segments and are skipped here; findWhole() has dealt
    // with them if the polyline is gone.
    for (const ZrDbObjectId piece : splitOff)
        if (Segments segments = segmentsOf(piece))
            curves.emplace_back(piece, std::move(segments));
    if (curves.empty())
        return 0;

    // A corner may have been cut off, and a piece out of the middle.
    constexpr double fromEnd[] = {0.01, 0.1, 0.25, 0.5, 0.75, 0.9, 0.99},
                     fromMiddle[] = {0.5, 0.4, 0.6, 0.1, 0.9};
    // A point on a polyline of one segment could do without a number. Now that there are more, it
    // gets number 1 and is sought like other points on segments. This changes a copy, which points
    // on other curves drop below.
    const bool isOnlySegment =
        countOf(before) == 1 && countOf(*curves.front().second) > 1; // others joined it
    int lost = 0;
    for (int i = 0; i < mostPoints; ++i) {
        ZrDbPointRef reference = pointRef(i);
        if (reference.segment == 0 && isOnlySegment)
            reference.segment = 1;
        if (const auto corner =
                reference.geometry == polyline ? cornerAtOldEnd(before, reference, curves) : std::nullopt) {
            if (setPointRef(i, *corner) == Zorv::eOk)
                zr::listenTo(corner->geometry, objectId());
            continue;
        }
        const bool isBetween = isBetweenEnds(reference, *this),
                   isFoundByPlace = // see keepPlaces()
                   isBetween && corners == Corners::LeaveTheirSides && !polyline.isErased();
        if (reference.geometry != polyline || reference.segment <= 0 || isFoundByPlace)
            continue;
        const bool isMiddle = reference.place == ZrDbPointRef::Middle;
        const int segment = reference.segment;
        // The share counts from the end that is meant: for the end of segment 3, 0.01 is parameter
        // 2.99. Shares are tried from that end inwards, so the piece nearest to it wins. They
        // don't begin at 0, because findPiece() refuses corners.
        const auto isFound = [&](double share) {
            const double way = reference.place == ZrDbPointRef::End ? 1 - share : share;
            return std::ranges::any_of(curves, [&](const auto& curve) {
                return findPiece(before, segment - 1 + way, curve.first, *curve.second, reference);
            });
        };
        // The segment got another corner in its middle, but its ends are there.
        const auto isCorner = [&](const auto& curve) {
            return findCorner(before.evalPoint(segment - (reference.place == ZrDbPointRef::Start)),
                              curve.first, *curve.second, reference);
        };
        // A point between the ends has one place and is sought only there. For an end, the old
        // corner itself is the last resort, when no part of the segment is found any more.
        const bool isThere =
            isBetween  ? isFound(reference.share)
            : isMiddle ? std::ranges::any_of(fromMiddle, isFound)
                       : std::ranges::any_of(fromEnd, isFound) || std::ranges::any_of(curves, isCorner);
        if (!isThere)
            reference = {}; // the dimension stays as it is
        // Points not found are set to an empty tie, and only those count as lost whose tie could
        // be changed.
        if (setPointRef(i, reference) != Zorv::eOk)
            continue;
        if (isThere)
            zr::listenTo(reference.geometry, objectId());
        else
            ++lost;
    }
    return lost;
}

bool ZrDbDimAssoc::keepWidth(const ZrDbObjectIdArray& cut)
{
    std::optional<double> width;
    double rounding = 0;
    // The ties as they are, and the same points moved to the sides beyond the cut corner. Both are
    // collected before the dimension is closed, as it is updated below.
    std::vector<std::pair<int, ZrDbPointRef>> own, beyond;
    {
        const ZrDbObjectPointer<ZrDbDimension> dimension(dimObjId());
        width = widthOf(dimension.object());
        ZrGePoint3d corner;
        for (const int i : {0, 1})
            if (width && dimension->findMeasured(i, corner) && hasLeft(*dimension, pointRef(i), corner))
                if (const auto side = sideBeyond(pointRef(i), cut)) {
                    rounding = 2 * zr::roundingOnCurves(corner);
                    own.emplace_back(i, pointRef(i));
                    beyond.emplace_back(i, *side);
                }
    }
    // Not a mere question: it sets these ties, updates the dimension and then measures it.
    // Whichever ends were tried last stay in force. A width of 1000 may differ by 0.000001 plus
    // the rounding.
    const auto isAsWideBetween = [&](const auto& ends) {
        for (const auto& [i, end] : ends)
            if (setPointRef(i, end) == Zorv::eOk)
                zr::listenTo(end.geometry, objectId());
        updateDimension(Line::Stays); // as all sides do
        const auto now = widthOf(ZrDbObjectPointer<ZrDbDimension>(dimObjId()).object());
        constexpr double same = 1e-9; // of the width
        return now && std::abs(*now - *width) <= same * *width + rounding;
    };
    // The order matters. The present ties are tried first, which also updates a dimension whose
    // sides didn't leave. If a rectangle 10 wide lost 2 at a rounded corner, its side gives 8,
    // while the side beyond still stands at 10 and restores the width.
    if (!width || isAsWideBetween(own) || own.empty() || isAsWideBetween(beyond))
        return true;
    isAsWideBetween(own); // it stays with them
    return false;
}

Status ZrDbDimAssoc::swapEnds(ZrDbObjectId curve)
{
    const bool hasCorners = segmentsOf(curve) != nullptr; // keepSegments() finds its ends among these
    // Points on numbered segments are left to keepSegments(), and so are the ends of a polyline. A
    // share counts from the start in either case, so 0.3 becomes 0.7.
    return zr::change(this, true, [&] {
        for (ZrDbPointRef& each : zr::dataOf(this).points) {
            if (each.geometry != curve || each.segment > 0)
                continue;
            if (!hasCorners)
                turnEnds(each);
            if (each.place == ZrDbPointRef::Nearest)
                each.share = 1 - each.share;
        }
    });
}
