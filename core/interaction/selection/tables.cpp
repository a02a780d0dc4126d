/*
 * Finds the table with a cell at a place, first by asking the picked entity and then by searching
 * what the viewport shows there.
 */
#include "selection/tables.h"

#include <ranges>

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbTable.h"
#include "regeneration/ReachingSheet.h"
#include "regeneration/shown_objects.h"
#include "runtime/ZrRxClass.h"
#include "selected/SSet.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

static bool hasCellAt(ZrDbObjectId object, const ZrGePoint3d& place)
{
    const ZrDbObjectPointer<ZrDbTable> table(object);
    ZrCell cell;
    return table && table->cellAt(place, cell);
}

ZrDbObjectId tableAt(const ZrGePoint3d& place, const ent_id& pick)
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || hasCellAt(pick.entity, place))
        return viewport ? pick.entity : ZrDbObjectId();
    const ZrGePoint3d seen = viewport->cvwtd(place);
    const ReachingSheet sheet({seen.x, seen.y, seen.x, seen.y});
    // Backwards, since what is shown last lies on top. The class is compared before hasCellAt
    // opens the object, which spares opening the others.
    for (ZrDbStub* const each : shownAround(*viewport, seen) | std::views::reverse)
        if (ZrDbObjectId(each).objectClass() == ZrDbTable::desc() && hasCellAt(each, place))
            return each;
    return {};
}
