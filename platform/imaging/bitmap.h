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

// A file, for pictures too large for the memory: asks for one row after the other, the lowest first. Null
// gives up; then the old file is still there.
bool writeBitmap(int width, int height, const RowSource& rows, const wchar_t* path);

// With 1, 4, 8, 24 or 32 bits a pixel, uncompressed. Empty when the bytes are no whole bitmap.
Imvel::Image decodeBitmap(std::string_view bytes);

} // namespace zr
