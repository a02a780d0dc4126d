#include "solids/creation_geometry.h"

#include <cstdlib>

#include "commandloop/machine.h"
#include "database/open_objects.h"
#include "modeler/surface.h"
#include "variables/system_variables.h"

namespace
{
// On a locked layer it stays.
void erase(ZrDbObjectId id)
{
    if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
        entity->erase();
}

// Surfaces may follow what they were made of. The skin of a solid is no longer it.
bool isStillNeeded(const CreationGeometry::Used& each)
{
    const ZrRxClass *const source = each.source.objectClass(), *const made = each.made.objectClass();
    return made && made->isDerivedFrom(ZrDbSurface::desc()) &&
           !(source && source->isDerivedFrom(ZrDb3dSolid::desc()));
}
} // namespace

void deleteCreationGeometry(CreationGeometry geometry)
{
    enum { Profiles = 1, PathsToo = 2, OfSolidsOnly = 3 };
    const int setting = getSysVarInt(L"DELOBJ", OfSolidsOnly), scope = std::abs(setting);
    if (scope == OfSolidsOnly)
        std::erase_if(geometry.profiles, isStillNeeded);
    if (scope < Profiles || geometry.profiles.empty())
        return;
    bool isErased = true;
    if (setting < 0 && zredDelObjPrompt(isErased) != 0) {
        for (const CreationGeometry::Used& each : geometry.profiles)
            erase(each.made);
        return;
    }
    if (!isErased)
        return;
    for (const CreationGeometry::Used& each : geometry.profiles)
        erase(each.source);
    for (const ZrDbObjectId path : scope >= PathsToo ? geometry.paths : std::vector<ZrDbObjectId>())
        erase(path);
}
