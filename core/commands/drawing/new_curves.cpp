/*
 * Holds the shared tools of the drawing commands: adding new entities, converting angles between
 * the user's axes and those of flat objects, and computing arcs. Entities pass through
 * addToDrawing, which takes ownership and gives them their properties first. Angles are converted
 * by way of a direction vector, and both arc functions return counter-clockwise arcs, or nothing
 * where no arc exists.
 */
#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbEntity.h"
#include "database/ZrDbPolyline.h"
#include "drawing/new_curves.h"
#include "geometry/classic_vectors.h"
#include "notices/succession.h"
#include "regeneration/append.h"
#include "variables/system_variables.h"

ZrGeVector3d planeNormal()
{
    return inWorld(localUp);
}

double planeElevation()
{
    ZrGePoint3d point(0, 0, currentElevation());
    cvutl(point.data(), point.data());
    return point.z;
}

bool addToDrawing(std::unique_ptr<ZrDbEntity> entity)
{
    if (!entity)
        return false;
    setEntityDefaultProps(entity.get());
    ZrDb2dPolyline* old = nullptr;
    // Only light polylines are converted, and if that fails the light one is added as it is. On
    // success reset frees it and keeps the old form.
    if (ZrDbPolyline* const light = ZrDbPolyline::cast(entity.get());
        light && getSysVarInt(L"PLINETYPE") == 0 && light->convertTo(old, false) == Zorv::eOk)
        entity.reset(old);
    return apndrZrDbEntity(entity.release()) == Zorv::eOk;
}

// Here the entity must not be null, and a polyline keeps its form whatever PLINETYPE says.
bool addToDrawing(std::unique_ptr<ZrDbEntity> entity, const ZrDbEntity& like)
{
    entity->setPropertiesFrom(&like);
    return apndrZrDbEntity(entity.release()) == Zorv::eOk;
}

bool addHeirOf(const ZrDbEntity& whole, std::unique_ptr<ZrDbEntity> heir)
{
    // The move empties heir, so this pointer is kept to read the new id once the entity has been
    // added.
    const ZrDbEntity* const added = heir.get();
    if (!addToDrawing(std::move(heir), whole))
        return false;
    succeed(whole.objectId(), {whole.objectId(), added->objectId()});
    return true;
}

double inOneTurn(double angle)
{
    constexpr double rounding = 1e-12;
    const double turned = fixangle(angle);
    // Rounding can leave an angle just short of a full turn: 2 pi - 1e-13 becomes 0.
    return 2 * M_PI - turned < rounding ? 0 : turned;
}

double angleInPlane(double angle)
{
    // Where the user's X axis is turned 30° in the plane, 0 comes out as 30°.
    ZrGeVector3d direction = directionAt(angle).numbers();
    cvutlv(direction.data(), direction.data());
    return inOneTurn(angleOf(direction));
}

double angleFromBase(double angle)
{
    return angleInPlane(angle + getSysVarReal(L"ANGBASE"));
}

double angleFromPlane(double angle)
{
    ZrGeVector3d direction = directionAt(angle).numbers();
    cvltuv(direction.data(), direction.data());
    // Not brought into one turn: the answer runs from -pi to pi.
    return angleOf(direction);
}

double angleOf(const LocalVector& direction)
{
    return angleOf(direction.numbers());
}

double angleOf(const ZrGeVector3d& direction)
{
    return std::atan2(direction.y, direction.x);
}

LocalVector directionAt(double angle)
{
    return {std::cos(angle), std::sin(angle), 0};
}

std::optional<PlaneArc> arcThrough(const LocalPoint& a, const LocalPoint& b, const LocalPoint& c)
{
    constexpr double inLine = 1e-12;
    const LocalVector ab = b - a, ac = c - a;
    const double area = 2 * (ab.x * ac.y - ab.y * ac.x);
    const double bb = ab.x * ab.x + ab.y * ab.y, cc = ac.x * ac.x + ac.y * ac.y;
    // The limit grows with the distances, so tiny and huge arcs are judged alike. Points that
    // coincide give 0 on the left and are turned down too.
    if (std::abs(area) <= inLine * std::sqrt(bb * cc))
        return {};
    // For (1, 0), (0, 1) and (-1, 0), area is 4 and this is (-1, 0), which puts the centre at (0,
    // 0) with radius 1.
    const LocalVector toCentre((ac.y * bb - ab.y * cc) / area, (ab.x * cc - ac.x * bb) / area, 0);
    PlaneArc arc{a + toCentre, std::hypot(toCentre.x, toCentre.y)};
    // A negative area means that the points run clockwise, so the ends change places.
    arc.start = angleOf((area > 0 ? a : c) - arc.centre);
    arc.end = angleOf((area > 0 ? c : a) - arc.centre);
    return arc;
}

std::optional<PlaneArc> arcAlong(const LocalPoint& from, double direction, const LocalPoint& to)
{
    const LocalVector chord = to - from;
    // The angle between the starting direction and the chord is half of what the arc sweeps. From
    // (0, 0) along 0 to (0, 2) it is 90°, so the radius is 1 and the centre (0, 1).
    const double half = angleOf(chord) - direction;
    const double length = std::hypot(chord.x, chord.y);
    // A target straight ahead or straight behind has no arc, and the division below would fail or
    // give a huge radius.
    if (length == 0 || std::abs(std::sin(half)) < 1e-10)
        return {};
    const double radius = length / (2 * std::sin(half)); // below 0: clockwise
    const double across = direction + std::numbers::pi / 2;
    PlaneArc arc{from + directionAt(across) * radius, std::abs(radius)};
    arc.start = angleOf((radius > 0 ? from : to) - arc.centre);
    arc.end = angleOf((radius > 0 ? to : from) - arc.centre);
    return arc;
}
