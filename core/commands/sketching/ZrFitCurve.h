// Thins a line drawn freehand to the points that a smooth curve needs. It works in the XY plane.
#pragma once

#include <vector>

#include "geometry/points.h"

class ZrFitCurve
{
public:
    // The tolerance goes from 0, which keeps all points, to 1. Its square is the distance that a piece of the
    // curve may have from the points: so small values make a difference.
    ZrFitCurve(const std::vector<ZrGePoint3d>& points, double tolerance);
    std::vector<ZrGePoint3d> fitCurve();

private:
    struct Span { // from point to point, with the directions into it at both ends
        std::size_t first, last;
        ZrGeVector2d start, end;
    };

    ZrGePoint2d at(std::size_t i) const;
    ZrGeVector2d across(std::size_t i) const;
    bool isCorner(std::size_t i) const;
    bool fits(const Span& span, std::size_t& worst) const;
    void split(const Span& whole);

    std::vector<ZrGePoint3d> m_points;
    std::vector<char> m_isKept; // one for each point, and one for the end of a ring
    double m_farthest;
    bool m_isRing = false;
};
