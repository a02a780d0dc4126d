#include "transform/out_of_sight.h"

#include "application/alerts.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "selected/SSet.h"
#include "transform/message_names.h"
#include "window/view_extents.h"

static bool mayBeSeen(ZrDbObjectId id, const ZrGeMatrix3d& change)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents extents;
    if (!entity || entity->getGeomExtents(extents) != Zorv::eOk)
        return true; // who knows
    extents.transformBy(change);
    const std::optional<DisplayRect> box = boxInView(extents);
    return !box || isInWindow(*box);
}

void tellIfOutOfSight(const SSet& objects, const ZrGeMatrix3d& toCopies)
{
    if (!muttering() || objects.is_empty())
        return;
    for (const ent_id& each : objects)
        if (mayBeSeen(each.entity, toCopies))
            return;
    say(Message::OutOfSight);
}

void tellIfOutOfSight(ZrDbObjectId placed)
{
    if (muttering() && !mayBeSeen(placed, {}))
        say(Message::OutOfSight);
}

void tellIfDrawnOutOfSight(ZrDbObjectId drawn)
{
    struct Told {
        bool isTold = false;
    };
    bool& isTold = GetDocGlobals()->part<Told>().isTold;
    const bool isSeen = mayBeSeen(drawn, {});
    if (!isSeen && !isTold && muttering())
        say(Message::OutOfSight);
    isTold = !isSeen;
}
