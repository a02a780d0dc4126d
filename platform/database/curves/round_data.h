// What circles and arcs keep.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"

namespace zr
{

inline constexpr double fullTurn = 6.28318530717958647692;

struct RoundData : ZrDbImpEntity {
    const ZrDbExtrusion* extrusion() const override { return &extruded; }

    // False for what makes it no circle any more; then nothing changes.
    bool transformBy(const ZrGeMatrix3d& matrix, bool& mirrored);
    ZrGeVector3d direction(double angle) const; // a unit vector
    double angleOf(const ZrGeVector3d& direction) const;
    ZrGePoint3d at(double angle) const { return center + direction(angle) * radius; }

    ZrGePoint3d center;
    double radius = 1;
    ZrDbExtrusion extruded;
};

bool keepsCirclesRound(const ZrGeMatrix3d& matrix, const ZrGeVector3d& normal);
double turned(double angle); // 0 <= angle < a full turn

} // namespace zr
