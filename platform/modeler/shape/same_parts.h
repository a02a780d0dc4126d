// Parts of two shapes that lie at the same place.
#pragma once

#include "modeler/shape.h"

namespace zr
{
// Frames of the same surface may lie anywhere in a plane or along an axis, and be turned about it: each edit
// may choose others.
bool isSameSurface(const Form& a, const Form& b);
std::vector<int> facesInSurface(const Shape& shape, const Shape& other, int faceOfOther); // of that one
int faceLike(const Shape& shape, const Shape& other,
             int faceOfOther); // -1: it has none; of several the nearest
int edgeLike(const Shape& shape, const Shape& other, int edgeOfOther); // at the middle of that one
ZrGePoint3d middleOfFace(const Shape& shape, int face);                // between its corners
std::vector<int> facesAt(const SharedShape& shape, const ZrGePoint3d& point);

// Between a shape and what a change has made of it, either way round. The kernel may number all parts anew,
// also where none came or went.
bool isNumberedAlike(const Shape& a, const Shape& b);
int faceBeyondChange(const Shape& shape, const Shape& other, int faceOfOther); // -1: it came or went
int edgeBeyondChange(const Shape& shape, const Shape& other, int edgeOfOther);
} // namespace zr
