#include "modules/references/clipped_objects.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/local_points.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbSpatialFilter.h"
#include "display/display_queue.h"
#include "geometry/area.h"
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
        vertices.push_back(LocalPoint::fromWorld(toWorld * ZrGePoint3d(corner.x, corner.y, 0)).numbers());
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

bool isInvertedClip(const ZrDbSpatialFilter* clip)
{
    return clip && clip->boundary().isInverted;
}

void setInvertedClip(ZrDbSpatialFilter* clip, bool inverted)
{
    if (!clip)
        return;
    ZrGiClipBoundary boundary = clip->boundary();
    boundary.isInverted = inverted;
    clip->setBoundary(boundary);
}

// The box and the outline are one line: straight across from its left side to the leftmost corner of the
// outline, around that the other way, and back.
Zorv::ErrorStatus decomposeInvertedClip(ZrDbSpatialFilter* clip, ZrDbObjectId id)
{
    constexpr double margin = 0.05, leastMargin = 1e-4;
    const ZrDbObjectPointer<ZrDbBlockReference> reference(id);
    ZrDbExtents box;
    if (!clip || !reference)
        return Zorv::eBadArgument;
    if (const Zorv::ErrorStatus status = reference->getGeomExtents(box); status != Zorv::eOk)
        return status;
    ZrGiClipBoundary boundary = clip->boundary();
    box.transformBy(boundary.toPlane * (reference->blockTransform() * boundary.toBlock).inverse());
    std::vector<ZrGePoint2d> hidden = boundary.corners();
    for (const ZrGePoint2d& corner : hidden)
        box.grow({corner.x, corner.y, box.minPoint().z});
    const ZrGeVector3d size = box.maxPoint() - box.minPoint();
    const double aside = std::max(margin * size.x, leastMargin),
                 above = std::max(margin * size.y, leastMargin);
    const double left = box.minPoint().x - aside, right = box.maxPoint().x + aside;
    const double low = box.minPoint().y - above, high = box.maxPoint().y + above;

    if (zr::signedArea(hidden) > 0)
        std::ranges::reverse(hidden);
    std::ranges::rotate(hidden, std::ranges::min_element(hidden, {}, &ZrGePoint2d::x));
    const ZrGePoint2d begin(left, hidden.front().y);
    boundary.points = {begin, {left, low}, {right, low}, {right, high}, {left, high}, begin};
    boundary.points.insert(boundary.points.end(), hidden.begin(), hidden.end());
    boundary.points.push_back(hidden.front());
    boundary.isInverted = false;
    return clip->setBoundary(boundary);
}

void removeClippedEntities(const ZrDbBlockReference* reference, ZrDbObjectIdArray& entities)
{
    std::vector<ZrGePoint3d> outline;
    if (!HatchCmd::getClipBoundaryVertices(reference, outline) || !HatchCmd::ssGetEntsWinPolygon(outline))
        return;
    const SSet& inside = documentSelections()->previous;
    const bool hidesInside = getClipBoundaryFromBlockReference(reference)->isInverted;
    ZrDbObjectIdArray kept;
    for (const ZrDbObjectId id : entities)
        if ((inside.find(id) >= 0) != hidesInside)
            kept.append(id);
        else if (const ZrDbObjectPointer<ZrDbEntity> entity(id, ZrDb::kForWrite); entity)
            entity->erase();
    entities = kept;
}
