// Where to look from: directions from the target towards the eye, in world coordinates. None: the user has
// given up.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "runtime/ZrString.h"
#include "window/view_change.h"

struct EyeAngles {
    double fromPlane, inPlane; // above the user's plane, and in it from his X axis
};
EyeAngles anglesOf(const ZrGeVector3d& direction);
ZrGeVector3d directionOf(const EyeAngles& angles); // of unit length

ZrString textOf(double angle);                   // in the drawing's units, as it can be typed
bool askAngle(unsigned question, double& angle); // Enter keeps it; false: the user has given up
// Above the user's plane, and in it from his X axis.
std::optional<ZrGeVector3d> askDirectionByAngles(const ZrGeVector3d& now, bool beginsWithHeight);
// A globe seen from above its north pole: its middle is straight above, the inner ring the horizon, the outer
// one straight below. Axes follow the pointer.
std::optional<ZrGeVector3d> askDirectionOnCompass();

// 0 to 5: top, bottom, front, back, left, right; then from south-west, south-east, north-east and north-west.
void showPreset(int preset);
ZrGeVector3d directionOfPreset(int preset);
// The whole drawing in the current viewport, from there. What lies along `right`, if given, goes to the
// right.
void lookFrom(const ZrGeVector3d& direction, const ZrGeVector3d* right = nullptr,
              ViewChange::Pace pace = ViewChange::Pace::Gliding);
