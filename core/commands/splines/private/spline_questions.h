// What SPLINE and SPLINEDIT ask alike. World coordinates; each answers a UDStatus. The spline is shown as it
// would be with the pointer's place.
#pragma once

#include <functional>
#include <memory>

#include "geometry/points.h"

class ZrDbEntity;

using ShownFor = std::function<std::unique_ptr<ZrDbEntity>(const ZrGePoint3d& place)>;

int askPlace(unsigned question, const wchar_t* keywords, const ZrGePoint3d& from, ZrGePoint3d& place,
             const ShownFor& show);

// The direction in which a spline leaves its start or its end: towards a place, or as an object goes that the
// user snaps to. Null: the points shall say.
struct SplineEnd {
    ZrGePoint3d place;
    bool isStart = false;
    bool leadsToPointer = true; // false: the spline comes from there
};
int askDirection(unsigned question, const wchar_t* keywords, const SplineEnd& end, ZrGeVector3d& direction,
                 const std::function<std::unique_ptr<ZrDbEntity>(const ZrGeVector3d&)>& show);

int askFitTolerance(const ZrGePoint3d& from, double& tolerance,
                    const std::function<std::unique_ptr<ZrDbEntity>(double)>& show);
