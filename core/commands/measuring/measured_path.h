// Paths and outlines of lines and arcs that somebody measures.
#pragma once

#include <functional>
#include <vector>

#include "geometry/points.h"

class DrawnPath;
class ZrString;

// Along lines and arcs; a closed path counts its last segment.
double lengthOf(const DrawnPath& path, const ZrGePoint3d* next = nullptr);
double areaOf(const DrawnPath& path); // of what it encloses, arcs included. Never negative
std::vector<ZrGePoint3d> outlineOf(const DrawnPath& path, const ZrGePoint3d* next = nullptr); // local

// Asks for one point after another until Enter; the questions know the path so far. Each pointer move tells
// where the next point would be. False: cancelled.
struct PathQuestions {
    std::function<ZrString(const DrawnPath& path)> nextPoint;
    std::function<void(const ZrGePoint3d& next)> moved;
};
bool askPath(DrawnPath& path, const PathQuestions& questions);
