// The points of a curve that object snaps look for.
#pragma once

#include "runtime/ZrArray.h"

class ZrGeCurve3d;
struct ZrGePoint3d;

namespace zr
{

// The numbers that entities are asked with.
enum SnapMode : int {
    SnapEnd = 1,
    SnapMiddle = 2,
    SnapCentre = 3,
    SnapNode = 4,
    SnapQuadrant = 5,
    SnapInsertion = 7,
    SnapPerpendicular = 8,
    SnapTangent = 9,
    SnapNearest = 10,
    SnapGeometricCentre = 11
};

// Appends those of the curve; of a chain, those of its pieces.
void snapPoints(const ZrGeCurve3d& curve, int mode, const ZrGePoint3d& pick, const ZrGePoint3d& last,
                ZrArray<ZrGePoint3d>& points);

} // namespace zr
