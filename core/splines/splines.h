// SPLINE draws smooth curves through points, or along a frame of control points; SPLINEDIT changes them.
#pragma once

void splineCmd();
void splineditCmd();
