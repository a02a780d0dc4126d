// Colours in one word: pictures in memory have red in the low byte, the display and bitmap files blue.
#pragma once

#include <cstdint>

namespace zr
{
inline constexpr std::uint32_t opaque = 0xFF000000;

constexpr std::uint32_t swapRedAndBlue(std::uint32_t colour) // without its alpha
{
    return (colour & 0xFF) << 16 | (colour & 0xFF00) | (colour >> 16 & 0xFF);
}
} // namespace zr
