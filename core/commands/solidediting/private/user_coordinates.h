/*
 * Gives the matrix from world to user coordinates, built from the user-space images of the world
 * origin and its three axes.
 */
#pragma once

#include "database/coordinates.h"
#include "geometry/matrices.h"

inline ZrGeMatrix3d worldToUser()
{
    /* The origin is converted as a point and the axes as directions, so a shifted user origin
       doesn't leak into the axes. */
    ZrGePoint3d origin;
    ZrGeVector3d axes[3] = {ZrGeVector3d::kXAxis, ZrGeVector3d::kYAxis, ZrGeVector3d::kZAxis};
    cvwtu(origin.data(), origin.data());
    for (ZrGeVector3d& axis : axes)
        cvwtuv(axis.data(), axis.data());
    ZrGeMatrix3d matrix;
    return matrix.setCoordSystem(origin, axes[0], axes[1], axes[2]);
}
