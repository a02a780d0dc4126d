// The vertices that shape a polyline, as a frame for a spline.
#pragma once

#include <optional>
#include <vector>

#include "geometry/points.h"

class ZrDbCurve;

struct PolylineFrame {
    std::vector<ZrGePoint3d> points; // world
    bool isClosed = false;
    int fitDegree = 0; // of the spline that it shows; 0: none
};
std::optional<PolylineFrame> frameOf(const ZrDbCurve& curve); // none: it is no polyline
