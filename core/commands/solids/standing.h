// Solids that stand on a base: how high they get, in which direction, and how wide at their top.
#pragma once

#include <optional>

#include "solids/solid_making.h"

struct Standing {
    LocalPoint base;
    LocalVector axis = localUp;
    double height = 0; // below 0: against the axis
    std::optional<double> topRadius = {};
    bool growsBothWays = false; // its middle stays at the base

    // For a shape that is as high as this one, whichever way it goes.
    SolidPlace place(const LocalVector& xAxis) const;
};

LocalVector towardsEye(const LocalPoint& point); // of any length

// The pointer tells the height that is seen there.
Answer askHeight(SizeQuestion question, Standing& solid, const CurveMaker& make);
// With the options that all such solids have. False: the command ends.
enum class Freedom { Height, Axis, AxisAndTop };
bool askHeight(Standing& solid, Freedom freedom, const CurveMaker& make);
