// All curves as rational Bezier pieces: one tool for nearest points, boxes, lengths and crossings.
#pragma once

#include "geometry/boxes.h"
#include "geometry/src/bernstein.h"

#include <memory>
#include <vector>

class ZrGeCurve3d;

namespace zr
{

struct Span {
    struct Pole { // coordinates times weight
        double x, y, z, w;
        ZrGePoint3d point() const { return {x / w, y / w, z / w}; }
    };

    std::vector<Pole> poles;
    double from = 0, to = 1; // parameters of the curve at the ends

    int degree() const { return static_cast<int>(poles.size()) - 1; }
    bool isRational() const;
    Bernstein coordinate(double Pole::*part) const;
    ZrGePoint3d at(double s) const; // s from 0 to 1
    ZrGeVector3d derivative(double s) const;
    void halve(Span& left, Span& right) const;
    ZrGeBoundBlock3d polesBox() const; // holds the piece
    ZrGeBoundBlock3d box() const;      // fits it exactly
};

// Those of a curve, once somebody has asked. Several threads may ask at once; whoever comes first pays.
using KeptSpans = std::shared_ptr<const std::vector<Span>>;
KeptSpans keptIn(KeptSpans& place, const ZrGeCurve3d& curve);

// Places from 0 to 1 where the distance to the point may be least, ends included. With an axis only
// distances across it count.
std::vector<double> nearestPlaces(const Span& span, const ZrGePoint3d& p, const ZrGeVector3d* axis = nullptr);

// What is seen of a vector along the axis; without one, all of it.
inline ZrGeVector3d across(const ZrGeVector3d& v, const ZrGeVector3d* axis)
{
    return axis ? v - *axis * v.dotProduct(*axis) : v;
}

} // namespace zr
