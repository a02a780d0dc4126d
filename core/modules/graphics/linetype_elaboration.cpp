/*
 * Registers one callback in a shared slot and passes on a shared switch for the figures of
 * linetypes. A second callback is refused until the first is removed with its own pointer.
 */
#include "modules/graphics/linetype_elaboration.h"

#include "regeneration/screen_requests.h"
#include "runtime/status.h"

int zredAddLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback)
{
    if (linetypeElaboration())
        return Zorv::eBadArgument;
    linetypeElaboration() = callback;
    return Zorv::eOk;
}

int zredRemoveLinetypeElaborationCallback(ZrEdLinetypeElaborationCallback* callback)
{
    // The test for an empty slot comes first, since a null argument would otherwise equal it and
    // count as removed.
    if (!linetypeElaboration() || linetypeElaboration() != callback)
        return Zorv::eBadArgument;
    linetypeElaboration() = nullptr;
    return Zorv::eOk;
}

ZrEdLinetypeElaborationCallback* getLinetypeElaborationCallbackPtr()
{
    return linetypeElaboration();
}

void zredSetDrawComplexShape(bool on)
{
    drawsLinetypeFigures() = on;
}

bool zredGetDrawComplexShape()
{
    return drawsLinetypeFigures();
}
