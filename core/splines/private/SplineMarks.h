// Small squares on the points of a spline that is being changed, with the frame between control points. The
// one that the next answer is about is filled by a cross.
#pragma once

#include "gizmos/ZrTmTransient.h"

class SplineMarks : public ZrTmTransient
{
public:
    void mark(std::vector<ZrGePoint3d> points, int current, bool isFrame); // world; current -1: none

    static constexpr int halfSize = 4; // pixels

private:
    void viewportDraw(ZrGiViewportDraw* draw) override;
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }

    std::vector<ZrGePoint3d> m_points;
    int m_current = -1;
    bool m_isFrame = false;
};
