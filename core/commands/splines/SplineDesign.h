// What a new spline shall be like, while the user gives one point after another. World coordinates.
#pragma once

#include <memory>
#include <vector>

#include "geometry/nurbs.h"

class ZrDbSpline;

struct SplineDesign {
    enum Method : int { Fit = 0, ControlPoints = 1 }; // SPLMETHOD

    static SplineDesign fromSettings(); // SPLMETHOD, SPLDEGREE, SPLKNOTS, SPLPERIODIC

    Method method = Fit;
    int degree = 3;
    SplineParameters knots = SplineParameters::Chord;
    bool isPeriodic = false; // when it is closed

    std::vector<ZrGePoint3d> points;
    bool isClosed = false;
    ZrGeVector3d startTangent, endTangent; // of one through its points; null: as the points suggest
    double tolerance = 0;

    std::unique_ptr<ZrDbSpline> make() const; // null: the points give none

private:
    ZrGeVector3d tangentOfSeam() const;
};

// Where the user's places count as the same.
inline constexpr double sameSplinePoint = 1e-9;
bool isSamePlace(const ZrGePoint3d& a, const ZrGePoint3d& b, double tolerance = sameSplinePoint);

// A frame of control points. A closed one that isn't periodic begins and ends in the middle of its last edge.
ZrGeNurbCurve3d curveAlong(std::vector<ZrGePoint3d> frame, int degree, bool isClosed, bool isPeriodic);
