#include "solids/seen_faces.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "modeler/solid.h"

std::optional<SeenFace> firstFace(const ZrGePoint3d& start, const ZrGeVector3d& way)
{
    std::optional<SeenFace> first;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const ZrDbSpace* const space = kernel && curDwg ? zrdbSpaceOf(curDwg->currentSpaceId()) : nullptr;
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        const ZrDbObjectPointer<ZrDb3dSolid> solid{ZrDbObjectId(stub)};
        if (!solid || solid->isNull() || solid->visibility() != ZrDb::kVisible)
            continue;
        const std::vector<zr::RayHit> hits = kernel->rayHits(solid->shape(), start, way);
        if (!hits.empty() && (!first || hits.front().distance < first->hit.distance))
            first = {ZrDbObjectId(stub), hits.front()};
    }
    return first;
}
