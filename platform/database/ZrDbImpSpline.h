// The data of a spline, and what is done to its shape as a whole. The spline must be open for writing.
#pragma once

#include "database/ZrDbImpEntity.h"
#include "geometry/nurbs.h"

class ZrDbImpSpline : public ZrDbImpEntity
{
public:
    using Status = Zorv::ErrorStatus;
    static constexpr int mostPoints = 1 << 24;

    bool isC1Continuous() const; // also where a closed one begins
    Status makeClosed();
    Status makeOpen();
    Status makePeriodic();
    Status makeNonPeriodic();
    Status elevateOrder(int order);

    // Along control points: knots evenly spread, both ends held unless it is periodic. The degree becomes
    // what the points allow.
    static ZrGeNurbCurve3d evenSpline(int degree, std::vector<ZrGePoint3d> points,
                                      std::vector<double> weights, bool periodic);

    // Through the fit points again. On failure the shape stays.
    Status refit();
    bool goesThroughFit() const; // else it would jump, as soon as one of the points is moved

    ZrGeNurbCurve3d curve;
    bool isNull = true;
    bool showsHull = false; // the lines between its control points

    struct Fit {
        std::vector<ZrGePoint3d> points; // none: control points shape the curve
        ZrGeVector3d startTangent, endTangent;
        SplineParameters parameters = SplineParameters::Chord;
        int degree = 3;
        double tolerance = 0;
        bool periodic = false;

        bool operator==(const Fit&) const = default;
    } fit;
};
