// The line or arc that was drawn last in a drawing: the next one may go on from it.
#pragma once

#include "geometry/points.h"

enum class LastCurveKind : int { None, Line, Arc, Other };

struct LastCurve {
    LastCurveKind kind = LastCurveKind::None;
    ZrGePoint3d end;                 // world coordinates
    ZrGeVector3d direction{1, 0, 0}; // in which it left its end
};

LastCurve* lastCurve(); // of the current document; null without one
// Null: there is none, or a script's was refused. The user has been told.
const LastCurve* curveToGoOnFrom();
void setLastCurve(LastCurveKind kind, const ZrGePoint3d& end,
                  const ZrGeVector3d& direction); // UNDO restores it
