// What the setters of all entities do alike: nonsense is refused before anything changes.
#pragma once

#include <cmath>

#include "database/ZrDbImpEntity.h"

namespace zr
{

inline bool isFinite(double value)
{
    return std::isfinite(value);
}
template <class Triple> bool isFinite(const Triple& value)
{
    return std::isfinite(value.x) && std::isfinite(value.y) && std::isfinite(value.z);
}
inline bool isFinite(ZrGePoint2d point)
{
    return std::isfinite(point.x) && std::isfinite(point.y);
}

template <class Change> Zorv::ErrorStatus change(ZrDbObject* object, bool valid, const Change& change)
{
    if (!valid)
        return Zorv::eBadArgument;
    const Zorv::ErrorStatus status = object->assertWriteEnabled();
    if (status == Zorv::eOk)
        change();
    return status;
}

template <class T> Zorv::ErrorStatus setValue(ZrDbObject* object, T& field, const T& value)
{
    return change(object, isFinite(value), [&] { field = value; });
}
inline Zorv::ErrorStatus setNormal(ZrDbObject* object, ZrDbExtrusion& extrusion, const ZrGeVector3d& normal)
{
    return change(object, isFinite(normal) && !normal.isZeroLength(),
                  [&] { extrusion.set(normal.normal(), extrusion.thickness()); });
}
// Of what is written along a direction in a plane; the part of it that leaves the plane doesn't count.
template <class Data>
Zorv::ErrorStatus setOrientation(ZrDbObject* object, Data& data, const ZrGeVector3d& normal,
                                 const ZrGeVector3d& direction)
{
    const ZrGeVector3d up = normal.isZeroLength() ? normal : normal.normal();
    const ZrGeVector3d along = direction - up * up.dotProduct(direction);
    const bool isValid =
        isFinite(normal) && isFinite(direction) && !up.isZeroLength() && !along.isZeroLength();
    return change(object, isValid, [&] {
        data.plane.set(up, 0);
        data.direction = along.normal();
    });
}
inline Zorv::ErrorStatus setThickness(ZrDbObject* object, ZrDbExtrusion& extrusion, double thickness)
{
    return change(object, isFinite(thickness), [&] { extrusion.set(extrusion.normal(), thickness); });
}

} // namespace zr
