#include "solids/seen_faces.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "modeler/surface.h"

std::optional<SeenFace> firstFace(const ZrGePoint3d& start, const ZrGeVector3d& way, FacesOf what)
{
    std::optional<SeenFace> first;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const ZrDbSpace* const space = kernel && curDwg ? zrdbSpaceOf(curDwg->currentSpaceId()) : nullptr;
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        const ZrDbObjectPointer<ZrDbEntity> entity{ZrDbObjectId(stub)};
        const bool counts = ZrDb3dSolid::cast(entity.object()) ||
                            (what == FacesOf::SurfacesToo && ZrDbSurface::cast(entity.object()));
        const auto* const owner = counts ? static_cast<const ZrDbShapedEntity*>(entity.object()) : nullptr;
        if (!owner || owner->isNull() || owner->visibility() != ZrDb::kVisible)
            continue;
        const std::vector<zr::RayHit> hits = kernel->rayHits(owner->shape(), start, way);
        if (!hits.empty() && (!first || hits.front().distance < first->hit.distance))
            first = {ZrDbObjectId(stub), hits.front()};
    }
    return first;
}
