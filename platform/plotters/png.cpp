/*
 * Writes a page as PNG, painting it band by band to limit the memory in use. The writer fetches
 * rows through a callback that shares one band between calls.
 */
#include "plotters/png.h"

#include <algorithm>
#include <vector>

#include "graphics/hardvrel.h"
#include "imaging/image.h"

// The page is painted in bands, the file takes rows.
bool writePngPlot(const HardVrel& page, const wchar_t* path, bool isUpsideDown)
{
    if (!zr::isPossibleSize(page.width(), page.height()))
        return false;
    constexpr int pixelsAtOnce = 16 << 20;
    const int rowsAtOnce = std::clamp(pixelsAtOnce / page.width(), 1, page.height());
    std::vector<std::uint32_t> band;
    const auto row = [&](int fromTop) -> const Imvel::ImagePixel* {
        const int inBand = fromTop % rowsAtOnce;
        // Only the first row of a band paints it, so rows must be asked for from the top down
        // without leaving one of these out.
        if (inBand == 0) {
            const int rows = std::min(rowsAtOnce, page.height() - fromTop);
            band = page.paintRows(isUpsideDown ? page.height() - fromTop - rows : fromTop, rows);
            if (isUpsideDown)
                std::ranges::reverse(band);
            // 0x112233 becomes 0xFF332211: red and blue change places, and the top byte is set
            // whatever it was.
            for (std::uint32_t& pixel : band) // red comes first in pictures
                pixel = 0xFF000000 | (pixel & 0xFF) << 16 | (pixel & 0xFF00) | (pixel >> 16 & 0xFF);
        }
        return band.empty() ? nullptr : &band[std::size_t(inBand) * std::size_t(page.width())];
    };
    return zr::writePng(page.width(), page.height(), row, path);
}
