// Where faces of different objects cut through each other.
#pragma once

#include <vector>

#include "geometry/edge_records.h"

struct FaceOfObject {
    unsigned object;                  // a number for each, also inside of blocks
    std::vector<ZrGePoint3d> corners; // flat and convex
};

std::vector<glineseg> crossingsOf(std::vector<FaceOfObject> faces);
