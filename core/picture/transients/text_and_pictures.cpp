/*
 * Draws text and pixel images as transients, and keeps what is known of a grip in each viewport.
 * The image functions build on each other: an Imvel image is turned into a pixel array, then
 * placed on the screen by its upper left corner. The text and image transients hold copies of what
 * they were given, so they can be drawn again later.
 */
#include "transients/text_and_pictures.h"

#include <algorithm>
#include <span>

ZR_RX_QUEUED_CLASS(ZrDcTextTransient, L"ZrDcTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrDcTransparentImage, L"ZrTransient", nullptr)
ZR_RX_QUEUED_CLASS(ZrGripTransient, L"ZrTransient", nullptr)

ZrDcTextTransient::ZrDcTextTransient(const ZrGePoint3d& position, const ZrGeVector3d& normal,
                                     const ZrGeVector3d& direction, std::wstring text, bool raw,
                                     const ZrGiTextStyle& style, ZrCmEntityColor colour)
    : m_position(position), m_normal(normal), m_direction(direction), m_text(std::move(text)), m_isRaw(raw),
      m_style(style), m_colour(colour)
{
}

void ZrDcTextTransient::subViewportDraw(ZrGiViewportDraw* draw)
{
    if (m_text.empty())
        return;
    ZrGiViewportGeometry& geometry = draw->geometry();
    ZrGiSubEntityTraits& traits = draw->subEntityTraits();
    // Colour and flags are read before they are changed and put back at the end, so that whatever
    // draws next with these traits finds them as they were.
    const ZrCmEntityColor colour = traits.trueColor();
    const unsigned flags = traits.drawFlags();
    traits.setTrueColor(m_colour);
    traits.setDrawFlags(flags | ZrGiDrawFlag::Hairline);
    ZrGeMatrix3d toModel;
    geometry.getWorldToModelTransform(toModel);
    // Cancels the model transform in force, so that the position and directions count in world
    // coordinates. If the model is shifted by 10, this shifts back by 10.
    geometry.pushModelTransform(toModel);
    geometry.text(m_position, m_normal, m_direction, m_text.c_str(), static_cast<int>(m_text.size()), m_isRaw,
                  m_style);
    geometry.popModelTransform();
    traits.setDrawFlags(flags);
    traits.setTrueColor(colour);
}

std::vector<ZrGiPixelBGRA32> pixelsOf(const Imvel::Image& image)
{
    std::vector<ZrGiPixelBGRA32> pixels;
    const auto part = [](std::uint32_t pixel, int shift) {
        return static_cast<std::uint8_t>(pixel >> shift);
    };
    // Rows go from the last to the first, because the picture is laid out upwards from its lower
    // edge: with a height of 2, row 1 comes before row 0.
    for (int y = image.height() - 1; y >= 0; --y)
        for (const std::uint32_t pixel : std::span(image.row(y), static_cast<std::size_t>(image.width())))
            pixels.push_back({part(pixel, 16), part(pixel, 8), part(pixel, 0), part(pixel, 24)});
    return pixels;
}

void drawOnScreen(ZrGiViewportDraw& draw, const ZrGiImageBGRA32& picture, const ZrGePoint2d& corner,
                  ZrGiGeometry::TransparencyMode mode)
{
    constexpr double half = 0.5; // whole numbers name the middles of pixels
    const double width = picture.width(), height = picture.height();
    ZrGiViewportGeometry& geometry = draw.geometry();
    geometry.pushPositionTransform(kPositionOnScreen, ZrGePoint2d());
    // The image wants its lower left corner, the caller names the upper left. For a corner of (10,
    // 50) and 16 by 16 pixels it starts at (9.5, 33.5) and ends at (25.5, 49.5), so it covers
    // pixels 10 to 25 across and 34 to 49 up. Row 50 stays free.
    geometry.image(picture, {corner.x - half, corner.y - height - half, 0}, {width, 0, 0}, {0, height, 0},
                   mode);
    // Takes back the position pushed above. Without it, whatever is drawn next would still be
    // placed in screen pixels.
    geometry.popModelTransform();
}

void drawOnScreen(ZrGiViewportDraw& draw, const Imvel::Image& picture, const ZrGePoint2d& corner)
{
    // The picture below gets a pointer into this array, so the array needs a name that lasts until
    // the drawing is done.
    const std::vector<ZrGiPixelBGRA32> pixels = pixelsOf(picture);
    drawOnScreen(draw,
                 ZrGiImageBGRA32(static_cast<unsigned>(picture.width()),
                                 static_cast<unsigned>(picture.height()), pixels.data()),
                 corner);
}

void ZrDcTransparentImage::setTransparentImage(const ZrGiImageBGRA32* image, const ZrGePoint2d& corner,
                                               TransparencyMode mode)
{
    m_corner = corner;
    m_mode = mode;
    // A null image leaves a size of 0 and no pixels, and then nothing is drawn.
    m_width = image ? image->width() : 0;
    m_height = image ? image->height() : 0;
    m_pixels.clear();
    // The pixels are copied, so the caller's image may go afterwards. The product is taken in
    // size_t: 70000 by 70000 is 4.9 billion, more than 32 bits hold.
    if (image)
        m_pixels.assign(image->image(), image->image() + std::size_t{m_width} * m_height);
    // Opaque pixels get full alpha in the copy. The caller's image isn't changed.
    if (mode == ZrGiGeometry::kOpaquePixels)
        for (ZrGiPixelBGRA32& pixel : m_pixels)
            pixel.alpha = 255;
}

void ZrDcTransparentImage::subViewportDraw(ZrGiViewportDraw* draw)
{
    if (!m_pixels.empty())
        drawOnScreen(*draw, {m_width, m_height, m_pixels.data()}, m_corner, m_mode);
}

// Position and colours are shared by all viewports, so the last call decides them. Normal and
// angle are kept for each viewport, and a grip hidden in this one becomes visible again.
void ZrGripTransient::setGripData(const ZrGePoint3d& position, const ZrGeVector3d& normal, double ucsAngle,
                                  ZrCmEntityColor first, ZrCmEntityColor second, int viewport)
{
    m_position = position;
    m_first = first;
    m_second = second;
    m_seen[viewport] = {normal, ucsAngle, true};
}

// Looks without adding an entry. A viewport that was never set gives the defaults of Seen.
ZrGripTransient::Seen ZrGripTransient::seenIn(int viewport) const
{
    const auto found = m_seen.find(viewport);
    return found == m_seen.end() ? Seen() : found->second;
}

ZrGeVector3d ZrGripTransient::entityNormal(int viewport) const
{
    return seenIn(viewport).normal;
}

double ZrGripTransient::ucsRotationAngle(int viewport) const
{
    return seenIn(viewport).ucsAngle;
}

bool ZrGripTransient::visible(int viewport) const
{
    return seenIn(viewport).isVisible;
}

void ZrGripTransient::setVisible(int viewport, bool visible)
{
    if (viewport != kAllViewports) {
        m_seen[viewport].isVisible = visible;
        return;
    }
    constexpr int firstViewports = 5; // a drawing nearly always has them, whether the grip was there or not
    // Indexing adds the entries that are missing, so 1 to 5 have the flag from now on, with
    // default values for the rest.
    for (int number = 1; number <= firstViewports; ++number)
        m_seen[number].isVisible = visible;
    // Reaches the entries beyond 5. For a grip known in 2 and 7, the flag ends up in 1 to 5 and 7,
    // while 6 still has no entry.
    for (auto& [number, seen] : m_seen)
        seen.isVisible = visible;
}
