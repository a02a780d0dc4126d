/*
 * Draws a leader as an optional arrowhead followed by a spline or straight pieces, working on its
 * own copy of the points as it shortens the first piece.
 */
#include "database/dimensions/leader_line.h"

#include "database/ZrDbSpline.h"

std::unique_ptr<ZrDbSpline> zr::splineThrough(const std::vector<ZrGePoint3d>& points)
{
    // The order of the spline, one more than its degree of 3.
    constexpr int cubic = 4;
    ZrArray<ZrGePoint3d> passed;
    for (const ZrGePoint3d& point : points)
        passed.append(point);
    return std::make_unique<ZrDbSpline>(passed, cubic, 0.0);
}

void zr::addLeaderLine(StyledPieces& pieces, LeaderLine line, const PieceLook& look)
{
    std::vector<ZrGePoint3d>& points = line.points;
    if (points.size() < 2)
        return;
    const ZrGeVector3d first = points[1] - points[0];
    // An arrowhead of size 2.5 needs a first piece longer than 5; otherwise the line starts at the
    // point itself.
    if (line.arrowSize > 0 && first.length() > 2 * line.arrowSize) {
        const ZrGeVector3d back = first.normal();
        pieces.addArrowhead(line.arrowhead, {points[0], -back, line.normal, line.arrowSize}, look);
        points[0] += back * (line.arrowSize * coveredByArrowhead(line.arrowhead));
    }
    if (line.isCurved && points.size() > 2) {
        pieces.add(splineThrough(points), look);
    } else {
        for (std::size_t i = 1; i < points.size(); ++i)
            pieces.addLine(points[i - 1], points[i], look);
    }
}
