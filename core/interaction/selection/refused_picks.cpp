#include "selection/refused_picks.h"

#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbMline.h"
#include "input/refusals.h"
#include "modeler/region.h"
#include "modeler/shaped_entity.h"
#include "selection/message_names.h"
#include "selection/ZrEntitySelector.h"
#include "selection/ZrQueryEntity.h"

void refuseEmptyPick(const EntityPick& pick)
{
    if (!pick.isRefused)
        refuseAnswer(Message::NothingPicked);
}

void preferCurve(EntityPick& pick)
{
    if (!pick.hasPlace)
        return;
    if (const ZrDbObjectPointer<ZrDbEntity> picked(pick.entry.entity);
        !dynamic_cast<const ZrDbShapedEntity*>(picked.object()) && !ZrDbHatch::cast(picked.object()))
        return;
    ZrQueryEntity query;
    constexpr int all = QueryFlag::AllUnderTheBox | QueryFlag::WithoutGroups;
    for (const ent_id& entry : query.DoPick(pick.point, all, RejectBit::ForReading))
        if (const ZrRxClass* const other = entry.entity.objectClass();
            other && other->isDerivedFrom(ZrDbCurve::desc())) {
            pick.entry = entry;
            return;
        }
}

FailureText unlessCompound(ZrDbObjectId picked, FailureText refusal)
{
    const ZrRxClass* const kind = picked.isNull() ? nullptr : picked.objectClass();
    if (kind && kind->isDerivedFrom(ZrDbBlockReference::desc()))
        return Message::IsABlock;
    if (kind && kind->isDerivedFrom(ZrDbRegion::desc()))
        return Message::IsARegion;
    return kind && kind->isDerivedFrom(ZrDbMline::desc()) ? Message::IsAMultiline : refusal;
}
