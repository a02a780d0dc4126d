/*
 * Builds the rays, lines and closed curves along which a point can be tracked from a known place,
 * and finds the point on them that the pointer means. The functions that add ways append to the
 * caller's list; a way holds its curve, the place where it starts and the snap mode it stands for.
 * nearWays picks and sorts those under the aperture, placeOn and placeAt measure along one, and
 * the crossing functions intersect it with another way or with edges. Angles are worked out in the
 * user's plane and turned into world directions. Ways and edges seen through a floating viewport
 * can be carried onto the sheet first.
 */
#include "snapping/private/tracking_ways.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/local_points.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/nurbs.h"
#include "settings/preference_block.h"
#include "snapping/DizuDive.h"
#include "snapping/private/Aperture.h"
#include "variables/system_variables.h"
#include "viewports/sheet_places.h"
#include "viewports/view_scale.h"
#include "viewports/viewport_list.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{
constexpr double rightAngle = 1.57079632679489661923, fullTurn = 4 * rightAngle;

using Way = TrackingPoints::Way;
using Curve = std::shared_ptr<const ZrGeCurve3d>;

// Takes a copy, as the conversion writes its result over the numbers it is given.
ZrGePoint3d inUser(ZrGePoint3d world)
{
    cvwtu(world.data(), world.data());
    return world;
}

// Angle 0 is the user's X axis, whatever ANGBASE says; Angles has to be applied before. The result
// is a vector of the world.
ZrGeVector3d direction(double userAngle)
{
    ZrGeVector3d way(std::cos(userAngle), std::sin(userAngle), 0);
    cvutwv(way.data(), way.data());
    return way;
}

double within(double angle)
{
    // fmod keeps the sign of the angle, so a negative rest gets a full turn added: -1 becomes
    // about 5.28.
    const double rest = std::fmod(angle, fullTurn);
    return rest < 0 ? rest + fullTurn : rest;
}

// Where angles begin, and which way they turn.
struct Angles {
    // Both settings are read when an object is made, so it stays consistent even if they change
    // later.
    double zero = getSysVarReal(L"ANGBASE");
    bool isClockwise = getSysVarInt(L"ANGDIR");

    double toUser(double angle) const { return zero + (isClockwise ? -angle : angle); }
    // Undoes toUser. With zero 0 and clockwise angles, three quarters of a turn in the plane is 0
    // - 4.71, which comes out as 1.57, a quarter the other way round.
    double fromUser(double angle) const { return within(isClockwise ? zero - angle : angle - zero); }
};

// The last segment's direction may take the place of the user's zero.
Angles anglesAt(const ZrGePoint3d& place, Directions directions)
{
    Angles angles;
    const ZrGePoint3d* const start = GetDocGlobals()->part<DizuDive>().relativeStart();
    if (directions != Directions::PolarFromSegment || !start ||
        !(getSysVarInt(L"POLARMODE") & PolarMode::FromSegment))
        return angles;
    // Both places are compared in user coordinates, and the height between them doesn't count. The
    // sense of turning stays that of ANGDIR.
    const ZrGeVector3d segment = inUser(place) - inUser(inWorld(LocalPoint::ofNumbers(*start)));
    angles.zero = std::atan2(segment.y, segment.x);
    return angles;
}

// Of all multiples of the step in a full turn the one next to the angle.
double nearestStep(double angle, double step)
{
    // Expects an angle within one turn and a step above 0. A step needn't divide the turn: in
    // degrees, for angle 350 and step 100, below is 300 and the next would be 400, so it becomes
    // 0, which is 10 away and wins over 50. If both are equally far, the lower one is taken.
    const double below = std::floor(angle / step) * step, above = below + step;
    const double next = above < fullTurn ? above : 0;
    const double toNext = next == 0 ? fullTurn - angle : next - angle;
    return angle - below <= toNext ? below : next;
}

std::vector<double> addedAngles()
{
    std::vector<double> angles;
    if (!(getSysVarInt(L"POLARMODE") & PolarMode::AddedAngles))
        return angles;
    const ZrString list = prefs().POLARADDANG;
    // Entries are parted by semicolons and taken as radians. One without a number gives 0, while a
    // semicolon at the very end adds nothing.
    for (std::size_t start = 0; start < list.size();) {
        const std::size_t end = std::min(list.find(L';', start), list.size());
        angles.push_back(std::wcstod(list.substr(start, end - start).c_str(), nullptr));
        start = end + 1;
    }
    return angles;
}

// Not as a point, and not where the user's plane is seen as a line.
bool isSeenAside(const ZrGeVector3d& up)
{
    constexpr double least = 1e-6;
    // The share of the normal that points along the line of sight: 1 when looking straight at the
    // plane, 0 when it is seen from its edge.
    const double share = std::abs(GetCurVP()->cvwtdv(up).z);
    return share < 1 - least && share > least;
}

// Distances along ways may keep to steps of their own.
double stepOnWays()
{
    // 0 stands for no steps. Without a POLARDIST of its own the X spacing of the viewport's snap
    // is used.
    const ViewportSettings& settings = GetCurVP()->settings();
    if (!settings.snapOn || !getSysVarInt(L"SNAPTYPE"))
        return 0;
    const double distance = getSysVarReal(L"POLARDIST");
    return distance > 0 ? distance : settings.snapUnit.x;
}

// Nearest to the pointer; none in the aperture, or only where a way begins: nothing.
std::optional<ZrGePoint3d> crossing(const ZrGeCurve3d& a, const ZrGeCurve3d& b,
                                    std::initializer_list<ZrGePoint3d> starts, const Aperture& aperture)
{
    const ZrGeCurveCurveInt3d crossings(a, b, aperture.sight());
    std::optional<ZrGePoint3d> best;
    for (int i = 0; i < crossings.numIntPoints(); ++i) {
        const ZrGePoint3d point = crossings.intPoint(i);
        // Ways and edges often meet in the place where a way begins, and that would win as the
        // nearest although it is known already.
        const bool isStart = std::ranges::any_of(starts, [&](const ZrGePoint3d& p) { return p == point; });
        if (!isStart && aperture.contains(point) &&
            (!best || aperture.distanceTo(point) < aperture.distanceTo(*best)))
            best = point;
    }
    return best;
}
} // namespace

// Shared by the whole program, not kept per drawing. Read when square tracking chooses its ray.
static bool offersAxis[] = {true, true};

// Any axis but 0 and 1 is ignored here, and counts as not offered when asked for.
void setDizuDiveAlwaysAlignXY(int axis, bool offered)
{
    if (axis == 0 || axis == 1)
        offersAxis[axis] = offered;
}

bool isDizuDiveAlwaysAlignXY(int axis)
{
    return (axis == 0 || axis == 1) && offersAxis[axis];
}

// The signed way in the curve's parameter from the start to the place, on a closed curve. The side
// on which reach lies is preferred as far as it goes. With a turn of 6.28 and reach 4 a place 5
// ahead is too far, so the result is -1.28; with reach -4 it is -1.28, too, but a place 1 ahead
// stays 1.
double Way::sweepTo(const ZrGePoint3d& place) const
{
    const double whole = curve->interval().length();
    const double sweep = std::fmod(curve->paramOf(place) - curve->paramOf(start), whole);
    const double forward = sweep < 0 ? sweep + whole : sweep;
    if (reach < 0)
        return forward - whole >= reach ? forward - whole : forward;
    return forward <= reach ? forward : forward - whole;
}

double Way::lengthTo(const ZrGePoint3d& place) const
{
    if (curve->isKindOf(ZrGe::kLinearEnt3d))
        return place.distanceTo(start);
    // Parameters don't run across the seam of a closed curve, so the stretch between them may be
    // the wrong one of two. The sweep either equals to - from or differs by a whole turn, and half
    // a turn tells these cases apart. From 6 to 0.5 with reach 4 the sweep is 0.78 against -5.5,
    // so the rest of the length is taken.
    const double from = curve->paramOf(start), to = curve->paramOf(place);
    const double direct = curve->length(std::min(from, to), std::max(from, to));
    const bool isDirect = std::abs(sweepTo(place) - (to - from)) < curve->interval().length() / 2;
    return isDirect ? direct : curve->length() - direct;
}

void addStraightWays(const ZrGePoint3d& from, const ZrGePoint3d& pointer, Directions directions, int mode,
                     Ways& ways)
{
    const double step = directions == Directions::Square ? rightAngle : getSysVarReal(L"POLARANG");
    const ZrGeVector3d there = inUser(pointer) - inUser(from);
    // A step of 0 would be divided by, and a pointer straight above the place or on it has no
    // direction in the plane.
    if (step <= 0 || (there.x == 0 && there.y == 0))
        return;
    const Angles angles = anglesAt(from, directions);
    const auto addRay = [&](const ZrGeVector3d& along) {
        ways.push_back({std::make_shared<ZrGeRay3d>(from, along), from, mode});
    };
    const auto add = [&](double angle) { addRay(direction(angles.toUser(angle))); };
    const double nearest = nearestStep(angles.fromUser(std::atan2(there.y, there.x)), step);
    // Even multiples of the right angle lie along the zero direction, odd ones across it: half a
    // turn gives 2 and is along.
    const bool isAlongX = std::lround(nearest / rightAngle) % 2 == 0;
    if (directions != Directions::Square || isDizuDiveAlwaysAlignXY(isAlongX))
        add(nearest);
    // Added angles give a ray each, wherever the pointer is. Of the regular steps just the nearest
    // has one; nearWays sorts out the rest.
    if (directions != Directions::Square)
        for (const double angle : addedAngles())
            add(angle);
    // The normal of the user's plane, made from two directions in it.
    const ZrGeVector3d up = direction(0).crossProduct(direction(rightAngle));
    if (GetDocGlobals()->part<DizuDive>().AllowZAngle() && isSeenAside(up)) {
        addRay(up);
        addRay(-up);
    }
}

static void addLine(const ZrGePoint3d& place, const ZrGeVector3d& along, int mode, Ways& ways)
{
    // A curve may have no direction at its end, and a vector of no length can't be made a unit
    // one.
    if (!along.isZeroLength())
        ways.push_back({std::make_shared<ZrGeLine3d>(place, along.normal()), place, mode});
}

void addWayAcross(const ZrGePoint3d& place, const ZrGeVector3d& along, Ways& ways)
{
    const ZrGeVector3d up = direction(0).crossProduct(direction(rightAngle));
    // The product lies in the user's plane and is square to along. If along is parallel to the
    // normal, it has no length and addLine drops it.
    addLine(place, along.crossProduct(up), SnapMode::Perpendicular, ways);
}

// Lines and arcs go on as they are. A perpendicular or a tangent may begin there, too.
void addWaysBeyond(const PathStarts::End& end, int modes, Ways& ways)
{
    const ZrGeCurve3d& curve = *end.curve;
    const bool isStart = curve.startPoint() == end.place;
    const ZrGeInterval range = curve.interval();
    const ZrGeVector3d tangent = curve.derivative(isStart ? range.lowerBound() : range.upperBound(), 1);
    // The tangent of a line is its extension, so this returns before a second one would be added.
    if (curve.type() == ZrGe::kLineSeg3d) {
        addLine(end.place, tangent, SnapMode::Extension, ways);
        if (modes & SnapMode::Perpendicular)
            addWayAcross(end.place, tangent, ways);
        return;
    }
    if (curve.type() == ZrGe::kCircArc3d || curve.type() == ZrGe::kEllipArc3d) {
        // The reference into the list is valid until something else is appended, so reach is set
        // before the tangent is added.
        Way& way = ways.emplace_back(Way{Curve(curve.extendedCopy()), end.place, SnapMode::Extension});
        // What the arc leaves of the whole turn, negative from its start, where going on means
        // falling parameters. A quarter arc has 6.28 - 1.57 = 4.71.
        const double beyond = way.curve->interval().length() - range.length();
        way.reach = isStart ? -beyond : beyond;
    }
    if (modes & SnapMode::Tangent)
        addLine(end.place, tangent, SnapMode::Tangent, ways);
}

void addParallelWay(const ZrGePoint3d& base, const Way& edge, Ways& ways)
{
    // Takes the direction from one end of the edge to the other. The line itself runs through the
    // base.
    const ZrGeVector3d along = edge.curve->endPoint() - edge.curve->startPoint();
    ways.push_back(
        {std::make_shared<ZrGeLine3d>(base, along.normal()), base, SnapMode::Parallel, true, edge.start});
}

// Through both as the user's plane has them. None: they lie above each other.
std::optional<Way> wayOn(const ZrGePoint3d& base, const ZrGePoint3d& place, int mode)
{
    // The line keeps the height of the place, not that of the base. From 0,0,0 to 3,4,5 it runs
    // along 3,4 at height 5.
    const ZrGeVector3d along = inUser(place) - inUser(base);
    if (along.x == 0 && along.y == 0)
        return {};
    const ZrGeVector3d flat = direction(std::atan2(along.y, along.x));
    return Way{std::make_shared<ZrGeLine3d>(place, flat), place, mode};
}

void addWaysBetween(const std::vector<ZrGePoint3d>& places, Ways& ways)
{
    // Adds nothing while tile mode is on. Equal neighbours are skipped, as no line runs through a
    // single point.
    for (std::size_t i = 1; i < places.size() && !isTileModeOn(); ++i)
        if (places[i] != places[i - 1])
            ways.push_back(
                {std::make_shared<ZrGeLine3d>(places[i - 1], places[i]), places[i - 1], SnapMode::Extension});
}

// The picture of one with radii that are square to each other and no longer are. An arc's angles count from
// the first one. Null: it is seen as a line.
static Curve ellipseOf(const ZrGePoint3d& centre, const ZrGeVector3d& u, const ZrGeVector3d& v,
                       const std::optional<ZrGeInterval>& arc = {})
{
    // The curve is centre + u * cos(t) + v * sin(t). Turning t by this angle makes both radii
    // square to each other, the first being the longer. With u 2,0 and v 1,1 the turn is 0.55, and
    // the radii come out as 2.23,0.53 and -0.20,0.85.
    const double turn = std::atan2(2 * u.dotProduct(v), u.dotProduct(u) - v.dotProduct(v)) / 2;
    const ZrGeVector3d major = u * std::cos(turn) + v * std::sin(turn);
    const ZrGeVector3d minor = v * std::cos(turn) - u * std::sin(turn);
    constexpr double thin = 1e-9;
    if (minor.length() <= thin * major.length())
        return nullptr;
    // The new first radius lies where t was equal to turn, so an arc's angles are reduced by it.
    return std::make_shared<ZrGeEllipArc3d>(centre, major.normal(), minor.normal(), major.length(),
                                            minor.length(), arc ? arc->lowerBound() - turn : 0,
                                            arc ? arc->upperBound() - turn : fullTurn);
}

std::optional<Way> wayOnSheet(const Way& way, const ZrViewport& floating, const ZrViewport& sheet)
{
    const auto carried = [&](const ZrGePoint3d& place) { return onSheet(floating, sheet, place); };
    Way there = way;
    there.start = carried(way.start);
    there.mark = carried(way.mark);
    if (const auto* const line = dynamic_cast<const ZrGeLinearEnt3d*>(way.curve.get())) {
        // A second place on the line is carried along to find its direction on the sheet. If both
        // coincide there, the line is seen as a point.
        const ZrGePoint3d next = carried(way.start + line->direction());
        if (next == there.start)
            return {};
        // A ray has to stay one, or it would also be offered behind its start.
        const bool isRay = line->type() == ZrGe::kRay3d;
        there.curve = isRay ? Curve(std::make_shared<ZrGeRay3d>(there.start, next - there.start))
                            : Curve(std::make_shared<ZrGeLine3d>(there.start, next));
        return there;
    }
    // Its image is an ellipse.
    const ZrGeInterval range = way.curve->interval();
    const auto at = [&](int quarter) {
        // Whole curves are expected here, with the quarters of their parameter a quarter turn
        // apart. Places 0 and 2 are then opposite and give the centre; 0 and 1 give two radii. The
        // angles of the result differ by a fixed turn, so reach, a difference of parameters, stays
        // valid.
        return carried(way.curve->evalPoint(range.lowerBound() + quarter * range.length() / 4));
    };
    const ZrGePoint3d first = at(0), second = at(1);
    const ZrGePoint3d centre = first + (at(2) - first) / 2;
    there.curve = ellipseOf(centre, first - centre, second - centre);
    return there.curve ? std::optional(there) : std::nullopt;
}

std::shared_ptr<const ZrGeCurve3d> edgeOnSheet(const ZrGeCurve3d& edge, const ZrViewport& floating,
                                               const ZrViewport& sheet)
{
    const auto carried = [&](const ZrGePoint3d& place) { return onSheet(floating, sheet, place); };
    if (edge.type() == ZrGe::kLineSeg3d)
        return std::make_shared<ZrGeLineSeg3d>(carried(edge.startPoint()), carried(edge.endPoint()));
    const bool isPerspective = floating.projection().isPerspective();
    // Moving the control points moves the curve as long as the view is parallel. In perspective
    // the weights would have to change as well, so such a spline ends in the null below.
    if (const auto* const spline = dynamic_cast<const ZrGeNurbCurve3d*>(&edge); spline && !isPerspective) {
        const auto seen = std::make_shared<ZrGeNurbCurve3d>(*spline);
        for (std::size_t i = 0; i < spline->points().size(); ++i)
            seen->setControlPoint(static_cast<int>(i), carried(spline->points()[i]));
        return seen;
    }
    const auto* const arc = dynamic_cast<const ZrGeCircArc3d*>(&edge);
    const auto* const ellipse = dynamic_cast<const ZrGeEllipArc3d*>(&edge);
    if (!arc && !ellipse)
        return nullptr;
    // Both kinds are treated as ellipses: the tips of the two radii are carried over and measured
    // from the carried centre.
    const ZrGeEllipArc3d own = arc ? ZrGeEllipArc3d(*arc) : *ellipse;
    const ZrGePoint3d centre = carried(own.center());
    const ZrGeVector3d u = carried(own.center() + own.majorAxis() * own.majorRadius()) - centre,
                       v = carried(own.center() + own.minorAxis() * own.minorRadius()) - centre;
    constexpr double allowed = 1e-6;
    // Radii still equally long and square to each other mean a circle, for which the arc's own
    // angles hold unchanged.
    if (std::abs(u.length() - v.length()) <= allowed * u.length() &&
        std::abs(u.dotProduct(v)) <= allowed * u.dotProduct(u))
        return std::make_shared<ZrGeCircArc3d>(centre, u.crossProduct(v).normal(), u.normal(), u.length(),
                                               own.startAng(), own.endAng());
    return isPerspective ? nullptr : ellipseOf(centre, u, v, ZrGeInterval(own.startAng(), own.endAng()));
}

Ways nearWays(const Ways& ways, const Aperture& aperture)
{
    // Points into the given list, which isn't changed before the result has been copied.
    struct Near {
        double distance;
        const Way* way;
    };
    const double pixel = aperture.viewport().scale().displayPerPixel;
    std::vector<Near> near;
    for (const Way& way : ways) {
        const ZrGePoint3d place = aperture.nearestOn(*way.curve);
        // A pointer behind a ray is nearest to its start, and the ray doesn't lead there.
        const bool isBehind = way.curve->type() == ZrGe::kRay3d && place == way.start;
        // Within a pixel of the start the pointer shows no direction, so nothing is offered from
        // it.
        if (!isBehind && aperture.contains(place) &&
            aperture.seen(way.start).distanceTo(aperture.centre()) > pixel)
            near.push_back({aperture.distanceTo(place), &way});
    }
    // Stable, so ways equally far from the pointer keep the order in which they were added.
    std::ranges::stable_sort(near, {}, &Near::distance);
    Ways sorted;
    for (const Near& each : near)
        sorted.push_back(*each.way);
    return sorted;
}

std::optional<ZrGePoint3d> placeAt(const Way& way, const ZrGePoint3d& pointer, double distance)
{
    const ZrGeCurve3d& curve = *way.curve;
    if (curve.isKindOf(ZrGe::kLinearEnt3d)) {
        // Goes to the pointer's side of the start. With 3,4 towards the pointer and distance 10
        // the factor is 10 / 5, and the result lies 6,8 from the start.
        const ZrGeVector3d along = curve.closestPointTo(pointer) - way.start; // it may have snapped beside it
        return along.isZeroLength() ? std::nullopt
                                    : std::optional(way.start + along * (distance / along.length()));
    }
    // Whole circles and ellipses: beyond the end of their parameters they go on at the beginning.
    const ZrGeInterval range = curve.interval();
    const double start = curve.paramOf(way.start);
    const bool isForward = way.sweepTo(pointer) > 0;
    const double end = isForward ? range.upperBound() : range.lowerBound();
    const double again = isForward ? range.lowerBound() : range.upperBound();
    // What is left between the start and the seam in this direction. On a circle of radius 1 with
    // start 6, distance 1 and going forward this is 0.28, so the other 0.72 are measured from
    // parameter 0.
    const double toEnd = curve.length(std::min(start, end), std::max(start, end));
    return curve.evalPoint(distance <= toEnd ? curve.paramAtLength(start, distance, isForward)
                                             : curve.paramAtLength(again, distance - toEnd, isForward));
}

std::optional<ZrGePoint3d> placeOn(const Way& way, const Aperture& aperture)
{
    const ZrGePoint3d place = aperture.nearestOn(*way.curve);
    const double step = stepOnWays();
    if (step <= 0)
        return place;
    // Rounds to the nearest step, halves upwards: with step 5 a length of 7.4 gives 5, and 7.5
    // gives 10.
    const double length = std::floor(way.lengthTo(place) / step + 0.5) * step;
    // Where an arc is extended its own end is no new place. Other ways give their start.
    if (length == 0 && way.reach != 0)
        return {};
    return length == 0 ? way.start : placeAt(way, place, length);
}

std::optional<ZrGePoint3d> levelPlace(const Way& way, const ZrGePoint3d& place)
{
    constexpr double allowed = 1e-10;
    const ZrGePoint3d from = inUser(way.start), other = inUser(place);
    if (!way.curve->isKindOf(ZrGe::kLinearEnt3d) || std::abs(from.z - other.z) <= allowed)
        return {};
    ZrGeVector3d along = static_cast<const ZrGeLinearEnt3d&>(*way.curve).direction();
    cvwtuv(along.data(), along.data());
    ZrGePoint3d level(other.x, other.y, from.z);
    // A way that climbs is followed to the height of the place: from 0,0,0 along 1,0,1 to height 3
    // gives 3,0,3. A level one takes the place's X and Y at its own height, so 4,5,3 becomes
    // 4,5,0.
    if (std::abs(along.z) > allowed)
        level = from + along * ((other.z - from.z) / along.z);
    cvutw(level.data(), level.data());
    return level;
}

std::optional<ZrGePoint3d> crossingOf(const Way& a, const Way& b, const Aperture& aperture)
{
    // Ways from one place have that place in common, which is no result.
    if (a.start == b.start)
        return {};
    return crossing(*a.curve, *b.curve, {a.start, b.start}, aperture);
}

std::optional<ZrGePoint3d> crossingWith(const Way& way, const std::vector<Curve>& edges,
                                        const Aperture& aperture)
{
    std::optional<ZrGePoint3d> best;
    // Just the way's own start is left out, so an end of an edge may be the result. Between
    // equally near crossings the earlier edge wins.
    for (const Curve& edge : edges)
        if (const auto place = crossing(*way.curve, *edge, {way.start}, aperture);
            place && (!best || aperture.distanceTo(*place) < aperture.distanceTo(*best)))
            best = place;
    return best;
}
