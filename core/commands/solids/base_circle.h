// The circle on which a solid stands, or that runs round it.
#pragma once

#include "solids/solid_making.h"

struct BaseCircle {
    LocalPoint centre;
    double radius = 0;
    LocalVector normal = localUp;
    LocalVector toRim; // where the radius was shown

    std::unique_ptr<ZrDbEntity> outline() const;
};

struct CircleQuestion {
    unsigned text;              // its options 2P, 3P and Ttr are answered here, others are the caller's
    bool staysLevel = true;     // the second of two points counts at the height of the first one
    bool mayBeNegative = false; // its radius
};
Answer askCircle(const CircleQuestion& question, BaseCircle& circle, const CurveMaker& make);
