// Paths and outlines of lines and arcs that somebody measures.
#pragma once

#include <functional>
#include <vector>

#include "database/local_points.h"

class DrawnPath;
class Question;

// Along lines and arcs; a closed path counts its last segment.
double lengthOf(const DrawnPath& path, const LocalPoint* next = nullptr);
struct EnclosedByPath {
    double area = 0, perimeter = 0; // a straight line closes it; along a slope, if its corners lie in one
    double areaFromAbove = 0;
    bool isSeenFromAbove = false; // its corners lie at different heights, and in no plane
};
EnclosedByPath enclosedBy(const DrawnPath& path);
std::vector<LocalPoint> outlineOf(const DrawnPath& path, const LocalPoint* next = nullptr);

// Asks for one point after another until Enter; the questions know the path so far. Each pointer move tells
// where the next point would be. False: cancelled.
struct PathQuestions {
    std::function<Question(const DrawnPath& path)> nextPoint; // [Arc/Close/Length/Undo/Total]
    std::function<void(const LocalPoint& next)> moved;
};
bool askPath(DrawnPath& path, const PathQuestions& questions);
