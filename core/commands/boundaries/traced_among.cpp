// Areas among chosen objects, whatever the view shows.
#include <algorithm>
#include <map>
#include <set>

#include "boundaries/private/traced_loops.h"
#include "boundaries/private/traced_texts.h"
#include "boundaries/side_gaps.h"
#include "database/drawing_faces.h"

TracedArea traceAmong(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
                      double size, const TraceAmong& choice)
{
    constexpr double farthest = 1e6; // sizes
    std::vector<ZrDbStub*> stubs;
    for (const ZrDbObjectId id : objects)
        stubs.push_back(id);
    TracedPlace plane = placeIn(normal, point, size, choice.height);
    plane.cutAt = choice.cutAt;
    plane.atAnyHeight = choice.atAnyHeight;
    const zr::GivesUp never = [] { return false; };
    TracedArea area =
        choice.gap > 0
            ? traceAcrossGaps(objects, plane, choice.gap, Joined::Sides, never, choice.isLeftOut)
            : traceAround(
                  plane, size, farthest * size, stubs,
                  [](ZrGePoint2d, ZrGePoint2d, const zr::PlaceOfCurves::Objects& some) { return some; },
                  never, nullptr, choice.isLeftOut);
    if (area.result == TraceResult::Found)
        addTextsInside(objects, normal, area.loops, choice.height, Depths::All, choice.isLeftOut);
    return area;
}
