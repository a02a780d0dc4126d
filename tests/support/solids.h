// What solids measure, in the order in which they were drawn.
#pragma once

#include <cmath>
#include <vector>

#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "modeler/shape_kernel.h"
#include "modeler/solid.h"

// Applies `measure` to each solid in model space and skips other entities. A solid is held open
// only for its own turn, so a result must not point into it.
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
// Rounded to six decimals, so that tests can compare with ==. A solid whose properties can't be
// had gives NAN and keeps its place in the list.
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

inline std::vector<std::size_t> faceCountsOf(const ZrDbDatabase* database)
{
    return measuredSolids(database,
                          [](const ZrDb3dSolid& solid) { return solid.shape()->tables().faces.size(); });
}

// What the triangles shut in of which printers and shaded views make the solid. Somewhat less than its
// volume.
inline double onlyCutVolumeOf(const ZrDbDatabase* database, double fineness = 1000)
{
    const auto volumes = measuredSolids(database, [fineness](const ZrDb3dSolid& solid) {
        // The fineness is relative to the diagonal of the box: a diagonal of 50 with a fineness of
        // 1000 hands 0.05 to the kernel.
        const double size = (solid.shape()->box().maxPoint() - solid.shape()->box().minPoint()).length();
        double volume = 0;
        for (const zr::Facets::Face& face : zr::shapeKernel()->facets(solid.shape(), size / fineness).faces)
            for (std::size_t i = 0; i + 2 < face.triangles.size(); i += 3) {
                const auto corner = [&](std::size_t number) {
                    return face.points[static_cast<std::size_t>(face.triangles[i + number])].asVector();
                };
                // The signed volume of the tetrahedron between the origin and the triangle:
                // corners at 1,0,0, 0,1,0 and 0,0,1 give 1/6. Triangles that face the origin
                // subtract, so the sum is the volume shut in wherever the solid lies, provided
                // that the triangles are wound alike and leave no gap.
                volume += corner(0).dotProduct(corner(1).crossProduct(corner(2))) / 6;
            }
        return volume;
    });
    return volumes.size() == 1 ? volumes.front() : NAN;
}
