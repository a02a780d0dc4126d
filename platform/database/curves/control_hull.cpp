#include "database/curves/control_hull.h"

#include "gi/ZrGiContext.h"
#include "gi/ZrGiWorldDraw.h"

void zr::drawControlHull(ZrGiWorldDraw& draw, const std::vector<ZrGePoint3d>& points)
{
    const ZrGiContext* const context = draw.context();
    if (points.size() < 2 || (context && context->isPlotGeneration()))
        return;
    draw.subEntityTraits().setTrueColor(ZrCmEntityColor(140, 78, 59));
    draw.subEntityTraits().setSelectionMarker(0);
    draw.geometry().polyline(static_cast<unsigned>(points.size()), points.data());
}
