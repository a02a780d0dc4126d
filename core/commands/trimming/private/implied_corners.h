// What a new corner tells modules: the curves that it joins, and what was made between them.
#pragma once

#include <optional>

#include "geometry/points.h"
#include "runtime/ZrDbObjectId.h"

class ZrDbAssocFilletDataInterface;

struct NewCorner {
    ZrDbObjectId first, second;
    ZrDbObjectId between;               // null: it became a segment of one of them, a polyline
    std::optional<ZrGePoint3d> place{}; // in the middle of what is new; nothing: the corner is sharp
    bool isRound = true;
};
void inferConstraints(const NewCorner& corner);
void evaluateInferredConstraints(); // before the next corner of the same command

// Which arc it is, by itself or in a polyline, and its centre.
void tellOfArc(const NewCorner& corner, ZrDbAssocFilletDataInterface& module);
