// Edges as object snap, fillet, trim and extend hand them around. Plain data: lists keep them bit by bit.
#pragma once

#include <cstdint>

class ZrDbEntity;

// An edge in one plane.
struct int_ent {
    short kind = 0; // 1 line, 3 circle, 8 arc, 26 any other entity
    double x1 = 0;  // first point; centre
    double y1 = 0;
    double x2 = 0; // second point; radius and start angle
    double y2 = 0;
    double endAngle = 0;
    std::int64_t entity = 0; // object id, kind 26
    int_ent* next = nullptr;
};

// An edge in space. Kinds also 19 old polyline, 20 its arc (treated as 8), 23 dimension.
struct int_3d_ent {
    short kind = 0;
    double transform[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}; // block nesting
    double p1[3] = {};     // start in world or local coordinates; centre in the system of the normal
    double p2[3] = {};     // end; radius, start angle, end angle (circle: 0, 2 pi)
    double normal[3] = {}; // zero for bare segments
    double thickness = 0;
    double endAngle = 0;
    double extendSign = 0; // +1 treated as endless, -1 not
    bool extendable1 = false;
    bool extendable2 = false;
    std::int64_t entity = 0;
    std::int64_t marker = 0;
    ZrDbEntity* built = nullptr; // an entity without a drawing
    bool ownsBuilt = false;
    int_3d_ent* next = nullptr;
};

struct lineq {
    double a;
    double b;
    double c; // a x + b y + c = 0
};

struct glineseg {
    double p[2][3];
};
