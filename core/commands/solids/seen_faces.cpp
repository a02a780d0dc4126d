#include "solids/seen_faces.h"

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "modeler/surface.h"

bool hasFaces(ZrDbObjectId id, FacesOf what)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDb3dSolid::desc()) ||
                    (what == FacesOf::SurfacesToo && kind->isDerivedFrom(ZrDbSurface::desc())));
}

static bool isShown(const ZrDbEntity& entity)
{
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    return entity.visibility() == ZrDb::kVisible && !(layer && (layer->isOff() || layer->isFrozen()));
}

std::optional<SeenFace> firstFaceOf(const std::vector<ZrDbObjectId>& objects, const ZrGePoint3d& start,
                                    const ZrGeVector3d& way)
{
    std::optional<SeenFace> first;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    for (const ZrDbObjectId id : kernel ? objects : std::vector<ZrDbObjectId>()) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const auto* const owner = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
        if (!owner || owner->isNull() || !isShown(*owner))
            continue;
        const std::vector<zr::RayHit> hits = kernel->rayHits(owner->shape(), start, way);
        if (!hits.empty() && (!first || hits.front().distance < first->hit.distance))
            first = {id, hits.front()};
    }
    return first;
}

std::optional<SeenFace> firstFace(const ZrGePoint3d& start, const ZrGeVector3d& way, FacesOf what)
{
    std::vector<ZrDbObjectId> objects;
    const ZrDbSpace* const space = zrdbSpaceOf(workedSpaceId());
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        if (const ZrDbObjectId id(stub); hasFaces(id, what))
            objects.push_back(id);
    }
    return firstFaceOf(objects, start, way);
}
