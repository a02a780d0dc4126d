#include "solids/areas.h"

#include "database/ZrDbCurve.h"

std::unique_ptr<ZrDbRegion> areaWithin(const std::vector<const ZrDbEntity*>& curves)
{
    std::vector<std::unique_ptr<ZrDbRegion>> regions;
    const bool isOne = ZrDbRegion::createFromCurves(curves, regions) == Zorv::eOk && regions.size() == 1;
    return isOne ? std::move(regions.front()) : nullptr;
}

std::unique_ptr<ZrDbRegion> areaOf(const ZrDbEntity& entity)
{
    if (const ZrDbRegion* const region = ZrDbRegion::cast(&entity); region && !region->isNull()) {
        auto copy = std::make_unique<ZrDbRegion>();
        copy->setShape(region->shape());
        return copy;
    }
    return ZrDbCurve::cast(&entity) ? areaWithin({&entity}) : nullptr;
}
