// Where faces of different objects cut through each other.
#pragma once

#include <vector>

#include "database/stub.h"
#include "geometry/edge_records.h"

struct FaceOfObject {
    const ZrDbStub* object;
    std::vector<ZrGePoint3d> corners; // flat and convex
};

std::vector<glineseg> crossingsOf(std::vector<FaceOfObject> faces);
