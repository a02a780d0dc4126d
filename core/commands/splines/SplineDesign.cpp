/*
 * Builds a new spline from the points a user has given, either fitted through them or framed by
 * them as control points. A design starts from the system variables, is filled with points,
 * closure and tangents by its caller, and make turns it into an object or into null. Frames go
 * through curveAlong, which decides how a closed one is joined. Fits are left to ZrDbSpline, with
 * a direction at the seam worked out here when a closed one needs it.
 */
#include "splines/SplineDesign.h"

#include "database/ZrDbImpSpline.h"
#include "database/ZrDbSpline.h"
#include "variables/system_variables.h"

bool isSamePlace(const ZrGePoint3d& a, const ZrGePoint3d& b, double tolerance)
{
    return a.distanceTo(b) <= tolerance;
}

SplineDesign SplineDesign::fromSettings()
{
    SplineDesign design;
    // Any value but that of ControlPoints counts as Fit. SPLDEGREE is read for control points
    // alone; a fit keeps the degree 3 of the struct.
    design.method = getSysVarInt(L"SPLMETHOD") == ControlPoints ? ControlPoints : Fit;
    if (design.method == ControlPoints)
        design.degree = getSysVarInt(L"SPLDEGREE");
    design.knots = static_cast<SplineParameters>(getSysVarInt(L"SPLKNOTS"));
    design.isPeriodic = getSysVarInt(L"SPLPERIODIC") != 0;
    return design;
}

ZrGeNurbCurve3d curveAlong(std::vector<ZrGePoint3d> frame, int degree, bool isClosed, bool isPeriodic)
{
    // A curve needs one control point more than its degree: with 3 points, degree 5 becomes 2.
    degree = std::min(degree, static_cast<int>(frame.size()) - 1);
    // make closes its points by repeating the first. Here the joint is made below, so a repeated
    // end would only be a doubled control point.
    if (isClosed)
        while (frame.size() > 2 && isSamePlace(frame.front(), frame.back()))
            frame.pop_back();
    if (isClosed && !isPeriodic && degree > 1) {
        // For the square (0,0), (4,0), (4,4), (0,4) the seam is (0,2). Both ends then run along
        // the same edge, so the curve closes without a corner.
        const ZrGePoint3d seam = frame.back() + (frame.front() - frame.back()) / 2;
        frame.insert(frame.begin(), seam);
        frame.push_back(seam);
    } else if (isClosed && !isPeriodic) {
        // Straight pieces have their corners at the points anyway, so going back to the first one
        // is enough.
        frame.push_back(frame.front());
    }
    return ZrDbImpSpline::evenSpline(degree, std::move(frame), {}, isClosed && isPeriodic);
}

ZrGeVector3d SplineDesign::tangentOfSeam() const
{
    ZrGeNurbCurve3d ring;
    // Without such a ring the first two points give the direction, so there must be at least two;
    // make has seen to that.
    return ring.interpolateClosed(points, knots) ? ring.derivative(ring.interval().lowerBound(), 1).normal()
                                                 : points[1] - points[0]; // two points alone
}

std::unique_ptr<ZrDbSpline> SplineDesign::make() const
{
    auto spline = std::make_unique<ZrDbSpline>();
    if (points.size() < 2)
        return nullptr;
    std::vector<ZrGePoint3d> round = points;
    if (isClosed && !isSamePlace(points.front(), points.back()))
        round.push_back(points.front());
    if (method == ControlPoints) {
        const bool isMade =
            spline->setCurve(curveAlong(std::move(round), degree, isClosed, isPeriodic)) == Zorv::eOk;
        return isMade ? std::move(spline) : nullptr;
    }
    ZrArray<ZrGePoint3d> all;
    for (const ZrGePoint3d& point : round)
        all.append(point);
    Zorv::ErrorStatus status = Zorv::eOk;
    // Whose direction nobody chose is as smooth where it closes as elsewhere. Such rings know no tolerance.
    const bool isEven = startTangent.isZeroLength() && tolerance == 0 && points.size() > 2;
    if (isClosed && (isPeriodic || isEven)) {
        status = spline->setFitData(all, true, knots, degree, tolerance);
    } else if (isClosed) {
        // The same direction at both ends keeps the joint smooth. endTangent plays no part in a
        // closed spline.
        const ZrGeVector3d seam = startTangent.isZeroLength() ? tangentOfSeam() : startTangent;
        status = spline->setFitData(all, seam, seam, knots, degree, tolerance);
    } else {
        status = spline->setFitData(all, startTangent, endTangent, knots, degree, tolerance);
    }
    return status == Zorv::eOk ? std::move(spline) : nullptr;
}
