// A picture in memory and the few shapes that fill most drawings. Pixels depend on the shape alone,
// never on the part that is being painted, so bands painted side by side fit together.
#pragma once

#include "graphics/window.h"
#include "graphics/words.h"

#include <cstdint>
#include <vector>

namespace zr
{

class FrameBuffer
{
public:
    void resize(int width, int height);
    int width() const { return m_width; }
    int height() const { return m_height; }
    PixelRect bounds() const { return {0, 0, m_width - 1, m_height - 1}; }
    // Rows are counted from the lowest one up; in memory the topmost comes first.
    std::uint32_t* row(int y) { return &m_pixels[static_cast<std::size_t>(m_height - 1 - y) * m_width]; }
    const std::uint32_t* row(int y) const
    {
        return &m_pixels[static_cast<std::size_t>(m_height - 1 - y) * m_width];
    }
    const std::uint32_t* pixels() const { return m_pixels.data(); }
    void fill(const PixelRect& area, std::uint32_t colour);
    void copy(const FrameBuffer& from, const PixelRect& area);
    std::vector<std::uint32_t> part(const PixelRect& area) const; // its rows, the lowest one first

private:
    int m_width = 0, m_height = 0;
    std::vector<std::uint32_t> m_pixels;
};

// What a stroke leaves of the colours that it crosses.
enum class Merge : std::uint8_t { None, Darker, Lighter };

// What a shape is painted with.
struct Ink {
    std::uint32_t colour = 0; // 0x00RRGGBB
    int alpha = 255;
    double width = 1;            // pixels
    const int* dashes = nullptr; // runs of pixels, drawn and left out in turn, 0 at the end
    LineEnd ends = LineEnd::Round;
    LineJoin joins = LineJoin::Round;
    bool isSmooth = false; // edges cover pixels in parts
    Merge merge = Merge::None;
    bool isContinued = false;                      // its first pixel is there: the path comes from there
    bool isOfCurve = false;                        // smooth also along the axes, as the pieces beside it
    std::int64_t passed = 0;                       // pixels of the path before this line, for its dashes
    const std::vector<double>* lineType = nullptr; // dashes in logical units; see paint/path.h
};

std::uint32_t mix(std::uint32_t below, std::uint32_t above, int alpha);
std::uint32_t laid(std::uint32_t below, const Ink& ink, int alpha); // the pixel with that much ink on it
// What covers a pixel doesn't wait for its memory.
inline void lay(std::uint32_t& pixel, const Ink& ink, int alpha)
{
    const bool covers = alpha == 255 && ink.merge == Merge::None;
    pixel = covers ? 0xFF000000 | ink.colour : laid(pixel, ink, alpha);
}
void paintSpan(FrameBuffer& picture, const PixelRect& clip, int x1, int x2, int y, const Ink& ink);
// Points as x, y pairs. Each pixel is painted once, also where the stroke crosses itself; closed when the
// last point is the first one.
void paintStroke(FrameBuffer& picture, const PixelRect& clip, const std::vector<double>& xy, const Ink& ink);

// Wide ones are solid here. Smooth ones that lean by less from an axis, in pixels, are drawn along it.
inline constexpr double leastLean = 0.25;
void paintLine(FrameBuffer& picture, const PixelRect& clip, double x1, double y1, double x2, double y2,
               const Ink& ink);
void paintDot(FrameBuffer& picture, const PixelRect& clip, double x, double y, const Ink& ink);
// Loops of x, y pairs one after the other; what an odd number of edges surrounds is inside.
void paintPolygon(FrameBuffer& picture, const PixelRect& clip, const std::vector<double>& xy,
                  const std::vector<int>& loopCounts, const Ink& ink);
// Corners as x, y pairs, each with its colour; between them the colours run into each other.
void paintShadedTriangle(FrameBuffer& picture, const PixelRect& clip, const double (&xy)[6],
                         const std::uint32_t (&colours)[3], int alpha);
// A picture of how much of each pixel is covered, its lower left pixel at x, y, rows from the lowest one up.
struct Mask {
    int x = 0, y = 0, width = 0, height = 0;
    std::vector<std::uint8_t> covered;
};
void paintMask(FrameBuffer& picture, const PixelRect& clip, const Mask& mask, int x, int y, const Ink& ink);
// Outside such loops the part gets its former pixels back.
void restoreOutside(FrameBuffer& picture, const PixelRect& part, std::vector<std::uint32_t>& before,
                    const std::vector<double>& xy, const std::vector<int>& loopCounts);

} // namespace zr
