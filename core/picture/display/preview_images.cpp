/*
 * Copies a preview into an image of the same size and row order, making its pixels opaque and
 * exchanging red and blue, so 0x00112233 gets 332211 as its colour.
 */
#include "display/preview_images.h"

#include <algorithm>

#include "graphics/renderer.h"
#include "imaging/colour_words.h"

Imvel::Image imageOf(const GenericBmpPreview& preview)
{
    const MR_Image_Data& made = preview.image(); // 0x00RRGGBB, the lowest row first
    Imvel::Image picture(made.width(), made.height());
    for (int y = 0; y < made.height(); ++y)
        std::transform(made.row(y), made.row(y) + made.width(), picture.row(y),
                       [](std::uint32_t pixel) { return zr::opaque | zr::swapRedAndBlue(pixel); });
    return picture;
}
