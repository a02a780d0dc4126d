// What clipped references leave to be seen of the objects in them.
#pragma once

#include <cmath>
#include <memory>
#include <optional>
#include <vector>

#include "geometry/matrices.h"

class ZrDbBlockReference;
class ZrGeCurve3d;

// The outline of a clipped reference.
struct SeenLimit {
    ZrGeMatrix3d toOutline; // from the world; the outline lies at height 0
    std::vector<ZrGePoint2d> outline;
    bool hidesInside;
    double front = HUGE_VAL, back = -HUGE_VAL; // heights over the outline, between which it shows things

    // Nothing: it shows its whole block. The matrix leads from what holds the reference to the world.
    static std::optional<SeenLimit> of(const ZrDbBlockReference& reference, const ZrGeMatrix3d& toWorld);

    bool shows(const ZrGePoint3d& place) const; // of the world
    bool showsHeight(double height, double rounding = 0) const
    {
        return height <= front + rounding && height >= back - rounding;
    }
    // The pieces that are seen, one after the other.
    std::vector<std::unique_ptr<ZrGeCurve3d>> shownOf(const ZrGeCurve3d& edge) const;
    bool operator==(const SeenLimit& other) const = default;
};

bool isSeenWithin(const std::vector<SeenLimit>& around, const ZrGePoint3d& place); // all of them show it
