/*
 * Rejects a null document or service as a bad argument; otherwise registering isn't applicable and
 * removing succeeds, since no service is kept.
 */
#include "input/application_grips.h"

Zorv::ErrorStatus zredRegisterGripService(ZrApDocument* document, ZrEdAppGripService* service)
{
    return document && service ? Zorv::eNotApplicable : Zorv::eBadArgument;
}

Zorv::ErrorStatus zredRemoveGripService(ZrApDocument* document, ZrEdAppGripService* service)
{
    return document && service ? Zorv::eOk : Zorv::eBadArgument;
}

const ZrDbEntity* zredGetOriginalDragEntity()
{
    return nullptr;
}
