#include "files/thumbnail.h"

#include "application/current_drawing.h"
#include "commandloop/view_navigation.h"
#include "database/ZrDbDatabase.h"
#include "display/ZrDisplay.h"
#include "documents/document_services.h"
#include "imaging/image.h"
#include "variables/system_variables.h"

namespace
{

// As the user wants it, but no file grows by a whole screen.
int longestSide()
{
    constexpr int sizes[] = {64, 128, 256, 512}, usual = 256, most = std::size(sizes) - 1;
    const int chosen = getSysVarInt(L"THUMBSIZE", -1);
    return chosen < 0 ? usual : sizes[std::min(chosen, most)];
}

// Each pixel is the mean of those that it covers, so that thin lines stay visible.
Imvel::Image shrunk(const Imvel::Image& image, int width, int height)
{
    Imvel::Image small(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int left = x * image.width() / width, right = (x + 1) * image.width() / width;
            const int low = y * image.height() / height, high = (y + 1) * image.height() / height;
            std::uint32_t sums[4] = {}, count = 0;
            for (int row = low; row < high; ++row)
                for (int column = left; column < right; ++column, ++count)
                    for (int channel = 0; channel < 4; ++channel)
                        sums[channel] += image.row(row)[column] >> (8 * channel) & 0xFF;
            Imvel::ImagePixel& pixel = small.row(y)[x];
            for (int channel = 0; count && channel < 4; ++channel)
                pixel |= sums[channel] / count << (8 * channel);
        }
    return small;
}

} // namespace

void keepThumbnail(ZrDbDatabase* drawing)
{
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (drawing != curDwg || !display || previewGetSaveMode() == kNoPreview)
        return;
    const OrbitronVisibleOverride cube(NavigationScope::AllViewports);
    display->ForceUpdateDisplay(true);
    int width = 0, height = 0;
    const std::uint32_t* const pixels = display->pixels(width, height);
    if (!pixels || width < 1 || height < 1)
        return;
    const Imvel::Image whole = zr::imageFromFrame(pixels, width, height, width);
    const double scale = std::min(1.0, static_cast<double>(longestSide()) / std::max(width, height));
    drawing->setThumbnail(zr::encodePng(shrunk(whole, std::max(1, static_cast<int>(width * scale)),
                                               std::max(1, static_cast<int>(height * scale)))));
}
