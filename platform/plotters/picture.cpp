/*
 * Writes a page as a bitmap or PNG, depending on how the path ends. The writer asks for one row
 * after another through a callback, which paints a whole band when the row lies outside the one it
 * holds.
 */
#include "plotters/picture.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "graphics/hardvrel.h"
#include "imaging/bitmap.h"
#include "imaging/colour_words.h"
#include "plotters/config/MR_Plot_Config.h"

// The page is painted in bands, the file takes rows.
bool writePicturePlot(const HardVrel& page, const wchar_t* path, bool isUpsideDown, double dotsPerMetre)
{
    if (!zr::isPossibleScan(page.width(), page.height()))
        return false;
    constexpr int pixelsAtOnce = 16 << 20;
    // A page 10000 pixels wide gets bands of 1677 rows.
    const int rowsAtOnce = std::clamp(pixelsAtOnce / page.width(), 1, page.height());
    int top = -1; // of the band
    std::vector<std::uint32_t> band;
    const auto row = [&](int fromTop) -> const Imvel::ImagePixel* {
        const int inBand = fromTop % rowsAtOnce;
        // Comparing the band's top lets rows be asked for in any order, also from the bottom up.
        if (top != fromTop - inBand) {
            top = fromTop - inBand;
            const int rows = std::min(rowsAtOnce, page.height() - top);
            // Of 1000 rows in bands of 300, the last band upside down is the page's rows 0 to 99.
            // Reversing all its pixels turns rows and columns at once.
            band = page.paintRows(isUpsideDown ? page.height() - top - rows : top, rows);
            if (isUpsideDown)
                std::ranges::reverse(band);
            for (std::uint32_t& pixel : band) // red comes first in pictures
                pixel = zr::opaque | zr::swapRedAndBlue(pixel);
        }
        return band.empty() ? nullptr : &band[std::size_t(inBand) * std::size_t(page.width())];
    };
    const std::wstring_view name(path);
    const bool isBitmap =
        name.size() > 4 && pcfg::equal_no_case(std::wstring(name.substr(name.size() - 4)), L".bmp");
    return isBitmap ? zr::writeBitmap(page.width(), page.height(), row, path)
                    : zr::writePng(page.width(), page.height(), row, path, dotsPerMetre);
}
