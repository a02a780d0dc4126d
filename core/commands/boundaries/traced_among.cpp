// Areas among chosen objects, whatever the view shows.
#include <algorithm>
#include <map>
#include <set>

#include "boundaries/private/traced_loops.h"
#include "boundaries/private/traced_texts.h"
#include "boundaries/side_gaps.h"
#include "database/drawing_faces.h"

std::set<ZrDbObjectId>
hidersOf(ZrDbObjectId object, const ZrDbObjectIdArray& edges, const ZrGeVector3d& normal,
         const ZrGePoint3d& point, double size, double closeness,
         const std::function<std::vector<ZrGePoint2d>(const ZrGeCurve2d& edge)>& endsOn)
{
    ZrGeTol near;
    near.setEqualPoint(closeness);
    std::map<ZrDbObjectId, std::vector<ZrGePoint2d>> ends; // by what hides them
    std::vector<zr::NetCurve> none;
    const auto visitEdges = [&](ZrDbObjectId id, const LeftOut& visit) {
        addCurvesOf(
            id, 0, placeIn(normal, point, size), [] { return false; }, none, visit);
    };
    const LeftOut keepEnds = [&](const TracedEdge& edge) {
        if (!edge.hiddenBy.isNull())
            std::ranges::copy(endsOn(edge.curve), std::back_inserter(ends[edge.hiddenBy]));
        return true;
    };
    visitEdges(object, keepEnds);
    framesIn(object, normal, {}, Depths::All, keepEnds);
    const LeftOut dropThoseOnSeen =
        [&](const TracedEdge& edge) { // the wall behind furniture that stands at it
            for (auto& [hider, places] : ends)
                if (edge.hiddenBy.isNull())
                    std::erase_if(places, [&](ZrGePoint2d place) { return edge.curve.isOn(place, near); });
            return true;
        };
    for (const ZrDbObjectId edge : ends.empty() ? ZrDbObjectIdArray() : edges) {
        visitEdges(edge, dropThoseOnSeen);
        for (const std::vector<ZrGePoint2d>& frame : framesOfTexts(edge, normal, {}))
            for (const ZrGeLineSeg2d& side : sidesOf(frame)) // of a text across a hidden line
                dropThoseOnSeen({edge, side, {}});
    }
    std::set<ZrDbObjectId> hiders;
    for (const auto& [hider, places] : ends)
        if (!places.empty())
            hiders.insert(hider);
    return hiders;
}

bool stopShort(const ZrDbObjectIdArray& objects, const ZrGeVector3d& normal, const ZrGePoint3d& point,
               double size, double gap)
{
    const zr::GivesUp never = [] { return false; };
    return !linesToSides(curvesOf(objects, placeIn(normal, point, size), never, {}), gap, 0, never).empty();
}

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
