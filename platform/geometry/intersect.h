// Where two curves meet, or where a curve meets itself.
#pragma once

#include "geometry/curves3d.h"

#include <vector>

class ZrGeCurveCurveInt3d
{
public:
    ZrGeCurveCurveInt3d(const ZrGeCurve3d& first, const ZrGeCurve3d& second,
                        const ZrGeTol& tol = ZrGeContext::gTol);
    // Where they seem to meet when seen along the direction.
    ZrGeCurveCurveInt3d(const ZrGeCurve3d& first, const ZrGeCurve3d& second, const ZrGeVector3d& direction,
                        const ZrGeTol& tol = ZrGeContext::gTol);

    int numIntPoints() const { return static_cast<int>(m_points.size()); } // ascending along the first curve
    ZrGePoint3d intPoint(int i) const { return m_points[static_cast<std::size_t>(i)].point; } // on the first
    void getIntParams(int i, double& first, double& second) const;
    int overlapCount() const { return static_cast<int>(m_overlaps.size()); }
    const ZrGeLineSeg3d& overlap(int i) const
    {
        return m_overlaps[static_cast<std::size_t>(i)];
    } // of straight parts

private:
    struct Meeting {
        double first, second;
        ZrGePoint3d point;
    };
    void find(const ZrGeCurve3d& first, const ZrGeCurve3d& second, const ZrGeVector3d* axis,
              const ZrGeTol& tol);

    bool crossInPlane(const ZrGeCircArc3d& first, const ZrGeCircArc3d& second, const ZrGeVector3d* axis,
                      const ZrGeTol& tol);

    std::vector<Meeting> m_points;
    std::vector<ZrGeLineSeg3d> m_overlaps;
};

struct SelfCrossing {
    double first, second; // parameters, ascending
};

// Not where a closed curve comes back to its start.
std::vector<SelfCrossing> selfCrossings(const ZrGeCurve3d& curve);
