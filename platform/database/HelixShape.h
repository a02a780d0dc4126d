// A line that winds round an axis, wider or narrower towards its top.
#pragma once

#include <cmath>

#include "geometry/nurbs.h"

class ZrGeMatrix3d;

struct HelixShape {
    static constexpr int mostTurns = 500;

    ZrGePoint3d base; // where the axis begins
    ZrGeVector3d axis = ZrGeVector3d::kZAxis;
    ZrGeVector3d start = ZrGeVector3d::kXAxis; // from the axis to where it begins, also without a radius
    double baseRadius = 1, topRadius = 1;
    double height = 1;
    double turns = 3;
    bool isClockwise = false; // as it rises, seen from the top

    ZrGePoint3d top() const { return base + axis * height; }
    double turnHeight() const { return height / turns; }

    ZrGePoint3d startPoint() const { return base + start * baseRadius; }
    ZrGePoint3d endPoint() const { return at(2 * M_PI * turns).point; }
    ZrGePoint3d afterATurn() const; // also where it has fewer
    ZrGeNurbCurve3d curve() const;

    // Both directions of length 1 and square to each other, and the height above 0. False: it has no shape.
    bool tidy();
    bool transformBy(const ZrGeMatrix3d& matrix); // false: it would be no helix any more
    void reverse();

private:
    struct Place {
        ZrGePoint3d point;
        ZrGeVector3d speed, change; // by the angle
    };
    Place at(double angle) const;
};
