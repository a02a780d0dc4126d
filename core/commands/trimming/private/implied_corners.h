// What a new corner tells the module that infers constraints: the curves that it joins, and what was made
// between them.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

struct NewCorner {
    ZrDbObjectId first, second;
    ZrDbObjectId between;               // null: it became a segment of one of them, a polyline
    std::optional<ZrGePoint3d> place{}; // in the middle of what is new; nothing: the corner is sharp
    bool isRound = true;
};
void inferConstraints(const NewCorner& corner);
void evaluateInferredConstraints(); // before the next corner of the same command
