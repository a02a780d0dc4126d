// A whole curve as points: the chords between them leave it by no more than the tolerance.
#pragma once

#include "geometry/curves2d.h"

namespace zr
{
template <class Curve> auto samplesOf(const Curve& curve, double tolerance)
{
    ZrArray<std::remove_cvref_t<decltype(curve.startPoint())>> points;
    ZrArray<double> places;
    const ZrGeInterval range = curve.interval();
    curve.getSamplePoints(range.lowerBound(), range.upperBound(), tolerance, points, places);
    return points;
}
} // namespace zr
