/*
 * Judges how flat sections lie to a path. seatOf goes over the areas once, refuses those that
 * don't share a plane and gathers their boxes and centroids; areOnePiece then tells from the boxes
 * alone whether the sections hang together. The path's start becomes the base if it lies on the
 * sections and leaves their plane steeply.
 */
#include "surfaces/seat.h"

#include <cmath>

#include "geometry/boxes.h"
#include "geometry/curves3d.h"
#include "modeler/shape_kernel.h"

// Their boxes touch, each another one.
static bool areOnePiece(std::vector<ZrGeBoundBlock3d> boxes, double near)
{
    ZrGeBoundBlock3d whole = boxes.back();
    boxes.pop_back();
    const auto joins = [&](ZrGeBoundBlock3d& each) {
        const bool touches = !whole.isDisjoint(each.swell(near));
        if (touches)
            whole.extend(each);
        return touches;
    };
    // Each box taken in makes whole larger, so one passed over before may touch it now. From 0-1,
    // with 2-3 and 1-2 left, the first pass takes 1-2 and the second 2-3.
    while (std::erase_if(boxes, joins) > 0) {
    }
    return boxes.empty();
}

Seat seatOf(const std::vector<zr::SharedShape>& areas, const ZrGeCurve3d& path)
{
    constexpr double parallel = 1e-6, least = 0.5; // of a path that leaves their plane
    ZrGeBoundBlock3d box;
    std::vector<ZrGeBoundBlock3d> boxes;
    zr::AreaProperties first;
    ZrGeVector3d moment;
    double whole = 0;
    for (const zr::SharedShape& area : areas) {
        zr::AreaProperties own;
        if (zr::shapeKernel()->areaProperties(area, own) != Zorv::eOk)
            return {};
        if (whole == 0)
            first = own;
        boxes.push_back(area->box().box());
        box.extend(boxes.back());
        const double size = (box.maxPoint() - box.minPoint()).length();
        // The cross product vanishes for opposite normals as well, so sections may face either
        // way.
        if (own.normal.crossProduct(first.normal).length() > parallel ||
            std::abs((own.centroid - first.centroid).dotProduct(first.normal)) > parallel * size)
            return {};
        // Measured from the first centroid: areas 1 and 3 whose centroids are 4 apart give 12 / 4
        // = 3 from the first.
        moment += (own.centroid - first.centroid) * own.area;
        whole += own.area;
    }
    if (whole == 0)
        return {};
    const ZrGePoint3d start = path.startPoint();
    const ZrGeVector3d along = path.derivative(path.interval().lowerBound(), 1).normal();
    const double near = parallel * (box.maxPoint() - box.minPoint()).length();
    const bool isOnePiece = areOnePiece(std::move(boxes), near);
    if (box.swell(near).contains(start) &&
        std::abs((start - first.centroid).dotProduct(first.normal)) < near &&
        std::abs(along.dotProduct(first.normal)) > least)
        return {start, true, isOnePiece};
    return areas.size() > 1 ? Seat{first.centroid + moment / whole, false, isOnePiece} : Seat();
}
