/*
 * Turns the profile of an old extrusion or revolution into a closed row of lines and arcs, or
 * finds the message that tells why it can't be swept. outlineOf tidies a copy of the points,
 * builds segments from it, and then looks for overlaps, crossings and, for a revolution, the axis.
 * Each step relies on the one before, and the first fault ends the search. Segments may be there
 * even then, so callers have to look at the fault first.
 */
#include "oldsolids/private/profile.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "geometry/intersect.h"
#include "oldsolids/message_names.h"

namespace
{

using std::numbers::pi;
using Points = std::vector<LgsPoint>;
using Segments = std::vector<std::unique_ptr<ZrGeCurve3d>>;

struct Tolerance {
    double distance, angle;
};

constexpr Tolerance exact{0x1p-26, 0x1p-13}, coarse{1e-5, 1e-4};

ZrGePoint3d place(const LgsPoint& point)
{
    return {point.x, point.y, 0};
}

// The outline is closed, so the index wraps: of 4 points, the second after the last is index 1.
// The list must not be empty.
std::size_t after(const Points& points, std::size_t i, std::size_t count = 1)
{
    return (i + count) % points.size();
}

// --- Points that add nothing ---

bool coincide(const ZrGePoint3d& a, const ZrGePoint3d& b, double distance)
{
    return std::abs(a.x - b.x) <= distance && std::abs(a.y - b.y) <= distance;
}

// An arc that loses a point becomes straight.
bool dropRepeated(Points& points, double distance)
{
    for (std::size_t i = 0; i < points.size(); ++i) {
        const std::size_t next = after(points, i);
        if (!coincide(place(points[i]), place(points[next]), distance))
            continue;
        // If the dropped point is the middle of an arc, the point behind it carries the arc's
        // flag. It is cleared before the erase, which shifts the indices. A dropped point that
        // ends an arc takes its own flag along.
        points[after(points, next)].flag = 0;
        points.erase(points.begin() + static_cast<std::ptrdiff_t>(next));
        return true;
    }
    return false;
}

bool areInLine(const LgsPoint& from, const LgsPoint& middle, const LgsPoint& to, double distance)
{
    const ZrGeVector3d back = place(from) - place(middle), on = place(to) - place(middle);
    // The cross product divided by the longer side is how far the shorter side's end lies off the
    // longer line; multiplying instead avoids dividing by 0. With back (-10, 0) and on (1, 1e-9)
    // the product is 1e-8 and the exact limit about 1.5e-7, so the points are in line.
    return std::abs(back.crossProduct(on).z) <= distance * std::max(back.length(), on.length());
}

// Between two straight segments, also where the second one leads back.
bool dropMiddle(Points& points, double distance)
{
    for (std::size_t i = 0; i < points.size(); ++i) {
        const std::size_t middle = after(points, i), next = after(points, i, 2);
        // The three flags tell that the middle point ends an arc, lies within one or starts one.
        // The arc then needs it.
        if (points[middle].flag || points[next].flag || points[after(points, next)].flag ||
            !areInLine(points[i], points[middle], points[next], distance))
            continue;
        points.erase(points.begin() + static_cast<std::ptrdiff_t>(middle));
        return true;
    }
    return false;
}

void tidy(Points& points, double distance)
{
    // Dropping a middle point can bring equal points together: without the tip of (0, 0), (5, 0),
    // (0, 0) a repeated point is left, so these are looked for again. They can bring the list down
    // to 2, which outlineOf refuses; dropMiddle stops at 3.
    do {
        while (points.size() >= 3 && dropRepeated(points, distance))
            ;
    } while (points.size() > 3 && dropMiddle(points, distance));
}

// --- Segments ---

bool isArc(const ZrGeCurve3d& segment)
{
    return segment.type() == ZrGe::kCircArc3d;
}

// False: an arc has no three points of its own.
bool addSegments(const Points& points, Segments& segments)
{
    // With points A, B, C, D and a flag on C, A gives the arc A-B-C, B is skipped, and C and D
    // give the lines C-D and D-A.
    for (std::size_t i = 0; i < points.size(); ++i) {
        const LgsPoint &start = points[i], &next = points[after(points, i)],
                       &beyond = points[after(points, i, 2)];
        if (next.flag && beyond.flag)
            return false;
        if (next.flag)
            continue; // in the middle of an arc
        if (!beyond.flag) {
            segments.push_back(std::make_unique<ZrGeLineSeg3d>(place(start), place(next)));
            continue;
        }
        auto arc = std::make_unique<ZrGeCircArc3d>();
        if (!arc->set(place(start), place(next), place(beyond)))
            return false;
        segments.push_back(std::move(arc));
    }
    return true;
}

bool isInside(const ZrGeCurve3d& segment, const ZrGePoint3d& point, double distance)
{
    return !coincide(point, segment.startPoint(), distance) &&
           !coincide(point, segment.endPoint(), distance) && segment.distanceTo(point) <= distance;
}

ZrGePoint3d middleOf(const ZrGeCurve3d& segment)
{
    const ZrGeInterval all = segment.interval();
    return segment.evalPoint((all.lowerBound() + all.upperBound()) / 2);
}

bool areOnOneCircle(const ZrGeCurve3d& a, const ZrGeCurve3d& b, double distance)
{
    if (!isArc(a) || !isArc(b))
        return false;
    const auto &one = static_cast<const ZrGeCircArc3d&>(a), &other = static_cast<const ZrGeCircArc3d&>(b);
    return coincide(one.center(), other.center(), distance) &&
           std::abs(one.radius() - other.radius()) <= distance;
}

bool hasPartWithin(const ZrGeCurve3d& arc, const ZrGeCurve3d& other, double distance)
{
    // The middle decides for arcs that share both ends: equal arcs overlap there, two halves of a
    // circle don't.
    return isInside(other, arc.startPoint(), distance) || isInside(other, middleOf(arc), distance) ||
           isInside(other, arc.endPoint(), distance);
}

bool overlap(const ZrGeCurve3d& a, const ZrGeCurve3d& b, double distance)
{
    // Both ways are tried, since a long arc can have its ends and middle outside a short one that
    // lies within it.
    if (isArc(a) || isArc(b))
        return areOnOneCircle(a, b, distance) &&
               (hasPartWithin(a, b, distance) || hasPartWithin(b, a, distance));
    ZrGeTol tolerance;
    tolerance.setEqualPoint(distance);
    return ZrGeCurveCurveInt3d(a, b, tolerance).overlapCount() > 0;
}

// Ends that meet don't count.
bool cross(const ZrGeCurve3d& a, const ZrGeCurve3d& b, double distance)
{
    if (areOnOneCircle(a, b, distance))
        return false;
    ZrGeTol tolerance;
    tolerance.setEqualPoint(distance);
    const ZrGeCurveCurveInt3d meetings(a, b, tolerance);
    // Being inside one of the two is enough, so an end that touches another segment midway counts
    // as a crossing.
    for (int i = 0; i < meetings.numIntPoints(); ++i)
        if (isInside(a, meetings.intPoint(i), distance) || isInside(b, meetings.intPoint(i), distance))
            return true;
    return false;
}

unsigned faultBetween(const ZrGeCurve3d& a, const ZrGeCurve3d& b, double distance)
{
    if (overlap(a, b, distance))
        return isArc(a) ? Message::ProfileArcsOverlap : Message::ProfileLinesOverlap;
    if (!cross(a, b, distance))
        return 0;
    if (isArc(a) != isArc(b))
        return Message::ProfileLineCrossesArc;
    return isArc(a) ? Message::ProfileArcsCross : Message::ProfileLinesCross;
}

// Straight segments come first.
unsigned faultAmong(const Segments& segments, double distance)
{
    std::vector<const ZrGeCurve3d*> sorted;
    for (const auto& segment : segments)
        sorted.push_back(segment.get());
    // In a mixed pair the line is then the first, and pairs of two arcs are compared last. This
    // decides which of several faults is told.
    std::ranges::stable_partition(sorted, [](const ZrGeCurve3d* segment) { return !isArc(*segment); });
    for (std::size_t i = 0; i < sorted.size(); ++i)
        for (std::size_t j = i + 1; j < sorted.size(); ++j)
            if (const unsigned fault = faultBetween(*sorted[i], *sorted[j], distance))
                return fault;
    return 0;
}

// --- Corners through which the outline passes twice ---

struct Branch {         // a way out of a corner
    double angle, bend; // to the left above 0

    Branch(const ZrGeCurve3d& segment, bool isForward)
    {
        const ZrGeInterval all = segment.interval();
        const double end = isForward ? all.lowerBound() : all.upperBound();
        // A segment that comes in is left backwards, so its direction is reversed. The second
        // derivative stays the same under such a reversal.
        const ZrGeVector3d way = segment.derivative(end, 1) * (isForward ? 1 : -1);
        angle = std::atan2(way.y, way.x);
        bend = way.crossProduct(segment.derivative(end, 2)).z / std::pow(way.length(), 3);
    }
};

// Counter-clockwise from the first to the second. Of two that leave side by side the bend tells.
bool isBetween(const Branch& branch, const Branch& first, const Branch& second, double tolerance)
{
    const auto turnTo = [&](const Branch& other) {
        // The remainder lies between -pi and pi, so directions close to the first on either side
        // come out near 0. Of these, one that bends less to the left than the first lies a full
        // turn away, and the others at the very start.
        const double turn = std::remainder(other.angle - first.angle, 2 * pi);
        if (std::abs(turn) <= tolerance)
            return other.bend < first.bend ? 2 * pi : 0;
        return turn < 0 ? turn + 2 * pi : turn;
    };
    const double here = turnTo(branch), there = turnTo(second);
    return std::abs(here - there) <= tolerance ? branch.bend < second.bend : here < there;
}

// Ends that meet are no crossing for cross(), so corners in the same place are compared here. The
// outline crosses itself if the two branches of one passage lie on different sides of the other:
// with in at 0 and out at 90 degrees, branches at 45 and 180 cross, while 180 and 270 only touch.
bool crossesItself(const Segments& segments, const Tolerance& tolerance)
{
    const std::size_t count = segments.size();
    // Adding count - 1 leads from segment 0 to the last one without going below 0.
    const auto before = [&](std::size_t i) { return Branch(*segments[(i + count - 1) % count], false); };
    for (std::size_t i = 0; i < count; ++i)
        for (std::size_t j = i + 1; j < count; ++j) {
            if (!coincide(segments[i]->startPoint(), segments[j]->startPoint(), tolerance.distance))
                continue;
            const Branch in = before(i), out(*segments[i], true);
            if (isBetween(before(j), in, out, tolerance.angle) !=
                isBetween(Branch(*segments[j], true), in, out, tolerance.angle))
                return true;
        }
    return false;
}

// It may touch the Y axis, about which it turns.
bool crossesAxis(const Segments& segments, double distance)
{
    // Whole segments are measured, not points, since an arc can bulge over the axis. An outline
    // wholly on the negative side passes.
    ZrGeBoundBlock3d box;
    for (const auto& segment : segments)
        box.extend(segment->orthoBoundBlock());
    return box.minPoint().x < -distance && box.maxPoint().x > distance;
}

} // namespace

LgsOutline outlineOf(const LgsNodeRecord& record)
{
    constexpr std::size_t most = 500;
    const bool turns = record.kind == LgsNodeKind::Revolution;
    const Tolerance& tolerance = record.isExact ? exact : coarse;
    // Points are counted before tidy, so repeated ones count too. Segments are later compared in
    // pairs, and 500 of them make 124750.
    if (record.profile.size() > most)
        return {turns ? Message::TooManyToRevolve : Message::TooManyToExtrude, {}};
    Points points = record.profile;
    tidy(points, tolerance.distance);
    if (points.size() < 3)
        return {Message::ProfileHasNoArea, {}};
    LgsOutline outline;
    if (!addSegments(points, outline.segments))
        outline.fault = Message::ProfileArcIsStraight;
    else if (outline.segments.size() == 3 && areInLine(points[0], points[1], points[2], tolerance.distance))
        outline.fault = Message::ProfileIsStraight;
    else if (const unsigned fault = faultAmong(outline.segments, tolerance.distance))
        outline.fault = fault;
    else if (crossesItself(outline.segments, tolerance))
        outline.fault = Message::ProfileCrossesItself;
    else if (turns && crossesAxis(outline.segments, tolerance.distance))
        outline.fault = Message::ProfileCrossesAxis;
    return outline;
}
