// Curves at a distance from others: plain, and without the loops that corners and tight bends leave.
#pragma once

#include "geometry/curves3d.h"

#include <memory>
#include <vector>

// At a distance to the left of the direction of travel, seen against the normal. Same parameters as its base.
class ZrGeOffsetCurve3d : public ZrGeCurve3d
{
public:
    ZrGeOffsetCurve3d(const ZrGeCurve3d& base, const ZrGeVector3d& normal, double distance);
    ZrGeOffsetCurve3d(const ZrGeOffsetCurve3d& other);
    ZrGeOffsetCurve3d& operator=(const ZrGeOffsetCurve3d& other);

    const ZrGeCurve3d* curve() const { return m_base.get(); }
    double offsetDistance() const { return m_distance; }
    const ZrGeVector3d& normal() const { return m_normal; }

    ZrGe::EntityId type() const override { return ZrGe::kOffsetCurve3d; }
    ZrGeCurve3d* copy() const override { return new ZrGeOffsetCurve3d(*this); }
    ZrGeCurve3d& transformBy(const ZrGeMatrix3d& m) override;
    ZrGeCurve3d& reverse() override;
    ZrGeInterval interval() const override { return m_range; }
    bool setInterval(const ZrGeInterval& interval) override;
    ZrGePoint3d evalPoint(double t) const override;
    using ZrGeCurve3d::evalPoint;
    ZrGeVector3d derivative(double t, int order) const override;
    std::vector<zr::Span> spans() const override; // close, not exact: such a curve has no rational form
    std::shared_ptr<const std::vector<zr::Span>> keptSpans() const override;

private:
    std::unique_ptr<ZrGeCurve3d> m_base;
    // The part of the base that counts. The base itself stays whole: how a short piece of a spline is bent
    // can't be told from its own points.
    ZrGeInterval m_range;
    ZrGeVector3d m_normal;
    double m_distance;
    mutable std::shared_ptr<const std::vector<zr::Span>> m_spans; // once somebody has asked
};

// The same curve so far to that side, with the same parameters. Null when an arc is tighter than the
// distance.
std::unique_ptr<ZrGeCurve3d> parallelCurve(const ZrGeCurve3d& curve, double distance,
                                           const ZrGeVector3d& normal,
                                           const ZrGeTol& tol = ZrGeContext::gTol);

// Everything at that distance from the curve on one side, positive to the left of the direction of travel
// seen against the normal, and nothing nearer. Only between the windings of an open curve it goes on, however
// near the back of the next one is, and ends before it would run into that. One curve for each connected
// part, in the curve's order; none when nothing is left.
std::vector<std::unique_ptr<ZrGeCurve3d>> trimmedOffset(const ZrGeCurve3d& curve, double distance,
                                                        const ZrGeVector3d& normal,
                                                        ZrGe::OffsetCrvExtType corners,
                                                        const ZrGeTol& tol = ZrGeContext::gTol);

// How far the point lies from the curve, above 0 on the side of positive offsets. Beyond an open end: from
// where the curve would go on straight. Both lie in the plane of the normal.
double signedDistance(const ZrGeCurve3d& curve, const ZrGePoint3d& point, const ZrGeVector3d& normal);
