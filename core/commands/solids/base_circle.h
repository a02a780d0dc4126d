// The circle on which a solid stands, or that runs round it.
#pragma once

#include "solids/solid_making.h"

struct BaseCircle {
    ZrGePoint3d centre;
    double radius = 0;
    ZrGeVector3d normal = ZrGeVector3d::kZAxis;
    ZrGeVector3d toRim; // where the radius was shown

    std::unique_ptr<ZrDbEntity> outline() const;
};

struct CircleQuestion {
    unsigned text, keywords; // the first three: two points, three points, two tangents and the radius
    bool staysLevel = true;  // the second of two points counts at the height of the first one
    unsigned control = InputControl::NotZero | InputControl::NotNegative; // of its radius
};
// UDStatus::Value: it is complete. Other keywords are the caller's.
int askCircle(const CircleQuestion& question, BaseCircle& circle, const CurveMaker& make);
