// Points and vectors: plain doubles, so that arrays of them are arrays of numbers. Included by
// nearly every file, so it includes nothing heavy: angles and matrices have their bodies elsewhere.
#pragma once

#include "geometry/tolerance.h"

// Holds places, directions and scale factors as bare doubles, with the arithmetic on them written
// inline. Points and vectors are separate types: a point less a point gives a vector, a point plus
// a vector gives a point, and adding two points doesn't compile. The compound operators rest on
// the plain ones, and comparisons measure a length against a tolerance, which is gTol unless the
// caller passes another. Matrices and planes are only declared ahead: that is enough for
// references and return types here, but whoever calls a method that returns a matrix needs its
// full type.
class ZrGeMatrix2d;
class ZrGeMatrix3d;
class ZrGePlane;
struct ZrGePoint2d;
struct ZrGePoint3d;

// A direction with a length, in two dimensions; a new one is the null vector. It is two doubles,
// so the methods take it by value, where the 3D types go by reference.
struct ZrGeVector2d {
    double x = 0, y = 0;

    static const ZrGeVector2d kIdentity, kXAxis, kYAxis; // kIdentity is the null vector

    constexpr ZrGeVector2d() = default;
    // The parameters hide the members: in x(x) the outer name is the member and the inner one the
    // argument.
    constexpr ZrGeVector2d(double x, double y) : x(x), y(y) {}

    // The index isn't checked: whatever isn't 0 means y, so callers have to keep to 0 and 1.
    constexpr double& operator[](int i) { return i ? y : x; }
    constexpr double operator[](int i) const { return i ? y : x; }

    constexpr ZrGeVector2d operator+(ZrGeVector2d v) const { return {x + v.x, y + v.y}; }
    constexpr ZrGeVector2d operator-(ZrGeVector2d v) const { return {x - v.x, y - v.y}; }
    constexpr ZrGeVector2d operator-() const { return {-x, -y}; }
    constexpr ZrGeVector2d operator*(double f) const { return {x * f, y * f}; }
    // The divisor must not be 0: the coordinates would become infinite or NaN, and every later
    // comparison by <= with a NaN is false.
    constexpr ZrGeVector2d operator/(double f) const { return {x / f, y / f}; }
    friend constexpr ZrGeVector2d operator*(double f, ZrGeVector2d v) { return v * f; }
    // The sum is complete before it is assigned, so a vector can be added to itself: v += v
    // doubles it.
    constexpr ZrGeVector2d& operator+=(ZrGeVector2d v) { return *this = *this + v; }
    constexpr ZrGeVector2d& operator-=(ZrGeVector2d v) { return *this = *this - v; }
    constexpr ZrGeVector2d& operator*=(double f) { return *this = *this * f; }
    constexpr ZrGeVector2d& operator/=(double f) { return *this = *this / f; }
    constexpr ZrGeVector2d& negate() { return *this = -*this; }

    constexpr double dotProduct(ZrGeVector2d v) const { return x * v.x + y * v.y; }
    // Above 0 when v points to the left of this vector, below 0 when to the right, 0 when they are
    // parallel or one is null. It is the signed area of the parallelogram between them: (2, 0) and
    // (1, 3) give 2 * 3 - 0 * 1 = 6, and the triangle is half of that.
    constexpr double crossProduct(ZrGeVector2d v) const { return x * v.y - y * v.x; }
    constexpr double lengthSqrd() const { return x * x + y * y; }
    // The builtin does without <cmath>, which this widely included header would otherwise pull in.
    double length() const { return __builtin_sqrt(lengthSqrd()); }
    constexpr ZrGeVector2d perpVector() const { return {-y, x}; } // a quarter turn counter-clockwise

    ZrGeVector2d& normalize(const ZrGeTol& tol = ZrGeContext::gTol);
    // Works on a copy, so this vector keeps its length; normalize changes the vector itself.
    ZrGeVector2d normal(const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return ZrGeVector2d(*this).normalize(tol);
    }
    // The limit belongs to it: a vector exactly as long as the tolerance still counts as null.
    bool isZeroLength(const ZrGeTol& tol = ZrGeContext::gTol) const { return length() <= tol.equalVector(); }
    bool isUnitLength(const ZrGeTol& tol = ZrGeContext::gTol) const;
    // The difference is measured, so direction and length must both agree: (1, 0) and (2, 0) are
    // parallel but not equal.
    bool isEqualTo(ZrGeVector2d v, const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return (*this - v).length() <= tol.equalVector();
    }
    // Equal within gTol, not to the last bit. So a == b and b == c don't make a == c, and it is no
    // basis for hashing or sorting; PlaceNumbers compares the coordinates themselves for that
    // reason.
    bool operator==(ZrGeVector2d v) const { return isEqualTo(v); }

    bool isParallelTo(ZrGeVector2d v, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isCodirectionalTo(ZrGeVector2d v, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isPerpendicularTo(ZrGeVector2d v, const ZrGeTol& tol = ZrGeContext::gTol) const;

    double angle() const;                 // from the X axis, 0 <= a < 2 pi
    double angleTo(ZrGeVector2d v) const; // counter-clockwise, 0 <= a < 2 pi
    ZrGeVector2d& rotateBy(double angle); // counter-clockwise
    ZrGeVector2d& transformBy(const ZrGeMatrix2d& m);
};

// The same in space. The three doubles must stay the only data and in this order, because data()
// hands them out as an array.
struct ZrGeVector3d {
    double x = 0, y = 0, z = 0;

    static const ZrGeVector3d kIdentity, kXAxis, kYAxis, kZAxis; // kIdentity is the null vector

    constexpr ZrGeVector3d() = default;
    constexpr ZrGeVector3d(double x, double y, double z) : x(x), y(y), z(z) {}

    // As in two dimensions nothing checks the index: 0 is x, 1 is y, and everything else is z.
    constexpr double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
    constexpr double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
    // Points into the vector itself, so it is valid only as long as the vector is, and writing
    // through it changes the coordinates.
    double* data() { return &x; }
    const double* data() const { return &x; }
    constexpr ZrGeVector3d& set(double newX, double newY, double newZ) { return *this = {newX, newY, newZ}; }

    constexpr ZrGeVector3d operator+(const ZrGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr ZrGeVector3d operator-(const ZrGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr ZrGeVector3d operator-() const { return {-x, -y, -z}; }
    constexpr ZrGeVector3d operator*(double f) const { return {x * f, y * f, z * f}; }
    constexpr ZrGeVector3d operator/(double f) const { return {x / f, y / f, z / f}; }
    friend constexpr ZrGeVector3d operator*(double f, const ZrGeVector3d& v) { return v * f; }
    constexpr ZrGeVector3d& operator+=(const ZrGeVector3d& v) { return *this = *this + v; }
    constexpr ZrGeVector3d& operator-=(const ZrGeVector3d& v) { return *this = *this - v; }
    constexpr ZrGeVector3d& operator*=(double f) { return *this = *this * f; }
    constexpr ZrGeVector3d& operator/=(double f) { return *this = *this / f; }
    constexpr ZrGeVector3d& negate() { return *this = -*this; }

    constexpr double dotProduct(const ZrGeVector3d& v) const { return x * v.x + y * v.y + z * v.z; }
    // Right-handed: X cross Y gives Z, and swapping the two turns the result round. Its length is
    // the area of the parallelogram, so it shrinks to null as the directions become parallel; the
    // vectors needn't be of unit length.
    constexpr ZrGeVector3d crossProduct(const ZrGeVector3d& v) const
    {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    constexpr double lengthSqrd() const { return x * x + y * y + z * z; }
    double length() const { return __builtin_sqrt(lengthSqrd()); }

    // A vector not longer than the tolerance stays as it is: ask isZeroLength first.
    ZrGeVector3d& normalize(const ZrGeTol& tol = ZrGeContext::gTol);
    // The copy takes on the rule of normalize: from a vector within the tolerance comes that same
    // short vector, not one of length 1.
    ZrGeVector3d normal(const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return ZrGeVector3d(*this).normalize(tol);
    }
    bool isZeroLength(const ZrGeTol& tol = ZrGeContext::gTol) const { return length() <= tol.equalVector(); }
    bool isUnitLength(const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isEqualTo(const ZrGeVector3d& v, const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return (*this - v).length() <= tol.equalVector();
    }
    // With the tolerance of gTol, like the 2D operator; call isEqualTo where another one is
    // needed.
    bool operator==(const ZrGeVector3d& v) const { return isEqualTo(v); }

    // Directions are compared as unit vectors; a null vector is none of these.
    bool isParallelTo(const ZrGeVector3d& v, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isCodirectionalTo(const ZrGeVector3d& v, const ZrGeTol& tol = ZrGeContext::gTol) const;
    bool isPerpendicularTo(const ZrGeVector3d& v, const ZrGeTol& tol = ZrGeContext::gTol) const;

    // The X axis of the plane with this normal, as a unit vector; null for a null vector.
    ZrGeVector3d perpVector() const;
    // Without a reference there is no sense of turning, so the angle is the same from either
    // vector to the other.
    double angleTo(const ZrGeVector3d& v) const; // 0 ... pi
    double angleTo(const ZrGeVector3d& v,
                   const ZrGeVector3d& reference) const; // counter-clockwise about it, 0 <= a < 2 pi
    double
    angleOnPlane(const ZrGePlane& plane) const; // of the projection, from the plane's X axis, 0 <= a < 2 pi
    ZrGeMatrix3d rotateTo(const ZrGeVector3d& v) const; // turns this direction onto that one
    ZrGeVector3d& rotateBy(double angle, const ZrGeVector3d& axis);
    ZrGeVector3d& transformBy(const ZrGeMatrix3d& m); // body in matrices.h
    ZrGeVector2d convert2d(const ZrGePlane& plane) const;
};

// A place in two dimensions. It has the same doubles as the vector but no length, dot product or
// sum with another place; asVector leads over to those.
struct ZrGePoint2d {
    double x = 0, y = 0;

    static const ZrGePoint2d kOrigin;

    constexpr ZrGePoint2d() = default;
    constexpr ZrGePoint2d(double x, double y) : x(x), y(y) {}

    constexpr double& operator[](int i) { return i ? y : x; }
    constexpr double operator[](int i) const { return i ? y : x; }
    constexpr ZrGePoint2d& set(double newX, double newY) { return *this = {newX, newY}; }
    double* data() { return &x; }
    const double* data() const { return &x; }

    constexpr ZrGePoint2d operator+(ZrGeVector2d v) const { return {x + v.x, y + v.y}; }
    constexpr ZrGePoint2d operator-(ZrGeVector2d v) const { return {x - v.x, y - v.y}; }
    // The way from p to this point, not the other way round: (5, 1) - (2, 1) is (3, 0).
    constexpr ZrGeVector2d operator-(ZrGePoint2d p) const { return {x - p.x, y - p.y}; }
    constexpr ZrGePoint2d& operator+=(ZrGeVector2d v) { return *this = *this + v; }
    constexpr ZrGePoint2d& operator-=(ZrGeVector2d v) { return *this = *this - v; }
    constexpr ZrGeVector2d asVector() const { return {x, y}; }

    // Spares the root, but has to be compared with a squared distance: within 0.1 means at most
    // 0.01.
    constexpr double distanceSqrdTo(ZrGePoint2d p) const { return (*this - p).lengthSqrd(); }
    double distanceTo(ZrGePoint2d p) const { return (*this - p).length(); }
    // Points are held against equalPoint, vectors against equalVector, so the same difference can
    // pass as one and fail as the other.
    bool isEqualTo(ZrGePoint2d p, const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return distanceTo(p) <= tol.equalPoint();
    }
    bool operator==(ZrGePoint2d p) const { return isEqualTo(p); }

    ZrGePoint2d& rotateBy(double angle, ZrGePoint2d centre); // counter-clockwise
    ZrGePoint2d& rotateBy(double angle);                     // about the origin
    ZrGePoint2d& transformBy(const ZrGeMatrix2d& m);
};

// A place in space, and three doubles without padding, as the assertion below makes sure.
struct ZrGePoint3d {
    double x = 0, y = 0, z = 0;

    static const ZrGePoint3d kOrigin;

    constexpr ZrGePoint3d() = default;
    constexpr ZrGePoint3d(double x, double y, double z) : x(x), y(y), z(z) {}

    constexpr double& operator[](int i) { return i == 0 ? x : i == 1 ? y : z; }
    constexpr double operator[](int i) const { return i == 0 ? x : i == 1 ? y : z; }
    constexpr ZrGePoint3d& set(double newX, double newY, double newZ) { return *this = {newX, newY, newZ}; }
    double* data() { return &x; }
    const double* data() const { return &x; }

    constexpr ZrGePoint3d operator+(const ZrGeVector3d& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr ZrGePoint3d operator-(const ZrGeVector3d& v) const { return {x - v.x, y - v.y, z - v.z}; }
    // Taking the difference first also keeps digits: far from the origin two near points have
    // large coordinates but a small vector between them.
    constexpr ZrGeVector3d operator-(const ZrGePoint3d& p) const { return {x - p.x, y - p.y, z - p.z}; }
    constexpr ZrGePoint3d& operator+=(const ZrGeVector3d& v) { return *this = *this + v; }
    constexpr ZrGePoint3d& operator-=(const ZrGeVector3d& v) { return *this = *this - v; }
    constexpr ZrGeVector3d asVector() const { return {x, y, z}; }

    constexpr double distanceSqrdTo(const ZrGePoint3d& p) const { return (*this - p).lengthSqrd(); }
    double distanceTo(const ZrGePoint3d& p) const { return (*this - p).length(); }
    // The straight distance counts, not each coordinate for itself: with a tolerance of 1, points
    // that are off by 0.8 in both x and y lie 1.13 apart and differ.
    bool isEqualTo(const ZrGePoint3d& p, const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return distanceTo(p) <= tol.equalPoint();
    }
    bool operator==(const ZrGePoint3d& p) const { return isEqualTo(p); }

    ZrGePoint3d& transformBy(const ZrGeMatrix3d& m); // body in matrices.h
    ZrGePoint3d& rotateBy(double angle, const ZrGeVector3d& axis, const ZrGePoint3d& centre);
    ZrGePoint2d convert2d(const ZrGePlane& plane) const; // coordinates in the plane
    ZrGePoint3d orthoProject(const ZrGePlane& plane) const;
    // Along the direction; the point itself when the direction lies in the plane.
    ZrGePoint3d project(const ZrGePlane& plane, const ZrGeVector3d& direction) const;
};

// Factors along the three axes. The default is 1 for each, which changes nothing, and not 0 as
// with points and vectors.
struct ZrGeScale3d {
    double sx = 1, sy = 1, sz = 1;

    constexpr ZrGeScale3d() = default;
    // Explicit, so that a plain number isn't turned into a scale unnoticed, for example in a
    // comparison with one.
    constexpr explicit ZrGeScale3d(double all) : sx(all), sy(all), sz(all) {}
    constexpr ZrGeScale3d(double sx, double sy, double sz) : sx(sx), sy(sy), sz(sz) {}

    constexpr double& operator[](int i) { return i == 0 ? sx : i == 1 ? sy : sz; }
    constexpr double operator[](int i) const { return i == 0 ? sx : i == 1 ? sy : sz; }
    // The differences of the factors are taken as a vector and its length is compared, so the
    // tolerance is absolute: it doesn't grow with the factors.
    bool isEqualTo(const ZrGeScale3d& s, const ZrGeTol& tol = ZrGeContext::gTol) const
    {
        return ZrGeVector3d(sx - s.sx, sy - s.sy, sz - s.sz).length() <= tol.equalVector();
    }
    bool operator==(const ZrGeScale3d& s) const { return isEqualTo(s); }
};

// Code that walks through data() relies on this: 3 * 8 and 2 * 8 bytes, with no padding and no
// virtual table. A further member or a virtual method would stop the build here.
static_assert(sizeof(ZrGePoint3d) == 24 && sizeof(ZrGeVector3d) == 24 && sizeof(ZrGePoint2d) == 16);

// Defined out here because a struct isn't complete within its own body and can't hold a constant
// of its own type there. Being inline they may stand in a header that many sources include, and
// being constexpr they are ready before any start-up code runs.
inline constexpr ZrGeVector2d ZrGeVector2d::kIdentity{}, ZrGeVector2d::kXAxis{1, 0},
    ZrGeVector2d::kYAxis{0, 1};
inline constexpr ZrGeVector3d ZrGeVector3d::kIdentity{}, ZrGeVector3d::kXAxis{1, 0, 0},
    ZrGeVector3d::kYAxis{0, 1, 0}, ZrGeVector3d::kZAxis{0, 0, 1};
inline constexpr ZrGePoint2d ZrGePoint2d::kOrigin{};
inline constexpr ZrGePoint3d ZrGePoint3d::kOrigin{};
