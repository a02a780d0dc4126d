// How much of each pixel lies inside a shape. Rows don't depend on one another, so parts of a shape that are
// painted apart fit together.
#pragma once

#include <cstdint>
#include <vector>

#include "graphics/window.h"

namespace zr
{

class Coverage
{
public:
    // A shape may go on outside the area. What lies left of it counts for its rows.
    explicit Coverage(const PixelRect& area);

    void addEdge(double x1, double y1, double x2, double y2); // of a closed loop
    std::vector<std::uint8_t> finish() const; // row by row, from the lowest one up; 255: inside

private:
    void addPiece(float* row, float x1, float x2, float rise);

    PixelRect m_area;
    std::size_t m_width; // of a row with what runs over its end
    std::vector<float> m_sums;
};

} // namespace zr
