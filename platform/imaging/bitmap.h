// Packed bitmaps as the clipboard and drawing files hold them: a header, perhaps a palette, rows of pixels
// from the lowest one up.
#pragma once

#include "imaging/image.h"

#include <functional>

namespace zr
{

// 24 bits a pixel, from rows of 0x00RRGGBB. Empty for impossible sizes.
std::vector<unsigned char> packedBitmap(int width, int height,
                                        const std::function<const std::uint32_t*(int y)>& row);
std::vector<unsigned char> packedBitmap(const Imvel::Image& image);

// With 1, 4, 8, 24 or 32 bits a pixel, uncompressed. Empty when the bytes are no whole bitmap.
Imvel::Image decodeBitmap(std::string_view bytes);

} // namespace zr
