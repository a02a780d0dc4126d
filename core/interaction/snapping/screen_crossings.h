// Whole-number geometry of selections: what a vector on the screen meets.
#pragma once

#include "base/pick_box.h"
#include "runtime/ZrPoint.h"

using ScreenPoint = ZrPoint<int>;

// The part of the vector in the box; false: there is none.
bool crosses(const apbox& box, const svector& vector, svector* inside = nullptr);

// Whether the vector, or the dot, meets the segment of a fence or the edge of a polygon. Where they run along
// each other the point is the first one on the segment.
bool intersec(const svector& vector, const svector& segment, ScreenPoint* where = nullptr);

// Whether a ray from the point upwards passes the edge. Of the edges of a polygon an odd number is passed
// from inside.
bool polysel2(const ScreenPoint& point, const svector& edge);

enum class EdgeTest { Apart = 0, Passed = 1, Met = 2 };
EdgeTest polysel1(const svector& vector, const svector& edge); // the vector's start is the point
