// Parts of two shapes that lie at the same place.
#pragma once

#include "modeler/shape.h"

namespace zr
{
// In the same surface. -1: it has none; of several the nearest.
int faceLike(const Shape& shape, const Shape& other, int faceOfOther);
int edgeLike(const Shape& shape, const Shape& other, int edgeOfOther); // at the middle of that one
ZrGePoint3d middleOfFace(const Shape& shape, int face);                // between its corners
std::vector<int> facesAt(const SharedShape& shape, const ZrGePoint3d& point);

bool isNumberedAlike(const Shape& a, const Shape& b); // they are built alike, of any size
} // namespace zr
