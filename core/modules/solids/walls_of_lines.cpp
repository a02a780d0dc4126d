#include "modules/solids/walls_of_lines.h"

#include <memory>

#include "database/ZrDbPolyline.h"
#include "modeler/region.h"
#include "modeler/solid.h"
#include "solids/walls.h"

Zorv::ErrorStatus zredImpMakePolysolidFromPolyline(const ZrDbCurve* curve, ZrDb3dSolid*& solid)
{
    solid = nullptr;
    const ZrDbPolyline* const line = ZrDbPolyline::cast(curve);
    const double width = line ? evenWidthOf(*line) : 0;
    const std::unique_ptr<ZrDbRegion> area =
        width > 0 && line->thickness() != 0 ? Wall{width}.footprint(*line) : nullptr;
    if (!area)
        return Zorv::eBadArgument;
    auto made = std::make_unique<ZrDb3dSolid>();
    const Zorv::ErrorStatus status = made->extrude(area.get(), line->normal() * line->thickness());
    if (status == Zorv::eOk)
        solid = made.release();
    return status;
}
