// The 256 colours that objects name by number, made for the background they are seen on.
#pragma once

#include <array>
#include <cstdint>

using ColourPalette = std::array<std::uint32_t, 256>; // 0x00BBGGRR

// Colours that would vanish in the background are moved away from it. Number 0 is the background itself.
ColourPalette colourPaletteOn(std::uint32_t background);

// For programs that paint on the drawing's background themselves. 0x00BBGGRR
unsigned getrgb(int index);
void bgfilter(unsigned* colour, unsigned background); // moves it away when it would vanish there
