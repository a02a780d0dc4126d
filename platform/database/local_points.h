// Points whose type says what they are counted in. Questions answer a LocalPoint: it lies in the plane that
// the user draws in, where flat objects keep their points. A UserPoint is what he types and reads. Objects
// lie in the world, as plain ZrGePoint3d. Only his coordinate system turns one into another: who mixes them
// up can't build.
#pragma once

#include "database/coordinates.h"

// Both systems offer the same four names, so the templates below choose the conversion at compile
// time. Vectors have functions of their own, because a direction must not be shifted by the origin
// of a system.
struct LocalSystem {
    static constexpr auto toWorld = cvltw, fromWorld = cvwtl, toWorldVector = cvltwv,
                          fromWorldVector = cvwtlv;
};
struct UserSystem {
    static constexpr auto toWorld = cvutw, fromWorld = cvwtu, toWorldVector = cvutwv,
                          fromWorldVector = cvwtuv;
};

// The base is private, so outside code can't pass one of these where a plain world vector is
// wanted; it has to say numbers() or inWorld(). The operators take and give the same System, which
// keeps sums of two systems from building.
template <class System> class VectorIn : ZrGeVector3d
{
public:
    using ZrGeVector3d::isZeroLength, ZrGeVector3d::length, ZrGeVector3d::x, ZrGeVector3d::y, ZrGeVector3d::z;

    constexpr VectorIn() = default;
    constexpr VectorIn(double x, double y, double z) : ZrGeVector3d(x, y, z) {}
    static VectorIn fromWorld(const ZrGeVector3d& world)
    {
        VectorIn vector;
        System::fromWorldVector(world.data(), vector.data());
        return vector;
    }

    // For geometry that needs no system.
    static constexpr VectorIn ofNumbers(const ZrGeVector3d& v) { return {v.x, v.y, v.z}; }
    // The numbers as they stand, without conversion. Whoever calls this has to remember what they
    // are counted in.
    constexpr const ZrGeVector3d& numbers() const { return *this; }

    constexpr VectorIn operator+(const VectorIn& v) const { return ofNumbers(numbers() + v.numbers()); }
    constexpr VectorIn operator-(const VectorIn& v) const { return ofNumbers(numbers() - v.numbers()); }
    constexpr VectorIn operator-() const { return ofNumbers(-numbers()); }
    constexpr VectorIn operator*(double f) const { return ofNumbers(numbers() * f); }
    constexpr VectorIn operator/(double f) const { return ofNumbers(numbers() / f); }
    // v converts to its private base here because members may see it.
    constexpr double dotProduct(const VectorIn& v) const { return numbers().dotProduct(v); }
    constexpr VectorIn crossProduct(const VectorIn& v) const { return ofNumbers(numbers().crossProduct(v)); }
    bool isParallelTo(const VectorIn& v) const { return numbers().isParallelTo(v); }
    // The base is named outright, since a bare normal() would call this method again.
    VectorIn normal() const { return ofNumbers(ZrGeVector3d::normal()); }
};

// Mirrors VectorIn for places: a point and a vector give a point, two points give a vector, and
// the sum of two points doesn't exist.
template <class System> class PointIn : ZrGePoint3d
{
public:
    using Vector = VectorIn<System>;
    using ZrGePoint3d::x, ZrGePoint3d::y, ZrGePoint3d::z;

    constexpr PointIn() = default;
    constexpr PointIn(double x, double y, double z) : ZrGePoint3d(x, y, z) {}
    static PointIn fromWorld(const ZrGePoint3d& world)
    {
        PointIn point;
        System::fromWorld(world.data(), point.data());
        return point;
    }

    // Trusts the caller that p is already counted in this System; fromWorld is the one that
    // converts.
    static constexpr PointIn ofNumbers(const ZrGePoint3d& p) { return {p.x, p.y, p.z}; }
    constexpr const ZrGePoint3d& numbers() const { return *this; }
    // Writable, so that the conversion functions can put their result straight into a point.
    constexpr ZrGePoint3d& numbers() { return *this; }

    constexpr PointIn operator+(const Vector& v) const { return ofNumbers(numbers() + v.numbers()); }
    constexpr PointIn operator-(const Vector& v) const { return ofNumbers(numbers() - v.numbers()); }
    constexpr Vector operator-(const PointIn& p) const { return Vector::ofNumbers(numbers() - p.numbers()); }
    constexpr PointIn& operator+=(const Vector& v) { return *this = *this + v; }
    bool operator==(const PointIn& p) const { return isEqualTo(p); }
    double distanceTo(const PointIn& p) const { return (*this - p).length(); }
};

using LocalPoint = PointIn<LocalSystem>;
using LocalVector = VectorIn<LocalSystem>;
inline constexpr LocalVector localUp(0, 0, 1); // off the plane
using UserPoint = PointIn<UserSystem>;
using UserVector = VectorIn<UserSystem>;

// Overloaded for points and vectors, so the argument's type picks the conversion that fits.
template <class System> ZrGePoint3d inWorld(const PointIn<System>& point)
{
    ZrGePoint3d world;
    System::toWorld(point.numbers().data(), world.data());
    return world;
}
template <class System> ZrGeVector3d inWorld(const VectorIn<System>& vector)
{
    ZrGeVector3d world;
    System::toWorldVector(vector.numbers().data(), world.data());
    return world;
}

// Without the way over the world, which would cost digits.
inline UserPoint inUserSystem(LocalPoint point)
{
    // The point came by value, so it serves as input and output and the caller's stays as it was.
    cvltu(point.numbers().data(), point.numbers().data());
    return UserPoint::ofNumbers(point.numbers());
}
inline UserVector inUserSystem(const LocalVector& vector)
{
    // A vector has no writable numbers(), so a plain copy is converted and then wrapped.
    ZrGeVector3d numbers = vector.numbers();
    cvltuv(numbers.data(), numbers.data());
    return UserVector::ofNumbers(numbers);
}
inline LocalPoint inUsersPlane(UserPoint point)
{
    // Converts in place in the copy, then relabels the numbers as local ones.
    cvutl(point.numbers().data(), point.numbers().data());
    return LocalPoint::ofNumbers(point.numbers());
}
