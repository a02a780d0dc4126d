// A line of text in a list: its frame, its font, and a word for each letter.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "graphics/scene/scene.h"

class ZrFontHandle;
struct TextInfo;

namespace zr
{

struct TextRun {
    // Logical coordinates: the start of the baseline, and the ways of one em along it and upwards.
    double x, y, alongX, alongY, upX, upY;
    double tracking;
    const ZrFontHandle* font;
    enum class Look : std::uint64_t { Outlined, Filled, Unseen } look;
    const std::uint32_t* letters;
    std::uint32_t count;

    static TextRun read(const std::uint32_t* words, std::uint32_t length);
};

// Empty when there is nothing to see.
std::vector<std::uint32_t> textWords(const TextInfo& text, LogicalBox& box);
void moveText(std::uint32_t* words, const Affine& by);

} // namespace zr
