// A picture that somebody else owns, as drawables hand it over: the topmost row first, blue in the first
// byte, then green, red and alpha; colours aren't weakened by alpha.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>

namespace zr
{
struct SharedPicture;
}

struct ZrGiPixelBGRA32 {
    std::uint8_t blue = 0, green = 0, red = 0, alpha = 255;
};

class ZrGiImageBGRA32
{
public:
    ZrGiImageBGRA32(unsigned width, unsigned height, const ZrGiPixelBGRA32* pixels)
        : m_width(width), m_height(height), m_pixels(pixels)
    {
    }

    // One that is painted from what all views share, without a copy.
    explicit ZrGiImageBGRA32(std::shared_ptr<const zr::SharedPicture> shared)
        : m_width(0), m_height(0), m_pixels(nullptr), m_shared(std::move(shared))
    {
    }

    const std::shared_ptr<const zr::SharedPicture>& shared() const { return m_shared; } // null: it has pixels
    unsigned width() const { return m_width; }
    unsigned height() const { return m_height; }
    const ZrGiPixelBGRA32* image() const { return m_pixels; }

private:
    unsigned m_width, m_height;
    const ZrGiPixelBGRA32* m_pixels;
    std::shared_ptr<const zr::SharedPicture> m_shared;
};
