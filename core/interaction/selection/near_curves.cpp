// From far away a curve is kept as a few strokes, which a window can miss that reaches the curve itself.
#include <algorithm>

#include "database/open_objects.h"
#include "database/ZrDbCurve.h"
#include "database/ZrDbLine.h"
#include "geometry/curves3d.h"
#include "geometry/samples.h"
#include "runtime/ZrRxClass.h"
#include "selection/private/query_search.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{

bool holdsPartOf(const DisplayRect& window, const ZrGePoint3d& from, const ZrGePoint3d& to)
{
    double start = 0, end = 1; // of the way that lies in it
    const auto cut = [&](double place, double way, double low, double high) {
        if (way == 0)
            return place >= low && place <= high;
        start = std::max(start, std::min((low - place) / way, (high - place) / way));
        end = std::min(end, std::max((low - place) / way, (high - place) / way));
        return start <= end;
    };
    return cut(from.x, to.x - from.x, window.xMin, window.xMax) &&
           cut(from.y, to.y - from.y, window.yMin, window.yMax);
}

// Up to the share of the curve's size that its chords may leave it by.
bool reaches(const ZrViewport& viewport, const DisplayRect& window, const ZrGeCurve3d& curve, double share)
{
    const ZrGeBoundBlock3d box = curve.orthoBoundBlock();
    const double rounding = share * box.minPoint().distanceTo(box.maxPoint());
    if (rounding <= 0)
        return false;
    const DisplayRect around{window.xMin - rounding, window.yMin - rounding, window.xMax + rounding,
                             window.yMax + rounding};
    ZrArray<ZrGePoint3d> points = zr::samplesOf(curve, rounding);
    for (ZrGePoint3d& point : points)
        point = viewport.cvwtd(point);
    for (int i = 1; i < points.length(); ++i)
        if (holdsPartOf(around, points[i - 1], points[i]))
            return true;
    return false;
}

bool reaches(const ZrViewport& viewport, const DisplayRect& window, const ZrGeCurve3d& curve)
{
    constexpr double coarse = 0.01, fine = 1e-6; // the latter takes a hundred times as long
    return curve.interval().isBounded() && reaches(viewport, window, curve, coarse) &&
           reaches(viewport, window, curve, fine);
}

} // namespace

bool ZrQueryEntity::Search::reachesCurve(const SelectionView& view, const Candidate& candidate,
                                         const Shape& shape)
{
    const ZrRxClass* const kind = ZrDbObjectId(candidate.entity).objectClass();
    if (!kind->isDerivedFrom(ZrDbCurve::desc()) || kind == ZrDbLine::desc())
        return false;
    CrossingBox around;
    around.box = view.withPixelAround(shape.box);
    if (!meets(view, candidate, around)) // as nearly all that the window doesn't take
        return false;
    DisplayRect window{INFINITY, INFINITY, -INFINITY, -INFINITY};
    for (const ZrGePoint2d& corner : selector->outline)
        window = window.united({corner.x, corner.y, corner.x, corner.y});
    if (view.limits())
        window = window.sharedWith(view.viewport().scale().window);
    const ZrDbObjectPointer<ZrDbEntity> entity(candidate.entity);
    std::vector<std::unique_ptr<ZrGeCurve3d>> curves;
    return entity && entity->getEdges(curves) == Zorv::eOk &&
           std::ranges::any_of(curves,
                               [&](const auto& each) { return reaches(view.viewport(), window, *each); });
}
