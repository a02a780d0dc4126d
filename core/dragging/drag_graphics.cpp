// What a drag shows: the dragged curves as strokes that lie over the drawing for a moment.
#include <algorithm>

#include "base/old_globals.h"
#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPolyline.h"
#include "display/ZrDisplay.h"
#include "dragging/private/drag_state.h"
#include "graphics/words.h"
#include "runtime/ZrPoint.h"
#include "viewports/generation_list.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
std::vector<ZrGePoint3d> strokesOf(const ZrDbCurve& curve)
{
    constexpr int stepsOfBentCurves = 72;
    double start = 0, end = 0;
    if (curve.paramRange(start, end) != Zorv::eOk)
        return {};
    constexpr int stepsOfSegment = 12; // all vertices are among them
    const int steps = curve.isKindOf(ZrDbLine::desc())       ? 1
                      : curve.isKindOf(ZrDbPolyline::desc()) ? stepsOfSegment * static_cast<int>(end - start)
                                                             : stepsOfBentCurves;
    std::vector<ZrGePoint3d> points(static_cast<std::size_t>(steps) + 1);
    for (int i = 0; i <= steps; ++i)
        curve.pointAt(start + (end - start) * i / steps, points[static_cast<std::size_t>(i)]);
    return points;
}

ComplexColor colourOf(const ZrDbEntity& entity)
{
    const ZrCmColor own = entity.color();
    if (!own.isByLayer())
        return ComplexColor(own.getRGBM());
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(entity.layerId());
    return layer ? ComplexColor(layer->color().getRGBM()) : ComplexColor::index(ZrCm::indexForeground);
}

// Cuts a stroke to what the display can keep. False: it lies beside.
bool cutTo(const DisplayRect& area, ZrGePoint2d& from, ZrGePoint2d& to)
{
    const double dx = to.x - from.x, dy = to.y - from.y;
    double first = 0, last = 1;
    const auto cut = [&](double slope, double room) {
        if (slope < 0)
            first = std::max(first, room / slope);
        else if (slope > 0)
            last = std::min(last, room / slope);
        return slope != 0 || room >= 0;
    };
    if (!cut(-dx, from.x - area.xMin) || !cut(dx, area.xMax - from.x) || !cut(-dy, from.y - area.yMin) ||
        !cut(dy, area.yMax - from.y) || first > last)
        return false;
    to = {from.x + dx * last, from.y + dy * last};
    from = {from.x + dx * first, from.y + dy * first};
    return true;
}

void draw(const std::vector<ZrGePoint3d>& points, ComplexColor colour, const ZrViewport& viewport)
{
    for (std::size_t i = 1; i < points.size(); ++i) {
        const ZrGePoint3d a = viewport.cvwtd(points[i - 1]), b = viewport.cvwtd(points[i]);
        ZrGePoint2d from{a.x, a.y}, to{b.x, b.y};
        if (!cutTo(viewport.scale().sheet, from, to))
            continue;
        const ZrPoint<int> start = viewport.cvdtsc(from), end = viewport.cvdtsc(to);
        viewport.display()->AddVector(viewport.index(), start.x, start.y, end.x, end.y, colour, kDragMode,
                                      VrelLineAttributes::weightByLayer, VrelLineType::None, {});
    }
}
} // namespace

void eraseDragGraphics()
{
    if (ZrDisplay* display = ZrDisplay::curDisplay())
        display->RemoveGraphics(kDragMode);
}

bool ZrDragger::subDrawEntity(ZrDbEntity* entity, int, bool)
{
    const auto* curve = ZrDbCurve::cast(entity);
    if (rgbrk || !curve)
        return !rgbrk;
    const std::vector<ZrGePoint3d> points = strokesOf(*curve);
    for (const ZrViewport* viewport : generationViewports())
        if (viewport->display() && viewport->isOnScreen())
            draw(points, colourOf(*entity), *viewport);
    return true;
}
