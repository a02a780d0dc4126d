// Colours of the drawing as they are seen, on the screen or on paper.
#pragma once

#include <algorithm>

#include "display/colour_palette.h"
#include "graphics/words.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"

class SeenColours
{
public:
    SeenColours()
    {
        constexpr std::uint32_t whitePaper = 0xFFFFFF;
        if (plotgen)
            m_palette = colourPaletteOn(whitePaper);
        else
            for (std::size_t i = 0; i < m_palette.size(); ++i)
                m_palette[i] = getrgb(static_cast<int>(i));
    }
    std::uint32_t operator()(ComplexColor colour) const // 0x00RRGGBB
    {
        if (colour.method() == ComplexColor::ByLayer)
            colour = layerCache()[static_cast<int>(colour.layerIndex())].colour;
        constexpr std::uint32_t rgb = 0xFFFFFF;
        if (colour.method() == ComplexColor::True)
            return colour.word & rgb;
        constexpr int foreground = 7;
        const int index = colour.method() == ComplexColor::Index ? colour.paletteIndex() : foreground;
        return ComplexColor::bgr(m_palette[static_cast<std::size_t>(std::clamp(index, 0, 255))]).word & rgb;
    }

private:
    ColourPalette m_palette;
};
