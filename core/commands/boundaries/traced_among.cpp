// Areas among chosen objects, whatever the view shows.
#include "boundaries/private/traced_loops.h"
#include "boundaries/private/traced_texts.h"

TracedArea traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
                      double size, const LeftOut& isLeftOut)
{
    // For a size of 5, the search ends 5e6 units away.
    constexpr double farthest = 1e6; // sizes
    std::vector<ZrDbStub*> stubs;
    for (const ZrDbObjectId id : objects)
        stubs.push_back(id);
    const std::optional<double> height = heightOfEdges(normal, point);
    // The search is given all objects whatever box it asks about, so no window limits it, and it
    // isn't broken off. On a tilted plane the height of the point restricts the edges; on a level
    // one they count at any height.
    TracedArea area = traceAround(
        placeIn(normal, point, size, height), size, farthest * size, stubs,
        [](ZrGePoint2d, ZrGePoint2d, std::span<const zr::PlaceOfCurves::Object> some,
           zr::PlaceOfCurves::Objects& found) { found.insert(found.end(), some.begin(), some.end()); },
        [] { return false; }, nullptr, isLeftOut);
    // Without an outline there is nothing that a text could lie in.
    if (area.result == TraceResult::Found)
        addTextsInside(objects, normal, area.loops, height, Depths::All, isLeftOut);
    return area;
}
