// What writer and reader of compiled shape files must agree on. Numbers are little-endian.
#pragma once

#include <cstddef>
#include <string_view>

namespace zr::shx
{

inline constexpr std::string_view shapes = "Zorvexa-86 shapes 1.0\r\n\x1A";
inline constexpr std::string_view shapesWithSigns = "Zorvexa-86 shapes 1.1\r\n\x1A"; // 256 to 258 by name
inline constexpr std::string_view bigFont = "Zorvexa-86 bigfont 1.0\r\n\x1A";
inline constexpr std::string_view unicode = "Zorvexa-86 unifont 1.0\r\n\x1A";

inline constexpr int slotSize = 8; // of a big font's index: number, length, place

// The slots to try for a number, step by step, until one is free or holds it.
inline std::size_t bigFontSlot(int number, std::size_t size, std::size_t step)
{
    return (static_cast<std::size_t>(number) + step) % size;
}

} // namespace zr::shx
