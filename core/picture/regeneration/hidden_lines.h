// Lines behind faces are left out: for HIDE, in the viewport that is current.
//
// First the faces of the drawing fill a picture of depths, finer than the window; then everything is drawn as
// ever, and each line keeps the parts that lie before the faces.
#pragma once

#include <memory>
#include <vector>

#include "geometry/edge_records.h"
#include "geometry/points.h"

class ZrViewport;

class DepthPicture
{
public:
    explicit DepthPicture(const ZrViewport& viewport);

    void addFace(const std::vector<ZrGePoint3d>& world);
    // Of a line in display coordinates, from its start on.
    std::vector<glineseg> visibleParts(const glineseg& seen) const;
    bool isVisible(const ZrGePoint3d& seen) const;

private:
    struct Cell {
        float depth = -1e30F; // of the nearest face
        float slack = 0;      // how much the face's depth changes within the cell
    };

    void fill(const std::vector<ZrGePoint3d>& corners); // flat; in cells
    ZrGePoint3d inCells(const ZrGePoint3d& seen) const;
    bool isVisibleAt(double x, double y, double depth) const;

    const ZrViewport& m_viewport;
    int m_width, m_height;
    double m_left, m_bottom, m_cellSize;
    double m_leastSlack; // for what lies on a face, which may be a facet of a round one
    std::vector<Cell> m_cells;
};

// Null: lines are drawn whole.
const DepthPicture* depthsInForce();

// Draws the current viewport without what its faces hide. False: the user interrupts, or there is no
// viewport. The next change of the view draws it whole again.
bool hideLines();
