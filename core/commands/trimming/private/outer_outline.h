// One side of an outline that crosses itself is inside here and outside there.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbCurve.h"

// The same places as curves that only touch themselves, with what they surround on one side.
struct CrossingOutline {
    std::unique_ptr<ZrDbCurve> rim; // null: it crosses itself nowhere
    // Into which its parts within the rim divide what that surrounds. They go round as it does.
    std::vector<std::unique_ptr<ZrDbCurve>> areas;
    ZrGePoint3d beyond; // a place in its plane outside of the rim
};
CrossingOutline crossingOutlineOf(const ZrDbCurve& curve);
