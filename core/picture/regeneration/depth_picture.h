// The faces that a viewport shows, as a grid finer than its pixels: what lies behind them, and how they are
// filled.
#pragma once

#include <array>
#include <cstdint>
#include <unordered_set>
#include <vector>

#include "database/stub.h"
#include "geometry/edge_records.h"
#include "geometry/points.h"
#include "viewports/ViewProjection.h"

class ZrViewport;
struct DisplayRect;

std::uint32_t litColour(std::uint32_t colour, double light); // 0xFFRRGGBB; 1: all of it

class DepthPicture
{
public:
    enum class Keeps { Depths, Colours };

    DepthPicture(const ZrViewport& viewport, Keeps kept);

    // 0xFFRRGGBB, which counts where colours are kept.
    void addFace(const std::vector<ZrGePoint3d>& world, std::uint32_t colour = 0);
    // With another light at each corner, and all between them.
    void addFacet(const std::array<ZrGePoint3d, 3>& world, std::uint32_t colour,
                  const std::array<double, 3>& lights);
    int faceCount() const { return m_faceCount; }
    // Those whose lines are edges of faces.
    void noteSolid(const ZrDbStub* entity) { m_solids.insert(entity); }
    bool isSolid(const ZrDbStub* entity) const { return m_solids.contains(entity); }

    // Of a line in display coordinates, from its start on.
    std::vector<glineseg> visibleParts(const glineseg& seen) const;
    bool isVisible(const ZrGePoint3d& seen) const;
    bool isOnFace(const ZrGePoint3d& seen) const; // or at its border

    int width() const { return m_width; }
    int height() const { return m_height; }
    DisplayRect place() const;
    // The topmost row first, as images have them; 0 where there is no face. Empty: only depths are kept.
    const std::vector<std::uint32_t>& colours() const { return m_colours; }

private:
    struct Cell {
        float depth = -1e30F; // of the nearest face
        float slack = 0;      // how much the face's depth changes within the cell
    };

    // Of the first corner, and how it changes from cell to cell.
    struct Light {
        double first = 1, alongX = 0, alongY = 0;
    };

    void fill(const std::vector<ZrGePoint3d>& corners, std::uint32_t colour, // flat; in cells
              const Light* light = nullptr);
    ZrGePoint3d inCells(const ZrGePoint3d& seen) const;
    const Cell* cellAt(double x, double y) const; // null: off the window
    bool isVisibleAt(double x, double y, double depth) const;

    const ViewProjection m_projection;
    int m_width, m_height;
    double m_left, m_bottom, m_cellSize;
    double m_leastSlack; // for what lies on a face, which may be a facet of a round one
    std::vector<Cell> m_cells;
    std::vector<std::uint32_t> m_colours;
    int m_faceCount = 0;
    std::unordered_set<const ZrDbStub*> m_solids;
};
