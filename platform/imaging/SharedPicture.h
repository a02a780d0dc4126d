// A picture as it is painted: in sizes each half as large as the one before, so that painting takes no longer
// for large ones. All views that show it share it.
#pragma once

#include <cstdint>
#include <vector>

namespace zr
{

// Rows from the topmost one down, 0xAARRGGBB with colours multiplied by their alpha.
struct PixelLevel {
    int width = 0, height = 0;
    std::vector<std::uint32_t> pixels;
};

struct SharedPicture {
    double width = 0, height = 0; // of the original: pixels, or points (1/72 inch) of a page
    std::vector<PixelLevel> levels;
    bool isInk = false; // without its paper: on a dark background light and dark change places

    std::size_t bytes() const;
};

PixelLevel halved(const PixelLevel& from); // each pixel is the mean of four
void addSmallerLevels(SharedPicture& picture);

} // namespace zr
