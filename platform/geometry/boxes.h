// Intervals and boxes parallel to the axes.
#pragma once

#include <algorithm>

#include "geometry/points.h"

// Only references to these appear here, so their names are enough.
class ZrGeLine3d;
class ZrGeLineSeg3d;

// A range of numbers with a tolerance of its own. An infinite bound means that the side is open.
class ZrGeInterval
{
public:
    // A single number is the tolerance, not a bound.
    explicit ZrGeInterval(double tol = 1e-12) : m_tol(tol) {} // unbounded
    ZrGeInterval(double lower, double upper, double tol = 1e-12) : m_lower(lower), m_upper(upper), m_tol(tol)
    {
    }

    double lowerBound() const { return m_lower; }
    double upperBound() const { return m_upper; }
    // Infinite as soon as one side is open.
    double length() const { return m_upper - m_lower; }
    double tolerance() const { return m_tol; }
    ZrGeInterval& set(double lower, double upper);
    bool isBoundedBelow() const { return m_lower > -__builtin_inf(); }
    bool isBoundedAbove() const { return m_upper < __builtin_inf(); }
    bool isBounded() const { return isBoundedBelow() && isBoundedAbove(); }
    // The tolerance widens both ends: with 1e-12, the interval from 0 to 1 still contains -1e-13.
    // An open side stays infinite.
    bool contains(double t) const { return t >= m_lower - m_tol && t <= m_upper + m_tol; }
    bool isEqualTo(const ZrGeInterval& other) const;

private:
    double m_lower = -__builtin_inf(), m_upper = __builtin_inf(), m_tol;
};

// Empty is stored as a lowest corner at plus infinity and a highest at minus infinity. So extend
// needs no special case: the first point becomes both corners.
class ZrGeBoundBlock3d
{
public:
    ZrGeBoundBlock3d() = default; // empty
    ZrGeBoundBlock3d(const ZrGePoint3d& p, const ZrGePoint3d& q) { set(p, q); }

    ZrGeBoundBlock3d& set(const ZrGePoint3d& p, const ZrGePoint3d& q) // any two opposite corners
    {
        *this = {};
        // Starts from the empty block, or the old extent would remain. The corners (3, 0, 0) and
        // (1, 2, 0) give a box from (1, 0, 0) to (3, 2, 0).
        return extend(p).extend(q);
    }
    ZrGeBoundBlock3d& extend(const ZrGePoint3d& p)
    {
        m_min = {std::min(m_min.x, p.x), std::min(m_min.y, p.y), std::min(m_min.z, p.z)};
        m_max = {std::max(m_max.x, p.x), std::max(m_max.y, p.y), std::max(m_max.z, p.z)};
        return *this;
    }
    ZrGeBoundBlock3d& extend(const ZrGeBoundBlock3d& block)
    {
        // An empty block has to be left out: its infinite corners, taken as points, would make
        // this one endless.
        return block.isEmpty() ? *this : extend(block.m_min).extend(block.m_max);
    }
    ZrGeBoundBlock3d& swell(double distance);             // a side that shrinks stops at its middle
    ZrGeBoundBlock3d& transformBy(const ZrGeMatrix3d& m); // the box of the image

    // Looking at x is enough after extend, which sets all three axes together. A block of a single
    // point isn't empty.
    bool isEmpty() const { return m_min.x > m_max.x; }
    // Infinite for an empty block, so ask isEmpty before calculating with either corner.
    const ZrGePoint3d& minPoint() const { return m_min; }
    const ZrGePoint3d& maxPoint() const { return m_max; }
    void getMinMaxPoints(ZrGePoint3d& min, ZrGePoint3d& max) const;
    bool contains(const ZrGePoint3d& p) const;
    bool isDisjoint(const ZrGeBoundBlock3d& block) const;

    // Narrows the range of start + way * t to what lies in the box; false when nothing does.
    bool trim(const ZrGePoint3d& start, const ZrGeVector3d& way, double& from, double& to, double tol) const;
    // The part of an endless line inside the box; false when it misses it.
    bool trimLine(const ZrGeLine3d& line, ZrGeLineSeg3d& part, const ZrGeTol& tol) const;

private:
    ZrGePoint3d m_min{__builtin_inf(), __builtin_inf(), __builtin_inf()};
    ZrGePoint3d m_max{-__builtin_inf(), -__builtin_inf(), -__builtin_inf()};
};

// The same in the plane, with emptiness stored in the same way.
class ZrGeBoundBlock2d
{
public:
    ZrGeBoundBlock2d() = default; // empty
    ZrGeBoundBlock2d(ZrGePoint2d p, ZrGePoint2d q) { set(p, q); }

    ZrGeBoundBlock2d& set(ZrGePoint2d p, ZrGePoint2d q);
    ZrGeBoundBlock2d& extend(ZrGePoint2d p);
    ZrGeBoundBlock2d& swell(double distance);

    bool isEmpty() const { return m_min.x > m_max.x; }
    void getMinMaxPoints(ZrGePoint2d& min, ZrGePoint2d& max) const;
    bool contains(ZrGePoint2d p) const;
    bool isDisjoint(const ZrGeBoundBlock2d& block) const;

private:
    // Reversed infinities, so that a new block is empty and any point lies beyond both corners.
    ZrGePoint2d m_min{__builtin_inf(), __builtin_inf()}, m_max{-__builtin_inf(), -__builtin_inf()};
};
