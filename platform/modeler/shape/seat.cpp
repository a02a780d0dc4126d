/*
 * Decides at which point a section is held when it follows a path, and computes the matrix that
 * carries it to the path's start. The sections are sampled into points, and the plane through
 * these, if there is one, drives the rest. The seat is sought where the path meets that plane, or
 * the lines themselves if they are straight, and otherwise falls back to the middle of the
 * sections. Placing then fits a frame on the section, seen as the user sees it, to a frame on the
 * path. Alternatively the path itself is shifted so that it starts at the seat.
 */
#include "modeler/seat.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numeric>

#include "geometry/boxes.h"
#include "geometry/curves3d.h"
#include "geometry/intersect.h"
#include "geometry/plane.h"

namespace zr
{
namespace
{

constexpr double near = 1e-6;      // of their size; radians
// It is the cosine of the 15 degrees that then remain between the path and the normal of the
// user's plane.
constexpr double steepest = 0.966; // 75 degrees: a steeper path has no right side

std::vector<ZrGePoint3d> pointsOn(const std::vector<Curves>& lines)
{
    // Seventeen points on each piece, both ends included, so that a bent piece shows its plane by
    // itself.
    constexpr int ofEach = 16;
    std::vector<ZrGePoint3d> points;
    for (const Curves& line : lines)
        for (const ZrGeCurve3d* const piece : line)
            for (int i = 0; i <= ofEach; ++i) {
                const ZrGeInterval range = piece->interval();
                points.push_back(piece->evalPoint(range.lowerBound() + range.length() * i / ofEach));
            }
    return points;
}

// Of the plane in which all lie. None: they lie in one line, or in no plane.
std::optional<ZrGeVector3d> normalOf(const std::vector<ZrGePoint3d>& points)
{
    // There must be at least one point. The farthest from it gives the longest base line, and the
    // largest cross product with that the steadiest normal.
    const ZrGePoint3d& first = points.front();
    const auto fromFirst = [&](const ZrGePoint3d& each) { return each.distanceTo(first); };
    const ZrGeVector3d farthest = *std::ranges::max_element(points, {}, fromFirst) - first;
    ZrGeVector3d normal;
    for (const ZrGePoint3d& point : points)
        if (const ZrGeVector3d across = farthest.crossProduct(point - first);
            across.length() > normal.length())
            normal = across;
    // A cross product grows with the square of the size, so the limit does too. With 100 as the
    // farthest distance it is 0.01, which a point 0.0001 beside the line just reaches.
    if (normal.length() <= near * farthest.length() * farthest.length())
        return {};
    normal = normal.normal();
    // One normal was found from three points, so the others still have to prove that they share
    // the plane.
    const bool isFlat = std::ranges::all_of(points, [&](const ZrGePoint3d& point) {
        return std::abs((point - first).dotProduct(normal)) <= near * farthest.length();
    });
    return isFlat ? std::optional(normal) : std::nullopt;
}

// Of the room that all take in the user's plane.
ZrGePoint3d middleOf(const std::vector<Curves>& sections, const UsersPlane& plane)
{
    // Turns the user's axes into X, Y and Z, so that the box is measured along his axes and not
    // the world's. Its middle is turned back at the end.
    const ZrGeMatrix3d toPaper =
        ZrGeMatrix3d::alignCoordSys({}, plane.right, plane.normal().crossProduct(plane.right), plane.normal(),
                                    {}, ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, ZrGeVector3d::kZAxis);
    ZrGeBoundBlock3d room;
    for (const Curves& line : sections)
        for (const ZrGeCurve3d* const piece : line)
            room.extend(std::unique_ptr<ZrGeCurve3d>(piece->transformedCopy(toPaper))->boundBlock());
    return toPaper.inverse() * (room.minPoint() + (room.maxPoint() - room.minPoint()) / 2);
}

ZrGeVector3d startOf(const ZrGeCurve3d& path)
{
    // A unit vector, which the products with other unit vectors below rely on as a cosine.
    return path.derivative(path.interval().lowerBound(), 1).normal();
}

// Drawn on the plan, or on a wall, along which the path runs: they are to stand up.
bool lieOnPaper(const ZrGeVector3d& normal, const ZrGeCurve3d& path, const UsersPlane& plane)
{
    // The section's normal may point to either side of the paper, as the cross product vanishes
    // for both.
    return normal.crossProduct(plane.normal()).length() < near &&
           std::abs(startOf(path).dotProduct(plane.normal())) < steepest;
}

// Where the path crosses the plane, or leaves it.
std::vector<ZrGePoint3d> passagesThrough(const ZrGePlane& plane, const ZrGeCurve3d& path, double hair)
{
    constexpr double fineness = 1e-3; // of the room that the path takes
    constexpr int halvings = 60;
    const ZrGeInterval range = path.interval();
    const ZrGeBoundBlock3d room = path.boundBlock();
    ZrArray<ZrGePoint3d> points;
    ZrArray<double> places;
    // The path is sampled first, since halving finds one crossing in a stretch and needs a stretch
    // in which the sign changes.
    path.getSamplePoints(range.lowerBound(), range.upperBound(),
                         (room.maxPoint() - room.minPoint()).length() * fineness, points, places);
    std::vector<ZrGePoint3d> passages;
    const auto heightAt = [&](double place) {
        const double height = plane.signedDistanceTo(path.evalPoint(place));
        // Heights within a hair become exactly 0, so a path that ends just short of the plane
        // still counts as touching it.
        return std::abs(height) < hair ? 0 : height;
    };
    for (int i = 1; i < places.length(); ++i) {
        double before = places[i - 1], behind = places[i];
        const double first = heightAt(before), last = heightAt(behind);
        // One end lies in the plane and the other doesn't: the path arrives or leaves here. A
        // stretch wholly in the plane adds nothing. A sample that hits the plane may be added from
        // both sides, which doesn't matter to the caller, who takes the first that fits.
        if ((first == 0) != (last == 0))
            passages.push_back(path.evalPoint(first == 0 ? before : behind));
        for (int k = 0; first * last < 0 && k < halvings; ++k) {
            // The front end keeps the sign of the first height, all else moves the rear end, so
            // the rear end settles where the path reaches the plane.
            const double middle = std::midpoint(before, behind);
            (heightAt(middle) * first > 0 ? before : behind) = middle;
        }
        if (first * last < 0)
            passages.push_back(path.evalPoint(behind));
    }
    return passages;
}

// Of lines that are straight. One along which the path runs isn't crossed.
std::vector<ZrGePoint3d> crossingsOf(const std::vector<Curves>& sections, const ZrGeCurve3d& path,
                                     double hair)
{
    std::vector<ZrGePoint3d> crossings;
    for (const Curves& line : sections)
        for (const ZrGeCurve3d* const piece : line) {
            const ZrGeVector3d way = (piece->endPoint() - piece->startPoint()).normal();
            // A direction of the path along the piece gives no crossing, since any point of it
            // would do as well.
            const auto add = [&](double place) {
                if (path.derivative(place, 1).normal().crossProduct(way).length() > near)
                    crossings.push_back(path.evalPoint(place));
            };
            const ZrGeInterval range = path.interval();
            // The ends are tested with the hair's tolerance, apart from the true intersections
            // below, which a path that stops slightly short of the line wouldn't have.
            for (const double end : {range.lowerBound(), range.upperBound()})
                if (piece->distanceTo(path.evalPoint(end)) < hair)
                    add(end);
            const ZrGeCurveCurveInt3d meetings(path, *piece);
            for (int i = 0; i < meetings.numIntPoints(); ++i) {
                double place = 0, onPiece = 0;
                meetings.getIntParams(i, place, onPiece);
                add(place);
            }
        }
    return crossings;
}

} // namespace

SectionSeat seatOf(const std::vector<Curves>& sections, const ZrGeCurve3d& path, const UsersPlane& plane,
                   const ZrGePoint3d* base)
{
    const std::vector<ZrGePoint3d> points = pointsOn(sections);
    const std::optional<ZrGeVector3d> normal = normalOf(points);
    const bool areToStandUp = normal && lieOnPaper(*normal, path, plane);
    // A given base is kept as it is. It counts as on the path only if the section isn't to be
    // stood up, since that turns it out of the plane in which it was drawn.
    if (base)
        return {*base, !areToStandUp && path.distanceTo(*base) < near};
    ZrGeBoundBlock3d room;
    for (const ZrGePoint3d& point : points)
        room.extend(point);
    // For a section with a diagonal of 400 this is 0.4.
    const double hair = 1e-3 * (room.maxPoint() - room.minPoint()).length(); // who draws at the end of a path
    room.swell(hair);                                                        // types four decimals
    // The plane goes on without end, so a passage counts only inside the box round the section.
    // The first one in the path's order wins.
    if (!areToStandUp)
        for (const ZrGePoint3d& passage : normal ? passagesThrough({points.front(), *normal}, path, hair)
                                                 : crossingsOf(sections, path, hair))
            if (room.contains(passage))
                return {passage, true};
    // The box's middle may lie beside a slanting section, so it is dropped onto the section's
    // plane.
    const ZrGePoint3d middle = middleOf(sections, plane);
    return {normal ? ZrGePlane(points.front(), *normal).closestPointTo(middle) : middle};
}

ZrGeMatrix3d placing(const Curves& section, const ZrGePoint3d& base, const ZrGeCurve3d& path,
                     const UsersPlane& plane)
{
    const ZrGeVector3d up = plane.normal(), along = startOf(path);
    // Takes away the part of a direction that runs along another, which must be a unit vector.
    const auto less = [](const ZrGeVector3d& way, const ZrGeVector3d& part) {
        return way - part * way.dotProduct(part);
    };
    std::vector<ZrGePoint3d> points = pointsOn({section});
    std::optional<ZrGeVector3d> normal = normalOf(points);
    // A straight section alone has no plane. If the base lies in its line as well, there is still
    // none and the choice below decides.
    if (!normal) { // a lane beside its kerb lies in the plane of both
        points.push_back(base);
        normal = normalOf(points);
    }
    // Upright to the line and to the user's right. It vanishes for a line that runs to the right,
    // or one that ends where it starts, and then the user's own normal serves.
    const ZrGeVector3d chord = section.back()->endPoint() - section.front()->startPoint(),
                       aside = chord.crossProduct(plane.right);
    // As the user sees it: it looks at him, or stands upright before him.
    ZrGeVector3d out = normal.value_or(aside.length() > near * chord.length() ? aside.normal() : up);
    ZrGeVector3d right = less(plane.right, out);
    // A section seen edge on along the user's right has no right of its own, so his up takes that
    // part.
    right = (right.length() > near ? right : less(plane.up, out)).normal();
    const double towardsHim = out.dotProduct(up);
    // Facing the user decides the side. If the section stands upright to his plane that tells
    // nothing, and its own up must then point towards him.
    if (std::abs(towardsHim) > near ? towardsHim < 0 : out.crossProduct(right).dotProduct(up) < 0)
        out = -out;
    const bool isSteep = std::abs(along.dotProduct(up)) >= steepest;
    // For a path along Y in the plan, right is X and back is -Y, so that the third axis is Z: what
    // was drawn upwards on the paper stands up. On a steep path this cross product fades, so the
    // user's right is used, and back faces him whether the path climbs or falls.
    const ZrGeVector3d rightOfPath = (isSteep ? less(plane.right, along) : along.crossProduct(up)).normal(),
                       back = isSteep && along.dotProduct(up) > 0 ? along : -along;
    return ZrGeMatrix3d::alignCoordSys(base, right, out.crossProduct(right), out, path.startPoint(),
                                       rightOfPath, back.crossProduct(rightOfPath), back);
}

std::optional<ZrGeVector3d> normalOf(const Curves& line)
{
    return normalOf(pointsOn({line}));
}

bool comesTo(const SectionSeat& seat, ZrGeCurve3d& path)
{
    // On a closed path the seat may lie anywhere round it, and moving its start there would shift
    // the whole ring. The path is left untouched and the caller is told.
    if (seat.isOnPath && path.isClosed())
        return false;
    path.transformBy(ZrGeMatrix3d::translation(seat.base - path.startPoint()));
    return true;
}

} // namespace zr
