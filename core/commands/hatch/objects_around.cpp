/*
 * Finds what is displayed around an entity: the corners of its extents are projected into the
 * current viewport, and the rectangle about them selects the objects. Without a viewport or a
 * place in the current space there are none.
 */
#include "hatch/objects_around.h"

#include <optional>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbExtents.h"
#include "geometry/corners.h"
#include "regeneration/seen_parts.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

static ZrDbObjectIdArray unlessTooMany(ZrDbObjectIdArray objects)
{
    constexpr int most = 10'000;
    return objects.length() > most ? ZrDbObjectIdArray() : objects;
}

// An entity that belongs to another space or to a block fails here, as its coordinates say nothing
// about the current view.
static bool getPlace(const ZrDbEntity& entity, ZrDbExtents& extents)
{
    const ZrDbObjectId space = workingInPaperSpace() ? curDwg->paperSpaceId() : curDwg->modelSpaceId();
    return entity.ownerId() == space && entity.getGeomExtents(extents) == Zorv::eOk;
}

ZrDbObjectIdArray objectsAt(const ZrDbEntity& entity)
{
    ZrDbExtents extents;
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !getPlace(entity, extents))
        return {};
    // Empty at first, so that the rectangle starts at a real corner instead of stretching to the
    // origin.
    std::optional<DisplayRect> seen;
    for (const ZrGePoint3d& corner : zr::cornersOf(extents.minPoint(), extents.maxPoint())) {
        const ZrGePoint3d place = viewport->cvwtd(corner);
        const DisplayRect here{place.x, place.y, place.x, place.y};
        seen = seen ? seen->united(here) : here;
    }
    return unlessTooMany(objectsIn(*seen));
}
