// Solvers between curves, and small questions about points.
#pragma once

#include "geometry/curves3d.h"

namespace ZrGeUtil
{
// Asked now and then by long work, which ends without a result when it answers true.
extern bool (*gBreakFunc)();

// True when all points lie on it.
bool getLineFromPoints(const ZrArray<ZrGePoint3d>& points, ZrGeLine3d& line,
                       const ZrGeTol& tol = ZrGeContext::gTol);
bool getPlaneFromPoints(const ZrArray<ZrGePoint3d>& points, ZrGePlane& plane,
                        const ZrGeTol& tol = ZrGeContext::gTol);

// For both: the solution whose touching parameters are nearest to t1 and t2, which become them. False: none.

// The arc of that radius from the first curve to the second, in their plane.
bool filletCurves(const ZrGeCurve3d& curve1, const ZrGeCurve3d& curve2, double radius,
                  const ZrGeVector3d& normal, double& t1, double& t2, ZrGeCircArc3d& arc);
bool tangentToCurves(const ZrGeCurve3d& curve1, const ZrGeCurve3d& curve2, double& t1, double& t2,
                     ZrGeLineSeg3d& line);
} // namespace ZrGeUtil

// What commands ask about splines and ellipses.
struct ZrDbGeUtils {
    static constexpr int getMaxOrder() { return 26; } // of a spline: its degree and one
    // Of the polynomial through the points, at the first.
    static void calculateEndTangent(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                                    ZrGeVector3d& tangent);
    static void calculateEndTangent(const ZrGePoint3d& p0, const ZrGePoint3d& p1, const ZrGePoint3d& p2,
                                    const ZrGePoint3d& p3, ZrGeVector3d& tangent);
    static void getEllipseDefnPts(const ZrGeEllipArc3d& ellipse,
                                  ZrArray<ZrGePoint3d>& points);                 // ends of its axes
    static void setMajorAxis(ZrGeEllipArc3d& ellipse, const ZrGeVector3d& axis); // with its length
};
