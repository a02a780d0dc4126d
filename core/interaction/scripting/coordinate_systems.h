// Points and ways from one coordinate system to another, for applications.
#pragma once

#include "geometry/classic_transforms.h"
#include "runtime/resbuf.h"

class ZrDbEntity;

// A system is named by a number (RTSHORT), an entity (RTENAME: its own), or a normal (RT3DPOINT: the plane
// that it has by the rule for normals).
namespace CoordinateSystem
{
inline constexpr short World = 0;
inline constexpr short User = 1;
inline constexpr short Display = 2; // of the current viewport
inline constexpr short Paper = 3;   // only from and to Display
inline constexpr short Pixels = 99; // only from it
} // namespace CoordinateSystem

// ListStatus. On failure `result` is the given point.
int zredTrans(const double* point, const resbuf* from, const resbuf* to, int isDisplacement, double* result);
