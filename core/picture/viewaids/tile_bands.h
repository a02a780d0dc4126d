// What lies between the tiles of model space: a raised band, which can be dragged. Marks show where: two
// ticks in the middle of a side move it, a cross at its end draws a new one out.
#pragma once

#include <vector>

struct PixelRect;

struct PixelStroke { // both ends included; rows from below
    int x1, y1, x2, y2;
    int grey; // 0 to 255, as is alpha
    unsigned alpha;
};

// `width`: of a band. The tiles fill the window but for the bands.
std::vector<PixelStroke> tileBands(const std::vector<PixelRect>& tiles, int width, int windowWidth,
                                   int windowHeight);
