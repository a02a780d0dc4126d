/*
 * Tells at which places, and in which directions, a new dimension can line up with an existing
 * one. trackingLinesOf picks the rule by the kind of dimension; an entry without a direction is a
 * bare place, and other kinds give an empty list.
 */
#include "snapping/private/DimTrackingLine.h"

#include "database/open_objects.h"
#include "database/ZrDbDimension.h"
#include "geometry/curves3d.h"

namespace
{
std::vector<DimTrackingLine> besideLength(const ZrDbLinearDimension& dimension)
{
    const double scale = dimension.dimscale() > 0 ? dimension.dimscale() : 1;
    const ZrGeVector3d along = dimension.direction();
    // The spacing of DIMDLI grows with the dimension's scale: 4 at scale 2 puts the neighbours 8
    // to either side of the dimension line.
    const ZrGeVector3d step = dimension.normal().crossProduct(along).normal() *
                              (std::get<double>(dimension.variable(L"DIMDLI")) * scale);
    const ZrGePoint3d place = dimension.dimLinePoint();
    return {{place + step, along}, {place - step, along}, {place, along}};
}

std::vector<DimTrackingLine> atText(const ZrDbDimension& dimension, const ZrGePoint3d& from,
                                    const ZrGePoint3d& chord)
{
    ZrGePoint3d place = dimension.textPosition();
    // A text that was moved off the line through the measured points is replaced by the place
    // where its horizontal meets that line.
    if (const ZrGeVector3d way = chord - from; !way.isZeroLength() && !way.isCodirectionalTo(place - from))
        ZrGeLine3d(from, way).intersectWith(ZrGeLine3d(place, ZrGeVector3d::kXAxis), place);
    return {{place, {}}};
}
} // namespace

std::vector<DimTrackingLine> trackingLinesOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbDimension> dimension(id);
    if (const auto* const length = ZrDbLinearDimension::cast(dimension))
        return besideLength(*length);
    if (const auto* const radius = ZrDbRadialDimension::cast(dimension))
        return atText(*radius, radius->center(), radius->chordPoint());
    if (const auto* const diameter = ZrDbDiametricDimension::cast(dimension))
        return atText(*diameter, diameter->farChordPoint(), diameter->chordPoint());
    return {};
}
