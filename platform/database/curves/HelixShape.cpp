/*
 * Computes a spiral around an axis whose radius may change on the way up, and turns it into a
 * NURBS curve. at() gives the point at an angle with its first and second derivative, and curve()
 * builds its control points from those alone. The formulas take axis and start as perpendicular
 * unit vectors and turns as more than zero. tidy() brings the fields into that state or refuses
 * them, so it belongs after every change from outside and before at() or curve().
 */
#include "database/HelixShape.h"

#include <algorithm>
#include <cmath>

#include "database/entity/setters.h"
#include "geometry/matrices.h"

HelixShape::Place HelixShape::at(double angle) const
{
    const double whole = 2 * M_PI * turns;
    const double wider = (topRadius - baseRadius) / whole, radius = baseRadius + wider * angle;
    const ZrGeVector3d side = axis.crossProduct(start) * (isClockwise ? -1 : 1);
    const ZrGeVector3d out = start * std::cos(angle) + side * std::sin(angle);
    const ZrGeVector3d along = side * std::cos(angle) - start * std::sin(angle);
    return {base + axis * (height * angle / whole) + out * radius,
            out * wider + along * radius + axis * (height / whole), along * (2 * wider) - out * radius};
}

ZrGePoint3d HelixShape::afterATurn() const
{
    // With less than one turn this stops at the top radius instead of running past it. From 10 to
    // 2 in four turns it gives 10 - 8 / 4 = 8.
    const double radius = baseRadius + (topRadius - baseRadius) / std::max(turns, 1.0);
    return base + axis * turnHeight() + start * radius;
}

// Pieces of degree five that meet with the same direction and bend. Eight of them to a turn lie within a
// hundred thousandth of its radius.
ZrGeNurbCurve3d HelixShape::curve() const
{
    constexpr int degree = 5, toTurn = 8, timesInside = 3;
    const int count = std::max(1, static_cast<int>(std::ceil(turns * toTurn)));
    const double step = 2 * M_PI * turns / count;
    std::vector<double> knots(degree + 1, 0);
    std::vector<ZrGePoint3d> points{at(0).point, at(0).point + at(0).speed * (step / degree)};
    for (int i = 0; i < count; ++i) {
        const Place from = at(i * step), to = at((i + 1) * step);
        const auto inner = [&](const Place& place, double sign) {
            return place.point + place.speed * (sign * 2 * step / degree) +
                   place.change * (step * step / (degree * (degree - 1)));
        };
        const ZrGePoint3d third = inner(to, -1);
        points.push_back(inner(from, 1));
        points.push_back(third);
        const bool isLast = i + 1 == count;
        const ZrGePoint3d fourth = to.point - to.speed * (step / degree);
        // At an inner join the shared point is left out. Carrying the line from third to fourth on
        // by its own length makes the second derivatives agree, which holds only because all steps
        // are equally long.
        points.push_back(isLast ? fourth : fourth + (fourth - third));
        if (isLast)
            points.push_back(to.point);
        // Two pieces give 6 + 3 + 6 = 15 knots for 9 points, the six more that degree five needs.
        knots.insert(knots.end(), isLast ? degree + 1 : timesInside, (i + 1) * step);
    }
    return {degree, ZrGeKnotVector(std::move(knots)), std::move(points)};
}

bool HelixShape::tidy()
{
    constexpr double fewestTurns = 1e-6; // with fewer nobody sees that it isn't straight
    const bool isSound = zr::isFinite(base) && zr::isFinite(axis) && zr::isFinite(start) &&
                         std::isfinite(height) && std::isfinite(baseRadius) && std::isfinite(topRadius) &&
                         baseRadius >= 0 && topRadius >= 0 && baseRadius + topRadius > 0 && turns >= 0 &&
                         turns <= mostTurns && !axis.isZeroLength();
    if (!isSound)
        return false;
    axis = axis.normal();
    // Takes out the part of start along the axis; if nothing is left, any perpendicular direction
    // will do.
    start -= axis * axis.dotProduct(start);
    start = start.isZeroLength() ? axis.perpVector().normal() : start.normal();
    turns = std::max(turns, fewestTurns);
    if (height < 0) { // seen from its other end it turns the other way
        axis = -axis;
        height = -height;
        isClockwise = !isClockwise;
    }
    return true;
}

bool HelixShape::transformBy(const ZrGeMatrix3d& matrix)
{
    if (!matrix.isUniScaledOrtho())
        return false;
    const double factor = matrix.scale();
    base = matrix * base;
    axis = matrix * axis / factor;
    start = matrix * start / factor;
    baseRadius *= factor;
    topRadius *= factor;
    height *= factor;
    // A mirror turns the cross product in at() round, so the flag has to follow.
    if (matrix.det() < 0)
        isClockwise = !isClockwise;
    return tidy();
}

void HelixShape::reverse()
{
    const ZrGePoint3d newBase = top();
    const double angle = 2 * M_PI * turns;
    // The new start points at the old top and needs the old axis, so it comes before the axis is
    // turned. isClockwise stays: a spiral winds the same way seen from either end.
    start = start * std::cos(angle) + axis.crossProduct(start) * (isClockwise ? -1 : 1) * std::sin(angle);
    axis = -axis;
    base = newBase;
    std::swap(baseRadius, topRadius);
}
