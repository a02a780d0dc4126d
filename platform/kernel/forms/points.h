// Our points and directions as the kernel has them.
#pragma once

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

} // namespace zr::kernel
