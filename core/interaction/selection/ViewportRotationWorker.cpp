#include "selection/ViewportRotationWorker.h"

#include <cmath>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbViewport.h"
#include "regeneration/append.h"
#include "variables/system_variables.h"
#include "viewports/viewport_outlines.h"

namespace
{
constexpr unsigned corners = 4;

// What an upright viewport can show by itself.
bool isUprightRectangle(const ZrDbPolyline& outline)
{
    constexpr double tolerance = 1e-6;
    if (outline.numVerts() != corners)
        return false;
    ZrGePoint2d points[corners];
    for (unsigned i = 0; i < corners; ++i) {
        double bulge = 0;
        outline.getPointAt(i, points[i]);
        outline.getBulgeAt(i, bulge);
        if (bulge != 0)
            return false;
    }
    const auto isSame = [](double a, double b) { return std::abs(a - b) < tolerance; };
    for (const unsigned first : {0U, 1U}) {
        const ZrGePoint2d &a = points[first], &b = points[first + 1], &c = points[first + 2],
                          &d = points[(first + 3) % corners];
        if (isSame(a.y, b.y) && isSame(b.x, c.x) && isSame(c.y, d.y) && isSame(d.x, a.x))
            return true;
    }
    return false;
}

void makeOutline(ZrDbObjectId id)
{
    std::unique_ptr<ZrDbEntity> border;
    if (const ZrDbObjectPointer<ZrDbViewport> viewport(id); viewport && !viewport->isNonRectClipOn())
        border = borderOf(*viewport);
    ZrDbEntity* const outline = border.release();
    if (outline && apndrZrDbEntity(outline, true) == 0)
        clipViewport(id, outline->objectId());
}

ZrDbObjectId outlineOf(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbViewport> viewport(id);
    return viewport && viewport->isNonRectClipOn() ? viewport->nonRectClipEntityId() : ZrDbObjectId();
}

void dropNeedlessOutline(ZrDbObjectId id)
{
    const ZrDbObjectId outline = outlineOf(id);
    {
        const ZrDbObjectPointer<ZrDbPolyline> border(outline);
        if (!border || !isUprightRectangle(*border))
            return;
    }
    if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport) {
        viewport->setNonRectClipOff();
        viewport->setNonRectClipEntityId({});
    }
    delent(outline);
}

// What it shows turns round the middle of the view, as seen from there.
void turnView(ZrDbViewport& viewport, double angle)
{
    const ZrGePoint2d centre = viewport.viewCenterPoint();
    const double cosine = std::cos(angle), sine = std::sin(angle);
    viewport.setViewTwist(viewport.viewTwist() + angle);
    viewport.setViewCenterPoint({centre.x * cosine - centre.y * sine, centre.x * sine + centre.y * cosine});
}
} // namespace

std::unique_ptr<ZrDbEntity> borderOf(const ZrDbViewport& viewport)
{
    const ZrGePoint3d middle = viewport.centerPoint();
    const double x = viewport.width() / 2, y = viewport.height() / 2;
    auto border = std::make_unique<ZrDbPolyline>(corners);
    border->setDatabaseDefaults(curDwg);
    border->setLayer(viewport.layerId());
    border->setColor(viewport.color());
    const ZrGePoint2d points[] = {{middle.x - x, middle.y - y},
                                  {middle.x + x, middle.y - y},
                                  {middle.x + x, middle.y + y},
                                  {middle.x - x, middle.y + y}};
    for (unsigned i = 0; i < corners; ++i)
        border->addVertexAt(i, points[i]);
    border->setClosed(true);
    return border;
}

ViewportRotationWorker::ViewportRotationWorker(const SSet& objects) : m_objects(objects)
{
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(each.entity); viewport)
            m_viewports.append(each.entity);
    for (const ZrDbObjectId id : m_viewports) {
        makeOutline(id);
        m_objects.add(outlineOf(id));
    }
}

int ViewportRotationWorker::docallback(ZrDbObjectId, ZrDbEntity* entity) const
{
    if (ZrDbViewport::cast(entity))
        m_changed.append(entity->objectId());
    return 0;
}

void ViewportRotationWorker::rotateViewports(double angle) const
{
    const bool turnsViews = getSysVarInt(L"VPROTATEASSOC");
    for (const ZrDbObjectId id : m_changed) {
        if (const ZrDbObjectPointer<ZrDbViewport> viewport(id, ZrDb::kForWrite); viewport && turnsViews)
            turnView(*viewport, angle);
        clipViewport(id, outlineOf(id)); // which may be wider now
    }
}

ViewportRotationWorker::~ViewportRotationWorker()
{
    for (const ZrDbObjectId id : m_viewports)
        dropNeedlessOutline(id);
    for (const ZrDbObjectId id : m_changed)
        dropNeedlessOutline(id);
}
