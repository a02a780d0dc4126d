// Colours of the drawing as they are seen, on the screen or on paper.
#pragma once

#include <algorithm>

#include "display/colour_palette.h"
#include "graphics/words.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"

// Turns colours of the drawing into 0x00RRGGBB. A layer's colour is looked up first; true colours
// then keep their value, and the rest go through a palette filled on construction, so an object
// made before the palette or drawsForPlotter changes goes on with the old one.
class SeenColours
{
public:
    SeenColours()
    {
        constexpr std::uint32_t whitePaper = 0xFFFFFF;
        if (drawsForPlotter)
            m_palette = colourPaletteOn(whitePaper);
        else
            for (std::size_t i = 0; i < m_palette.size(); ++i)
                m_palette[i] = getrgb(static_cast<int>(i));
    }
    std::uint32_t operator()(ComplexColor colour) const // 0x00RRGGBB
    {
        colour = ownColour(colour);
        return (colour.method() == ComplexColor::True ? colour
                                                      : ComplexColor::bgr(m_palette[indexOf(colour)]))
                   .word &
               rgb;
    }
    bool isForeground(ComplexColor colour) const // black on paper, white on a dark screen
    {
        colour = ownColour(colour);
        return colour.method() != ComplexColor::True && indexOf(colour) == foreground;
    }

private:
    static constexpr std::uint32_t rgb = 0xFFFFFF;
    static constexpr std::size_t foreground = 7;

    static ComplexColor ownColour(ComplexColor colour)
    {
        // Looks up one step only, at the time of the call: a colour that is still ByLayer
        // afterwards counts as foreground.
        return colour.method() == ComplexColor::ByLayer
                   ? layerCache()[static_cast<int>(colour.layerIndex())].colour
                   : colour;
    }
    // Methods other than Index end at the foreground, so true colours must be sorted out before.
    // An index of 300 reads entry 255.
    static std::size_t indexOf(ComplexColor colour)
    {
        return colour.method() == ComplexColor::Index
                   ? static_cast<std::size_t>(std::clamp(colour.paletteIndex(), 0, 255))
                   : foreground;
    }

    ColourPalette m_palette;
};
