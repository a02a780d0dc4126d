// The coordinate system that the user draws in, and how views stand to it.
#pragma once

#include "geometry/points.h"

class ZrDbUcsPlane;

void establishUcs(bool quiet);                       // after csps changed; quiet: no listener hears of it
void turnUcs(const ZrDbUcsPlane& plane, bool quiet); // the user's last point stays where it is in the world
void estcs1_warning(int code);                       // the drawing had one that can't be used
bool isUcsWorld();
void keepUcs(ZrDbUcsPlane& saved);
void putUcsBack(const ZrDbUcsPlane& saved);
void useWorldUcs();
void resetDUCS(); // after a command that has turned it while it ran

// By how much a view from there is turned when that direction points up in it; radians.
double calcviewtwist(const ZrGeVector3d& up, const ZrGeVector3d& direction);

// Directions of the snap grid in the picture of the current viewport; radians.
struct SnapAxes {
    double first = 0;
    double second = 0;
};
SnapAxes dsrot();
