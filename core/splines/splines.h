// SPLINE draws smooth curves through points, or along a frame of control points.
#pragma once

void splineCmd();
