#include "winemu/bitmaps.h"

#include "imaging/image.h"
#include "runtime/install.h"
#include "runtime/ZrString.h"
#include "winemu/gdi_object.h"

#include <algorithm>
#include <cstring>

namespace
{
struct Bitmap : zr::GdiObject, CBitmap {
    explicit Bitmap(const Imvel::Image& picture) : image(picture) {}
    Imvel::Image image;
};

const Bitmap* bitmapOf(HBITMAP handle)
{
    return dynamic_cast<const Bitmap*>(static_cast<const zr::GdiObject*>(handle));
}

// Red and blue change places.
std::uint32_t turned(Imvel::ImagePixel pixel)
{
    return (pixel & 0xFF00FF00) | (pixel & 0xFF) << 16 | (pixel >> 16 & 0xFF);
}
} // namespace

const CBitmap* CBitmap::FromHandle(HBITMAP handle)
{
    return bitmapOf(handle);
}

CSize CBitmap::GetBitmapDimension() const
{
    const Imvel::Image& image = static_cast<const Bitmap*>(this)->image;
    return {image.width(), image.height()};
}

DWORD CBitmap::GetBitmapBits(DWORD count, void* bits) const
{
    const Imvel::Image& image = static_cast<const Bitmap*>(this)->image;
    const std::size_t rowSize = static_cast<std::size_t>(image.width()) * sizeof(std::uint32_t);
    std::vector<std::uint32_t> row(static_cast<std::size_t>(image.width()));
    auto* to = static_cast<char*>(bits);
    std::size_t left = count;
    for (int y = image.height() - 1; y >= 0 && left > 0; --y) {
        std::transform(image.row(y), image.row(y) + image.width(), row.begin(), turned);
        const std::size_t size = std::min(rowSize, left);
        std::memcpy(to, row.data(), size);
        to += size;
        left -= size;
    }
    return count - static_cast<DWORD>(left);
}

LONG GetBitmapBits(HBITMAP handle, LONG count, void* bits)
{
    const Bitmap* bitmap = bitmapOf(handle);
    return bitmap ? static_cast<LONG>(bitmap->CBitmap::GetBitmapBits(static_cast<DWORD>(count), bits)) : 0;
}

HBITMAP LoadBitmap(HINSTANCE, unsigned number)
{
    const Imvel::Image image =
        zr::readImage(ZrString::format(L"%s/share/zorv/images/%u.png", zr::installFolder(), number));
    return image.isEmpty() ? nullptr : zr::newBitmap(image);
}

HANDLE LoadImage(HINSTANCE module, unsigned number, UINT, int, int, UINT)
{
    return LoadBitmap(module, number);
}

HCURSOR LoadCursor(HINSTANCE, unsigned number)
{
    return reinterpret_cast<HCURSOR>(static_cast<std::uintptr_t>(number));
}

HBITMAP zr::newBitmap(const Imvel::Image& image)
{
    return static_cast<GdiObject*>(new Bitmap(image));
}

const Imvel::Image* zr::imageOf(HBITMAP handle)
{
    const Bitmap* bitmap = bitmapOf(handle);
    return bitmap ? &bitmap->image : nullptr;
}
