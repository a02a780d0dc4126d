// What each kind of dimension measures, and where its lines run.
#include <cmath>
#include <numbers>

#include "database/dimensions/figure.h"
#include "database/entity/setters.h"
#include "database/ZrDbDimension.h"

ZR_RX_CLASS(ZrDbAlignedDimension, L"ZrDbDimension", nullptr)
ZR_RX_CLASS(ZrDbRotatedDimension, L"ZrDbDimension", nullptr)
ZR_RX_CLASS(ZrDb3PointAngularDimension, L"ZrDbDimension", nullptr)
ZR_RX_CLASS(ZrDb2LineAngularDimension, L"ZrDbDimension", nullptr)

using zr::DimensionFigure;

namespace
{

constexpr double wholeTurn = 2 * std::numbers::pi;

// From the dimension line to the middle of a text beside it.
double textDistance(const ZrDbDimension& dimension)
{
    return (std::abs(dimension.dimgap()) + dimension.dimtxt() / 2) * dimension.dimscale();
}

struct Angle {
    ZrGePoint3d apex;
    ZrGeVector3d start; // the sides, counter-clockwise about the normal
    double size = 0;
    bool isSwapped = false; // the second side is the start
};

// The one of the two angles between the sides in which the direction lies.
Angle angleAround(const ZrGePoint3d& apex, const ZrGeVector3d& first, const ZrGeVector3d& second,
                  const ZrGeVector3d& inside, const ZrGeVector3d& normal)
{
    if (first.isZeroLength() || second.isZeroLength())
        return {apex, first};
    const double size = first.angleTo(second, normal);
    const bool isSwapped = !inside.isZeroLength() && first.angleTo(inside, normal) > size;
    return isSwapped ? Angle{apex, second, wholeTurn - size, true} : Angle{apex, first, size};
}

Angle angleOf(const ZrDb3PointAngularDimension& dimension)
{
    const ZrGePoint3d apex = dimension.centerPoint();
    return angleAround(apex, dimension.xLine1Point() - apex, dimension.xLine2Point() - apex,
                       dimension.arcPoint() - apex, dimension.normal());
}

// Where both lines meet, and to which sides of it the arc lies.
Angle angleOf(const ZrDb2LineAngularDimension& dimension)
{
    const ZrGeVector3d normal = dimension.normal();
    ZrGeVector3d first = dimension.xLine1End() - dimension.xLine1Start();
    ZrGeVector3d second = dimension.xLine2End() - dimension.xLine2Start();
    const auto cross = [&](const ZrGeVector3d& a, const ZrGeVector3d& b) {
        return a.crossProduct(b).dotProduct(normal);
    };
    if (first.isZeroLength() || second.isZeroLength() || first.isParallelTo(second))
        return {dimension.xLine1Start(), first};
    const double turn = cross(first, second);
    const ZrGePoint3d apex =
        dimension.xLine1Start() +
        first * (cross(dimension.xLine2Start() - dimension.xLine1Start(), second) / turn);
    const ZrGeVector3d inside = dimension.arcPoint() - apex;
    if (cross(inside, second) / turn < 0)
        first.negate();
    if (cross(first, inside) / cross(first, second) < 0)
        second.negate();
    return angleAround(apex, first, second, inside, normal);
}

void addArc(DimensionFigure& figure, const ZrDbDimension& dimension, const Angle& angle, double radius,
            const ZrGePoint3d& extension1, const ZrGePoint3d& extension2)
{
    const ZrGeVector3d normal = dimension.normal();
    const ZrGeVector3d start = angle.start.isZeroLength() ? normal.perpVector() : angle.start.normal();
    const auto at = [&](double share) { return ZrGeVector3d(start).rotateBy(angle.size * share, normal); };
    figure.centre = angle.apex;
    figure.arcStart = start;
    figure.sweep = angle.size;
    figure.radius = angle.size > 0 ? radius : 0;
    figure.ends = {angle.apex + at(0) * radius, angle.apex + at(1) * radius};
    const ZrGePoint3d& end1 = figure.ends[angle.isSwapped ? 1 : 0];
    const ZrGePoint3d& end2 = figure.ends[angle.isSwapped ? 0 : 1];
    if (!dimension.dimse1())
        figure.lines.push_back({extension1, end1});
    if (!dimension.dimse2())
        figure.lines.push_back({extension2, end2});
    const ZrGeVector3d middle = at(0.5);
    figure.text = angle.apex + middle * (radius + 2 * textDistance(dimension));
    figure.direction = normal.perpVector();
}

} // namespace

// Lengths

double ZrDbLinearDimension::measurement() const
{
    return std::abs((xLine2Point() - xLine1Point()).dotProduct(direction()));
}

void ZrDbLinearDimension::getFigure(DimensionFigure& figure) const
{
    const ZrGeVector3d along = direction(), across = normal().crossProduct(along);
    const auto onLine = [&](const ZrGePoint3d& point) {
        return point + across * across.dotProduct(dimLinePoint() - point);
    };
    figure.ends = {onLine(xLine1Point()), onLine(xLine2Point())};
    figure.lines = {{figure.ends[0], figure.ends[1]}};
    if (!dimse1())
        figure.lines.push_back({xLine1Point(), figure.ends[0]});
    if (!dimse2())
        figure.lines.push_back({xLine2Point(), figure.ends[1]});
    // On the far side of what is measured.
    const double side = across.dotProduct(dimLinePoint() - xLine1Point()) < 0 ? -1 : 1;
    figure.text =
        figure.ends[0] + (figure.ends[1] - figure.ends[0]) / 2 + across * (side * textDistance(*this));
    figure.direction = along;
}

ZrGeVector3d ZrDbAlignedDimension::direction() const
{
    const ZrGeVector3d way = xLine2Point() - xLine1Point();
    return way.isZeroLength() ? normal().perpVector() : way.normal();
}

ZrGeVector3d ZrDbRotatedDimension::direction() const
{
    return normal().perpVector().rotateBy(m_rotation, normal());
}

Zorv::ErrorStatus ZrDbRotatedDimension::setRotation(double angle)
{
    return zr::setValue(this, m_rotation, angle);
}

// Angles

double ZrDb3PointAngularDimension::measurement() const
{
    return angleOf(*this).size;
}

void ZrDb3PointAngularDimension::getFigure(DimensionFigure& figure) const
{
    const Angle angle = angleOf(*this);
    addArc(figure, *this, angle, arcPoint().distanceTo(angle.apex), xLine1Point(), xLine2Point());
}

double ZrDb2LineAngularDimension::measurement() const
{
    return angleOf(*this).size;
}

void ZrDb2LineAngularDimension::getFigure(DimensionFigure& figure) const
{
    const Angle angle = angleOf(*this);
    addArc(figure, *this, angle, arcPoint().distanceTo(angle.apex), xLine1End(), xLine2End());
}
