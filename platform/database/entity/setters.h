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
inline Zorv::ErrorStatus setThickness(ZrDbObject* object, ZrDbExtrusion& extrusion, double thickness)
{
    return change(object, isFinite(thickness), [&] { extrusion.set(extrusion.normal(), thickness); });
}

} // namespace zr
