#include "regeneration/polygon_output.h"

#include "base/old_globals.h"
#include "regeneration/clip_boundaries.h"
#include "regeneration/segment_output.h"
#include "regeneration/takers.h"
#include "runtime/ZrPoint.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
using Polygon = std::vector<ZrGePoint2d>;

// Keeps what lies on the positive side of a border; `distance` tells how far a point is inside.
template <class Distance> Polygon cutAt(const Polygon& polygon, const Distance& distance)
{
    Polygon kept;
    for (std::size_t i = 0; i < polygon.size(); ++i) {
        const ZrGePoint2d &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        const double a = distance(from), b = distance(to);
        if (a >= 0)
            kept.push_back(from);
        if ((a < 0) != (b < 0))
            kept.push_back(from + (to - from) * (a / (a - b)));
    }
    return kept;
}

Polygon cutTo(const DisplayRect& r, Polygon polygon)
{
    polygon = cutAt(polygon, [&](const ZrGePoint2d& p) { return p.x - r.xMin; });
    polygon = cutAt(polygon, [&](const ZrGePoint2d& p) { return r.xMax - p.x; });
    polygon = cutAt(polygon, [&](const ZrGePoint2d& p) { return p.y - r.yMin; });
    return cutAt(polygon, [&](const ZrGePoint2d& p) { return r.yMax - p.y; });
}

void fillWhole(const std::vector<ZrGePoint3d>& world)
{
    for (const ZrGePoint3d& point : world)
        updextents(point, point);
    for (ZrViewport* each = genlist; each; each = each->nextgen()) {
        if (each->regenMarks().isSuppressed)
            continue;
        Polygon seen;
        for (const ZrGePoint3d& point : world) {
            const ZrGePoint3d display = each->cvwtd(point);
            seen.emplace_back(display.x, display.y);
        }
        const ViewScale& scale = each->scale();
        std::vector<int> corners;
        for (const ZrGePoint2d& point : cutTo(scale.sheet, std::move(seen))) {
            const ZrPoint<int> corner = scale.logical(point.x, point.y);
            corners.insert(corners.end(), {corner.x, corner.y});
        }
        rfvtakeFill(corners.data(), static_cast<int>(corners.size() / 2), *each);
    }
}
} // namespace

void fillPolygon(const std::vector<ZrGePoint3d>& world)
{
    if (regenBoundaryList().empty()) {
        fillWhole(world);
        return;
    }
    for (const std::vector<ZrGePoint3d>& part : clippedPolygon(world))
        fillWhole(part);
}
