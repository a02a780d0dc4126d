// What the window shows at places of the drawing.
#pragma once

#include "support/Drafting.h"

namespace Seen
{
inline constexpr std::uint32_t nothing = 0, red = 0x0000FF, yellow = 0x00FFFF, green = 0x00FF00,
                               blue = 0xFF0000, white = 0xFFFFFF;
}

class DrawnObjects : public Drafting
{
protected:
    std::uint32_t colourAt(double x, double y); // Seen::nothing: the background
    bool isDrawnNear(double x, double y);       // there or in a pixel beside it
    Pixel pixelOf(double x, double y);          // to click there
};
