// How flat sections lie on the path along which they become solids.
#pragma once

#include <optional>
#include <vector>

#include "modeler/shape.h"

struct Seat {                             // a frame and its seal keep their places to each other
    std::optional<ZrGePoint3d> base = {}; // what of them follows the path; none: the middle of each
    bool isOnPath = false;                // it leaves them there, and they stand across it
    bool isOnePiece = true;               // they touch each other
};
Seat seatOf(const std::vector<zr::SharedShape>& areas, const ZrGeCurve3d& path);
