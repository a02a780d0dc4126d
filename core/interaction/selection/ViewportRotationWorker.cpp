#include "selection/ViewportRotationWorker.h"

#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbViewport.h"
#include "regeneration/append.h"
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
} // namespace

ViewportRotationWorker::ViewportRotationWorker(const SSet& objects) : m_objects(objects)
{
    for (const ent_id& each : objects)
        if (const ZrDbObjectId outline = outlineOf(each.entity); !outline.isNull())
            m_objects.add(outline);
}

int ViewportRotationWorker::docallback(ZrDbObjectId, ZrDbEntity* entity) const
{
    if (ZrDbViewport::cast(entity))
        m_changed.append(entity->objectId());
    return 0;
}

ViewportRotationWorker::~ViewportRotationWorker()
{
    for (const ZrDbObjectId id : m_changed) {
        clipViewport(id, outlineOf(id)); // which may be wider now
        dropNeedlessOutline(id);
    }
}
