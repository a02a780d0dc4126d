// Pictures behind handles. LoadBitmap and its like take them from the program's own images, by number.
#pragma once

#include "winemu/drawing.h"

namespace Imvel
{
class Image;
}

class CBitmap
{
public:
    static const CBitmap* FromHandle(HBITMAP bitmap); // null for another kind of handle

    CSize GetBitmapDimension() const;
    // Blue in the low byte, the topmost row first; answers the number of bytes.
    DWORD GetBitmapBits(DWORD count, void* bits) const;
};
LONG GetBitmapBits(HBITMAP bitmap, LONG count, void* bits);

// Null when there is no such picture. The caller deletes it with DeleteObject.
HBITMAP LoadBitmap(HINSTANCE module, unsigned number);
HANDLE LoadImage(HINSTANCE module, unsigned number, UINT kind, int width, int height, UINT flags);
HCURSOR LoadCursor(HINSTANCE module, unsigned number); // the number itself: the host shows it

namespace zr
{
HBITMAP newBitmap(const Imvel::Image& image);
const Imvel::Image* imageOf(HBITMAP bitmap);
} // namespace zr
