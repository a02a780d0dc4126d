// What SPLINE and SPLINEDIT ask alike, in world coordinates. The spline is shown as it
// would be with the pointer's place.
#pragma once

#include <functional>
#include <memory>

#include "questions/questions.h"

class ZrDbEntity;

using ShownFor = std::function<std::unique_ptr<ZrDbEntity>(const ZrGePoint3d& place)>;

Answer askPlace(const Question& question, const ZrGePoint3d& from, ZrGePoint3d& place, const ShownFor& show,
                ClickedHeight height = ClickedHeight::OfClick);

// The direction in which a spline leaves its start or its end: towards a place, or as an object goes that the
// user snaps to. Null: the points shall say.
struct SplineEnd {
    ZrGePoint3d place;
    bool isStart = false;
    bool leadsToPointer = true; // false: the spline comes from there
};
Answer askDirection(const Question& question, const SplineEnd& end, ZrGeVector3d& direction,
                    const std::function<std::unique_ptr<ZrDbEntity>(const ZrGeVector3d&)>& show);

Answer askFitTolerance(const ZrGePoint3d& from, double& tolerance,
                       const std::function<std::unique_ptr<ZrDbEntity>(double)>& show);
