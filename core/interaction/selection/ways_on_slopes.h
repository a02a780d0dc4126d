// Single points of flat objects stay in their plane. On a slope they go as far there as the user sees: from
// above along his Z axis, in a view of the front along his Y axis. In the world.
#pragma once

#include <optional>

#include "geometry/plane.h"

class ZrDbEntity;

// Of a plane whose normal stands at a smaller cosine to the user's Z axis he sees hardly anything from above.
inline constexpr double steepestPlane = 0.1;

ZrGeVector3d wayOnSlope(const ZrGeVector3d& normal, const ZrGeVector3d& way);
ZrGeVector3d wayOnSlope(const ZrDbEntity& object, const ZrGeVector3d& way); // others take it as it is

// In a plan a roof keeps its slope, and in other views what shows more of its face than of its edge.
bool isPlan();
bool keepsSlope(const ZrGeVector3d& normal);

// The plane that the points of a flat object can't leave, if the user sees it rise there.
std::optional<ZrGePlane> slopeOf(const ZrDbEntity& object);
bool liesOn(const ZrGePlane& slope, const ZrDbEntity& object); // all of it
