/*
 * Draws the hull in one fixed colour: a line one pixel wide through the points in their order,
 * then the same points again as dots. Plots get nothing.
 */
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
    const auto count = static_cast<unsigned>(points.size());
    draw.subEntityTraits().setLineWeight(ZrDb::kWidthInPixels, 1);
    draw.geometry().polyline(count, points.data());
    constexpr char dot = 7; // as large, however near one looks
    // Dots take their size from the line weight in force.
    draw.subEntityTraits().setLineWeight(ZrDb::kWidthInPixels, dot);
    draw.geometry().polypoint(count, points.data());
}
