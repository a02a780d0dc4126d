// Small squares on the points of what is being changed, with a frame between them if it has one. The
// one that the next answer is about has a cross in it, and an arrow if a direction belongs to it.
#pragma once

#include <optional>

#include "transients/ZrTmTransient.h"

class PointMarks : public ZrTmTransient
{
public:
    void mark(std::vector<ZrGePoint3d> points, int current, bool isFrame,
              const std::optional<ZrGeVector3d>& direction = {}); // world; current -1: none

    static constexpr int halfSize = 4; // pixels

private:
    void viewportDraw(ZrGiViewportDraw* draw) override;
    ZrGiTransientDrawingMode drawingMode() const override { return kTransientTopmost; }

    std::vector<ZrGePoint3d> m_points;
    std::optional<ZrGeVector3d> m_direction; // of the current one
    int m_current = -1;
    bool m_isFrame = false;
};
