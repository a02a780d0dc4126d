#include "solids/areas.h"

#include "database/ZrDbCurve.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbSolid.h"
#include "geometry/curves3d.h"

std::unique_ptr<ZrDbRegion> areaWithin(const std::vector<const ZrDbEntity*>& curves)
{
    std::vector<std::unique_ptr<ZrDbRegion>> regions;
    const bool isOne = ZrDbRegion::createFromCurves(curves, regions) == Zorv::eOk && regions.size() == 1;
    return isOne ? std::move(regions.front()) : nullptr;
}

static std::unique_ptr<ZrDbRegion> areaOfFace(const ZrDbEntity& face)
{
    std::vector<std::unique_ptr<ZrGeCurve3d>> edges;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (!kernel || face.getEdges(edges) != Zorv::eOk)
        return nullptr;
    zr::Curves outline;
    for (const auto& edge : edges)
        outline.push_back(edge.get());
    const std::vector<zr::SharedShape> areas = kernel->areas(outline);
    auto region = std::make_unique<ZrDbRegion>();
    return areas.size() == 1 && region->setShape(areas.front()) == Zorv::eOk ? std::move(region) : nullptr;
}

std::unique_ptr<ZrDbRegion> areaOf(const ZrDbEntity& entity)
{
    if (const ZrDbRegion* const region = ZrDbRegion::cast(&entity); region && !region->isNull()) {
        auto copy = std::make_unique<ZrDbRegion>();
        copy->setShape(region->shape());
        return copy;
    }
    if (entity.isKindOf(ZrDbFilledArea::desc()) || entity.isKindOf(ZrDbFace::desc()))
        return areaOfFace(entity);
    return ZrDbCurve::cast(&entity) ? areaWithin({&entity}) : nullptr;
}
