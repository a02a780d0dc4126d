/*
 * Builds the corner between two curves of one plane: an arc of a given radius, a sharp meeting or
 * a straight cut, along with shortened or grown copies of the curves. The two entry points first
 * turn both curves into endless carriers and find their common plane, then choose a method by
 * whether both carriers are lines. Corners are computed on the carriers, while the parts that stay
 * are cut from the curves themselves by `upTo`, mostly by way of `endCurves`. Index 0 belongs to
 * the first curve and 1 to the second throughout, and turns are counted about the plane's normal.
 * The given curves stay unchanged; a failure comes back as a text instead of a corner.
 */
#include <algorithm>
#include <cmath>

#include "database/local_points.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbXline.h"
#include "geometry/composite.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/offset.h"
#include "geometry/plane.h"
#include "geometry/rounding.h"
#include "trimming/message_names.h"
#include "trimming/private/corners.h"

std::unique_ptr<ZrDbCurve> copyOf(const ZrDbCurve& curve)
{
    return std::unique_ptr<ZrDbCurve>(ZrDbCurve::cast(curve.clone()));
}

namespace
{
// Serves as a length, as an angle in radians and as the sine between unit vectors alike.
constexpr double kSame = 1e-9;

// How far a place may lie beside its curve or plane. In millimeters of a national grid one digit is as much.
double slackAt(const ZrGePoint3d& place)
{
    // The lower limit: rounding counts only where the coordinates are large enough to make it
    // exceed this.
    constexpr double usual = 1e-6;
    return std::max(usual, zr::roundingOnCurves(place));
}

// --- Carriers: the curves without their ends

using Carrier = std::unique_ptr<ZrGeCurve3d>;

// Lines lose their ends and arcs become whole circles, so that meetings beyond the ends are found
// too. Other curves keep their ends here; `goingOn` lengthens them later if need be.
Carrier carrierOf(const ZrDbCurve& curve)
{
    if (const auto* const line = ZrDbLine::cast(&curve))
        return std::make_unique<ZrGeLine3d>(line->startPoint(), line->endPoint());
    if (const auto* const endless = ZrDbEndlessLine::cast(&curve))
        return std::make_unique<ZrGeLine3d>(endless->basePoint(), endless->direction());
    if (const auto* const arc = ZrDbArc::cast(&curve))
        return std::make_unique<ZrGeCircArc3d>(arc->center(), arc->normal(), arc->radius());
    // May be null, which `pairOf` takes as having no common plane.
    Carrier carrier(curve.toGeCurve());
    ZrGeLine3d line;
    // A straight spline or polyline is handled as a line from here on, which gives it the exact
    // formulas and lets it take part in cuts. `upTo` still goes by the type of the database curve,
    // so it is trimmed as what it is.
    return carrier && !curve.isClosed() && carrier->isLinear(line) ? std::make_unique<ZrGeLine3d>(line)
                                                                   : std::move(carrier);
}

// With what it would go on along: its whole ellipse, or straight lines at both ends.
Carrier goingOn(const ZrDbCurve& curve, Carrier carrier, double reach)
{
    // Without ends there is nothing to lengthen.
    if (curve.isClosed())
        return carrier;
    if (!ZrDbSpline::cast(&curve))
        return Carrier(carrier->extendedCopy());
    const ZrGeInterval range = carrier->interval();
    // Ends and tangents have to be read before the carrier is moved into the composite below. The
    // tangents are brought to length `reach`, so the speed of the parameter doesn't matter.
    const ZrGePoint3d start = carrier->startPoint(), end = carrier->endPoint();
    const ZrGeVector3d in = carrier->derivative(range.lowerBound(), 1).normal() * reach,
                       out = carrier->derivative(range.upperBound(), 1).normal() * reach;
    // The pieces are appended in the order they are run through: the lead-in ends where the curve
    // starts, and the lead-out starts where it ends.
    auto whole = std::make_unique<ZrGeCompositeCurve3d>();
    whole->append(std::make_unique<ZrGeLineSeg3d>(start - in, start));
    whole->append(std::move(carrier));
    whole->append(std::make_unique<ZrGeLineSeg3d>(end, end + out));
    return whole;
}

const ZrGeLine3d* asLine(const Carrier& carrier)
{
    return dynamic_cast<const ZrGeLine3d*>(carrier.get());
}
const ZrGeCircArc3d* asCircle(const Carrier& carrier)
{
    return dynamic_cast<const ZrGeCircArc3d*>(carrier.get());
}

// A line lies in the plane if one of its points does and its direction is square to the normal.
// Other curves have to name a plane of their own, which is then compared. The length of the cross
// product doesn't tell a normal from its opposite, so an arc drawn from below passes as well.
bool liesIn(const ZrGePlane& plane, const ZrDbCurve& curve, const Carrier& carrier)
{
    constexpr double tolerance = 1e-6; // of the directions
    if (const ZrGeLine3d* const line = asLine(carrier))
        return plane.distanceTo(line->pointOnLine()) < slackAt(line->pointOnLine()) &&
               std::abs(line->direction().normal().dotProduct(plane.normal())) < tolerance;
    ZrGePlane own;
    ZrDb::Planarity planarity = ZrDb::kNotPlanar;
    return curve.getPlane(own, planarity) == Zorv::eOk && planarity == ZrDb::kPlanar &&
           plane.distanceTo(own.pointOnPlane()) < slackAt(own.pointOnPlane()) &&
           own.normal().crossProduct(plane.normal()).length() < tolerance;
}

// Owns its carriers and so can only be moved. `asFarAsNeeded` takes it by value because it
// replaces carriers in it.
struct Pair {
    Carrier carriers[2];
    ZrGePlane plane; // its normal on the user's side
};

// Empty if the curves share no plane. The normal is only a proposal from one or both of them; the
// plane is laid through `first.kept`, and both curves are then tested against it. Skew lines,
// whose directions do give a normal, are turned down by that test.
std::optional<ZrGePlane> planeOf(const CornerSide& first, const CornerSide& second, const Pair& pair)
{
    ZrGeVector3d normal;
    const ZrGeLine3d *const a = asLine(pair.carriers[0]), *const b = asLine(pair.carriers[1]);
    if (a && b) {
        // Parallels have no cross product of their directions, so the way from one to the other
        // stands in for the second direction. If both lie on the same line, this is zero too and
        // the upward direction is used below.
        normal = a->direction().crossProduct(a->isParallelTo(*b) ? b->pointOnLine() - a->pointOnLine()
                                                                 : b->direction());
    } else {
        ZrGePlane own;
        ZrDb::Planarity planarity = ZrDb::kNotPlanar;
        // With one line in the pair the other curve decides; with none, the first does.
        if ((a ? second : first).curve->getPlane(own, planarity) != Zorv::eOk || planarity != ZrDb::kPlanar)
            return {};
        normal = own.normal();
    }
    const ZrGeVector3d up = inWorld(localUp);
    if (normal.length() < kSame)
        normal = up;
    // A normal of (0, 0, -1) becomes (0, 0, 1) if up is +z, however the curves were drawn. Sides,
    // turns and sweeps below count on that one direction. The zero case has to be dealt with
    // before, since a zero vector can't be brought to length 1.
    normal = normal.normal() * (normal.dotProduct(up) < 0 ? -1 : 1);
    const ZrGePlane plane(first.kept, normal);
    return liesIn(plane, *first.curve, pair.carriers[0]) && liesIn(plane, *second.curve, pair.carriers[1])
               ? std::optional(plane)
               : std::nullopt;
}

// --- What is left of a curve

double angleOn(const ZrDbArc& arc, const ZrGePoint3d& place)
{
    // Seen in the arc's own plane, where angles grow counterclockwise about its normal. The result
    // lies between -pi and pi, so callers put it or its differences through `turned`.
    const ZrGeVector3d way = ZrGeMatrix3d::worldToPlane(arc.normal()) * (place - arc.center());
    return std::atan2(way.y, way.x);
}

double turned(double angle)
{
    // `fmod` keeps the sign of the angle, hence the second step: -pi/2 becomes 3/2 pi, and 5 pi
    // becomes pi.
    const double rest = std::fmod(angle, 2 * M_PI);
    return rest < 0 ? rest + 2 * M_PI : rest;
}

// Measures both ends along `kept` from the place. The one farther ahead stays, and the other moves
// to the place, which trims or lengthens. With the place at 0 and `kept` along +x, a line from -3
// to 5 is cut to 0 to 5, and one from 2 to 5 grows to the same.
std::unique_ptr<ZrDbCurve> lineUpTo(const ZrDbLine& line, const ZrGePoint3d& place, const ZrGeVector3d& kept)
{
    const double start = (line.startPoint() - place).dotProduct(kept),
                 end = (line.endPoint() - place).dotProduct(kept);
    // Both ends lie behind the place or on it, so nothing would stay.
    if (std::max(start, end) < kSame)
        return nullptr;
    auto left = copyOf(line);
    auto& changed = static_cast<ZrDbLine&>(*left);
    start < end ? changed.setStartPoint(place) : changed.setEndPoint(place);
    return left;
}

// An endless line leaves a ray from the place. So does a ray if `kept` goes its way, even from a
// place behind its base. Against its way only the piece between base and place is left, and
// nothing if the place isn't beyond the base.
std::unique_ptr<ZrDbCurve> endlessUpTo(const ZrDbEndlessLine& line, const ZrGePoint3d& place,
                                       const ZrGeVector3d& kept)
{
    std::unique_ptr<ZrDbCurve> left;
    const bool isRay = ZrDbRay::cast(&line);
    if (!isRay || kept.dotProduct(line.direction()) > 0)
        left = std::make_unique<ZrDbRay>(place, kept);
    else if ((line.basePoint() - place).dotProduct(kept) > kSame)
        left = std::make_unique<ZrDbLine>(line.basePoint(), place);
    // These are new entities rather than copies, so layer, colour and the like have to be carried
    // over.
    if (left)
        left->setPropertiesFrom(&line);
    return left;
}

std::unique_ptr<ZrDbCurve> arcUpTo(const ZrDbArc& arc, const ZrGePoint3d& place, const ZrGeVector3d& kept)
{
    const double angle = angleOn(arc, place);
    // The normal crossed with the radius gives the counterclockwise tangent at the place.
    const bool isForwards = arc.normal().crossProduct(place - arc.center()).dotProduct(kept) > 0;
    // What would stay, counted from the place to the end or from the start to the place. For an
    // arc from 0 to 90 degrees kept forwards, a place at 30 leaves 60, and one at 350 leaves 100,
    // so the arc has grown by 10. A place at 100 leaves 350, nearly all the way round; `wayToKept`
    // sorts out such cases by length.
    const double sweep = isForwards ? turned(arc.endAngle() - angle) : turned(angle - arc.startAngle());
    if (sweep < kSame)
        return nullptr;
    auto left = copyOf(arc);
    auto& changed = static_cast<ZrDbArc&>(*left);
    isForwards ? changed.setStartAngle(turned(angle)) : changed.setEndAngle(turned(angle));
    return left;
}

// Null: grown so far, none of it would go on from there in the direction.
std::unique_ptr<ZrDbCurve> grownTo(const ZrDbCurve& curve, const ZrGePoint3d& place, const ZrGeVector3d& kept)
{
    // Which end has to grow isn't known beforehand, so each is tried on a fresh copy. The
    // parameter range is read after the extension, as it may have changed. At the start the
    // tangent points into the curve, at the end out of it, hence the change of sign.
    for (const bool atStart : {true, false}) {
        auto longer = copyOf(curve);
        double start = 0, end = 0;
        ZrGeVector3d tangent;
        if (longer->extend(atStart, place) == Zorv::eOk && longer->paramRange(start, end) == Zorv::eOk &&
            longer->tangentAt(atStart ? start : end, tangent) == Zorv::eOk &&
            tangent.dotProduct(kept) * (atStart ? 1 : -1) > 0)
            return longer;
    }
    return nullptr;
}

// Up to the place, and on from there in the direction; curves grow as far as they must. Null: nothing
// is left.
std::unique_ptr<ZrDbCurve> upTo(const ZrDbCurve& curve, const ZrGePoint3d& place, const ZrGeVector3d& kept)
{
    if (const auto* const line = ZrDbLine::cast(&curve))
        return lineUpTo(*line, place, kept);
    if (const auto* const endless = ZrDbEndlessLine::cast(&curve))
        return endlessUpTo(*endless, place, kept);
    if (const auto* const arc = ZrDbArc::cast(&curve))
        return arcUpTo(*arc, place, kept);
    // One cut can't divide a closed curve, so it stays whole.
    if (curve.isClosed())
        return copyOf(curve);
    ZrGePoint3d closest;
    ZrGeVector3d tangent;
    double param = 0, start = 0, end = 0;
    if (curve.getClosestPointTo(place, closest) != Zorv::eOk)
        return nullptr;
    // The place lies beside the curve as it is, so it can only be on its extension.
    if (closest.distanceTo(place) > slackAt(place))
        return grownTo(curve, place, kept);
    if (curve.getParamAtPoint(closest, param) != Zorv::eOk || curve.paramRange(start, end) != Zorv::eOk ||
        curve.tangentAt(param, tangent) != Zorv::eOk)
        return nullptr;
    // Parameters grow along the tangent, so going with it keeps the part from the place to the
    // end.
    const bool isForwards = tangent.dotProduct(kept) > 0;
    return std::unique_ptr<ZrDbCurve>(isForwards ? curve.part(param, end) : curve.part(start, param));
}

// --- Corners

CornerAnswer refuse(FailureText why)
{
    return {std::nullopt, why};
}

// From where the lines meet towards what stays of this one.
ZrGeVector3d towardsKept(const ZrGeLine3d& line, const ZrGePoint3d& meeting, const ZrGePoint3d& kept)
{
    // The drawn direction of the line doesn't matter; the result has length 1, so that callers can
    // scale it by distances.
    const ZrGeVector3d along = line.direction().normal();
    return (kept - meeting).dotProduct(along) < 0 ? -along : along;
}

// Where a segment of an outline ends that runs on through `kept`.
ZrGePoint3d innerEndOf(const CornerSide& side)
{
    ZrGePoint3d start, end;
    side.curve->getStartPoint(start);
    side.curve->getEndPoint(end);
    // The end farther from `kept` is the one at the corner.
    return start.distanceTo(side.kept) < end.distanceTo(side.kept) ? end : start;
}

// An outline would turn back sharply where a segment of it ran the other way, or all the way round.
bool runsOn(const CornerSide& side, const ZrGePoint3d& place, const ZrGeVector3d& kept)
{
    if (!side.isSegment)
        return true;
    // A line only has to keep its direction from the corner's end towards `kept`. An arc could do
    // so and yet go round the wrong way, so its angles are looked at as well.
    const ZrGePoint3d inner = innerEndOf(side);
    const auto* const arc = ZrDbArc::cast(side.curve);
    if (!arc)
        return (side.kept - inner).dotProduct(kept) > 0;
    ZrGePoint3d end;
    arc->getEndPoint(end);
    // 1 if the arc runs counterclockwise from the corner's end to the other one, -1 if clockwise.
    const double forwards = end.isEqualTo(inner) ? -1 : 1;
    if (arc->normal().crossProduct(place - arc->center()).dotProduct(kept) * forwards < 0)
        return false;
    // How far the arc would grow backwards from its inner end to reach the place, as an angle.
    // Take an arc from 0 to 90 degrees with its inner end at 0, so a gap of 270. A place at 350
    // gives 10, a modest growth. A place at 30, on the arc itself, gives 330, which is beyond the
    // gap. A place at 120 gives 240: it lies nearer the far end and is refused.
    const double grown = turned((angleOn(*arc, inner) - angleOn(*arc, place)) * forwards),
                 gap = 2 * M_PI - arc->sweepAngle();
    return grown <= gap / 2 || grown >= gap - kSame;
}

// Expects `ends` to be set and fills in `curves`. `kept` holds the direction in which each curve
// goes on from its end of the corner. One curve that fails refuses the whole corner.
CornerAnswer endCurves(const CornerSide& first, const CornerSide& second, Corner corner,
                       const ZrGeVector3d (&kept)[2])
{
    const CornerSide* const sides[] = {&first, &second};
    for (int i = 0; i < 2; ++i) {
        constexpr double nothing = 1e-7;
        corner.curves[i] = upTo(*sides[i]->curve, corner.ends[i], kept[i]);
        // A segment of an outline may vanish entirely if the corner ends just where the segment
        // does. Its curve may then be null without the corner being too wide.
        const bool isUsedUp = sides[i]->isSegment && corner.ends[i].distanceTo(sides[i]->kept) < nothing;
        if (!runsOn(*sides[i], corner.ends[i], kept[i]))
            return refuse(Message::NoSuchCorner);
        if (!corner.curves[i] && !isUsedUp)
            return refuse(Message::CornerTooWide);
    }
    return {std::move(corner)};
}

// They would run back over each other from where they meet, far away if their ends are rounded.
bool doFold(const CornerSide& first, const CornerSide& second, const ZrGeVector3d (&kept)[2])
{
    const auto *const a = ZrDbLine::cast(first.curve), *const b = ZrDbLine::cast(second.curve);
    // Folding needs two bounded lines that are kept the same way; where the directions point
    // apart, there is nothing to run back over.
    if (!a || !b || kept[0].dotProduct(kept[1]) < 0)
        return false;
    const ZrGePoint3d ends[2][2] = {{a->startPoint(), a->endPoint()}, {b->startPoint(), b->endPoint()}};
    // Looks at the four ways to pair an end of one line with an end of the other: from the far end
    // through the near one, over the gap and on along the other line.
    for (const int i : {0, 1})
        for (const int j : {0, 1})
            if (doGoStraightOn(ends[0][1 - i], ends[0][i], ends[1][j], ends[1][1 - j]))
                return true;
    return false;
}

// The diagonal of the bounding box, or 0 if the curve has no valid one. Callers add the distance
// between the `near` places to it.
double sizeOf(const ZrDbCurve& curve)
{
    ZrDbExtents extents;
    return curve.getGeomExtents(extents) == Zorv::eOk && extents.isValid()
               ? extents.minPoint().distanceTo(extents.maxPoint())
               : 0;
}

// Places that were typed as LIST rounds them turn parallels a little. Then they would meet a world away.
std::optional<ZrGePoint3d> meetingOf(const CornerSide& first, const CornerSide& second, const Pair& pair)
{
    // Two lines of length 10 with their `near` places 5 apart have a size of 25, so a meeting more
    // than 25000 away counts as none.
    constexpr double farthest = 1e3, // times as far as both are large
        rounded = 1e-4;              // radians, by four decimals of a line of one unit
    const ZrGeLine3d &a = *asLine(pair.carriers[0]), &b = *asLine(pair.carriers[1]);
    ZrGePoint3d meeting;
    if (!a.intersectWith(b, meeting, zr::ofSolids))
        return {};
    // The limit by size is dropped for endless lines unless they are parallel to within the
    // rounding.
    const bool isEndless = ZrDbEndlessLine::cast(first.curve) || ZrDbEndlessLine::cast(second.curve);
    if (isEndless && a.direction().crossProduct(b.direction()).length() > rounded)
        return meeting; // it reaches there, and falls on purpose
    const double size = sizeOf(*first.curve) + sizeOf(*second.curve) + first.near.distanceTo(second.near);
    return meeting.distanceTo(first.near) > farthest * size ? std::nullopt : std::optional(meeting);
}

// A half circle at the end of the first line, whatever its radius has to be.
CornerAnswer joinParallels(const CornerSide& first, const CornerSide& second, const Pair& pair)
{
    const ZrGeLine3d &a = *asLine(pair.carriers[0]), &b = *asLine(pair.carriers[1]);
    // The half circle starts at the corner's end of a segment, at the end of a bounded line
    // closest to `near`, or, where the line is unbounded, at `near` itself.
    ZrGePoint3d start, last, end = first.isSegment ? innerEndOf(first) : first.near;
    const bool isBounded =
        first.curve->getStartPoint(start) == Zorv::eOk && first.curve->getEndPoint(last) == Zorv::eOk;
    if (isBounded && !first.isSegment)
        end = start.distanceTo(end) < last.distanceTo(end) ? start : last;
    const ZrGePoint3d foot = b.closestPointTo(end);
    Corner corner;
    corner.ends[0] = end;
    corner.ends[1] = foot;
    corner.centre = end + (foot - end) / 2;
    corner.radius = end.distanceTo(foot) / 2;
    corner.normal = pair.plane.normal();
    // A bounded line is judged by its middle, which lies on the kept side whichever end was
    // chosen.
    const ZrGeVector3d kept = towardsKept(a, end, isBounded ? start + (last - start) / 2 : first.kept);
    if (corner.radius < kSame || doFold(first, second, {kept, kept}))
        return refuse(Message::LinesAreOne);
    // Only the second line is trimmed or grown, to lie level with the first. `curves[0]` stays
    // unset.
    corner.curves[1] = upTo(*second.curve, foot, kept);
    if (!corner.curves[1] || !runsOn(second, foot, kept))
        return refuse(Message::ParallelTooFar);
    // Both ways round are equally long, so this point alone tells `sweepAbout` which half is
    // meant.
    corner.middle = corner.centre - kept * corner.radius; // beyond the lines
    return {std::move(corner)};
}

CornerAnswer roundLines(const CornerSide& first, const CornerSide& second, const Pair& pair, double radius)
{
    const ZrGeLine3d &a = *asLine(pair.carriers[0]), &b = *asLine(pair.carriers[1]);
    // Without a usable meeting the lines count as parallel, and the requested radius gives way to
    // half their distance.
    const auto meeting = meetingOf(first, second, pair);
    if (!meeting)
        return joinParallels(first, second, pair);
    const ZrGeVector3d kept[] = {towardsKept(a, *meeting, first.kept), towardsKept(b, *meeting, second.kept)};
    if (doFold(first, second, kept))
        return refuse(Message::LinesAreOne);
    // Half the angle between the kept directions. Rounding can push the product of two unit
    // vectors slightly past 1, where `acos` would give NaN, hence the clamp.
    const double half = std::acos(std::clamp(kept[0].dotProduct(kept[1]), -1.0, 1.0)) / 2;
    Corner corner;
    corner.normal = pair.plane.normal();
    corner.radius = radius;
    const ZrGeVector3d inwards = (kept[0] + kept[1]).normal();
    // The centre lies on the bisector at radius / sin(half), and the arc touches the lines at
    // radius / tan(half). For a right angle and radius 2 that is 2.83 and 2 from the meeting.
    // Radius 0 puts all of it at the meeting, which makes a sharp corner.
    corner.centre = *meeting + inwards * (radius / std::sin(half));
    corner.middle = corner.centre - inwards * radius;
    for (int i = 0; i < 2; ++i)
        corner.ends[i] = *meeting + kept[i] * (radius / std::tan(half));
    return endCurves(first, second, std::move(corner), kept);
}

// A curve runs two ways from the place: the one that keeps its part, or beyond an end the shorter one.
std::optional<ZrGeVector3d> wayToKept(const CornerSide& side, const Carrier& carrier,
                                      const ZrGePoint3d& place)
{
    double param = 0;
    carrier->closestPointTo(place, param);
    const ZrGeVector3d tangent = carrier->derivative(param, 1).normal();
    std::optional<ZrGeVector3d> best;
    double least = INFINITY;
    // Both directions are tried out with `upTo`, and only results that still contain `kept` count.
    // Beyond an end of an arc both may: from 0 to 90 degrees with the place at 100, one way leaves
    // 100 degrees and the other 350, and the shorter wins.
    for (const ZrGeVector3d& way : {tangent, -tangent}) {
        const auto left = upTo(*side.curve, place, way);
        ZrGePoint3d closest;
        double start = 0, end = 0, length = 0;
        if (!left || left->getClosestPointTo(side.kept, closest) != Zorv::eOk ||
            closest.distanceTo(side.kept) > slackAt(closest))
            continue;
        if (left->paramRange(start, end) == Zorv::eOk)
            left->lengthAt(end, length);
        // Being strict, this keeps the tangent's own direction where both are as long, as with a
        // closed curve that stays whole either way.
        if (length < least) {
            least = length;
            best = way;
        }
    }
    return best;
}

// Ranks several possible corners: the smaller the sum, the closer they are to the `near` places.
double distanceFrom(const CornerSide& first, const CornerSide& second, const ZrGePoint3d (&ends)[2])
{
    return ends[0].distanceTo(first.near) + ends[1].distanceTo(second.near);
}

CornerAnswer cornerWhereTheyMeet(const CornerSide& first, const CornerSide& second, const Pair& pair)
{
    const ZrGeCurveCurveInt3d meetings(*pair.carriers[0], *pair.carriers[1]);
    CornerAnswer best = refuse(Message::CurvesDontMeet);
    double least = INFINITY;
    // Every meeting is tried, and the closest one that both curves can really be brought to wins.
    // `least` changes only after `endCurves` has agreed, so a close meeting that fails doesn't
    // shut out a farther one.
    for (int i = 0; i < meetings.numIntPoints(); ++i) {
        Corner corner;
        corner.normal = pair.plane.normal();
        corner.ends[0] = corner.ends[1] = corner.centre = meetings.intPoint(i);
        const double distance = distanceFrom(first, second, corner.ends);
        const auto a = wayToKept(first, pair.carriers[0], corner.centre),
                   b = wayToKept(second, pair.carriers[1], corner.centre);
        if (!a || !b || distance >= least)
            continue;
        if (CornerAnswer answer = endCurves(first, second, std::move(corner), {*a, *b}); answer.corner) {
            least = distance;
            best = std::move(answer);
        }
    }
    return best;
}

// Both ways round a half circle are as long: the right one goes on from what stays of the curve. 1 goes along
// `onwards` there, -1 against it.
double turnOfHalf(const CornerSide& side, const Carrier& carrier, const ZrGePoint3d& end,
                  const ZrGeVector3d& onwards)
{
    const auto kept = wayToKept(side, carrier, end);
    // The arc leaves the curve opposite to the part that stays, so the sign is the reverse of that
    // part's. If neither way keeps the part, it is 1.
    return kept && onwards.dotProduct(*kept) > 0 ? -1 : 1;
}

// On which side of a curve the corner lies: where the other curve is. 0: it may be either.
int sideOf(const Carrier& carrier, const ZrGePoint3d& other, const ZrGeVector3d& normal)
{
    // 1 is to the left of the line's direction, seen against the normal: for a line along +x and a
    // normal along +z, a place with positive y gives 1. `roundAny` compares this with the sign of
    // the distance it passes to `parallelCurve`, so both have to mean the same side.
    if (const ZrGeLine3d* const line = asLine(carrier))
        return normal.crossProduct(line->direction()).dotProduct(other - line->pointOnLine()) < 0 ? -1 : 1;
    if (const ZrGeCircArc3d* const circle = asCircle(carrier)) {
        // To the left of a counterclockwise circle is its inside; a circle whose normal points the
        // other way swaps the two.
        const bool isInside = other.distanceTo(circle->center()) < circle->radius();
        return isInside == (circle->normal().dotProduct(normal) > 0) ? 1 : -1;
    }
    // With 0, `roundAny` skips neither side.
    return 0;
}

// So far from both curves exactly. Parallels of free curves are only close.
ZrGePoint3d refined(ZrGePoint3d centre, const Pair& pair, double radius)
{
    constexpr int mostSteps = 8;
    const ZrGeVector3d normal = pair.plane.normal();
    for (int step = 0; step < mostSteps; ++step) {
        // Each step treats the curves as straight and moves the centre so that both distances
        // become right at once. Between the x and y axes with radius 2, a centre at (1.9, 2.1)
        // lacks -0.1 and 0.1 and lands on (2, 2) in one step. Curved carriers take several.
        const ZrGeVector3d a = centre - pair.carriers[0]->closestPointTo(centre),
                           b = centre - pair.carriers[1]->closestPointTo(centre);
        const double missingA = radius - a.length(), missingB = radius - b.length();
        if (std::max(std::abs(missingA), std::abs(missingB)) < 1e-12 * (1 + radius))
            break;
        const ZrGeVector3d u = a.normal(), v = b.normal();
        const double area = u.crossProduct(v).dotProduct(normal);
        // Both curves are touched on one line through the centre, as with a half circle. The
        // equations then have no single solution, and dividing would throw the centre far off.
        if (std::abs(area) < kSame)
            break;
        centre += (normal.crossProduct(u) * missingB - normal.crossProduct(v) * missingA) / area;
    }
    return centre;
}

// Two sides of an outline that join already: their corner lies there, and neither goes on beyond it.
bool areJoined(const CornerSide& first, const CornerSide& second)
{
    return zr::isSamePlace(first.near, second.near) && !first.kept.isEqualTo(first.near) &&
           !second.kept.isEqualTo(second.near);
}

// Right behind the joint, before a bent side can cross the other one again.
ZrGePoint3d justBehindJoint(const CornerSide& side)
{
    constexpr double little = 1e-3;
    double start = 0, end = 0;
    ZrGePoint3d first, place = side.kept;
    side.curve->getStartPoint(first);
    side.curve->paramRange(start, end);
    // A thousandth of the parameter range, counted from whichever end is the joint: for a range of
    // 0 to 2 with the joint at the end, 1.998.
    side.curve->pointAt(zr::isSamePlace(first, side.near) ? start + (end - start) * little
                                                          : end - (end - start) * little,
                        place);
    return place;
}

// Tests the curve as it is, without the extension that its carrier may have.
bool liesOn(const ZrDbCurve& curve, const ZrGePoint3d& place)
{
    ZrGePoint3d closest;
    return curve.getClosestPointTo(place, closest) == Zorv::eOk && closest.distanceTo(place) < slackAt(place);
}

// Beyond the end of a spline that end is closest, and no arc leaves it smoothly.
bool isTouched(const ZrGeCurve3d& carrier, const ZrGePoint3d& end, const Corner& corner)
{
    constexpr double noAngle = 1e-4;
    double param = 0;
    carrier.closestPointTo(end, param);
    // An arc touches smoothly if the end is one radius from the centre and that radius is square
    // to the tangent. This also drops centres that `refined` couldn't bring into place.
    const ZrGeVector3d across = end - corner.centre;
    return std::abs(across.length() - corner.radius) < 1e-6 * (1 + corner.radius) &&
           std::abs(across.normal().dotProduct(carrier.derivative(param, 1).normal())) < noAngle;
}

CornerAnswer roundAny(const CornerSide& first, const CornerSide& second, const Pair& pair, double radius)
{
    constexpr double nearlyHalf = 1e-4; // where parallels only touch, far coordinates blur their meeting
    const ZrGeVector3d normal = pair.plane.normal();
    const bool isJoint = areJoined(first, second);
    // An outline that goes on over the corner has it on the same side of both, whichever that is.
    const bool mayBeEither = first.isSegment && second.isSegment && !isJoint;
    // Each entry is the side of one curve on which the other one lies. At a joint the far end of a
    // bent neighbour could be misleading, so a place close to the joint is taken.
    const int sides[] = {
        mayBeEither ? 0 : sideOf(pair.carriers[0], isJoint ? justBehindJoint(second) : second.kept, normal),
        mayBeEither ? 0 : sideOf(pair.carriers[1], isJoint ? justBehindJoint(first) : first.kept, normal)};
    CornerAnswer best = refuse(Message::CornerTooWide);
    double least = INFINITY;
    for (const int a : {-1, 1})
        for (const int b : {-1, 1}) {
            if (a == -sides[0] || b == -sides[1])
                continue;
            // Places at the radius from both curves are where their parallels meet, so each such
            // meeting is a possible centre.
            const Carrier beside = parallelCurve(*pair.carriers[0], a * radius, normal),
                          other = parallelCurve(*pair.carriers[1], b * radius, normal);
            if (!beside || !other)
                continue;
            const ZrGeCurveCurveInt3d meetings(*beside, *other);
            for (int i = 0; i < meetings.numIntPoints(); ++i) {
                Corner corner;
                corner.normal = normal;
                corner.radius = radius;
                // Has to come before the ends, which are found as the closest points to the
                // centre.
                corner.centre = refined(meetings.intPoint(i), pair, radius);
                for (int k = 0; k < 2; ++k)
                    corner.ends[k] = pair.carriers[k]->closestPointTo(corner.centre);
                const double distance = distanceFrom(first, second, corner.ends);
                if (distance >= least || corner.isSharp() ||
                    !isTouched(*pair.carriers[0], corner.ends[0], corner) ||
                    !isTouched(*pair.carriers[1], corner.ends[1], corner) ||
                    (isJoint &&
                     !(liesOn(*first.curve, corner.ends[0]) && liesOn(*second.curve, corner.ends[1]))))
                    continue;
                // The arc goes the shorter way, and leaves each curve where that would have gone on.
                const ZrGeVector3d out[] = {(corner.ends[0] - corner.centre) / radius,
                                            (corner.ends[1] - corner.centre) / radius};
                // The sine of the angle from the first end to the second, so its sign is the turn
                // of the shorter arc. Near a half circle it is close to 0 and the sign would be
                // chance, which is why `turnOfHalf` decides there.
                const double area = out[0].crossProduct(out[1]).dotProduct(normal);
                const bool isHalf = std::abs(area) < nearlyHalf;
                const double turn =
                    isHalf ? turnOfHalf(first, pair.carriers[0], corner.ends[0], normal.crossProduct(out[0]))
                           : std::copysign(1, area);
                // The sum of both directions points to the middle of the shorter arc. For a half
                // circle they cancel out, so the direction square to the first is used.
                const ZrGeVector3d across =
                    isHalf ? normal.crossProduct(out[0]) * turn : (out[0] + out[1]).normal();
                corner.middle = corner.centre + across * radius;
                // The arc runs from the first end to the second; the first curve stays against its
                // course and the second along it. Between the axes with centre (2, 2) and ends (0,
                // 2) and (2, 0), the turn is 1, and the curves are kept along +y and +x.
                const ZrGeVector3d kept[] = {normal.crossProduct(out[0]) * -turn,
                                             normal.crossProduct(out[1]) * turn};
                if (CornerAnswer answer = endCurves(first, second, std::move(corner), kept); answer.corner) {
                    least = distance;
                    best = std::move(answer);
                }
            }
        }
    return best;
}

// Splines and ellipses only go on where they have no such corner as they are.
template <class Solve>
CornerAnswer asFarAsNeeded(const CornerSide& first, const CornerSide& second, Pair pair, const Solve& solve)
{
    if (CornerAnswer answer = solve(pair); answer.corner)
        return answer;
    constexpr double farthest = 10; // times as far as both are large
    const double reach =
        farthest * (sizeOf(*first.curve) + sizeOf(*second.curve) + first.near.distanceTo(second.near));
    // Lines and circles have no ends already, so only the others are lengthened. If the second
    // attempt fails too, its refusal is the one returned.
    const ZrDbCurve* const curves[] = {first.curve, second.curve};
    for (int i = 0; i < 2; ++i)
        if (!asLine(pair.carriers[i]) && !asCircle(pair.carriers[i]))
            pair.carriers[i] = goingOn(*curves[i], std::move(pair.carriers[i]), reach);
    return solve(pair);
}

// Empty if a curve yields no carrier or both share no plane; the two entry points report either as
// not being in one plane.
std::optional<Pair> pairOf(const CornerSide& first, const CornerSide& second)
{
    Pair pair{{carrierOf(*first.curve), carrierOf(*second.curve)}, {}};
    if (!pair.carriers[0] || !pair.carriers[1])
        return {};
    const auto plane = planeOf(first, second, pair);
    if (!plane)
        return {};
    pair.plane = *plane;
    return pair;
}
} // namespace

std::unique_ptr<ZrDbCurve> Corner::between() const
{
    if (isSharp())
        return nullptr;
    // Radius 0 with ends apart is a cut, so a straight line joins them.
    if (radius == 0)
        return std::make_unique<ZrDbLine>(ends[0], ends[1]);
    const double sweep = sweepAbout(normal), start = angleAbout(normal, ends[0]);
    // Arcs run counterclockwise about their normal, so a negative sweep has to be drawn from its
    // other end: a start at 90 degrees with a sweep of -90 becomes an arc from 0 to 90.
    const double from = sweep > 0 ? start : start + sweep;
    return std::make_unique<ZrDbArc>(centre, normal, radius, turned(from), turned(from + std::abs(sweep)));
}

bool doGoStraightOn(const ZrGePoint3d& before, const ZrGePoint3d& end, const ZrGePoint3d& start,
                    const ZrGePoint3d& after)
{
    constexpr double little = 2e-2; // radians: a millimeter at each end of a gap of ten centimeters
    const ZrGeVector3d way = start - end;
    // Ends that touch leave no gap whose direction could be compared, and so give false.
    return !way.isZeroLength() && way.angleTo(end - before) <= little && way.angleTo(after - start) <= little;
}

double Corner::angleAbout(const ZrGeVector3d& axis, const ZrGePoint3d& place) const
{
    const ZrGeVector3d way = ZrGeMatrix3d::worldToPlane(axis) * (place - centre);
    return std::atan2(way.y, way.x);
}

double Corner::sweepAbout(const ZrGeVector3d& axis) const
{
    if (radius == 0 || isSharp())
        return 0;
    const double start = angleAbout(axis, ends[0]), sweep = turned(angleAbout(axis, ends[1]) - start);
    // The way round is the one that passes `middle`. With ends at 0 and 90 degrees, a middle at 45
    // gives 90, and one at 225 gives -270. Rounded corners therefore need `middle` set before this
    // is called.
    return turned(angleAbout(axis, middle) - start) < sweep ? sweep : sweep - 2 * M_PI;
}

CornerAnswer roundCorner(const CornerSide& first, const CornerSide& second, double radius)
{
    auto pair = pairOf(first, second);
    if (!pair)
        return refuse(Message::NotInOnePlane);
    // Lines have an exact solution for any meeting, radius 0 included, and need no lengthening.
    if (asLine(pair->carriers[0]) && asLine(pair->carriers[1]))
        return roundLines(first, second, *pair, radius);
    return asFarAsNeeded(first, second, std::move(*pair), [&](const Pair& curves) {
        // `roundAny` divides by the radius, so a sharp corner takes its own path.
        return radius == 0 ? cornerWhereTheyMeet(first, second, curves)
                           : roundAny(first, second, curves, radius);
    });
}

CornerAnswer cutCorner(const CornerSide& first, const CornerSide& second, const Cut& cut)
{
    const auto pair = pairOf(first, second);
    if (!pair)
        return refuse(Message::NotInOnePlane);
    const ZrGeLine3d *const a = asLine(pair->carriers[0]), *const b = asLine(pair->carriers[1]);
    if (!a || !b)
        return refuse(Message::CutsNeedLines);
    const auto meeting = meetingOf(first, second, *pair);
    if (!meeting)
        return refuse(Message::LinesAreParallel);
    const ZrGeVector3d kept[] = {towardsKept(*a, *meeting, first.kept),
                                 towardsKept(*b, *meeting, second.kept)};
    if (doFold(first, second, kept))
        return refuse(Message::LinesAreOne);
    // A distance along the second line or, with `isAngle`, the angle in radians between the first
    // line and the cut.
    double other = cut.second;
    if (cut.isAngle) {
        // The third angle of the triangle of meeting and both ends; the sine rule then gives the
        // distance on the second line. For a right-angled corner, a first distance of 2 and 60
        // degrees, the rest is 30 degrees and the distance 3.46. At 100 degrees the rest would be
        // negative: the cut never reaches the second line. Written as a negation, the test turns
        // down NaN as well.
        const double rest = M_PI - cut.second - std::acos(std::clamp(kept[0].dotProduct(kept[1]), -1.0, 1.0));
        if (!(rest > 0 && rest < M_PI))
            return refuse(Message::AngleTooWide);
        other = cut.first * std::sin(cut.second) / std::sin(rest);
    }
    Corner corner;
    corner.normal = pair->plane.normal();
    corner.ends[0] = *meeting + kept[0] * cut.first;
    corner.ends[1] = *meeting + kept[1] * other;
    return endCurves(first, second, std::move(corner), kept);
}
