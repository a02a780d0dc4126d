// Our points and directions as the kernel has them.
#pragma once

#include <cmath>

#include <gp_Dir.hxx>
#include <gp_Pnt.hxx>
#include <gp_Vec.hxx>

#include "geometry/points.h"

namespace zr::kernel
{

inline gp_Pnt pointOf(const ZrGePoint3d& p)
{
    return {p.x, p.y, p.z};
}
inline gp_Vec vectorOf(const ZrGeVector3d& v)
{
    return {v.x, v.y, v.z};
}
inline gp_Dir directionOf(const ZrGeVector3d& v)
{
    return {v.x, v.y, v.z};
}

// Of two opposite directions one does.
inline bool looksUp(const gp_Vec& way)
{
    constexpr double level = 1e-6;
    for (const double part : {way.Z(), way.Y(), way.X()})
        if (std::fabs(part) > level)
            return part > 0;
    return true;
}

} // namespace zr::kernel
