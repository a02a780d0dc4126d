// Areas in the colour of the background, which users lay over lines to hide them.
#pragma once

#include "graphics/iterator.h"

enum class MaskColour { Background, Any };

// Where the last one of the segment ends that covers the whole window; 0: none does. What was drawn before it
// isn't seen there, nor what lies below the segment.
std::uint32_t endOfMask(const Vrel& device, Vrel::Segment segment, int viewport, const LogicalWindow& window,
                        MaskColour colour = MaskColour::Background);

// What masks hide in a window, of segments as they lie over each other (segmentsIn).
struct Masked {
    std::size_t segments = 0; // the lower ones
    std::uint32_t end = 0;    // and what the next one has drawn before this place
};
template <class Segments, class ColourOf>
Masked maskedOf(const Segments& asPainted, const Vrel& device, int viewport, const LogicalWindow& window,
                const ColourOf& colourOf)
{
    const auto endIn = [&](std::size_t i, MaskColour colour) {
        return endOfMask(device, asPainted[i].segment, viewport, window, colour);
    };
    for (std::size_t i = asPainted.size(); i-- > 0;)
        if (asPainted[i].isAround && endIn(i, MaskColour::Any)) // hardly ever: else its colour isn't needed
            if (const std::uint32_t end = endIn(i, colourOf(asPainted[i])))
                return {i, end};
    return {};
}
