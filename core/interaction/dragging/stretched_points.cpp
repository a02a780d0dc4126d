/*
 * Moves one selected object by a stretch: the stretch points inside a crossing outline move by the
 * matrix's translation, and an object picked in another way goes to takeWhole. With no point
 * inside, it stays as it is.
 */
#include "database/ZrDbEntity.h"
#include "dragging/TransformDrag.h"
#include "geometry/area.h"
#include "selection/picking_record.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

void stretchSelectedPoints(ZrDbEntity& object, const ent_id& entry, const ZrGeMatrix3d& matrix)
{
    const Selector* pick = entry.selector.get();
    if (pick && pick->type() == Selector::Nested)
        pick = pick->leaf.pick.get();
    const bool isCrossing = pick && pick->type() == Selector::Crossing;
    const ZrViewport* const viewport = isCrossing ? findvport(pick->viewport) : nullptr;
    if (!viewport)
        return takeWhole(object, entry, matrix);
    ZrArray<ZrGePoint3d> points;
    ZrArray<int> inside;
    object.getStretchPoints(points);
    for (int i = 0; i < points.length(); ++i) {
        // The outline is compared in the coordinates of its viewport; only x and y count, so depth
        // plays no part.
        const ZrGePoint3d seen = viewport->cvwtd(points[i]);
        if (zr::contains(pick->outline, {seen.x, seen.y}))
            inside.append(i);
    }
    if (inside.isEmpty())
        return;
    if (inside.length() == points.length())
        takeWhole(object, entry, matrix);
    else
        object.moveStretchPointsAt(inside, matrix.translation());
}
