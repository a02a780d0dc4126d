#include "view/view_extents.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbSpace.h"
#include "selection/SSet.h"
#include "viewports/frozen_layers.h"
#include "viewports/ZrViewport.h"

namespace
{
void add(ZrDbExtents& all, const ZrDbEntity& entity)
{
    ZrDbExtents extents;
    if (entity.getGeomExtents(extents) == Zorv::eOk)
        all.grow(extents);
}
} // namespace

std::optional<DisplayRect> boxInView(const ZrDbExtents& extents)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !extents.isValid())
        return {};
    const ZrGePoint3d ends[] = {extents.minPoint(), extents.maxPoint()};
    DisplayRect box{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (int i = 0; i < 8; ++i) {
        const ZrGePoint3d corner = viewport->cvwtd({ends[i & 1].x, ends[i >> 1 & 1].y, ends[i >> 2].z});
        box = {std::min(box.xMin, corner.x), std::min(box.yMin, corner.y), std::max(box.xMax, corner.x),
               std::max(box.yMax, corner.y)};
    }
    return box;
}

std::optional<DisplayRect> extentsOfSpace()
{
    ZrDbQuickSpaceIterator walk;
    if (!curDwg || !walk.setSpace(workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId()))
        return {};
    ZrDbExtents all;
    FrozenLayers frozen;
    for (; walk.currentStub(); walk.nextStub())
        if (!frozen.hide(walk.currentStub()))
            if (const ZrDbEntity* const entity = walk.impEntity())
                add(all, *entity);
    return boxInView(all);
}

std::optional<DisplayRect> extentsOf(const SSet& objects)
{
    ZrDbExtents all;
    for (const ent_id& each : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(each.entity); entity)
            add(all, *entity);
    return boxInView(all);
}

DisplayRect limitsInView()
{
    const ZrDbHeader* const header = activeHeader();
    const ZrViewport* const viewport = GetCurVP();
    if (!header || !viewport)
        return {};
    const ZrGePoint3d& target = viewport->settings().view.target;
    return {header->limmin().x - target.x, header->limmin().y - target.y, header->limmax().x - target.x,
            header->limmax().y - target.y};
}
