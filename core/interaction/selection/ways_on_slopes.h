// Where the user sees the face of a flat object, its single points slide in its plane, as far as he sees.
// Where he sees its edge, or gives a way into the depth of his view, as a height in a plan, an outline turns
// with its corners. In the world.
#pragma once

#include <optional>

#include "geometry/plane.h"

class ZrDbEntity;

// Of a plane whose normal stands at a smaller cosine to the user's Z axis he sees hardly anything from above.
inline constexpr double steepestPlane = 0.1;

ZrGeVector3d wayOnSlope(const ZrGeVector3d& normal, const ZrGeVector3d& way);
ZrGeVector3d wayOnSlope(const ZrDbEntity& object, const ZrGeVector3d& way); // others take it as it is

bool isPlan();
bool facesUser(const ZrGeVector3d& normal);                   // as a floor does in a plan
bool hides(const ZrGePoint3d& one, const ZrGePoint3d& other); // he sees them as one place

// Its points slide: of a roof he always sees the face in a plan, in other views if it shows more of that than
// of its edge. Without a way: they would if it went across his view.
bool keepsSlope(const ZrGeVector3d& normal, const ZrGeVector3d& way = {});

std::optional<ZrGePlane> planeOfFlat(const ZrDbEntity& object); // that its single points can't leave
std::optional<ZrGePlane> slopeOf(const ZrDbEntity& object);     // the same, if he sees it rise
