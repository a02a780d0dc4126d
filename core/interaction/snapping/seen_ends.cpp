#include "snapping/seen_ends.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <vector>

#include "geometry/curves3d.h"
#include "regeneration/seen_surfaces.h"
#include "requests/drawing_face.h"
#include "snapping/bent_faces.h"
#include "snapping/private/Aperture.h"
#include "spaceviews/SpaceModel.h"
#include "viewports/regen_marks.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Where a line runs through faces of others, from its start on.
std::vector<ZrGePoint3d> facesOn(const SpaceModel& model, const ZrGePoint3d& from, const ZrGePoint3d& to,
                                 ZrDbObjectId but)
{
    const LineOfSight line{from, (to - from).normal()};
    std::vector<ZrGePoint3d> places;
    std::set<ZrDbStub*> bent;
    for (const SpaceModel::Pierced& each : model.piercedBy(from, to))
        if (!each.isBent)
            places.push_back(each.place);
        else if (bent.insert(each.entity).second)
            std::ranges::copy(placesOnShapes(each.entity, line, but), std::back_inserter(places));
    const double length = from.distanceTo(to), little = 1e-7 * length;
    std::erase_if(places, [&](const ZrGePoint3d& place) {
        return line.heightOf(place) < little || line.heightOf(place) > length - little;
    });
    std::ranges::sort(places, {}, [&](const ZrGePoint3d& place) { return line.heightOf(place); });
    return places;
}

// However near behind the face it lies, and however small the picture is.
bool isCovered(const SpaceModel& model, const ZrViewport& viewport, const ZrGePoint3d& place, double depth)
{
    constexpr double atMost = 10; // a face that is seen nearly on edge lies much farther before it
    const ZrGeVector3d towardsViewer = sightThrough(viewport, viewport.cvwtd(place)).towardsViewer;
    return !facesOn(model, place, place + towardsViewer * (atMost * depth), {}).empty();
}

// Right before the face, whose own border may lie over the place itself, as in plans.
bool isSeenBefore(const ZrViewport& viewport, const ZrGePoint3d& place, const ZrGePoint3d& from)
{
    constexpr double pixels = 2;
    const ZrGePoint3d there = viewport.cvwtd(place), start = viewport.cvwtd(from);
    const double way = std::hypot(there.x - start.x, there.y - start.y),
                 back = pixels * viewport.scale().displayPerPixel;
    return way > back && !isBehindFace(viewport, place + (from - place) * (back / way));
}
} // namespace

std::optional<ZrGePoint3d> seenEnd(const Aperture& aperture, const ZrGeCurve3d& edge, const ZrGePoint3d& end,
                                   ZrDbObjectId object)
{
    const ZrViewport& viewport = aperture.viewport();
    const std::shared_ptr<SpaceModel> model = viewport.regenMarks().model;
    if (!aperture.hidesLines() || !model || edge.type() != ZrGe::kLineSeg3d)
        return {};
    const bool isAway = !aperture.contains(end), isHidden = isBehindFace(viewport, end);
    if (isAway && !isHidden && !aperture.showsPartOf(edge))
        return {};
    const ZrGePoint3d other = end.isEqualTo(edge.startPoint()) ? edge.endPoint() : edge.startPoint();
    const double pointed = end.distanceTo(aperture.nearestOn(edge));
    for (const ZrGePoint3d& place : facesOn(*model, end, other, object)) {
        const double depth = end.distanceTo(place);
        const bool isThere = aperture.contains(place);
        if (depth > pointed && !isThere)
            break;
        if (isSeenBefore(viewport, place, other) &&
            (isHidden || (isAway ? isThere : isCovered(*model, viewport, end, depth))))
            return place;
    }
    return {};
}
