// Meshes of the basic shapes, round the origin: each reaches from -1 to 1 along the axes. Numbers say into
// how many faces each side is divided. Null: one of them is too small.
#pragma once

#include "modeler/mesh_form.h"

namespace zr
{
SharedMesh boxMesh(int length, int width, int height);
SharedMesh wedgeMesh(int length, int width, int height, int slope,
                     int base); // as high as it gets where X is least
// Along Z, with a base of radius 1; `topRatio` is the radius of their top.
SharedMesh cylinderMesh(int axis, int height, int base);
SharedMesh coneMesh(int axis, int height, int base, double topRatio);
SharedMesh pyramidMesh(int length, int height, int base, int sides,
                       double topRatio); // a corner on the X axis
SharedMesh sphereMesh(int axis, int height);
// A tube round a circle of radius 1, or round a part of it; `sweep` in radians.
SharedMesh torusMesh(int section, int path, double tubeRatio, double sweep);
} // namespace zr
