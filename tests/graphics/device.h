// A window of 100 x 80 pixels with one viewport whose logical units are tenths of pixels.
#pragma once

#include "graphics/vrel.h"

#include <map>
#include <vector>

// Alpha, red, green and blue, from the highest byte down.
inline constexpr std::uint32_t white = 0xFFFFFFFF, red = 0xFFFF0000, black = 0xFF000000;
inline const ComplexColor whiteInk = ComplexColor::rgb(255, 255, 255), redInk = ComplexColor::rgb(255, 0, 0);

class Device : public testing::Test
{
protected:
    Device()
    {
        m_window.setsize(100, 80);
        DisplayInfo info;
        EXPECT_EQ(vrel.InitializeGraphics(&m_window, info), 1);
        EXPECT_EQ(info.xMax, 99);
        vrel.OpenViewport(2, 0, 0, 99, 79);
        vrel.SetViewportLogicalView(2, 0, 0, 999, 799);
    }

    // Takes pixels and aims at their middles: pixel 10 becomes 105 in logical units.
    void line(int x1, int y1, int x2, int y2, ComplexColor colour = whiteInk, DrawingMode mode = kMainMode)
    {
        vrel.AddVector(2, x1 * 10 + 5, y1 * 10 + 5, x2 * 10 + 5, y2 * 10 + 5, colour, mode, {}, {}, {});
    }

    Vrel::Segment drawn(int x1, int y1, int x2, int y2, ComplexColor colour = whiteInk)
    {
        vrel.OpenSegment(40000, kMainMode, 0, 1, 0);
        line(x1, y1, x2, y2, colour);
        return vrel.CloseSegment(kMainMode);
    }

    // Here y counts from the bottom, while the rows in memory start at the top: y = 0 reads row
    // 79. The display is brought up to date first, or older pixels would be read.
    std::uint32_t at(int x, int y)
    {
        vrel.UpdateDisplay(true);
        int width = 0, height = 0;
        const auto* pixels = vrel.pixels(width, height);
        return pixels[(height - 1 - y) * width + x];
    }

    // A copy, so it can be compared after later repaints.
    std::vector<std::uint32_t> picture()
    {
        vrel.UpdateDisplay(true);
        int width = 0, height = 0;
        const auto* pixels = vrel.pixels(width, height);
        return {pixels, pixels + width * height};
    }

    // Asking the result for a colour that isn't there gives 0.
    std::map<std::uint32_t, int> count()
    {
        std::map<std::uint32_t, int> found;
        for (const auto pixel : picture())
            ++found[pixel];
        return found;
    }

    // Declared before vrel, which is given its address, and so destroyed after it.
    ZrGfxWin m_window;
    Vrel vrel;
};
