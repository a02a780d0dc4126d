// What each kind of dimension measures, and where its lines run.
#include <cmath>
#include <numbers>

#include "database/dimensions/dimension_data.h"
#include "database/dimensions/figure.h"
#include "database/ZrDbDimension.h"

// Linear dimensions are registered with a null where the other kinds hand over a function that
// creates them, as only the aligned and rotated kinds below say in which direction they measure.
ZR_RX_CLASS(ZrDbLinearDimension, L"ZrDbDimension", nullptr)
#define ZR_DIMENSION_CLASS(Kind, base, name) ZR_RX_CLASS(Kind, base, zrrxInstantiateClass<Kind>, 0, name)
ZR_DIMENSION_CLASS(ZrDbAlignedDimension, L"ZrDbLinearDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDbRotatedDimension, L"ZrDbLinearDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDb3PointAngularDimension, L"ZrDbDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDb2LineAngularDimension, L"ZrDbDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDbRadialDimension, L"ZrDbDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDbDiametricDimension, L"ZrDbDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDbOrdinateDimension, L"ZrDbDimension", L"DIMENSION")
ZR_DIMENSION_CLASS(ZrDbArcDimension, L"ZrDbDimension", L"ARC_DIMENSION")
#undef ZR_DIMENSION_CLASS

using zr::DimensionFigure;

namespace
{

constexpr double wholeTurn = 2 * std::numbers::pi;

// From the dimension line to the middle of a size's text beside it.
double textDistance(const ZrDbDimension& dimension)
{
    // DIMGAP counts by its size alone, as it may be negative. A gap of 0.625 and a text height of
    // 2.5 at scale 10 give (0.625 + 1.25) * 10 = 18.75.
    return (std::abs(dimension.dimgap()) + dimension.dimtxt() / 2) * dimension.dimscale();
}

// Its size is in radians, from start about the normal. isSwapped lets addArc give each end of the
// arc back to the side it belongs to.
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
    // A side without length leaves the size at 0, for which addArc has its own fallbacks.
    if (first.isZeroLength() || second.isZeroLength())
        return {apex, first};
    const double size = first.angleTo(second, normal);
    // With sides at 0° and 90°, a direction at 45° keeps the 90° between them. One at 200° lies
    // beyond the second side, so the angle starts there and takes the other 270°.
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
    // Lines that don't meet have no apex, and turn would be 0 as a divisor below. The angle then
    // has size 0 at the start of the first line.
    if (first.isZeroLength() || second.isZeroLength() || first.isParallelTo(second))
        return {dimension.xLine1Start(), first};
    const double turn = cross(first, second);
    // For a line from (0,0) to (2,0) and one from (3,-1) to (3,1), this is 6 / 4 = 1.5 times the
    // first, so they meet at (3,0), beyond the end of the first.
    const ZrGePoint3d apex =
        dimension.xLine1Start() +
        first * (cross(dimension.xLine2Start() - dimension.xLine1Start(), second) / turn);
    const ZrGeVector3d inside = dimension.arcPoint() - apex;
    // The quotient is the share of first in inside, if that is written as a sum of both
    // directions. Below 0 the arc lies on the other side of the apex, so the direction turns
    // round.
    if (cross(inside, second) / turn < 0)
        first.negate();
    // The same for the share of second. The divisor has to be computed anew, since turn has the
    // wrong sign once first is negated. With both shares at 0 or more, the arc lies in the angle
    // below half a turn.
    if (cross(first, inside) / cross(first, second) < 0)
        second.negate();
    return angleAround(apex, first, second, inside, normal);
}

// Sizes stand beside their dimension line. All others find the place of their text by themselves.
void placeText(DimensionFigure& figure, const ZrDbDimension& dimension, double distances)
{
    if (!zr::dataOf(&dimension).isSize())
        return;
    // Reads away and either the arc or the ends, so these must be set before placeText is called.
    const ZrGePoint3d middle = figure.isArc ? figure.centre + figure.away * figure.radius
                                            : figure.ends[0] + (figure.ends[1] - figure.ends[0]) / 2;
    figure.text = middle + figure.away * (distances * textDistance(dimension));
}

void addArc(DimensionFigure& figure, const ZrDbDimension& dimension, const Angle& angle, double radius,
            const ZrGePoint3d& extension1, const ZrGePoint3d& extension2)
{
    const ZrGeVector3d normal = dimension.normal();
    // Without a direction to start from, any in the plane will do, as normal() needs a length.
    const ZrGeVector3d start = angle.start.isZeroLength() ? normal.perpVector() : angle.start.normal();
    const auto at = [&](double share) { return ZrGeVector3d(start).rotateBy(angle.size * share, normal); };
    figure.isArc = true;
    figure.centre = angle.apex;
    figure.arcStart = start;
    figure.sweep = angle.size;
    figure.radius = angle.size > 0 ? radius : 0;
    figure.isSwapped = angle.isSwapped;
    // ends[0] belongs to the first side and ends[1] to the second, like the origins. A swapped arc
    // starts at the second side, so its start goes into ends[1].
    figure.ends[angle.isSwapped] = angle.apex + at(0) * radius;
    figure.ends[!angle.isSwapped] = angle.apex + at(1) * radius;
    figure.origins = {extension1, extension2};
    figure.away = at(0.5);
    figure.direction = normal.perpVector().rotateBy(dimension.horizontalRotation(), normal);
    placeText(figure, dimension, 2);
}

} // namespace

// Lengths

double ZrDbLinearDimension::measurement() const
{
    // Only the part along direction() counts: from (0,0) to (3,4) an aligned dimension tells 5,
    // one rotated by 0 tells 3.
    return std::abs((xLine2Point() - xLine1Point()).dotProduct(direction()));
}

void ZrDbLinearDimension::getFigure(DimensionFigure& figure) const
{
    const ZrGeVector3d along = direction(), across = normal().crossProduct(along);
    const ZrGeVector3d x = normal().perpVector();
    // The oblique angle counts from the plane's own x direction, not from the dimension line; 0
    // means square to that line.
    ZrGeVector3d extension = oblique() == 0 ? across : ZrGeVector3d(x).rotateBy(oblique(), normal());
    constexpr double leastSlope = 1e-6;
    if (std::abs(extension.dotProduct(across)) < leastSlope) // it would never reach the dimension line
        extension = across;
    // Slides a point along the extension direction until it is level with dimLinePoint. If that is
    // 10 away and the extension leans by 45°, the way is 10 / 0.707 = 14.14. The check above keeps
    // the divisor from being 0.
    const auto onLine = [&](const ZrGePoint3d& point) {
        return point + extension * (across.dotProduct(dimLinePoint() - point) / across.dotProduct(extension));
    };
    figure.ends = {onLine(xLine1Point()), onLine(xLine2Point())};
    figure.origins = {xLine1Point(), xLine2Point()};
    // From the measured points towards the dimension line, judged by the first point.
    figure.away = across.dotProduct(dimLinePoint() - xLine1Point()) < 0 ? -across : across;
    // Runs from the first end to the second, though a rotated direction may point the other way.
    figure.direction = (figure.ends[1] - figure.ends[0]).dotProduct(along) < 0 ? -along : along;
    placeText(figure, *this, 1);
}

static ZrGePoint3d middleOf(const ZrDbLinearDimension& dimension)
{
    return dimension.xLine1Point() + (dimension.xLine2Point() - dimension.xLine1Point()) / 2;
}

// Signed: above 0 on the side of normal × direction. For points (0,0) and (10,0), a line at y = -5
// gives -5.
double ZrDbLinearDimension::lineDistance() const
{
    return normal().crossProduct(direction()).dotProduct(dimLinePoint() - middleOf(*this));
}

Zorv::ErrorStatus ZrDbLinearDimension::setLineDistance(double distance)
{
    // The inverse of lineDistance(). The new point lies straight across from the middle, wherever
    // along the line the former one was.
    return setDimLinePoint(middleOf(*this) + normal().crossProduct(direction()) * distance);
}

ZrGeVector3d ZrDbAlignedDimension::direction() const
{
    const ZrGeVector3d way = xLine2Point() - xLine1Point();
    // Points that coincide give no direction, so the plane's own x direction stands in.
    return way.isZeroLength() ? normal().perpVector() : way.normal();
}

ZrGeVector3d ZrDbRotatedDimension::direction() const
{
    return normal().perpVector().rotateBy(rotation(), normal());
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

// None is needed where the arc ends on the measured line itself.
static std::optional<ZrGePoint3d> extensionStart(const ZrGePoint3d& start, const ZrGePoint3d& end,
                                                 const ZrGePoint3d& arcEnd)
{
    const ZrGeVector3d line = end - start;
    // The dot product isn't divided by the length, so the far end is at the length squared. On a
    // line from (0,0) to (10,0), an arc end at x = 15 gives 150 > 100 and starts at the end, x = 5
    // gives 50 and needs none, x = -2 starts at the start.
    const double place = line.dotProduct(arcEnd - start);
    if (place < 0)
        return start;
    return place > line.dotProduct(line) ? std::optional(end) : std::nullopt;
}

void ZrDb2LineAngularDimension::getFigure(DimensionFigure& figure) const
{
    const Angle angle = angleOf(*this);
    addArc(figure, *this, angle, arcPoint().distanceTo(angle.apex), xLine1End(), xLine2End());
    // Must follow addArc, which sets the ends and puts them in the order of the two lines.
    if (!zr::dataOf(this).isSize())
        figure.origins = {extensionStart(xLine1Start(), xLine1End(), figure.ends[0]),
                          extensionStart(xLine2Start(), xLine2End(), figure.ends[1])};
}

// Circles

double ZrDbRadialDimension::measurement() const
{
    return center().distanceTo(chordPoint());
}

// Lays the dimension line straight between two points, with the text on the side of normal ×
// direction.
static void setSpoke(DimensionFigure& figure, const ZrDbDimension& dimension, const ZrGePoint3d& from,
                     const ZrGePoint3d& to)
{
    const ZrGeVector3d normal = dimension.normal(), way = to - from;
    figure.ends = {from, to};
    figure.direction = way.isZeroLength() ? normal.perpVector() : way.normal();
    figure.away = normal.crossProduct(figure.direction);
    placeText(figure, dimension, 1);
}

void ZrDbRadialDimension::getFigure(DimensionFigure& figure) const
{
    setSpoke(figure, *this, center(), chordPoint());
    figure.centre = center();
    // ends[0] is the centre, and only the end on the circle gets an arrowhead.
    figure.hasArrowhead[0] = false;
}

double ZrDbDiametricDimension::measurement() const
{
    return farChordPoint().distanceTo(chordPoint());
}

void ZrDbDiametricDimension::getFigure(DimensionFigure& figure) const
{
    setSpoke(figure, *this, farChordPoint(), chordPoint());
    // The chord points lie opposite each other, so the centre is halfway between them.
    figure.centre = farChordPoint() + (chordPoint() - farChordPoint()) / 2;
}

double ZrDbArcDimension::measurement() const
{
    const ZrGePoint3d centre = centerPoint();
    // Radius times angle: a quarter turn at radius 10 tells 15.71. The radius comes from the
    // measured arc, while arcPoint only chooses the side and, in getFigure, how far out the
    // dimension's arc is drawn.
    return centre.distanceTo(xLine1Point()) *
           angleAround(centre, xLine1Point() - centre, xLine2Point() - centre, arcPoint() - centre, normal())
               .size;
}

void ZrDbArcDimension::getFigure(DimensionFigure& figure) const
{
    const ZrGePoint3d centre = centerPoint();
    addArc(figure, *this,
           angleAround(centre, xLine1Point() - centre, xLine2Point() - centre, arcPoint() - centre, normal()),
           centre.distanceTo(arcPoint()), xLine1Point(), xLine2Point());
}

// Ordinates

ZrGeVector3d ZrDbOrdinateDimension::direction() const
{
    const ZrGeVector3d x = normal().perpVector().rotateBy(zr::dataOf(this).horizontal, normal());
    // The x direction turned by the dimension's horizontal, or the y direction square to it. With
    // the origin at (2,1), the point (7,4) tells 5 along x and 3 along y.
    return isUsingXAxis() ? x : normal().crossProduct(x);
}

double ZrDbOrdinateDimension::measurement() const
{
    return std::abs((definingPoint() - origin()).dotProduct(direction()));
}

// The leader runs across what is measured.
void ZrDbOrdinateDimension::getFigure(DimensionFigure& figure) const
{
    const ZrGeVector3d axis = direction();
    // The factors change places so that across is the positive other axis in both cases: y for an
    // x ordinate, x for a y ordinate. isBehind then turns it towards the leader's end.
    const ZrGeVector3d across = isUsingXAxis() ? normal().crossProduct(axis) : axis.crossProduct(normal());
    const bool isBehind = across.dotProduct(leaderEndPoint() - definingPoint()) < 0;
    figure.ends = {definingPoint(), leaderEndPoint()};
    figure.hasArrowhead = {false, false};
    figure.direction = isBehind ? -across : across;
    figure.away = axis;
    placeText(figure, *this, 1);
}
