// Parts of two shapes that lie at the same place.
#pragma once

#include "modeler/shape.h"

namespace zr
{
int faceLike(const Shape& shape, const Shape& other,
             int faceOfOther); // -1: it has none; of several the nearest
int edgeLike(const Shape& shape, const Shape& other, int edgeOfOther); // at the middle of that one
ZrGePoint3d middleOfFace(const Shape& shape, int face);                // between its corners
} // namespace zr
