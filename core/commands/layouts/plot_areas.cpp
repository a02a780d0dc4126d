/*
 * Works out which rectangle of the drawing a plot takes: the current display, a named view, the
 * extents, or the part of the model that gets plotted. It also tells the scale and how much of an
 * area still fits the paper. Extents come from extentsOf, which chooses between the shown space
 * and a layout's own, and pass through getProjectedExtents, which brings a box of the model into
 * the view. The answers depend on curDwg and the current viewport at the time of the call, so a
 * switch of layout or viewport in between can change them.
 */
#include <algorithm>
#include <cmath>
#include <utility>

#include "application/current_drawing.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbViewportTableRecord.h"
#include "layouts/CZrLayoutManager.h"
#include "layouts/plot_services.h"
#include "regeneration/extents.h"
#include "viewports/paper_geometry.h"
#include "viewports/ZrViewport.h"
#include "window/view_extents.h"

using Settings = ZrDbPlotSettings;

namespace
{

// The extents of the space that the settings plot, whichever is shown.
xtstruc extentsOf(const Settings& settings)
{
    // Only settings that are themselves a layout pass the cast. A plain copy, such as
    // PlotCommandLine holds, gives null and is measured by the shown space.
    const ZrDbLayout* const layout = settings.modelType() ? nullptr : ZrDbLayout::cast(&settings);
    if (!layout || layout->getBlockTableRecordId() == CZrLayoutManager::instance()->getActiveLayoutBTRId())
        return shownExtents(!settings.modelType());
    xtstruc extents;
    layout->getExtents(extents.min, extents.max);
    return extents;
}

} // namespace

ZorvPlotInternalServices* ZorvPlotInternalServices::instance()
{
    static ZorvPlotInternalServices services;
    return &services;
}

DisplayRect ZorvPlotInternalServices::getActiveDisplayInDisplaySpace() const
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport)
        return {};
    const pview& view = viewport->settings().view;
    // The width comes from the height times owdsar(): a height of 10 and a factor of 1.5 give 15
    // by 10 around the centre.
    return DisplayRect::around(view.centre, view.height * viewport->owdsar(), view.height);
}

DisplayRect ZorvPlotInternalServices::getActiveNamedViewInDisplaySpace(const Settings& settings) const
{
    ZrDbObjectId id;
    SymUtil::getSymbolId(SymUtil::kView, settings.getPlotViewName(), id, curDwg);
    const ZrDbObjectPointer<ZrDbViewTableRecord> view(id);
    // A view that can't be opened, as when none has that name, gives way to the current display.
    return view ? DisplayRect::around(view->centerPoint(), view->width(), view->height())
                : getActiveDisplayInDisplaySpace();
}

DisplayRect ZorvPlotInternalServices::getActiveExtentsInDisplaySpace(const Settings& settings) const
{
    // Asked for the model alone. When it has an answer, that is taken in place of the projected
    // box.
    if (const auto drawn = settings.modelType() ? drawnInSlantingView(Medium::Screen) : std::nullopt)
        return *drawn;
    const xtstruc extents = extentsOf(settings);
    return getProjectedExtents(settings, extents.min, extents.max);
}

DisplayRect ZorvPlotInternalServices::plottedPartOfModel(const Settings& settings) const
{
    if (const auto drawn = drawnInSlantingView(Medium::Paper))
        return *drawn;
    const xtstruc extents = plottedExtents();
    return getProjectedExtents(settings, extents.min, extents.max);
}

DisplayRect ZorvPlotInternalServices::getProjectedExtents(const Settings& settings, const ZrGePoint3d& low,
                                                          const ZrGePoint3d& high) const
{
    const ZrViewport* const viewport = GetCurVP();
    // A sheet is seen flat, so x and y suffice. Empty extents have low.x above high.x and go
    // through as they are, so that callers still see them turned inside out.
    if (!settings.modelType() || !viewport || low.x > high.x)
        return {low.x, low.y, high.x, high.y};
    return boxInView({low, high}).value_or(DisplayRect());
}

bool ZorvPlotInternalServices::existExtents(const Settings& settings) const
{
    const xtstruc extents = extentsOf(settings);
    const ZrGePoint3d &low = extents.min, &high = extents.max;
    // A single point counts as no extents, but a line does: from (3,3,0) to (3,3,0) is false, from
    // (3,3,0) to (3,8,0) is true.
    return low.x <= high.x && (low.x != high.x || low.y != high.y || low.z != high.z);
}

double ZorvPlotInternalServices::getActiveScale(const Settings& settings) const
{
    // Stands for "as large as it fits", also where a custom scale has a denominator of 0. A custom
    // 1 to 2 gives 0.5.
    constexpr double toFit = -1;
    if (settings.useStandardScale()) {
        double scale = toFit;
        if (settings.stdScaleType() != Settings::kScaleToFit)
            settings.getStdScale(scale);
        return scale;
    }
    double numerator = 1, denominator = 1;
    settings.getCustomPrintScale(numerator, denominator);
    return denominator == 0 ? toFit : numerator / denominator;
}

DisplayRect ZorvPlotInternalServices::clipScaledUpPlotArea(const Settings& settings, double scale,
                                                           double fittingScale, ZrGePoint2d room,
                                                           const DisplayRect& area) const
{
    // Up to the fitting scale nothing has to be cut. The negation also lets an undefined scale
    // (NaN) leave the area whole.
    if (!(scale > fittingScale))
        return area;
    ZrGePoint2d origin;
    settings.getPlotOrigin(origin.x, origin.y);
    // The origin is kept along the paper's own axes, while area and room follow the turned plot.
    if (isTurned(settings.plotRotation()))
        std::swap(origin.x, origin.y);
    // What begins left of the sheet makes room at its end.
    const auto kept = [&](double length, double printable, double start) {
        // With 200 printable at scale 4, 50 of a length of 100 are kept. A start of -20, at one
        // millimetre per unit, makes that 220 / 4 = 55. A positive start adds nothing.
        return std::min(length, (printable + std::max(-start / millimetresPerUnit(settings), 0.0)) / scale);
    };
    return {area.xMin, area.yMin, area.xMin + kept(area.width(), room.x, origin.x),
            area.yMin + kept(area.height(), room.y, origin.y)};
}
