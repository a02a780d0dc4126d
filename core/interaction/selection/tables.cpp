#include "selection/tables.h"

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbTable.h"

static bool mayBeEdited(const ZrDbTable& table)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(table.layerId());
    return table.visibility() == ZrDb::kVisible && layer && !layer->isOff() && !layer->isFrozen() &&
           !layer->isLocked();
}

ZrDbObjectId tableAt(const ZrGePoint3d& point)
{
    const ZrDbSpace* const space = zrdbSpaceOf(workedSpaceId());
    for (ZrDbStub* id = space ? space->first(true) : nullptr; id; id = ZrDbSpace::next(id, true)) {
        if (ZrDbObjectId(id).objectClass() != ZrDbTable::desc())
            continue;
        ZrCell cell;
        if (const ZrDbObjectPointer<ZrDbTable> table(id);
            table && table->cellAt(point, cell) && mayBeEdited(*table))
            return id;
    }
    return {};
}
