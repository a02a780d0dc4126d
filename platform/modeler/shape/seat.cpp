#include "modeler/seat.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "geometry/boxes.h"
#include "geometry/composite.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/plane.h"

namespace zr
{

// Their boxes touch, each another one.
static bool areOnePiece(std::vector<ZrGeBoundBlock3d> boxes, double near)
{
    ZrGeBoundBlock3d whole = boxes.back();
    boxes.pop_back();
    const auto joins = [&](ZrGeBoundBlock3d& each) {
        const bool touches = !whole.isDisjoint(each.swell(near));
        if (touches)
            whole.extend(each);
        return touches;
    };
    while (std::erase_if(boxes, joins) > 0) {
    }
    return boxes.empty();
}

// Parameters, the path's beginning first.
static std::vector<double> passagesThrough(const ZrGePlane& plane, const ZrGeCurve3d& path, double near)
{
    constexpr double fineness = 1e-3; // of the room that the path takes
    constexpr int halvings = 60;
    const ZrGeInterval range = path.interval();
    const ZrGeBoundBlock3d room = path.boundBlock();
    ZrArray<ZrGePoint3d> points;
    ZrArray<double> places;
    path.getSamplePoints(range.lowerBound(), range.upperBound(),
                         (room.maxPoint() - room.minPoint()).length() * fineness, points, places);
    std::vector<double> passages{range.lowerBound()};
    const auto heightAt = [&](double place) { return plane.signedDistanceTo(path.evalPoint(place)); };
    for (int i = 1; i < places.length(); ++i) {
        double before = places[i - 1], behind = places[i];
        const double first = heightAt(before), last = heightAt(behind);
        if (std::abs(first) < near || std::abs(last) < near) {
            if (std::abs(last) < near)
                passages.push_back(behind);
            continue;
        }
        for (int k = 0; first * last < 0 && k < halvings; ++k) {
            const double middle = std::midpoint(before, behind);
            (heightAt(middle) * first > 0 ? before : behind) = middle;
        }
        if (first * last < 0)
            passages.push_back(behind);
    }
    return passages;
}

// At a corner one of its sides counts.
static double shareAcross(const ZrGeVector3d& normal, const ZrGeCurve3d& path, double place)
{
    const ZrGeInterval range = path.interval();
    const double beside = 1e-6 * range.length();
    const auto share = [&](double at) {
        return std::abs(path.derivative(std::clamp(at, range.lowerBound(), range.upperBound()), 1)
                            .normal()
                            .dotProduct(normal));
    };
    return std::max(share(place - beside), share(place + beside));
}

bool SectionSeat::isAtStartOf(const ZrGeCurve3d& path) const
{
    constexpr double near = 1e-6;
    return isOnPath && base->distanceTo(path.startPoint()) < near;
}

SectionSeat stayingSeat(const SectionSeat& seat, const ZrGeCurve3d& path)
{
    const bool comesToThem = seat.isOnPath && !seat.isAtStartOf(path) && !path.isClosed();
    return comesToThem ? SectionSeat{.isOnePiece = seat.isOnePiece} : seat;
}

static bool isUpright(const ZrGeVector3d& normal)
{
    constexpr double leaning = 0.5; // 30 degrees
    return std::abs(normal.z) < leaning;
}

// Along a level path they are drawn on it with their foot, or their top, wherever along it. What crosses them
// elsewhere may only have been drawn over them.
static std::optional<ZrGePoint3d> standOnLevel(const ZrGeCurve3d& path, const ZrGeBoundBlock3d& room,
                                               const ZrGePlane& plane, const ZrGePoint3d& middle, double near)
{
    constexpr double beside = 0.01; // of their size: the path may be bent, or askew by a hair
    const ZrGeBoundBlock3d way = path.boundBlock();
    const double height = way.minPoint().z, size = (room.maxPoint() - room.minPoint()).length();
    const ZrGePoint3d here = path.closestPointTo({middle.x, middle.y, height});
    const bool isLevel = way.maxPoint().z - height < near,
               isAtRim = std::min(std::abs(height - room.minPoint().z),
                                  std::abs(height - room.maxPoint().z)) < near,
               isWithinThem = ZrGeBoundBlock3d(room).swell(beside * size).contains(here) &&
                              plane.distanceTo(here) < beside * size;
    return isLevel && isAtRim && isWithinThem ? std::optional(plane.closestPointTo(here)) : std::nullopt;
}

// Whoever draws a section at the end of a path types four decimals of that place.
static bool isAtEndOf(const ZrGeCurve3d& path, double place)
{
    const ZrGeInterval range = path.interval();
    return place == range.lowerBound() || place == range.upperBound();
}

static double nearEndFor(const ZrGeBoundBlock3d& room, double near)
{
    constexpr double hair = 1e-3; // of their size
    return std::max(near, hair * (room.maxPoint() - room.minPoint()).length());
}

struct Encounter {
    std::optional<ZrGePoint3d> place;
    bool isAcross = false; // else they turn there, and what of them lies on the path stays on that
};

static Encounter encounterWith(const ZrGePlane& plane, const ZrGeBoundBlock3d& room, const ZrGeCurve3d& path,
                               double near)
{
    constexpr double parallel = 1e-6, least = 0.5; // of a path that leaves their plane
    const double nearEnd = nearEndFor(room, near);
    std::vector<double> passages = passagesThrough(plane, path, near);
    passages.push_back(path.interval().upperBound());
    Encounter first;
    for (const double place : passages) {
        const ZrGePoint3d here = path.evalPoint(place);
        const double reach = isAtEndOf(path, place) ? nearEnd : near;
        if (!ZrGeBoundBlock3d(room).swell(reach).contains(here) || plane.distanceTo(here) >= reach)
            continue;
        const double share = shareAcross(plane.normal(), path, place);
        if (share > least)
            return {here, true};
        const bool leavesThem = share > parallel; // else it may be the outline of an upright frame
        if (!first.place && (leavesThem || here.distanceTo(path.startPoint()) < near))
            first.place = here;
    }
    return first;
}

SectionSeat seatOf(const std::vector<SharedShape>& areas, const ZrGeCurve3d& path)
{
    constexpr double parallel = 1e-6;
    ZrGeBoundBlock3d box;
    std::vector<ZrGeBoundBlock3d> boxes;
    AreaProperties first;
    ZrGeVector3d moment;
    double whole = 0;
    for (const SharedShape& area : areas) {
        AreaProperties own;
        if (shapeKernel()->areaProperties(area, own) != Zorv::eOk)
            return {};
        if (whole == 0)
            first = own;
        boxes.push_back(area->box().box());
        box.extend(boxes.back());
        const double size = (box.maxPoint() - box.minPoint()).length();
        if (own.normal.crossProduct(first.normal).length() > parallel ||
            std::abs((own.centroid - first.centroid).dotProduct(first.normal)) > parallel * size)
            return {};
        moment += (own.centroid - first.centroid) * own.area;
        whole += own.area;
    }
    if (whole == 0)
        return {};
    const double near = parallel * (box.maxPoint() - box.minPoint()).length();
    const bool isOnePiece = areOnePiece(std::move(boxes), near);
    const ZrGePlane plane(first.centroid, first.normal);
    const Encounter meeting = encounterWith(plane, box, path, near);
    if (meeting.isAcross)
        return {meeting.place, true, isOnePiece};
    const ZrGePoint3d middle = first.centroid + moment / whole;
    const auto base = meeting.place ? meeting.place : standOnLevel(path, box, plane, middle, near);
    if (base && isUpright(first.normal))
        return {base, false, isOnePiece};
    return areas.size() > 1 ? SectionSeat{middle, false, isOnePiece} : SectionSeat();
}

// A plan is looked at from above, what stands upright from the front or the right.
static bool looksAtViewer(const ZrGeVector3d& normal, double least)
{
    const double towards[] = {normal.z, -normal.y, normal.x};
    const auto* const clear =
        std::ranges::find_if(towards, [&](double way) { return std::abs(way) > least; });
    return clear == std::end(towards) || *clear > 0;
}

std::optional<bool> runsClockwise(const ZrGeCurve3d& path)
{
    constexpr int samples = 256;
    constexpr double near = 1e-6, flat = 1e-6; // of the square of its length
    const ZrGePoint3d start = path.startPoint();
    if (path.endPoint().distanceTo(start) > near)
        return {};
    const ZrGeInterval range = path.interval();
    const double length = path.length();
    ZrGeVector3d area, before;
    for (int i = 1; i < samples; ++i) {
        const ZrGeVector3d here = path.evalPoint(range.lowerBound() + range.length() * i / samples) - start;
        area += before.crossProduct(here) / 2;
        before = here;
    }
    return !looksAtViewer(area, flat * length * length);
}

std::optional<ZrGeVector3d> normalOf(const Curves& line)
{
    ZrGeCompositeCurve3d whole;
    for (const ZrGeCurve3d* const piece : line)
        whole.append(std::unique_ptr<ZrGeCurve3d>(piece->copy()));
    ZrGeLine3d straight;
    ZrGePlane plane;
    return whole.isLinear(straight) || !whole.isPlanar(plane) ? std::nullopt : std::optional(plane.normal());
}

static ZrGePoint3d middleOfFeet(const std::vector<Curves>& lines, const ZrGePlane& plane,
                                const ZrGeBoundBlock3d& room, double height)
{
    const ZrGePoint3d middle = room.minPoint() + (room.maxPoint() - room.minPoint()) / 2;
    const double size = (room.maxPoint() - room.minPoint()).length();
    ZrGePoint3d here;
    ZrGeVector3d along;
    plane.intersectPlane({{middle.x, middle.y, height}, ZrGeVector3d::kZAxis}, here, along);
    const ZrGePoint3d beside = ZrGeLine3d(here, along).closestPointTo(middle);
    const ZrGeLineSeg3d ground(beside - along.normal() * size, beside + along.normal() * size);
    ZrGeBoundBlock3d feet;
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const piece : line) {
            const ZrGeCurveCurveInt3d meetings(ground, *piece);
            for (int i = 0; i < meetings.numIntPoints(); ++i)
                feet.extend(meetings.intPoint(i));
        }
    return feet.isEmpty() ? middle : feet.minPoint() + (feet.maxPoint() - feet.minPoint()) / 2;
}

// Sheet metal that was drawn from the front, such as a coping: its path may run between its legs.
static SectionSeat seatOfStanding(const std::vector<Curves>& lines, const ZrGeBoundBlock3d& room,
                                  const ZrGeCurve3d& path)
{
    constexpr double near = 1e-6;
    const std::optional<ZrGeVector3d> normal = normalOf(lines.front());
    if (!normal || !isUpright(*normal))
        return {};
    const ZrGePlane plane(lines.front().front()->startPoint(), *normal);
    if (const Encounter meeting = encounterWith(plane, room, path, near); meeting.place)
        return {meeting.place, meeting.isAcross};
    const double height = path.boundBlock().minPoint().z;
    return {standOnLevel(path, room, plane, middleOfFeet(lines, plane, room, height), near)};
}

static std::vector<ZrGePoint3d> pointsOn(const std::vector<Curves>& lines)
{
    std::vector<ZrGePoint3d> points;
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const piece : line) {
            const ZrGeInterval range = piece->interval();
            for (const double share : {0., 0.5, 1.})
                points.push_back(piece->evalPoint(range.lowerBound() + share * range.length()));
        }
    return points;
}

static ZrGeVector3d normalThrough(const std::vector<ZrGePoint3d>& points)
{
    ZrGeVector3d normal;
    for (const ZrGePoint3d& point : points)
        if (const ZrGeVector3d across = (points[1] - points[0]).crossProduct(point - points[0]);
            across.length() > normal.length())
            normal = across;
    return normal;
}

// Of the room that they take on the paper, which may lie turned.
static ZrGePoint3d middleOnPaper(const std::vector<Curves>& lines, const ZrGeVector3d& onPaper)
{
    const double turn = std::atan2(onPaper.y, onPaper.x);
    const ZrGePoint3d about = lines.front().front()->startPoint();
    const ZrGeMatrix3d toPaper = ZrGeMatrix3d::rotation(-turn, ZrGeVector3d::kZAxis, about);
    ZrGeBoundBlock3d room;
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const piece : line) {
            const std::unique_ptr<ZrGeCurve3d> there(piece->copy());
            room.extend(there->transformBy(toPaper).boundBlock());
        }
    return toPaper.inverse() * (room.minPoint() + (room.maxPoint() - room.minPoint()) / 2);
}

// Lanes and kerbs that were drawn side by side stay so. None: there is only one, or they lie in several
// planes.
static std::optional<ZrGePoint3d> commonMiddle(const std::vector<Curves>& lines, const ZrGeBoundBlock3d& room,
                                               const ZrGeVector3d& onPaper)
{
    constexpr double flat = 1e-6; // of their size
    if (lines.size() < 2)
        return {};
    const std::vector<ZrGePoint3d> points = pointsOn(lines);
    const ZrGeVector3d normal = normalThrough(points);
    const double size = (room.maxPoint() - room.minPoint()).length();
    const auto isInPlane = [&](const ZrGePoint3d& point) {
        return std::abs((point - points[0]).dotProduct(normal)) <= flat * size * normal.length();
    };
    return std::ranges::all_of(points, isInPlane) ? std::optional(middleOnPaper(lines, onPaper))
                                                  : std::nullopt;
}

SectionSeat seatOfLines(const std::vector<Curves>& lines, const ZrGeCurve3d& path,
                        const ZrGeVector3d& onPaper)
{
    constexpr double near = 1e-6, least = 0.5; // of a path that leaves their plane
    const ZrGePoint3d start = path.startPoint(), end = path.endPoint();
    ZrGeBoundBlock3d room;
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const piece : line)
            room.extend(piece->boundBlock());
    const double nearEnd = nearEndFor(room, near);
    std::optional<ZrGePoint3d> passage;
    for (const Curves& line : lines) {
        const std::optional<ZrGeVector3d> normal = normalOf(line);
        for (const ZrGeCurve3d* const piece : line) {
            if (piece->distanceTo(start) < nearEnd)
                return {start, true};
            if (!passage && piece->distanceTo(end) < nearEnd)
                passage = end;
            const ZrGeCurveCurveInt3d meetings(path, *piece);
            for (int i = 0; i < meetings.numIntPoints() && !passage; ++i) {
                double place = 0, onPiece = 0;
                meetings.getIntParams(i, place, onPiece);
                if (!normal || shareAcross(*normal, path, place) > least)
                    passage = meetings.intPoint(i);
            }
        }
    }
    if (passage)
        return {passage, true};
    const SectionSeat standing = seatOfStanding(lines, room, path);
    return standing.base ? standing
                         : SectionSeat{.base = commonMiddle(lines, room, onPaper),
                                       .isOnePiece = false,
                                       .isOfOpenLines = true};
}

static ZrGeVector3d longestOf(const std::vector<ZrGeVector3d>& ways)
{
    return std::ranges::max(ways, {}, &ZrGeVector3d::length);
}

static bool runAlong(const ZrGeVector3d& way, const ZrGeVector3d& other, double slack)
{
    return way.crossProduct(other).length() <= slack * way.length() * other.length();
}

static bool areSquare(const ZrGeVector3d& way, const ZrGeVector3d& other, double slack)
{
    return runAlong(way, other, slack) || runAlong(way, other.crossProduct(ZrGeVector3d::kZAxis), slack);
}

// A deck that was drawn on the plan as seen from its end. Those whose base lies on the path were drawn in
// their place.
static bool isDeckAbove(const ZrGePoint3d& base, const Curves& line, const ZrGeCurve3d& path,
                        const ZrGeVector3d& onPaper)
{
    constexpr double level = 1e-6, steepestFall = 0.1;
    const ZrGePoint3d start = line.front()->startPoint();
    const ZrGeVector3d way = line.back()->endPoint() - start, toBase = base - start;
    return !normalOf(line) && std::abs(way.z) < level && std::abs(toBase.z) < level &&
           runAlong(way, onPaper, steepestFall) && !runAlong(toBase, way, level) &&
           path.distanceTo(base) >= level;
}

bool tellsHeights(const ZrGePoint3d& base, const std::vector<Curves>& lines, const ZrGeCurve3d& path,
                  const ZrGeVector3d& onPaper)
{
    constexpr double flat = 1e-6; // of their size
    if (lines.size() == 1)
        return isDeckAbove(base, lines.front(), path, onPaper);
    const std::vector<ZrGePoint3d> points = pointsOn(lines);
    const ZrGeVector3d normal = normalThrough(points), side = points[1] - points[0],
                       toBase = base - points[0];
    return normal.length() > flat * side.length() * side.length() &&
           std::abs(toBase.dotProduct(normal)) <= flat * normal.length() * (side.length() + toBase.length());
}

static void addStraightSides(const Curves& line, std::vector<ZrGeVector3d>& sides)
{
    for (const ZrGeCurve3d* const piece : line)
        if (piece->type() == ZrGe::kLineSeg3d)
            sides.push_back(piece->endPoint() - piece->startPoint());
}

// Lanes seen from above, maybe with kerbs; gables lie askew.
static bool areLanes(const std::vector<ZrGeVector3d>& sides, const ZrGeVector3d& along,
                     const ZrGeVector3d& onPaper)
{
    constexpr double steepestFall = 0.1, nearlyAlong = 0.01;
    const ZrGeVector3d longest = longestOf(sides);
    const bool mayHaveKerbs =
        areSquare(longest, onPaper, steepestFall) || areSquare(longest, along, nearlyAlong);
    return std::ranges::all_of(sides, [&](const ZrGeVector3d& side) {
        return mayHaveKerbs ? areSquare(side, longest, steepestFall) : runAlong(side, longest, steepestFall);
    });
}

// Dams, ditches and gables stand as they were drawn: on the paper or, where nothing of them is level there,
// with a side square to their path.
static ZrGeVector3d rightOfSection(std::vector<ZrGeVector3d> sides, const ZrGeVector3d& along,
                                   const ZrGeVector3d& onPaper)
{
    constexpr double usualFall = 0.03, nearlyAlong = 0.01;
    const auto isLevel = [&](const ZrGeVector3d& side) { return runAlong(side, onPaper, usualFall); };
    if (areSquare(along, onPaper, nearlyAlong) || std::ranges::any_of(sides, isLevel))
        return onPaper;
    std::erase_if(sides, [&](const ZrGeVector3d& side) { return !areSquare(side, along, nearlyAlong); });
    const ZrGeVector3d level = sides.empty() ? onPaper : longestOf(sides);
    return level.dotProduct(onPaper) < 0 ? -level : level;
}

ZrGeVector3d rightOfLines(const std::vector<Curves>& lines, const ZrGeCurve3d& path,
                          const ZrGeVector3d& onPaper, const ZrGePoint3d* base)
{
    constexpr double level = 1e-6, steepestFall = 0.1;
    std::vector<ZrGeVector3d> sides;
    std::size_t bent = 0;
    bool falls = false;
    for (const Curves& line : lines) {
        if (line.empty())
            return onPaper;
        if (const std::optional<ZrGeVector3d> normal = normalOf(line)) {
            if (++bent == lines.size() || std::abs(normal->z) < 1 - level)
                return onPaper;
            addStraightSides(line, sides);
            continue;
        }
        ZrGeVector3d way = line.back()->endPoint() - line.front()->startPoint();
        falls = std::abs(way.z) > level;
        if (falls && (lines.size() > 1 || std::abs(way.z) > steepestFall * way.length()))
            return onPaper;
        way.z = 0;
        sides.push_back(way);
    }
    ZrGeVector3d along = path.derivative(path.interval().lowerBound(), 1);
    along.z = 0;
    if (bent > 0 || !areLanes(sides, along, onPaper))
        return rightOfSection(std::move(sides), along, onPaper);
    ZrGeVector3d longest = longestOf(sides);
    const bool isInPlace = lines.size() == 1 && base && path.distanceTo(*base) < level;
    const double askew = longest.crossProduct(onPaper).length() / (longest.length() * onPaper.length());
    if (!falls && askew <= steepestFall && !(isInPlace && askew < level))
        return onPaper;
    const double place = isInPlace ? path.paramOf(*base) : path.interval().lowerBound();
    const ZrGeVector3d across = path.derivative(place, 1).crossProduct(ZrGeVector3d::kZAxis);
    const auto leadsBack = [&](const ZrGeVector3d& way) {
        return longest.dotProduct(way) < -level * longest.length() * way.length();
    };
    if (leadsBack(onPaper))
        longest = -longest;
    const bool isOnRight = !leadsBack(across);
    return isOnRight != runsClockwise(path).value_or(false) ? longest : -longest;
}

} // namespace zr
