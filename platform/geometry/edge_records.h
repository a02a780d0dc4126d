// Edges as snapping, filleting, trimming and extending hand them around.
#pragma once

#include <cstdint>

#include "geometry/points.h"

class ZrDbEntity;

namespace EdgeKind
{
inline constexpr short Line = 1;
inline constexpr short Circle = 3;
inline constexpr short Arc = 8;
inline constexpr short OldPolyline = 19;
inline constexpr short PolylineArc = 20;
inline constexpr short Dimension = 23;
inline constexpr short Entity = 26; // any other
} // namespace EdgeKind

struct int_ent { // an edge in one plane
    short kind = 0;
    double x1 = 0, y1 = 0; // first point; centre
    double x2 = 0, y2 = 0; // second point; radius and start angle
    double endAngle = 0;
    std::int64_t entity = 0;
    int_ent* next = nullptr;
};

struct int_3d_ent { // an edge in space
    short kind = 0;
    double transform[4][4] = {
        {1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}}; // of the blocks around it
    double p1[3] = {0, 0, 0};                                    // start; centre in the system of the normal
    double p2[3] = {0, 0, 0};                                    // end; radius, start angle, end angle
    double normal[3] = {0, 0, 0};                                // zero for bare segments
    double thickness = 0;
    double endAngle = 0;
    double extendSign = -1; // +1: treated as endless
    bool extendable1 = false, extendable2 = false;
    std::int64_t entity = 0, marker = 0;
    ZrDbEntity* built = nullptr; // an entity without a drawing
    bool ownsBuilt = false;
    int_3d_ent* next = nullptr;
};

struct lineq { // a x + b y + c = 0
    double a, b, c;
};

struct glineseg {
    ZrGePoint3d from, to;
};
