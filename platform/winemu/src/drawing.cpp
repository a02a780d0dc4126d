#include "winemu/drawing.h"

#include "pal/screen.h"
#include "winemu/gdi_object.h"

#include <cstdlib>
#include <limits>
#include <utility>

void CRect::NormalizeRect()
{
    if (left > right)
        std::swap(left, right);
    if (top > bottom)
        std::swap(top, bottom);
}

BOOL SetRect(RECT* rectangle, int left, int top, int right, int bottom)
{
    *rectangle = {left, top, right, bottom};
    return TRUE;
}

int MulDiv(int number, int numerator, int denominator)
{
    if (!denominator)
        return -1;
    const long long product = static_cast<long long>(number) * numerator;
    const long long half = std::llabs(denominator) / 2;
    const bool isNegative = (product < 0) != (denominator < 0);
    const long long size = (std::llabs(product) + half) / std::llabs(denominator);
    return size > std::numeric_limits<int>::max() ? -1 : static_cast<int>(isNegative ? -size : size);
}

int GetDeviceCaps(HDC, int index)
{
    using namespace Quenlark::Zorvexa::PAL;
    return index == 88 ? DeviceCaps::getLogicalPixelsX() : index == 90 ? DeviceCaps::getLogicalPixelsY() : 0;
}

BOOL DeleteObject(HGDIOBJ object)
{
    delete static_cast<zr::GdiObject*>(object);
    return object != nullptr;
}

BOOL DestroyIcon(HICON icon)
{
    return DeleteObject(icon);
}

HGDIOBJ GetStockObject(int)
{
    return nullptr;
}

HPALETTE CreatePalette(const void*)
{
    return nullptr;
}
