// Where two curves of a net meet.
#pragma once

#include "geometry/box_tree.h"
#include "geometry/curve_net.h"

namespace zr
{

struct Meeting {
    double first, second; // places on the two curves
};

// Appends all, also those where an end comes as near as allowed. One place may come twice.
void findMeetings(const NetCurve& a, const NetCurve& b, double allowed, std::vector<Meeting>& found);

inline FlatBox boxOf(const NetCurve& curve)
{
    return {curve.min, curve.max};
}

} // namespace zr
