#include "transform/ScaleHelper.h"

#include "commands/exported_lookup.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "selection/SSet.h"

ScaleHelper::ScaleHelper(const SSet& objects)
{
    constexpr int firstWithReference = 4;
    if (zredGetCommandVersion() < firstWithReference)
        return;
    ZrDbExtents all;
    for (const ent_id& entry : objects)
        if (const ZrDbObjectPointer<ZrDbEntity> entity(entry.entity); entity)
            if (ZrDbExtents own; entity->getGeomExtents(own) == Zorv::eOk)
                all.grow(own);
    if (!all.isValid())
        return;
    const ZrGeVector3d size = all.maxPoint() - all.minPoint();
    if (const double longest = std::max({size.x, size.y, size.z}); longest > 0)
        m_reference = longest / 2;
}
