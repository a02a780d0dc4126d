// A line of text in a font that is drawn with a pen. Kept as its letters it takes a tenth of the room that
// its strokes would take, and of the time to draw it.
#pragma once

#include <cstdint>
#include <span>

namespace zr
{

class StrokeFont;

struct PenText {
    // Logical coordinates: where the pen starts, and the ways of one unit of the font along the baseline and
    // upwards.
    double x = 0, y = 0, alongX = 1, alongY = 0, upX = 0, upY = 1;
    double tracking = 1; // widens the step between letters
    const StrokeFont* font = nullptr;
    bool isVertical = false;
    std::span<const std::uint32_t> letters;
};

} // namespace zr
