/*
 * Carries circles and arcs through transformations and changes of their ends. Angles run
 * counterclockwise about the normal from its perpVector, and the setters reduce them with turned
 * to less than a full turn. Sweep reads equal ends as a whole curve.
 */
#include "database/curves/round_data.h"

#include <cmath>

#include "database/entity/setters.h"

bool zr::keepsCirclesRound(const ZrGeMatrix3d& matrix, const ZrGeVector3d& normal)
{
    const ZrGeVector3d x = normal.perpVector();
    const ZrGeVector3d u = matrix * x, v = matrix * normal.crossProduct(x);
    // Two perpendicular radii must stay perpendicular and equally long: stretching a circle to
    // double width along one of them fails here.
    return u.length() > 0 && std::fabs(u.length() - v.length()) <= 1e-10 * u.length() &&
           std::fabs(u.dotProduct(v)) <= 1e-10 * u.lengthSqrd();
}

double zr::turned(double angle)
{
    angle = std::fmod(angle, fullTurn);
    if (angle < 0)
        angle += fullTurn;
    // A tiny negative such as -1e-20 becomes exactly fullTurn when that is added, so it ends as 0.
    return angle < fullTurn ? angle : 0;
}

ZrGeVector3d zr::RoundData::direction(double angle) const
{
    const ZrGeVector3d normal = extruded.normal(), x = normal.perpVector();
    return x * std::cos(angle) + normal.crossProduct(x) * std::sin(angle);
}

double zr::RoundData::angleOf(const ZrGeVector3d& direction) const
{
    const ZrGeVector3d normal = extruded.normal(), x = normal.perpVector();
    return turned(std::atan2(direction.dotProduct(normal.crossProduct(x)), direction.dotProduct(x)));
}

bool zr::RoundData::transformBy(const ZrGeMatrix3d& matrix, bool& mirrored)
{
    if (!keepsCirclesRound(matrix, extruded.normal()))
        return false;
    // Taken before extruded changes, because the factor is measured from the old normal.
    const double factor = (matrix * extruded.normal().perpVector()).length();
    if (!extruded.transformBy(matrix, mirrored))
        return false;
    center = matrix * center;
    radius *= factor;
    return true;
}

double zr::Sweep::sweep() const
{
    const double angle = turned(end - start);
    return angle > 0 ? angle : fullTurn;
}

void zr::Sweep::setEnds(double from, double to)
{
    start = turned(from);
    end = std::fabs(to - from) > fullTurn - 1e-12 ? start : turned(to); // rounding makes no sliver
}

Zorv::ErrorStatus zr::Sweep::setStart(ZrDbObject* curve, double to)
{
    // turned would make 0 of NaN or infinity, so they are refused first.
    return change(curve, isFinite(to), [&] { start = turned(to); });
}

Zorv::ErrorStatus zr::Sweep::setEnd(ZrDbObject* curve, double to)
{
    return change(curve, isFinite(to), [&] { end = turned(to); });
}

Zorv::ErrorStatus zr::Sweep::extend(ZrDbObject* curve, double to)
{
    // Not reduced to one turn, and neither is the argument: with ends 1 and 2, 3 moves the end,
    // 0.5 the start, and 1.5 is refused.
    const double last = start + sweep();
    if (to < start)
        return last - to < fullTurn ? setStart(curve, to) : Zorv::eBadArgument;
    return to > last && to - start < fullTurn ? setEnd(curve, to) : Zorv::eBadArgument;
}

Zorv::ErrorStatus zr::Sweep::extend(ZrDbObject* curve, bool atStart, double to)
{
    // What the sweep already covers is refused, so a whole curve never grows.
    if (turned(to - start) <= sweep())
        return Zorv::eBadArgument;
    return atStart ? setStart(curve, to) : setEnd(curve, to);
}
