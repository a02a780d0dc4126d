// The lines of leaders, which begin with an arrowhead if there is room for it.
#pragma once

#include "database/dimensions/styled_pieces.h"

class ZrDbSpline;

namespace zr
{

struct LeaderLine {
    std::vector<ZrGePoint3d> points; // from what it points to
    bool isCurved = false;
    ZrGeVector3d normal;
    ZrDbObjectId arrowhead;
    double arrowSize = 0; // 0: without one
};
void addLeaderLine(StyledPieces& pieces, LeaderLine line, const PieceLook& look);

std::unique_ptr<ZrDbSpline> splineThrough(const std::vector<ZrGePoint3d>& points);

} // namespace zr
