#include "database/curves/round_data.h"

#include <cmath>

bool zr::keepsCirclesRound(const ZrGeMatrix3d& matrix, const ZrGeVector3d& normal)
{
    const ZrGeVector3d x = normal.perpVector();
    const ZrGeVector3d u = matrix * x, v = matrix * normal.crossProduct(x);
    return u.length() > 0 && std::fabs(u.length() - v.length()) <= 1e-10 * u.length() &&
           std::fabs(u.dotProduct(v)) <= 1e-10 * u.lengthSqrd();
}

double zr::turned(double angle)
{
    angle = std::fmod(angle, fullTurn);
    if (angle < 0)
        angle += fullTurn;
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
    const double factor = (matrix * extruded.normal().perpVector()).length();
    if (!extruded.transformBy(matrix, mirrored))
        return false;
    center = matrix * center;
    radius *= factor;
    return true;
}
