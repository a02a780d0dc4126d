/*
 * Casts a ray at the solids, and if wanted the surfaces, of the space that is worked in and
 * returns the face that it meets first. firstFace gathers the objects of the right kind, and
 * firstFaceOf compares their hits. faceThrough has wayToNearestFace try rays near a place, with
 * firstFace as the probe, and then casts the chosen ray once more to get the face itself. Without
 * a modeller or a current viewport nothing is found.
 */
#include "solids/seen_faces.h"
#include "selection/typed_places.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "application/shown_space.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbSpace.h"
#include "modeler/surface.h"
#include "regeneration/shown_objects.h"
#include "requests/meant_places.h"
#include "selection/typed_places.h"

bool hasFaces(ZrDbObjectId id, FacesOf what)
{
    // The id tells the class, so the object isn't opened here. An id without a class has no faces.
    const ZrRxClass* const kind = id.objectClass();
    return kind && (kind->isDerivedFrom(ZrDb3dSolid::desc()) ||
                    (what == FacesOf::SurfacesToo && kind->isDerivedFrom(ZrDbSurface::desc())));
}

// Most of it: from afar places come out less exact.
static double wayTo(const zr::Shape& shape, const ZrGePoint3d& start, const ZrGeVector3d& way)
{
    // From the middle of the box a whole diagonal is taken off, where half of one would do, so the
    // new start lies before the box. A box of 3 by 4 whose middle is 101.5 along the way gives
    // 101.5 - 5 = 96.5. `way` has to be a unit vector for this to be a distance.
    const ZrGePoint3d &low = shape.box().minPoint(), &high = shape.box().maxPoint();
    return std::max(0., (low + (high - low) / 2 - start).dotProduct(way) - low.distanceTo(high));
}

std::optional<SeenFace> firstFaceOf(const std::vector<ZrDbObjectId>& objects, const ZrGePoint3d& start,
                                    const ZrGeVector3d& way)
{
    std::optional<SeenFace> first;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    const ZrViewport* const viewport = GetCurVP();
    if (!kernel || !viewport)
        return first;
    for (const ZrDbObjectId id : objects) {
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const auto* const owner = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
        // Objects that can't be opened, have no shape or aren't shown in this viewport are passed
        // over.
        if (!owner || owner->isNull() || !isSwitchedOn(*viewport, *owner))
            continue;
        const double before = wayTo(*owner->shape(), start, way);
        std::vector<zr::RayHit> hits = kernel->rayHits(owner->shape(), start + way * before, way);
        if (hits.empty())
            continue;
        // The hit was measured from the moved start; only with the skipped part added can hits of
        // different objects be compared. This relies on rayHits listing the nearest hit first. Of
        // two equally near objects the earlier one stays.
        hits.front().distance += before;
        if (!first || hits.front().distance < first->hit.distance)
            first = {id, hits.front()};
    }
    return first;
}

std::optional<SeenFace> firstFace(const ZrGePoint3d& start, const ZrGeVector3d& way, FacesOf what)
{
    std::vector<ZrDbObjectId> objects;
    const ZrDbSpace* const space = zrdbSpaceOf(workedSpaceId());
    for (ZrDbStub* stub = space ? space->first() : nullptr; stub; stub = ZrDbSpace::next(stub, true)) {
        if (const ZrDbObjectId id(stub); hasFaces(id, what))
            objects.push_back(id);
    }
    return firstFaceOf(objects, start, way);
}

std::optional<SeenFace> faceThrough(const ZrGePoint3d& place, FacesOf what, double reach, ZrGeVector3d* into)
{
    const auto hit = [what](const ZrGePoint3d& start, const ZrGeVector3d& way) {
        const auto face = firstFace(start, way, what);
        return face ? std::optional(face->hit.distance) : std::nullopt;
    };
    const auto there = wayToNearestFace(place, reach, hit);
    const auto nearest = there ? firstFace(there->start, there->way, what) : std::nullopt;
    // Where no face is found, `into` keeps what the caller had in it.
    if (nearest && into) {
        const ZrDbObjectPointer<ZrDbEntity> entity(nearest->solid);
        const auto* const owner = dynamic_cast<const ZrDbShapedEntity*>(entity.object());
        // An odd number of hits means that the ray starts within the solid and leaves it at the
        // face, so the way is turned round. Through a box there are 2 hits from outside and 1 from
        // within.
        const auto hits = zr::shapeKernel()->rayHits(owner->shape(), there->start, there->way);
        *into = hits.size() % 2 == 1 ? -there->way : there->way;
    }
    return nearest;
}
