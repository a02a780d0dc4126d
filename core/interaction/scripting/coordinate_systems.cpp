/*
 * Takes a point or a displacement to world coordinates and from there to the target system, so a
 * new system needs one way in and one way out. A pair of Display and Paper skips the world and
 * goes by the place and scale of one floating viewport. The helpers return an empty optional on
 * failure, and zredTrans then hands back the given point with an error status. Display and pixels
 * depend on the viewport that is current during the call, so equal arguments may later give
 * another result.
 */
#include "scripting/coordinate_systems.h"

#include <optional>

#include "application/current_drawing.h"
#include "database/coordinates.h"
#include "database/open_objects.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbVertex.h"
#include "display/pixel_conversions.h"
#include "geometry/matrices.h"
#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrPoint.h"
#include "scripting/private/entity_names.h"
#include "throat/list_errors.h"
#include "viewports/sheet_places.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

namespace
{
// Lets a switch or a condition record the error and leave with an empty result in one expression.
std::optional<ZrGePoint3d> fail(int error)
{
    failed(error);
    return {};
}

// From the plane of a normal, or an entity's, to the world. Null: ERRNO tells why.
std::optional<ZrGeMatrix3d> planeOf(const resbuf& system)
{
    if (system.restype == RT3DPOINT) {
        const double* const normal = system.value.pointValue;
        const ZrGeVector3d direction(normal[0], normal[1], normal[2]);
        // A normal of length zero gives no direction to build axes from, so it is refused before
        // the matrix is made.
        if (!direction.isZeroLength())
            return ZrGeMatrix3d::planeToWorld(direction);
        failed(ListError::NoPlane);
        return {};
    }
    const ZrDbObjectId id = drawnEntity(&system.value.nameValue);
    const ZrDbObjectPointer<ZrDbEntity> entity(id);
    if (!entity)
        return {};
    ZrGeMatrix3d toWorld;
    if (ZrDbLine::cast(entity) || ZrDbPoint::cast(entity)) // their normal only tells where thickness goes
        return toWorld;
    // A vertex of a flat polyline has its coordinates in the plane of the polyline, so the owner
    // is asked. If the owner can't be opened, the matrix stays as it was constructed.
    if (!ZrDb2dVertex::cast(entity))
        entity->getEcs(toWorld);
    else if (const ZrDbObjectPointer<ZrDbEntity> polyline(entity->ownerId()); polyline)
        polyline->getEcs(toWorld);
    return toWorld;
}

bool isPlane(const resbuf& system)
{
    return system.restype == RT3DPOINT || system.restype == RTENAME;
}

ZrGePoint3d through(const ZrGeMatrix3d& matrix, const ZrGePoint3d& point, bool isWay)
{
    // A displacement is multiplied as a vector, which leaves out the translation of the matrix:
    // under a pure shift by 5 along X, the point (1,0,0) becomes (6,0,0) but the displacement
    // stays (1,0,0).
    return isWay ? ZrGePoint3d::kOrigin + matrix * point.asVector() : matrix * point;
}

using Convert = void (*)(const double*, double*);

ZrGePoint3d converted(const ZrGePoint3d& point, Convert convert)
{
    ZrGePoint3d result;
    convert(point.data(), result.data());
    return result;
}

std::optional<ZrGePoint3d> toWorld(const ZrGePoint3d& point, const resbuf& from, bool isWay)
{
    if (isPlane(from)) {
        const std::optional<ZrGeMatrix3d> plane = planeOf(from);
        return plane ? std::optional(through(*plane, point, isWay)) : std::nullopt;
    }
    if (from.restype != RTSHORT)
        return fail(ListError::BadSystem);
    const ZrViewport* const viewport = GetCurVP();
    switch (from.value.shortValue) {
    case CoordinateSystem::World: return point;
    case CoordinateSystem::User: return converted(point, isWay ? cvutwv : cvutw);
    case CoordinateSystem::Paper: return fail(ListError::FromPaper);
    case CoordinateSystem::Display:
        if (!viewport)
            return {};
        return isWay ? ZrGePoint3d::kOrigin + viewport->cvdtwv(point.asVector()) : viewport->cvdtw(point);
    case CoordinateSystem::Pixels: {
        if (!viewport)
            return {};
        // Fractions are cut off, not rounded: x = 10.9 counts as pixel 10. The z of the point
        // isn't used.
        const ZrPoint<int> pixel{static_cast<int>(point.x), WinNormalizeY(static_cast<int>(point.y))};
        return converted(viewport->cvuvtl(viewport->pixelToDisplay(pixel)), cvltw);
    }
    default: return {};
    }
}

std::optional<ZrGePoint3d> fromWorld(const ZrGePoint3d& point, const resbuf& to, bool isWay)
{
    if (isPlane(to)) {
        const std::optional<ZrGeMatrix3d> plane = planeOf(to);
        return plane ? std::optional(through(plane->inverse(), point, isWay)) : std::nullopt;
    }
    const ZrViewport* const viewport = GetCurVP();
    // Kinds other than RTSHORT become -1 and end in the default branch, so the number is read from
    // the union only when it holds one. Pixels end there too, as nothing can be converted to them.
    switch (to.restype == RTSHORT ? to.value.shortValue : -1) {
    case CoordinateSystem::World: return point;
    case CoordinateSystem::User: return converted(point, isWay ? cvwtuv : cvwtu);
    case CoordinateSystem::Display:
    case CoordinateSystem::Paper:
        if (!viewport)
            return {};
        return isWay ? ZrGePoint3d::kOrigin + viewport->cvwtdv(point.asVector()) : viewport->cvwtd(point);
    default: return fail(ListError::BadSystem);
    }
}

// Normals must agree exactly in their three numbers. (0,0,1) and (0,0,2) count as different and
// take the way through the world, which costs time but leads to the same plane.
bool areSame(const resbuf& a, const resbuf& b)
{
    if (a.restype != b.restype)
        return false;
    if (a.restype == RTSHORT)
        return a.value.shortValue == b.value.shortValue;
    return a.restype == RTENAME ? a.value.nameValue[0] == b.value.nameValue[0]
                                : std::equal(a.value.pointValue, a.value.pointValue + 3, b.value.pointValue);
}

// True for one Display and one Paper in either order. Two equal numbers never pass, since both
// conditions need a different one.
bool isPaperPair(const resbuf& from, const resbuf& to)
{
    return from.restype == RTSHORT && to.restype == RTSHORT &&
           (from.value.shortValue == CoordinateSystem::Paper ||
            to.value.shortValue == CoordinateSystem::Paper) &&
           (from.value.shortValue == CoordinateSystem::Display ||
            to.value.shortValue == CoordinateSystem::Display);
}

// On a sheet, the viewport is the one that was worked in last.
std::optional<ZrGePoint3d> betweenDisplays(const ZrGePoint3d& point, const resbuf& to, bool isWay)
{
    // With tiled viewports there is no sheet, and the conversion fails.
    const ZrViewport* const floating = isTileModeOn()          ? nullptr
                                       : workingInPaperSpace() ? viewportBehindSheet()
                                                               : GetCurVP();
    if (!floating)
        return fail(ListError::FromPaper);
    const bool toSheet = to.value.shortValue == CoordinateSystem::Paper;
    // With a size of 0.5, a length of 10 in the viewport is 5 on the sheet; the way back
    // multiplies by 1 / 0.5 = 2 and gives 10 again.
    const double size = sizeOnSheet(*floating), scale = toSheet ? size : 1 / size;
    if (isWay)
        return ZrGePoint3d::kOrigin + point.asVector() * scale;
    const ZrGePoint2d place =
        toSheet ? onSheet(*floating, {point.x, point.y}) : behindSheet(*floating, {point.x, point.y});
    // Only x and y have a place on the sheet; z is a mere length and takes the scale.
    return ZrGePoint3d(place.x, place.y, point.z * scale);
}
} // namespace

int zredTrans(const double* point, const resbuf* from, const resbuf* to, int isDisplacement, double* result)
{
    if (!point || !from || !to || !result)
        return ListStatus::Error;
    const ZrGePoint3d given(point[0], point[1], point[2]);
    std::optional<ZrGePoint3d> found = given;
    // Equal systems skip the conversion, and thereby its checks: Paper to Paper gives the point
    // unchanged, though toWorld would refuse it.
    if (!areSame(*from, *to)) {
        if (isPaperPair(*from, *to))
            found = betweenDisplays(given, *to, isDisplacement);
        else if ((found = toWorld(given, *from, isDisplacement)))
            found = fromWorld(*found, *to, isDisplacement);
    }
    const ZrGePoint3d answer = found.value_or(given);
    // The given point was copied at the start, so `result` may be the same array as `point`.
    std::copy_n(answer.data(), 3, result);
    return found ? ListStatus::Normal : ListStatus::Error;
}
