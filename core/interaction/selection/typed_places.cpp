#include "selection/typed_places.h"

#include "application/current_drawing.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbExtents.h"
#include "geometry/boxes.h"
#include "requests/meant_places.h"

Passes passesAt(const ZrDbEntity& entity, const LocalPoint& typed)
{
    constexpr double near = 1e-6;
    const ZrGePoint3d place = inWorld(typed);
    const ZrGeVector3d up = inWorld(localUp);
    const bool hasHeight = isHeightTyped();
    if (const ZrDbCurve* const curve = ZrDbCurve::cast(&entity)) {
        ZrGePoint3d closest;
        const auto status = hasHeight ? curve->getClosestPointTo(place, closest)
                                      : curve->getClosestPointTo(place, up, closest);
        const ZrGeVector3d way = closest - place;
        return status == Zorv::eOk && (hasHeight ? way : up.crossProduct(way)).length() <= near
                   ? Passes::There
                   : Passes::Beside;
    }
    ZrDbExtents extents;
    if (!hasHeight || entity.getGeomExtents(extents) != Zorv::eOk || !extents.isValid())
        return Passes::Unknown;
    ZrGeBoundBlock3d box = extents.box();
    return box.swell(near).contains(place) ? Passes::There : Passes::Beside;
}
