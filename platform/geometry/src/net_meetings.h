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

// Also of those that may meet with less allowed: who looks for meetings with several tolerances searches all
// curves only once. The lower number comes first.
Neighbours neighboursAmong(const std::vector<NetCurve>& curves, double allowed, const GivesUp& givesUp);
bool findMeetings(std::vector<NetCurve>& curves, const Neighbours& neighbours, double allowed,
                  const std::function<bool(const NetCurve&, const NetCurve&)>& followEachOther,
                  const GivesUp& givesUp);

inline FlatBox boxOf(const NetCurve& curve)
{
    return {curve.min, curve.max};
}

} // namespace zr
