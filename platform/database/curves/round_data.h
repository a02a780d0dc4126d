// What circles and arcs keep.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "geometry/matrices.h"
#include "geometry/rounding.h"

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

// What is there of a curve that can run all round: counterclockwise from one angle or parameter to another,
// each less than a full turn. Where they are the same, it is whole.
struct Sweep {
    double sweep() const; // more than 0
    void setEnds(double from, double to);

    // Of the curve that has it.
    Zorv::ErrorStatus setStart(ZrDbObject* curve, double to);
    Zorv::ErrorStatus setEnd(ZrDbObject* curve, double to);
    Zorv::ErrorStatus extend(ZrDbObject* curve, double to);
    Zorv::ErrorStatus extend(ZrDbObject* curve, bool atStart, double to);

    double start = 0, end = 0;
};

// Of a circle or an arc.
template <class Curve>
Zorv::ErrorStatus offsetRound(const Curve& curve, double distance, ZrArray<void*>& curves)
{
    if (!(curve.radius() + distance > roundingOnCurves(curve.center())))
        return Zorv::eBadArgument;
    auto* const copy = static_cast<Curve*>(curve.clone());
    copy->setRadius(curve.radius() + distance);
    curves.append(copy);
    return Zorv::eOk;
}

bool keepsCirclesRound(const ZrGeMatrix3d& matrix, const ZrGeVector3d& normal);
double turned(double angle); // 0 <= angle < a full turn

} // namespace zr
