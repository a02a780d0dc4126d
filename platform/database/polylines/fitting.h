// Curves through or along the vertices of old polylines and meshes.
#pragma once

#include <vector>

#include "geometry/points.h"
#include "runtime/status.h"

class ZrDbEntity;

namespace zr
{

class Parts;

// Points on the spline that follows a frame: so many for each of its segments, both ends included; a closed
// one leaves out the repeated end.
std::vector<ZrGePoint3d> splineAlong(const std::vector<ZrGePoint3d>& frame, bool closed, int degree,
                                     int segments);
// The same with a given number of points for the whole. Degree 0: one Bezier curve.
std::vector<ZrGePoint3d> splinePoints(const std::vector<ZrGePoint3d>& frame, bool closed, int degree,
                                      int count);

// SPLINETYPE as a degree and SPLINESEGS, of the entity's drawing.
struct SplineSettings {
    explicit SplineSettings(const ZrDbEntity* entity);
    int degree = 3, segments = 8;
};

// A polyline or mesh whose frame has moved gets the curve or surface that belongs to it, as fine as it was.
Zorv::ErrorStatus fitAgain(ZrDbEntity& owner);

// Takes away what fits have made, and draws the frame again.
template <class Vertex> void dropFit(Parts& parts);

} // namespace zr
