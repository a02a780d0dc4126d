/*
 * Adds the outlines of viewports to the set that is about to change, notes the viewports that come
 * through docallback, and fits them to their outlines on destruction. The worker must therefore
 * live until the update is over.
 */
#include "selection/ViewportRotationWorker.h"

#include "database/open_objects.h"
#include "database/viewport_border.h"
#include "database/ZrDbViewport.h"
#include "viewports/viewport_outlines.h"

static ZrDbObjectId outlineOf(ZrDbObjectId id)
{
    return zr::outlineOfView(ZrDbObjectPointer<ZrDbViewport>(id).object());
}

ViewportRotationWorker::ViewportRotationWorker(const SSet& objects) : m_objects(objects)
{
    // Walks the argument, not m_objects, which grows in the loop.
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
    // Waits until here since an outline is in the set itself and may be changed after its
    // viewport.
    for (const ZrDbObjectId id : m_changed) {
        clipViewport(id, outlineOf(id)); // which may be wider now
        dropNeedlessOutline(id);
    }
}
