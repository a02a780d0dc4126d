/*
 * Intersects lines, circles and arcs in the plane, and does a few jobs for lines and planes in
 * space. The plane intersections return how many points they found and leave the points in shared
 * state: the first in ix and iy, the second in x2 and y2 of classicGeometryValues. A caller must
 * therefore read them, or filter them with arcint, before the next intersection overwrites them.
 * In the same way setup_intz leaves a fraction behind for intz.
 */
#include "geometry/lines_circles.h"

#include <algorithm>
#include <cmath>

namespace
{

// Sine of the angle below which two directions count as parallel; it's multiplied by their
// lengths, so they needn't be normalised first.
constexpr double parallelSine = 1e-10;

void keepFirst(double x, double y)
{
    ix = x;
    iy = y;
}

// After a single hit x2 and y2 still hold what was there before, so look at the returned count
// before reading them.
void keepSecond(double x, double y)
{
    classicGeometryValues->x2 = x;
    classicGeometryValues->y2 = y;
}

// Feet of the chord on both sides of the foot of the centre; a chord within the tolerance is a touch.
int keepChord(double footX, double footY, double alongX, double alongY, double halfSquared, double tolerance)
{
    const double half = std::sqrt(halfSquared);
    if (half <= tolerance) {
        keepFirst(footX, footY);
        return 1;
    }
    keepFirst(footX + half * alongX, footY + half * alongY);
    keepSecond(footX - half * alongX, footY - half * alongY);
    return 2;
}

struct PlaceOnLine {
    double fraction = 0;
} placeForHeight;

} // namespace

// The normal (a, b) is as long as the distance from p to q, not a unit vector. From (0, 0) to (4,
// 0) it's (0, -4). Equal points give only zeros, which flineq prevents.
void flineq2(lineq& line, In3 p, In3 q)
{
    line.a = q[1] - p[1];
    line.b = p[0] - q[0];
    line.c = -(line.a * p[0] + line.b * p[1]);
}

bool flineq(lineq& line, In3 p, In3 q)
{
    if (distsq2(p, q) <= classicGeometryValues->pointToleranceSquared)
        return false;
    flineq2(line, p, q);
    return true;
}

void fcirceq(CircleEquation& circle, const int_ent* edge)
{
    circle = {edge->x1, edge->y1, edge->x2};
}
void fcirceq2(CircleEquation& circle, In3 centre, double radius)
{
    circle = {centre[0], centre[1], radius};
}

// Cramer's rule. The determinant is the sine of the angle between the lines times both sizes; the
// negated comparison also turns away NaN and lines of zero size.
int intline(const lineq& first, const lineq& second)
{
    const double determinant = first.a * second.b - second.a * first.b;
    const double sizes = std::hypot(first.a, first.b) * std::hypot(second.a, second.b);
    if (!(std::fabs(determinant) > parallelSine * sizes))
        return 0;
    keepFirst((first.b * second.c - second.b * first.c) / determinant,
              (second.a * first.c - first.a * second.c) / determinant);
    return 1;
}

// Drops the centre onto the line and goes half a chord to each side. With radius 5 and distance 3,
// half is 2 * 8 = 16, so the points lie 4 from the foot.
int intconic(const lineq& line, const CircleEquation& circle)
{
    const double size = std::hypot(line.a, line.b);
    if (!(size > 0))
        return 0;
    const double nx = line.a / size, ny = line.b / size;
    const double distance = nx * circle.x + ny * circle.y + line.c / size;
    const double tolerance =
        ZrDistTol::adjustedTol(std::max({std::fabs(circle.x), std::fabs(circle.y), circle.radius, 1.0}));
    // (r - d)(r + d) keeps digits that r squared minus d squared would lose near a touch.
    const double half = (circle.radius - std::fabs(distance)) * (circle.radius + std::fabs(distance));
    if (std::fabs(distance) > circle.radius + tolerance)
        return 0;
    // A line just outside the circle makes half negative, hence the zero. The last argument is
    // wider than the tolerance because a line that cuts in by a depth t already has a half chord
    // of about sqrt(2 * radius * t).
    return keepChord(circle.x - distance * nx, circle.y - distance * ny, -ny, nx, std::max(half, 0.0),
                     std::sqrt(2 * circle.radius * tolerance));
}

int intcirc(const int_ent* first, const int_ent* second)
{
    const double dx = second->x1 - first->x1, dy = second->y1 - first->y1;
    const double distance = std::hypot(dx, dy), r = first->x2, s = second->x2;
    const double tolerance =
        ZrDistTol::adjustedTol(std::max({std::fabs(first->x1), std::fabs(first->y1), r, s, 1.0}));
    if (!(distance > tolerance) || distance > r + s + tolerance || distance < std::fabs(r - s) - tolerance)
        return 0;
    const double ux = dx / distance, uy = dy / distance;
    // Distance from the first centre to the common chord. For r = s = 5 and centres 6 apart it's
    // 3, and the points lie 4 to either side of the line of centres.
    const double along = (distance + (r - s) * (r + s) / distance) / 2;
    const double half = (r - along) * (r + along);
    return keepChord(first->x1 + along * ux, first->y1 + along * uy, -uy, ux, std::max(half, 0.0),
                     std::sqrt(2 * r * tolerance));
}

// Filters the points of the preceding intersection by an arc and returns how many remain. If only
// the second survives it moves to ix and iy, so a single result is found there.
int arcint(int count, double cx, double cy, double start, double end, double radius)
{
    const ZrGePoint3d centre(cx, cy, 0);
    auto& second = *classicGeometryValues;
    const bool keepsSecond =
        count > 1 && onarc(angle2(centre, ZrGePoint3d(second.x2, second.y2, 0)), start, end, radius);
    if (count > 0 && onarc(angle2(centre, ZrGePoint3d(ix, iy, 0)), start, end, radius))
        return 1 + keepsSecond;
    if (keepsSecond)
        keepFirst(second.x2, second.y2);
    return keepsSecond;
}

// Measures from start, and takes equal angles as a full circle. The slack is a length turned into
// an angle, 5e-9 at radius 2. An angle just before start comes out near a full turn, which the
// second comparison lets in.
bool onarc(double angle, double start, double end, double radius)
{
    constexpr double slack = 1e-8; // of length: angles come from rounded points
    const double sweep = fixangle(end - start);
    if (sweep == 0)
        return true;
    const double allowed = radius > 0 ? std::min(slack / radius, 1.0) : 0;
    const double along = fixangle(angle - start);
    return along <= sweep + allowed || along >= 2 * 3.14159265358979323846 - allowed;
}

// Compares only the coordinate in which the segment is longer, so the point must already be known
// to lie on the line.
bool onseg(double x, double y, const int_ent* line)
{
    const bool isWide = std::fabs(line->x2 - line->x1) >= std::fabs(line->y2 - line->y1);
    const double from = isWide ? line->x1 : line->y1, to = isWide ? line->x2 : line->y2, at = isWide ? x : y;
    const double tolerance =
        ZrGeContext::gTol.computed(std::max({std::fabs(from), std::fabs(to), std::fabs(at)}));
    return at >= std::min(from, to) - tolerance && at <= std::max(from, to) + tolerance;
}

void lnear(Out3 out, In3 a, In3 b, In3 p, bool clamp)
{
    const ZrGePoint3d from = a;
    const auto along = ZrGePoint3d(b) - from;
    const double squared = along.lengthSqrd();
    if (squared <= classicGeometryValues->pointToleranceSquared) {
        out.set(from.asVector());
        return;
    }
    double t = (ZrGePoint3d(p) - from).dotProduct(along) / squared;
    if (clamp)
        t = std::clamp(t, 0.0, 1.0);
    out.set((from + along * t).asVector());
}

// Must return true before intz is used; on false the fraction of an earlier line remains. For x1 =
// 0, x2 = 10 and x = 4 along a level line it's 0.4, and intz(100, 200) gives 140.
bool setup_intz(const int_ent* line, double x, double y)
{
    const double dx = line->x2 - line->x1, dy = line->y2 - line->y1;
    if (dx * dx + dy * dy <= classicGeometryValues->pointToleranceSquared)
        return false;
    placeForHeight.fraction = std::fabs(dx) >= std::fabs(dy) ? (x - line->x1) / dx : (y - line->y1) / dy;
    return true;
}

double intz(double z1, double z2)
{
    return z1 + placeForHeight.fraction * (z2 - z1);
}

// Points 0 and 1 give the first line, 2 and 3 the second. The closest places on both, s and t,
// must coincide within the tolerance, or the lines count as passing each other.
int int3dline(const double (*points)[3], bool onBoth, Out3 out)
{
    const ZrGePoint3d p = In3(points[0]), q = In3(points[2]);
    const auto u = ZrGePoint3d(In3(points[1])) - p, v = ZrGePoint3d(In3(points[3])) - q, between = q - p;
    const auto normal = u.crossProduct(v);
    const double squared = normal.lengthSqrd();
    if (!(std::sqrt(squared) > parallelSine * u.length() * v.length()))
        return 0;
    const double s = between.crossProduct(v).dotProduct(normal) / squared;
    const double t = between.crossProduct(u).dotProduct(normal) / squared;
    const auto onFirst = p + u * s;
    const double tolerance = ZrDistTol::adjustedTol(ZrDistTol::findMaxCoord(onFirst, q));
    if (onFirst.distanceTo(q + v * t) > tolerance)
        return 0; // they pass each other
    // Overshoot is compared as a length, so the tolerance means the same on short and long lines.
    const auto isWithin = [&](double place, double length) {
        return place * length >= -tolerance && (place - 1) * length <= tolerance;
    };
    if (onBoth && !(isWithin(s, u.length()) && isWithin(t, v.length())))
        return 0;
    out.set(onFirst.asVector());
    return 1;
}

// Gives centre x, centre y and radius. Points in a row or coinciding leave circle as it was. (0,
// 0), (2, 0) and (0, 2) give a determinant of 8, centre (1, 1) and radius sqrt(2).
bool gcs3p(In3 p1, In3 p2, In3 p3, Out3 circle)
{
    // Relative to the first point, which keeps the digits of small circles far from the origin.
    const double ax = p2[0] - p1[0], ay = p2[1] - p1[1], bx = p3[0] - p1[0], by = p3[1] - p1[1];
    const double determinant = 2 * (ax * by - ay * bx);
    const double a = ax * ax + ay * ay, b = bx * bx + by * by;
    if (!(std::fabs(determinant) > parallelSine * std::sqrt(a * b)))
        return false;
    const double x = (by * a - ay * b) / determinant, y = (ax * b - bx * a) / determinant;
    circle.set(p1[0] + x, p1[1] + y, std::hypot(x, y));
    return true;
}

void napln(double (&plane)[4], In3 point, In3 normal)
{
    const ZrGeVector3d n = ZrGeVector3d(normal).normal();
    plane[0] = n.x;
    plane[1] = n.y;
    plane[2] = n.z;
    plane[3] = -n.dotProduct(ZrGeVector3d(point));
}

bool hapln(double (&plane)[4], In3 p1, In3 p2, In3 p3)
{
    ZrGeVector3d normal;
    if (!pcross(normal, p1, p2, p3))
        return false;
    napln(plane, p1, normal / normal.length());
    return true;
}

// Expects a plane with a unit normal, as napln stores it; the direction may have another length,
// since it cancels out in the quotient with slope.
bool lpint(Out3 out, In3 point, In3 direction, const double (&plane)[4])
{
    const ZrGeVector3d normal(plane[0], plane[1], plane[2]), along = direction;
    const ZrGePoint3d from = point;
    const double slope = normal.dotProduct(along);
    if (!(std::fabs(slope) > parallelSine * along.length()))
        return false;
    out.set((from - along * ((normal.dotProduct(from.asVector()) + plane[3]) / slope)).asVector());
    return true;
}

// Centres of circles of radius r touching both lines: each line is shifted by r to either side.
// Shifting keeps directions, so parallel lines already fail at the first pair.
int gpi2l(double (&out)[4][2], const lineq& first, const lineq& second, double r)
{
    int count = 0;
    const double sizeFirst = std::hypot(first.a, first.b), sizeSecond = std::hypot(second.a, second.b);
    for (const double side : {1.0, -1.0})
        for (const double other : {1.0, -1.0}) {
            const lineq one{first.a, first.b, first.c + side * r * sizeFirst};
            const lineq two{second.a, second.b, second.c + other * r * sizeSecond};
            if (!intline(one, two))
                return 0;
            out[count][0] = ix;
            out[count++][1] = iy;
        }
    return count;
}

// The circle lies about the origin, so the line must be given relative to its centre. The line x =
// 0 with r = 3 and radius = 5 gives the points with x = 3 or -3 and y = 4 or -4.
int g2pilc(double (&out)[4][2], const lineq& line, double r, double radius)
{
    int count = 0;
    for (const double side : {1.0, -1.0}) {
        const lineq parallel{line.a, line.b, line.c + side * r * std::hypot(line.a, line.b)};
        const int found = intconic(parallel, {0, 0, radius});
        if (found > 0) {
            out[count][0] = ix;
            out[count++][1] = iy;
        }
        if (found > 1) {
            out[count][0] = classicGeometryValues->x2;
            out[count++][1] = classicGeometryValues->y2;
        }
    }
    return count;
}

double ZrDistTol::findMaxCoord(In3 p, In3 q)
{
    double largest = 1;
    for (int i = 0; i < 3; ++i)
        largest = std::max({largest, std::fabs(p[i]), std::fabs(q[i])});
    return largest;
}

double ZrDistTol::adjustedTol(double maxCoordinate)
{
    return 1e-10 * maxCoordinate;
}

bool ZrDistTol::isEqualCoord(double a, double b, double maxCoordinate)
{
    return std::fabs(a - b) <= adjustedTol(maxCoordinate);
}

bool ZrDistTol::isEqualPoint2d(In3 a, In3 b)
{
    return distan2(a, b) <=
           adjustedTol(std::max({1.0, std::fabs(a[0]), std::fabs(a[1]), std::fabs(b[0]), std::fabs(b[1])}));
}

bool ZrDistTol::isEqualPoint3d(In3 a, In3 b)
{
    return ZrGePoint3d(a).distanceTo(ZrGePoint3d(b)) <= adjustedTol(findMaxCoord(a, b));
}
