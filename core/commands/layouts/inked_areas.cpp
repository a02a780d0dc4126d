#include "layouts/inked_areas.h"

#include <algorithm>
#include <memory>
#include <ranges>

#include "database/open_objects.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbImage.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "geometry/area.h"
#include "hatch/compared_areas.h"

std::vector<ZrGePoint3d> placesAlong(const ZrDbEntity& object)
{
    constexpr int count = 5;
    double start = 0, end = 0;
    const auto* const curve = ZrDbCurve::cast(&object);
    std::vector<ZrGePoint3d> places;
    if (curve && curve->paramRange(start, end) == Zorv::eOk)
        for (int i = 0; i < count; ++i)
            if (ZrGePoint3d place;
                curve->pointAt(start + (end - start) * (i + 0.5) / count, place) == Zorv::eOk)
                places.push_back(place);
    if (!places.empty())
        return places;
    ZrDbExtents extents;
    std::ignore = object.getGeomExtents(extents);
    return {extents.minPoint() + (extents.maxPoint() - extents.minPoint()) / 2};
}

namespace
{
bool covers(const ZrDbPolyline& strip, const ZrGePoint3d& place)
{
    constexpr double blur = 1 + 1e-6; // the middle of a filled ring lies on its inner edge
    ZrGePoint3d closest;
    double at = 0, start = 0, end = 0;
    if (strip.getClosestPointTo(place, closest) != Zorv::eOk ||
        strip.getParamAtPoint(closest, at) != Zorv::eOk)
        return false;
    const unsigned segment = std::min(static_cast<unsigned>(at), strip.numVerts() - 1);
    std::ignore = strip.getWidthsAt(segment, start, end);
    return place.distanceTo(closest) <= (start + (end - start) * (at - segment)) / 2 * blur;
}
} // namespace

void InkedAreas::add(const ZrDbEntity& area, const ZrGeMatrix3d& toWorld, const Ink& ink)
{
    Area added{area.objectId(), toWorld, ink, {}, {}, ZrDbMText::cast(&area) != nullptr};
    if (added.id.isNull()) // a cell of a table: it is gone when what lies on it is drawn
        look(added, area);
    m_areas.push_back(std::move(added));
}

void InkedAreas::addPicturesIn(ZrDbObjectId space)
{
    if (!m_spaces.insert(space).second)
        return;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(space); walk.currentStub(); walk.nextStub())
        if (const ZrDbObjectId id(walk.currentStub());
            id.objectClass()->isDerivedFrom(ZrDbRasterImage::desc()))
            m_areas.insert(m_areas.begin(), {id, {}, {.own = {}, .isDark = true}, {}, {}, false});
}

void InkedAreas::look(Area& area, const ZrDbEntity& entity)
{
    area.covers = coveredBy(entity);
    if (entity.getGeomExtents(area.box) == Zorv::eOk)
        area.box.transformBy(area.toWorld);
}

InkedAreas::Covers InkedAreas::coveredBy(const ZrDbEntity& area)
{
    if (const auto* const hatch = ZrDbHatch::cast(&area)) {
        const auto filled = std::make_shared<const FilledPlaces>(filledPlacesOf(*hatch->impHatch()));
        return [filled, toPlane = hatch->impHatch()->toWorld().inverse()](const ZrGePoint3d& place) {
            const ZrGePoint3d inPlane = toPlane * place;
            return filled->holds({inPlane.x, inPlane.y});
        };
    }
    std::vector<ZrGePoint2d> corners;
    if (const auto* const solid = ZrDbFilledArea::cast(&area))
        for (const int i : {0, 1, 3, 2}) {
            ZrGePoint3d corner;
            std::ignore = solid->getVertexAt(i, corner);
            corners.emplace_back(corner.x, corner.y);
        }
    if (const auto* const text = ZrDbMText::cast(&area))
        for (const ZrGePoint3d& corner : text->cornersOfMask())
            corners.emplace_back(corner.x, corner.y);
    if (const auto* const picture = ZrDbImage::cast(&area)) {
        const auto& [origin, u, v] = picture->place();
        for (const ZrGePoint3d& corner : {origin, origin + u, origin + u + v, origin + v})
            corners.emplace_back(corner.x, corner.y);
    }
    if (!corners.empty())
        return [corners](const ZrGePoint3d& place) { return zr::contains(corners, {place.x, place.y}); };
    std::shared_ptr<const ZrDbPolyline> strip;
    if (const auto* const old = ZrDb2dPolyline::cast(&area))
        strip = old->drawnPolyline();
    else if (const auto* const polyline = ZrDbPolyline::cast(&area))
        strip.reset(ZrDbPolyline::cast(polyline->clone()));
    return [strip](const ZrGePoint3d& place) { return strip && covers(*strip, place); };
}

bool InkedAreas::isBelow(Area& area, const ZrGePoint3d& place)
{
    if (!area.covers) {
        if (const ZrDbObjectPointer<ZrDbEntity> entity(area.id); entity)
            look(area, *entity);
        else
            area.covers = [](const ZrGePoint3d&) { return false; };
    }
    const ZrGePoint3d &low = area.box.minPoint(), &high = area.box.maxPoint();
    return place.x >= low.x && place.x <= high.x && place.y >= low.y && place.y <= high.y &&
           area.covers(area.toWorld.inverse() * place);
}

std::optional<InkedAreas::Ink> InkedAreas::below(const ZrGePoint3d& place, ZrDbObjectId object)
{
    for (Area& area : m_areas | std::views::reverse) // the highest first
        if ((area.isMask || area.id.isNull() || area.id != object) && isBelow(area, place))
            return area.ink;
    return {};
}
