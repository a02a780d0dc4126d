// The point that was given last: "@" and rubber bands start from it. The forms without a type are local, too.
#pragma once

#include "database/local_points.h"

inline ZrGePoint3d lastInputPoint()
{
    return csps ? ZrGePoint3d(csps->lastPoint[0], csps->lastPoint[1], csps->lastPoint[2]) : ZrGePoint3d();
}

inline void setLastInputPoint(const ZrGePoint3d& point)
{
    if (csps)
        for (int i = 0; i < 3; ++i)
            csps->lastPoint[i] = point[i];
}

inline LocalPoint lastPoint()
{
    return LocalPoint::ofNumbers(lastInputPoint());
}

inline void setLastPoint(const LocalPoint& point)
{
    setLastInputPoint(point.numbers());
}
