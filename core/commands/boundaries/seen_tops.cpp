#include "boundaries/seen_tops.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "database/drawing_faces.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbExtents.h"
#include "database/ZrDbImpHatch.h"
#include "drawing/new_curves.h"
#include "hatch/hatch_maker.h"
#include "regeneration/seen_surfaces.h"
#include "regeneration/shown_objects.h"
#include "requests/drawing_face.h"
#include "requests/meant_places.h"
#include "spaceviews/ShadedCopies.h"
#include "variables/system_variables.h"
#include "viewports/ViewProjection.h"
#include "viewports/ZrViewport.h"

namespace
{

bool isSymbol(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return kind && kind->isDerivedFrom(ZrDbBlockReference::desc());
}

double heightOf(const ZrGePoint3d& place)
{
    return place.asVector().dotProduct(planeNormal());
}

// To which side of the user's plane the viewer is, if he sees no ground through what stands there. 0: he
// does, or the user has said where he works.
double sideThatHides()
{
    const ZrViewport* const viewport = GetCurVP();
    if (!viewport || !hidesLines(*viewport) || getSysVarInt(L"UCSDETECT") != 1 || currentElevation() != 0)
        return 0;
    const double side = viewport->settings().view.direction.normal().dotProduct(planeNormal());
    constexpr double edgeOn = 1e-6;
    return std::fabs(side) > edgeOn ? std::copysign(1, side) : 0;
}

bool isSeenStraight(const ZrViewport& viewport)
{
    return !viewport.projection().isPerspective() &&
           viewport.settings().view.direction.isParallelTo(planeNormal());
}

// Most symbols lie flat on the ground, and may have thousands of fills.
bool risesAbove(const ZrGePoint3d& ground, ZrDbObjectId id, const ZrGeVector3d& towardsViewer)
{
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    ZrDbExtents box;
    if (!entity || entity->getGeomExtents(box) != Zorv::eOk || !box.isValid())
        return false;
    box.transformBy(ZrGeMatrix3d::worldToPlane(planeNormal()));
    const double height = heightOf(ground),
                 top = towardsViewer.dotProduct(planeNormal()) > 0 ? box.maxPoint().z : box.minPoint().z;
    return !zr::areLevel(height, top);
}

std::optional<SeenTop> fillUnder(const LineOfSight& line, ZrDbObjectId id)
{
    const auto fill = isSymbol(id) && risesAbove(line.through, id, line.towardsViewer)
                          ? placeOnFill(id, planeNormal(), line)
                          : std::nullopt;
    return fill ? std::optional(SeenTop{id, *fill, false}) : std::nullopt;
}

// What the line meets last, as the viewer is there. Nothing: it isn't level, or doesn't hide its start.
std::optional<double> topOver(const LineOfSight& up, const std::vector<ZrDbObjectId>& objects)
{
    double highest = 0;
    std::optional<ZrGePoint3d> top;
    const auto take = [&](const ZrGePoint3d& place, bool isLevel) {
        if (up.heightOf(place) <= highest)
            return;
        highest = up.heightOf(place);
        top = isLevel ? std::optional(place) : std::nullopt;
    };
    for (const ZrDbObjectId each : objects) {
        if (const auto face = faceOn(each, up))
            take(face->place, face->plane.zAxis().isParallelTo(planeNormal()));
        if (const auto fill = fillUnder(up, each))
            take(fill->place, true);
    }
    return top && !zr::areLevel(heightOf(*top), heightOf(up.through)) ? std::optional(heightOf(*top))
                                                                      : std::nullopt;
}

// Exact also where the plane leans: the box of a turned box would be too large.
std::optional<double> topOfBody(const ZrDbEntity& body, double side)
{
    ZrDbEntity* made = nullptr;
    if (body.getTransformedCopy(ZrGeMatrix3d::worldToPlane(planeNormal()), made) != Zorv::eOk)
        return {};
    const std::unique_ptr<ZrDbEntity> flat(made);
    ZrDbExtents box;
    const bool isKnown = flat->getGeomExtents(box) == Zorv::eOk && box.isValid();
    return isKnown ? std::optional(side > 0 ? box.maxPoint().z : box.minPoint().z) : std::nullopt;
}

} // namespace

std::optional<SeenTop> topUnder(const ZrGePoint3d& local)
{
    const ZrViewport& viewport = *GetCurVP();
    const ZrGePoint3d seen = viewport.cvltd(local);
    const LineOfSight sight{inWorld(LocalPoint::ofNumbers(local)),
                            sightThrough(viewport, seen).towardsViewer};
    const std::optional<DrawingFace> face = faceUnder(local);
    std::optional<SeenTop> top;
    if (face && face->isGrown && face->plane.zAxis().isParallelTo(planeNormal()))
        top = {face->entity, face->place, true};
    double highest = face ? std::max(0., sight.heightOf(face->place)) : 0;
    for (ZrDbStub* const each : shownAround(viewport, seen)) {
        const auto fill = fillUnder(sight, each);
        const double height = fill ? sight.heightOf(fill->place) : 0;
        if (height > highest && !zr::areLevel(height, highest)) {
            highest = height;
            top = fill;
        }
    }
    return top;
}

std::optional<double> topOverNumbers(const ZrGePoint3d& local, const ZrDbObjectIdArray& outline)
{
    const double side = sideThatHides();
    if (side == 0)
        return {};
    const ZrViewport& viewport = *GetCurVP();
    std::vector<ZrDbObjectId> objects(outline.begin(), outline.end());
    if (isSeenStraight(viewport)) // a floor may lie below the walls that bound the room
        std::ranges::copy(shownAround(viewport, viewport.cvltd(local)), std::back_inserter(objects));
    return topOver({inWorld(LocalPoint::ofNumbers(local)), planeNormal() * side}, objects);
}

std::optional<double> topOfSelected(const ZrDbHatch& hatch)
{
    const double side = sideThatHides();
    if (side == 0)
        return {};
    const ZrDbImpHatch& data = *hatch.impHatch();
    const ZrGePoint2d middle = data.middle();
    const LineOfSight up{ZrGeMatrix3d::planeToWorld(planeNormal()) *
                             ZrGePoint3d(middle.x, middle.y, planeElevation()),
                         planeNormal() * side};
    std::optional<double> highest;
    for (const ZrDbHatchLoop& loop : data.loops)
        for (const ZrDbObjectId id : loop.isOutline() ? loop.sources : ZrDbObjectIdArray()) {
            const ZrDbObjectPointer<ZrDbEntity> entity(id);
            if (!entity || zr::heightAbove(planeNormal(), *entity))
                return {};
            const auto top = isSymbol(id)            ? topOver(up, {id})
                             : zr::hasFaces(*entity) ? topOfBody(*entity, side)
                                                     : std::nullopt;
            if (top && (!highest || (*top - *highest) * side > 0))
                highest = top;
        }
    return highest;
}

bool isBelowSlope(const ZrGePoint3d& local)
{
    return sideThatHides() != 0 && !isHeightTyped() && isSeenStraight(*GetCurVP()) &&
           !isBeforeFaces(*GetCurVP(), inWorld(LocalPoint::ofNumbers(local)));
}
