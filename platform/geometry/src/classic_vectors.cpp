/*
 * Point and vector routines on bare triples, mostly carried out by the ZrGe classes. The angles
 * and the distances look at x and y alone, except distsq3 and fabsv, which take in z. Routines
 * that can fail return false and leave their output as it was. Several names share one
 * calculation, so a change to distsq2, distan2 or pconvt2 reaches the others that call it.
 */
#include "geometry/classic_vectors.h"

#include "geometry/matrices.h"
#include "geometry/plane.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace
{
constexpr double twoPi = 2 * std::numbers::pi;
}

// Brings an angle into [0, 2 pi): -pi/2 becomes 3 pi/2. Infinite and NaN input gives 0. A tiny
// negative angle would round up to a full turn when 2 pi is added; the last step makes it 0.
double fixangle(double a)
{
    if (!std::isfinite(a))
        return 0;
    const double rest = std::fmod(a, twoPi);
    const double turned = rest < 0 ? rest + twoPi : rest;
    return twoPi - turned < 1e-12 ? 0 : turned; // what was turned there and back lies as it did
}

// Absolute up to size 1, relative beyond: near 1e6 the numbers may differ by 1e-4. NaN equals
// nothing.
bool fuzzeq(double a, double b)
{
    return std::fabs(a - b) <= 1e-10 * std::max({1.0, std::fabs(a), std::fabs(b)});
}

bool fuzzeqpt(In3 p, In3 q)
{
    return fuzzeq(p[0], q[0]) && fuzzeq(p[1], q[1]) && fuzzeq(p[2], q[2]);
}

bool eqv(In3 u, In3 v)
{
    for (int i = 0; i < 3; ++i)
        if (!(std::fabs(u[i] - v[i]) <= 1e-10))
            return false;
    return true;
}

double angle2(In3 from, In3 to)
{
    return ZrGeVector2d(to[0] - from[0], to[1] - from[1]).angle();
}
double angle(In3 centre, In3 p)
{
    return angle2(centre, p);
}

double distsq2(In3 a, In3 b)
{
    return ZrGeVector2d(b[0] - a[0], b[1] - a[1]).lengthSqrd();
}
double distsq(In3 a, In3 b)
{
    return distsq2(a, b);
}
double distsq3(In3 a, In3 b)
{
    return ZrGePoint3d(a).distanceSqrdTo(b);
}
double distan2(In3 a, In3 b)
{
    return std::sqrt(distsq2(a, b));
}
double distan(In3 a, In3 b)
{
    return distan2(a, b);
}
double gd2p(In3 a, In3 b)
{
    return distan2(a, b);
}
double fabsv(In3 v)
{
    return ZrGeVector3d(v).length();
}

bool univec(Out3 out, In3 v)
{
    // Copied before out is written, which the version with one argument relies on.
    const ZrGeVector3d given = v;
    const double length = given.length();
    if (!(length > 0) || !std::isfinite(length))
        return false;
    out.set(given / length);
    return true;
}

bool univec(Out3 v)
{
    return univec(v, v);
}
bool unisub(Out3 out, In3 to, In3 from)
{
    return univec(out, ZrGePoint3d(to) - ZrGePoint3d(from));
}
void cross(Out3 out, In3 a, In3 b)
{
    out.set(ZrGeVector3d(a).crossProduct(b));
}
double dotp(In3 a, In3 b)
{
    return ZrGeVector3d(a).dotProduct(b);
}
void sumvec(Out3 out, In3 a, In3 b)
{
    out.set(ZrGeVector3d(a) + ZrGeVector3d(b));
}

bool pcross(Out3 out, In3 p1, In3 p2, In3 p3)
{
    const auto u = ZrGePoint3d(p2) - ZrGePoint3d(p1), v = ZrGePoint3d(p3) - ZrGePoint3d(p1);
    const auto product = u.crossProduct(v);
    // Measured against both lengths, this bounds the sine of the angle at p1, so the size of the
    // triangle doesn't matter; coinciding points fail as well.
    if (!(product.length() > 1e-10 * u.length() * v.length()))
        return false;
    // Not made a unit vector: (0, 0, 0), (2, 0, 0), (0, 3, 0) give (0, 0, 6).
    out.set(product);
    return true;
}

bool sameplane(In3 normal, In3 other)
{
    const ZrGeVector3d n = normal, m = other;
    if (n.x == m.x && n.y == m.y && n.z == m.z)
        return true;
    if ((n - m).lengthSqrd() >= 1e-20)
        return false;
    // The arbitrary axis rule derives X from another world axis once x and y are both below 1/64.
    // Two nearly equal normals on either side of that limit have quite different axes, so they
    // don't count as the same plane.
    const auto nearZ = [](const ZrGeVector3d& v) {
        return std::fabs(v.x) < 1.0 / 64 && std::fabs(v.y) < 1.0 / 64;
    };
    return nearZ(n) == nearZ(m);
}

void arbaxis(Out3 xAxis, In3 normal)
{
    xAxis.set(ZrGeVector3d(normal).perpVector());
}

void ecs2wcs(Out3 out, In3 in, In3 normal)
{
    out.set((ZrGeMatrix3d::planeToWorld(ZrGeVector3d(normal)) * ZrGePoint3d(in)).asVector());
}

void wcs2ecs(Out3 out, In3 in, In3 normal)
{
    out.set((ZrGeMatrix3d::worldToPlane(ZrGeVector3d(normal)) * ZrGePoint3d(in)).asVector());
}

void pconvt2(Out3 out, In3 from, double angle, double distance)
{
    // The height of the starting point is kept.
    out.set(from[0] + distance * std::cos(angle), from[1] + distance * std::sin(angle), from[2]);
}

void pconvt(Out3 out, In3 centre, double angle, double radius)
{
    pconvt2(out, centre, angle, radius);
}
void gppad(Out3 out, In3 from, double angle, double distance)
{
    pconvt2(out, from, angle, distance);
}
