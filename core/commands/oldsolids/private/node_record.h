// How an old solid is made: a tree, of which each node is an object of the drawing with extended data. The
// root is the block reference that shows the solid.
#pragma once

#include <optional>
#include <vector>

#include "database/ZrDbHandle.h"
#include "geometry/points.h"

class ZrDbObject;

// As the records count them.
enum LgsCSGType : short { kLgsSubtract, kLgsIntersect, kLgsUnion };
enum class LgsNodeKind {
    Box,
    Cone,
    Cylinder,
    Sphere,
    Torus,
    Fillet,
    Chamfer,
    Boolean,
    Extrusion,
    Revolution,
    Wedge
};
enum LgsBlendType : short { kLgsStraightBlend, kLgsCircularBlend }; // as the edge runs

struct LgsPoint {
    double x = 0, y = 0;
    int flag = 0; // 1: ends an arc that passes through the point before it
};

struct LgsNodeRecord {
    LgsNodeKind kind = LgsNodeKind::Box;
    ZrGePoint3d sizes; // along the axes, or radii; of blends the first values

    short blendType = kLgsStraightBlend;
    ZrGePoint3d moreSizes;
    ZrGeVector3d endNormals[2]; // of the planes where a blend ends, outwards

    std::vector<LgsPoint> profile;
    double height = 0;   // of an extrusion
    double angle = 0;    // in degrees: how the sides of an extrusion lean, or how far a revolution turns
    bool isExact = true; // made with double numbers; what is equal may differ more in others

    short operation = kLgsSubtract;
    ZrDbHandle left, right;

    // Where an operand lies in the node above. A root lies where its reference does.
    double scale = 1;
    ZrGePoint3d origin; // in the plane of the axis
    ZrGeVector3d zAxis;
    double rotation = 0;
};

constexpr wchar_t lgsApplication[] = L"LGS_SOL";

// Nothing: the object is no node of an old solid, or data are missing.
std::optional<LgsNodeRecord> readNode(const ZrDbObject& object, bool isRoot);
