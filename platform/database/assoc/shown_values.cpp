// Values of constraints in the drawing.
#include "database/assoc/constraint_group.h"
#include "database/open_objects.h"
#include "database/ZrDbDimension.h"

namespace zr
{

namespace
{
using Point = ZrGePoint3d;

// A getter and its setter, so that moveTo can treat the points of different dimension classes
// alike.
template <class Dimension> struct DimensionPoint {
    Point (Dimension::*get)() const;
    Zorv::ErrorStatus (Dimension::*set)(const Point& point);
};

// False: it isn't of that kind, or lies there already.
template <class Dimension, std::size_t count>
bool moveTo(ZrDbDimension& dimension, const DimensionPoint<Dimension> (&places)[count],
            const std::vector<Point>& points)
{
    auto* const own = Dimension::cast(&dimension);
    bool hasMoved = false;
    // For another kind of dimension `own` is null and nothing happens. If there are fewer points
    // than places, the rest stay.
    for (std::size_t i = 0; own && i < std::min(count, points.size()); ++i) {
        const auto& place = places[i];
        // Points that are already there aren't set again, so an unchanged dimension isn't written
        // to.
        if (!(own->*place.get)().isEqualTo(points[i]))
            hasMoved |= (own->*place.set)(points[i]) == Zorv::eOk;
    }
    return hasMoved;
}

constexpr DimensionPoint<ZrDbLinearDimension> ofLength[] = {
    {&ZrDbLinearDimension::xLine1Point, &ZrDbLinearDimension::setXLine1Point},
    {&ZrDbLinearDimension::xLine2Point, &ZrDbLinearDimension::setXLine2Point}};
// Start and end of the first line, then of the second: the order in which measuredPoints lists the
// points of an angle.
constexpr DimensionPoint<ZrDb2LineAngularDimension> ofAngle[] = {
    {&ZrDb2LineAngularDimension::xLine1Start, &ZrDb2LineAngularDimension::setXLine1Start},
    {&ZrDb2LineAngularDimension::xLine1End, &ZrDb2LineAngularDimension::setXLine1End},
    {&ZrDb2LineAngularDimension::xLine2Start, &ZrDb2LineAngularDimension::setXLine2Start},
    {&ZrDb2LineAngularDimension::xLine2End, &ZrDb2LineAngularDimension::setXLine2End}};
constexpr DimensionPoint<ZrDbRadialDimension> ofRadius[] = {
    {&ZrDbRadialDimension::center, &ZrDbRadialDimension::setCenter},
    {&ZrDbRadialDimension::chordPoint, &ZrDbRadialDimension::setChordPoint}};
} // namespace

void showValue(ZrDbDimension& dimension, const std::vector<Point>& points, const ZrString& text,
               LineOfDimension line)
{
    auto* const length = ZrDbLinearDimension::cast(&dimension);
    // Has to be read before the points move, to be put back afterwards.
    const double distance = length ? length->lineDistance() : 0;
    // moveTo answers true only if the cast to a linear dimension worked, so `length` isn't null
    // here.
    if (moveTo(dimension, ofLength, points) && line == LineOfDimension::KeepsDistance)
        length->setLineDistance(distance);
    // Kinds that don't fit are passed over within moveTo, so nothing needs to be asked first.
    moveTo(dimension, ofAngle, points);
    moveTo(dimension, ofRadius, points);
    if (dimension.dimensionText() != text)
        dimension.setDimensionText(text);
}

void eraseValue(const ZrDbAssocConstraint& constraint)
{
    // A constraint without a dimension keeps its variable too.
    if (constraint.dimension.isNull())
        return;
    ZrDbEntity* dimension = nullptr;
    if (zrdbForceOpenObjectOnLockedLayer(dimension, constraint.dimension) == Zorv::eOk) {
        dimension->erase();
        dimension->close();
    }
    ZrDbObjectIdArray readers;
    const ZrDbObjectPointer<ZrDbAssocAction> variable(constraint.variable, ZrDb::kForWrite);
    ZrDbAssocDependency::getDependenciesOnObject(variable, true, true, readers);
    // Other expressions may still use the variable; it goes only when nothing depends on it any
    // more.
    if (variable && readers.isEmpty())
        variable->erase();
}

} // namespace zr
