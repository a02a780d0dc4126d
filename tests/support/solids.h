// What solids measure, in the order in which they were drawn.
#pragma once

#include <cmath>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "modeler/solid.h"

template <class Measure> auto measuredSolids(const ZrDbDatabase* database, const Measure& measure)
{
    std::vector<decltype(measure(std::declval<const ZrDb3dSolid&>()))> all;
    const ZrDbSpace* const space = zrdbSpaceOf(database->modelSpaceId());
    for (ZrDbStub* stub = space->first(); stub; stub = ZrDbSpace::next(stub)) {
        const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(stub)};
        if (const ZrDb3dSolid* const solid = ZrDb3dSolid::cast(entity))
            all.push_back(measure(*solid));
    }
    return all;
}

using Volumes = std::vector<double>;
inline Volumes volumesOf(const ZrDbDatabase* database)
{
    return measuredSolids(database, [](const ZrDb3dSolid& solid) {
        zr::MassProperties properties;
        return solid.getMassProp(properties) == Zorv::eOk ? std::round(properties.volume * 1e6) / 1e6 : NAN;
    });
}

// No number: there is none, or several.
inline double onlyVolumeOf(const ZrDbDatabase* database)
{
    const Volumes volumes = volumesOf(database);
    return volumes.size() == 1 ? volumes.front() : NAN;
}
