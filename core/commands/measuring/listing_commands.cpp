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
#include "geometry/classic_vectors.h"
#include "selected/document_selections.h"
#include "selection/ZrEidSelHandler.h"
#include "throat/machine.h"

static void listEntity(ZrDbObjectId id)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (!entity)
        return;
    aprint(L"\n");
    entity->list();
}

void lst()
{
    constexpr int refused = RejectBit::OtherSpace | RejectBit::SheetViewport;
    if (ZrEidSelHandler().MakeEntitySelection(0, refused) < 1)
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

void vertexToArc(const double* start, const double* end, double bulge, double* center, double* radius,
                 double* startAngle, double* endAngle)
{
    constexpr double straight = 1e-6;
    if (std::fabs(bulge) < straight) {
        center[0] = center[1] = center[2] = 0;
        for (double* const value : {radius, startAngle, endAngle})
            if (value)
                *value = 0;
        return;
    }
    const double k = (1 / bulge - bulge) / 2;
    center[0] = ((start[0] + end[0]) - (end[1] - start[1]) * k) / 2;
    center[1] = ((start[1] + end[1]) + (end[0] - start[0]) * k) / 2;
    if (radius)
        *radius = std::hypot(start[0] - center[0], start[1] - center[1]);
    if (!startAngle)
        return;
    *startAngle = fixangle(std::atan2(start[1] - center[1], start[0] - center[0]));
    *endAngle = fixangle(std::atan2(end[1] - center[1], end[0] - center[0]));
    if (bulge < 0)
        std::swap(*startAngle, *endAngle);
}
