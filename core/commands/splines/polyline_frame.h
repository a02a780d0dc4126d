// Polylines become splines: their vertices are a frame for them.
#pragma once

#include <optional>
#include <vector>

#include "runtime/ZrDbObjectId.h"
#include "splines/SplineDesign.h"

class ZrDbCurve;

struct SplineFrame {
    std::vector<ZrGePoint3d> points; // world
    bool isClosed = false;
    int fitDegree = 0; // of the spline that it shows; 0: none
};
std::optional<SplineFrame> frameOf(const ZrDbCurve& curve); // none: it is no polyline

// A new one in the drawing, as the polyline looks. Through points only of those that show a spline already.
// Null: it can't be one.
ZrDbObjectId makeSpline(ZrDbObjectId polyline, SplineDesign::Method method, bool replaces);
