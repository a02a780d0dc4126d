// Where the last point came from, and candidates of object snap.
#pragma once

#include <cstdint>
#include <vector>

#include "database/local_points.h"
#include "geometry/edge_records.h"
#include "runtime/ZrDbObjectId.h"

class ZrString;

// How the last point was entered.
namespace PointEntry
{
inline constexpr unsigned char New = 0x1; // not yet snapped and accepted
inline constexpr unsigned char RelativeCartesian = 0x8;
inline constexpr unsigned char RelativePolar = 0x10;
} // namespace PointEntry

// Tangents to lines wait, too: for the next point of a circle. A line can't touch a line.
inline constexpr unsigned TangentToLineMayWait = 0x20000;

// The last point that was given, and what it snapped to (`osnpoint`).
struct snap_point {
    unsigned deferral = 0;   // 0x80, 0x100: a perpendicular or tangent may wait for the next point
    unsigned type = 0;       // snap mode; 0x10000: an object was snapped to
    unsigned char flags = 0; // PointEntry
    bool typed = false;
    bool deferred = false;

    LocalPoint point;
    ZrGePoint3d world;    // the pick, while candidates are computed
    ZrGePoint3d raw;      // as it was picked, before any snap
    ZrGePoint2d relative; // the offset of the last "@x,y"
    double distance = 0;  // of the last "@distance<angle"
    double angle = 0;

    short entityKind = 0;
    ZrDbObjectId entity;
    ZrDbObjectId innermost; // of a nested pick
    std::int64_t marker = 0;

    short savedKind = 0;    // 1: the two points are a line
    ZrGePoint3d savedStart; // line start; centre
    ZrGePoint3d savedEnd;   // line end; radius, start angle, end angle
    bool hasThickness = false;
    ZrGeVector3d thickness; // local
};

enum SPECIAL_VECTOR_TYPES : int;

// The way down through nested entities to one vector.
struct elab_stack {
    struct Entry {
        int type;
        std::int64_t address; // of the entity's stub; -1: none
        int instance;         // of an array of references
    };
    std::vector<Entry> entries; // the last one is open: it is being walked
};

// An entity that may take part in an intersection.
struct ie_item {
    ZrDbObjectId entity;
    ZrDbObjectId viewport; // through which it was seen from a layout
    int_3d_ent geometry;

    ZrDbObjectId cycleStack[10]; // containers, while the Tab key cycles through nested candidates
    int cycleDepth = 0;
    elab_stack path;
    bool inner = false; // hit within the inner half of the pick box
    std::int64_t marker = 0;
    void (*tip)(ZrDbEntity* entity, std::int64_t marker, ZrString& text) = nullptr;

    void reset() { *this = ie_item(); }
    void copyFrom(const ie_item& other) { *this = other; }
};
