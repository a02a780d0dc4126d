/*
 * Finds the viewport of a sheet that shows given places, which are in the sheet's coordinates.
 * viewportShowing walks through the sheet and asks showsAll about each candidate. That tests the
 * frame first and opens the clipping outline only if all places lie within it. isEnclosed then
 * works on the outline's edges as short straight pieces. Everything is opened for reading only.
 */
#include "database/layout/shown_places.h"

#include <algorithm>
#include <cmath>

#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "geometry/area.h"
#include "geometry/samples.h"

namespace zr
{
namespace
{
using Edges = std::vector<std::unique_ptr<ZrGeCurve3d>>;

// Empty: the viewport is a rectangle, also as long as its outline lies on a frozen layer.
Edges outlineOf(const ZrDbViewport& viewport)
{
    Edges edges;
    const ZrDbObjectPointer<ZrDbEntity> outline(viewport.isNonRectClipOn() ? viewport.nonRectClipEntityId()
                                                                           : ZrDbObjectId());
    const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(outline ? outline->layerId() : ZrDbObjectId());
    // A layer that can't be opened counts as not frozen, so the outline still clips.
    if (outline && !(layer && layer->isFrozen()))
        outline->getEdges(edges);
    return edges;
}

// Also on the border.
bool isEnclosed(const ZrGePoint2d& place, const Edges& edges, double border)
{
    bool isInside = false;
    for (const auto& edge : edges) {
        const ZrArray<ZrGePoint3d> points = samplesOf(*edge, border);
        for (int i = 1; i < points.length(); ++i) {
            const ZrGePoint2d from(points[i - 1].x, points[i - 1].y), to(points[i].x, points[i].y);
            if (isOnEdge({from, to}, place, border))
                return true;
            // Counts the pieces crossed to the right of the place, an odd number meaning inside.
            // In a square from 0 to 4, (1, 2) crosses one side and (-1, 2) two. As one end is
            // compared like the other, a corner shared by two pieces isn't counted twice, and
            // level pieces drop out before the division by their height.
            if ((from.y > place.y) != (to.y > place.y) &&
                place.x < from.x + (to.x - from.x) * ((place.y - from.y) / (to.y - from.y)))
                isInside = !isInside;
        }
    }
    return isInside;
}
} // namespace

bool showsAll(const ZrDbViewport& viewport, const std::vector<ZrGePoint3d>& places)
{
    // Both grow with the viewport: at a height of 200 the outline's border is about 0.002 wide.
    constexpr double rounding = 1e-6, borderOfOutline = 1e-5; // of the viewport
    const double width = viewport.width() * (1 + rounding), height = viewport.height() * (1 + rounding);
    const bool areInFrame = std::ranges::all_of(places, [&](const ZrGePoint3d& place) {
        const ZrGeVector3d away = place - viewport.centerPoint();
        return std::abs(away.x) <= width / 2 && std::abs(away.y) <= height / 2;
    });
    // A clipped viewport has to pass the frame as well. With no places at all, both tests hold.
    const Edges outline = areInFrame ? outlineOf(viewport) : Edges();
    return areInFrame && (outline.empty() || std::ranges::all_of(places, [&](const ZrGePoint3d& place) {
                              return isEnclosed({place.x, place.y}, outline, borderOfOutline * height);
                          }));
}

ZrDbObjectId viewportShowing(const std::vector<ZrGePoint3d>& places, ZrDbObjectId sheet,
                             const std::function<bool(const ZrDbViewport& viewport)>& counts)
{
    constexpr int sheetItself = 1;
    ZrDbObjectId found;
    double least = 0;
    ZrDbQuickSpaceIterator walk;
    for (walk.setSpace(sheet); walk.currentStub(); walk.nextStub()) {
        // Compares the class by id, so other entities needn't be opened. Classes derived from the
        // viewport are passed over too.
        if (ZrDbObjectId(walk.currentStub()).objectClass() != ZrDbViewport::desc())
            continue;
        const ZrDbObjectPointer<ZrDbViewport> viewport(walk.currentStub());
        if (!viewport || viewport->number() == sheetItself || !counts(*viewport))
            continue;
        const double size = viewport->width() * viewport->height();
        // The size is compared first, which spares the larger ones the costlier test. Of two
        // equally large, the later in the walk wins. isNull() lets the first one in, as least is
        // still 0 then.
        if ((found.isNull() || size <= least) && showsAll(*viewport, places)) {
            found = viewport->objectId();
            least = size;
        }
    }
    return found;
}

} // namespace zr
