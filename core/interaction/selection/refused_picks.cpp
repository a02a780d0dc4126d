/*
 * Words the refusal of a pick that found nothing or an object of the wrong kind.
 */
#include "selection/refused_picks.h"

#include "database/external_references.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbMline.h"
#include "input/refusals.h"
#include "modeler/region.h"
#include "selection/message_names.h"
#include "selection/ZrEntitySelector.h"

void refuseEmptyPick(const EntityPick& pick)
{
    if (!pick.isRefused)
        refuseAnswer(Message::NothingPicked);
}

FailureText unlessCompound(ZrDbObjectId picked, FailureText refusal)
{
    // A null id has no class, so the caller's own refusal comes back.
    const ZrRxClass* const kind = picked.isNull() ? nullptr : picked.objectClass();
    // Attached drawings are block references too, so they are told apart in here.
    if (kind && kind->isDerivedFrom(ZrDbBlockReference::desc()))
        return zrdbIsAttachedDrawing(picked) ? Message::IsAttachedDrawing : Message::IsABlock;
    if (kind && kind->isDerivedFrom(ZrDbRegion::desc()))
        return Message::IsARegion;
    return kind && kind->isDerivedFrom(ZrDbMline::desc()) ? Message::IsAMultiline : refusal;
}
