#include "modules/references/clipped_objects.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbSpatialFilter.h"
#include "display/display_queue.h"
#include "gi/ZrGiClipBoundary.h"
#include "selected/document_selections.h"
#include "selection/ZrQueryEntity.h"
#include "viewports/ZrViewport.h"

bool HatchCmd::getClipBoundaryVertices(const ZrDbBlockReference* reference,
                                       std::vector<ZrGePoint3d>& vertices)
{
    const ZrGiClipBoundary* const clip = reference ? getClipBoundaryFromBlockReference(reference) : nullptr;
    if (!clip)
        return false;
    const ZrGeMatrix3d toWorld = reference->blockTransform() * clip->toBlock * clip->toPlane.inverse();
    for (const ZrGePoint2d& corner : clip->corners())
        vertices.push_back(inLocal(toWorld * ZrGePoint3d(corner.x, corner.y, 0)));
    return true;
}

bool HatchCmd::ssGetEntsWinPolygon(const std::vector<ZrGePoint3d>& points)
{
    if (points.size() < 3 || !GetCurVP())
        return false;
    std::vector<ZrGePoint2d> seen;
    for (const ZrGePoint3d& point : points) {
        const ZrGePoint3d place = GetCurVP()->cvltd(point);
        seen.emplace_back(place.x, place.y);
    }
    generateQueuedGraphics(true);
    ZrQueryEntity query;
    documentSelections()->previous = query.DoWPolygon(seen, 0, 0);
    return true;
}

std::size_t HatchCmd::vertexFromGeom(std::vector<ZrGePoint3d>& vertices, const ZrGePoint3d& point)
{
    ZrGeTol tolerance;
    tolerance.setEqualPoint(1e-6);
    const auto known = std::ranges::find_if(
        vertices, [&](const ZrGePoint3d& vertex) { return vertex.isEqualTo(point, tolerance); });
    const auto number = static_cast<std::size_t>(known - vertices.begin());
    if (known == vertices.end())
        vertices.push_back(point);
    return number;
}

void removeClippedEntities(const ZrDbBlockReference* reference, ZrDbObjectIdArray& entities)
{
    std::vector<ZrGePoint3d> outline;
    if (!HatchCmd::getClipBoundaryVertices(reference, outline) || !HatchCmd::ssGetEntsWinPolygon(outline))
        return;
    const SSet& inside = documentSelections()->previous;
    ZrDbObjectIdArray kept;
    for (const ZrDbObjectId id : entities)
        if (inside.find(id) >= 0)
            kept.append(id);
        else if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
    entities = kept;
}
