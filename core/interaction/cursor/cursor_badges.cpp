/*
 * Turns small pictures written as letters into pixel images, scaled to the screen, for drawing
 * beside the pointer. A table built from cursor_badges.inc links each badge to its letters. The
 * first request for a badge builds its image, and a static map keeps it for later ones, so the
 * scaling of that first request stays.
 */
#include "cursor/cursor_badges.h"

#include <cmath>

#include "display/display_services.h"
#include "imaging/ZrGiImageBGRA32.h"

namespace
{
constexpr int kSize = 16; // pixels of a screen without scaling

constexpr struct {
    CursorBadge badge;
    const char* pixels;
} badges[] = {
#define ZR_CURSOR_BADGE(name, number, pixels) {CursorBadge::name, pixels},
#include "cursor/cursor_badges.inc"
#undef ZR_CURSOR_BADGE
};

ZrGiPixelBGRA32 pixelOf(char letter)
{
    switch (letter) {
    case 'b': return {255, 127, 0, 255};
    case 'g': return {64, 160, 0, 255};
    case 'r': return {50, 50, 220, 255};
    case 'y': return {90, 200, 240, 255};
    case 'k': return {70, 70, 70, 255};
    case 'w': return {255, 255, 255, 255};
    default: return {0, 0, 0, 0};
    }
}

class Picture
{
public:
    explicit Picture(const char* pixels)
        : m_size(static_cast<unsigned>(std::lround(kSize * std::max(zredGetDpiScalingValue(), 1.0f)))),
          m_pixels(m_size * m_size), m_image(m_size, m_size, m_pixels.data())
    {
        // Picks the nearest letter up and left, 16 to a row. At scaling 1.5 the size is 24, so
        // rows 0, 1, 2 and 3 read letter rows 0, 0, 1 and 2.
        for (unsigned y = 0; y < m_size; ++y)
            for (unsigned x = 0; x < m_size; ++x)
                m_pixels[y * m_size + x] = pixelOf(pixels[y * kSize / m_size * kSize + x * kSize / m_size]);
    }
    const ZrGiImageBGRA32& image() const { return m_image; }

private:
    // Declared in the order of use: the pixel count needs the size, and the image needs the
    // pixels' address.
    const unsigned m_size;
    std::vector<ZrGiPixelBGRA32> m_pixels;
    const ZrGiImageBGRA32 m_image;
};
} // namespace

const ZrGiImageBGRA32* ZrSymbolLibrary::cursorBadge(CursorBadge badge)
{
    static std::map<CursorBadge, std::unique_ptr<Picture>> pictures;
    std::unique_ptr<Picture>& picture = pictures[badge];
    for (const auto& each : badges)
        if (!picture && each.badge == badge)
            picture = std::make_unique<Picture>(each.pixels);
    return picture ? &picture->image() : nullptr;
}
