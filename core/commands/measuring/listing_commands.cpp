/*
 * Lets objects write their own description on the command line, one after another. Each walk is
 * enclosed by more(true) and more(false), and between two objects it asks whether the user wants
 * to break off.
 */
#include "measuring/listing_commands.h"

#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbSpace.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/machine.h"

static void listEntity(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    // Objects that don't open are passed over.
    if (!entity)
        return;
    aprint(L"\n");
    entity->list();
}

void lst()
{
    // Leaves before more(true), so there is nothing to switch back.
    if (ZrEidSelHandler().MakeEntitySelection(0, RejectBit::ForReading) < 1)
        return;
    more(true);
    for (const ent_id& entry : documentSelections()->previous) {
        if (usrbrk())
            break;
        listEntity(entry.entity);
    }
    more(false);
}

void listBlockTableRecord(ZrDbObjectId block)
{
    const ZrDbSpace* const space = zrdbSpaceOf(block);
    more(true);
    // Without a space the loop has nothing to do, but more(false) still follows.
    for (ZrDbStub* entity = space ? space->first(true) : nullptr; entity && !usrbrk();
         entity = ZrDbSpace::next(entity, true))
        listEntity(entity);
    more(false);
}

void dblist()
{
    if (!curDwg)
        return;
    listBlockTableRecord(curDwg->modelSpaceId());
    listBlockTableRecord(curDwg->paperSpaceId());
}
