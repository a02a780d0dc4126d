// What is drawn of objects in clipped references: what all boundaries leave that are in force.
#pragma once

#include <vector>

#include "geometry/edge_records.h"
#include "gi/ZrGiClipBoundary.h"
#include "runtime/forward.h"
#include "runtime/status.h"
#include "runtime/ZrArray.h"

class ClipBoundary
{
public:
    // `toWorld` is the model transform of what is clipped.
    ClipBoundary(const ZrGiClipBoundary& boundary, const ZrGeMatrix3d& toWorld);
    bool isValid() const { return !m_cells.empty(); } // else its outline has no area

    // They add what is left, in world coordinates.
    void cut(const glineseg& line, std::vector<glineseg>& kept) const;
    void cut(const std::vector<ZrGePoint3d>& polygon, std::vector<std::vector<ZrGePoint3d>>& kept) const;

    std::vector<ZrGePoint3d> outline() const;

    bool isConvex() const { return m_cells.size() == 1; }
    bool hasHeights() const { return !m_heights.empty(); }
    // What is inside of an odd number of them is left of the frame. They may reach beyond it.
    std::vector<std::vector<ZrGePoint3d>> loopsOn(const std::vector<ZrGePoint3d>& frame) const;

private:
    // One side of a plane: where the sum isn't negative.
    struct Side {
        double x, y, z, rest;
        double at(const ZrGePoint3d& p) const; // 0: on its border, but for rounding
    };
    using Cell = std::vector<Side>; // convex, and apart from all others

    void addSlab(const std::vector<ZrGePoint2d>& corners, double left, double right, bool isInverted);
    void addCell(const Cell& inPlane);

    ZrGeMatrix3d m_toPlane, m_toWorld;
    std::vector<ZrGePoint2d> m_corners;
    Cell m_heights; // front and back
    std::vector<Cell> m_cells;
    bool m_isInverted = false;
};

std::vector<ClipBoundary>& regenBoundaryList(); // of the context that draws now, the innermost last

// Through all of them.
std::vector<glineseg> clippedLine(const glineseg& line);
std::vector<std::vector<ZrGePoint3d>>
clippedPolygon(std::vector<ZrGePoint3d> polygon,
               const std::vector<ClipBoundary>& boundaries = regenBoundaryList());
// The same of a flat frame, as ClipBoundary::loopsOn, and without seams. Nothing: it can't be had so.
std::vector<std::vector<ZrGePoint3d>> clippedFrame(const std::vector<ZrGePoint3d>& frame);
