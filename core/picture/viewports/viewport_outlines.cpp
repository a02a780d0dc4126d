#include "viewports/viewport_outlines.h"

#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbViewport.h"
#include "viewports/tile_sets.h"

std::optional<TileArea> areaOf(ZrDbObjectId outline)
{
    const ZrDbObjectPointer<ZrDbEntity> object(outline);
    ZrDbExtents extents;
    if (!object || object->getGeomExtents(extents) != Zorv::eOk)
        return {};
    const TileArea area{extents.minPoint().x, extents.minPoint().y, extents.maxPoint().x,
                        extents.maxPoint().y};
    return area.width() > 0 && area.height() > 0 ? std::optional(area) : std::nullopt;
}

void keepScale(ZrDbViewport& viewport, const ZrGePoint3d& centreBefore, double heightBefore)
{
    if (!(heightBefore > 0))
        return;
    const double scale = viewport.viewHeight() / heightBefore;
    const ZrGeVector3d way = (viewport.centerPoint() - centreBefore) * scale;
    viewport.setViewHeight(viewport.height() * scale);
    viewport.setViewCenterPoint(viewport.perspectiveEnabled()
                                    ? ZrGePoint2d()
                                    : viewport.viewCenterPoint() + ZrGeVector2d(way.x, way.y));
}

void clipViewport(ZrDbObjectId id, ZrDbObjectId outline)
{
    const auto area = areaOf(outline);
    const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite);
    if (!area || !viewport || viewport->setNonRectClipEntityId(outline) != Zorv::eOk)
        return;
    const ZrGePoint3d centre = viewport->centerPoint();
    const double height = viewport->height();
    viewport->setCenterPoint({(area->x0 + area->x1) / 2, (area->y0 + area->y1) / 2, 0});
    viewport->setWidth(area->width());
    viewport->setHeight(area->height());
    keepScale(*viewport, centre, height);
    viewport->setNonRectClipOn();
}
