/*
 * Keeps the pixels of a picture and paints lines, dots, polygons, shaded triangles and masks into
 * it. Thin lines are stepped pixel by pixel in paintHairline and wide ones go to paintStroke,
 * while filled shapes come as runs of a row from forEachSpan. An Ink carries colour, alpha, dashes
 * and the way of merging to the pixels. Rows count upwards but lie in memory the other way round,
 * so the next row up begins one width earlier.
 */
#include "graphics/raster/framebuffer.h"

#include "graphics/raster/spans.h"

#include <algorithm>
#include <cmath>

namespace zr
{

// Red and blue at once, in 16 bits each: v / 255 is (v + 1 + v / 256) / 256 there.
std::uint32_t mix(std::uint32_t below, std::uint32_t above, int alpha)
{
    constexpr std::uint32_t both = 0xFF00FF, half = 0x7F007F, one = 0x10001;
    const auto share = static_cast<std::uint32_t>(alpha);
    const auto mixed = [=](std::uint32_t under, std::uint32_t over) {
        // Each half stays below 65536, so red can't run into blue. With 255 over 0 at alpha 128, v
        // is 32767 and the result 128.
        const std::uint32_t v = (over & both) * share + (under & both) * (255 - share) + half;
        return (v + one + (v >> 8 & both)) >> 8 & both;
    };
    // Green is moved to the low byte and mixed there; what the highest byte gives is masked away,
    // as the result is opaque.
    return 0xFF000000 | mixed(below, above) | (mixed(below >> 8, above >> 8) & 0xFF) << 8;
}

namespace
{
// Goes channel by channel, so the result may be neither of the two colours: the darker of 0x80FF00
// and 0xFF4020 is 0x804000.
std::uint32_t merged(std::uint32_t below, std::uint32_t above, Merge merge)
{
    std::uint32_t both = 0;
    for (const int shift : {0, 8, 16}) {
        const std::uint32_t a = above >> shift & 0xFF, b = below >> shift & 0xFF;
        both |= (merge == Merge::Darker ? std::min(a, b) : std::max(a, b)) << shift;
    }
    return both;
}
} // namespace

// Merging comes first and alpha then mixes its result with what lies below. At 255 nothing of the
// pixel below would remain, so the mixing is spared.
std::uint32_t laid(std::uint32_t below, const Ink& ink, int alpha)
{
    const std::uint32_t above = ink.merge == Merge::None ? ink.colour : merged(below, ink.colour, ink.merge);
    return alpha == 255 ? 0xFF000000 | above : mix(below, above, alpha);
}

namespace
{

// The runs are drawn and left out in turn, beginning with a drawn one, and end with a 0. With 4,
// 2, 0 the place 7 falls on 1 and is drawn, and 5 lies in the gap. At least one run must stand
// before the 0, as their sum divides.
bool isDrawn(const int* dashes, std::int64_t place)
{
    if (!dashes)
        return true;
    int period = 0;
    for (const int* run = dashes; *run; ++run)
        period += *run;
    place %= period;
    bool drawn = true;
    for (const int* run = dashes; place >= *run; ++run) {
        place -= *run;
        drawn = !drawn;
    }
    return drawn;
}

// As std::floor, without a call.
std::int64_t whole(double value)
{
    // The cast cuts towards 0, so -1.5 gives -1 and the comparison takes off one more. The value
    // must fit into 64 bits.
    const auto cut = static_cast<std::int64_t>(value);
    return cut - (value < static_cast<double>(cut));
}

// One pixel for each step along the longer axis. The shorter one advances in fixed point from the
// line's own start, so a part of the line has the same pixels as the whole.
void paintHairline(FrameBuffer& picture, const PixelRect& clip, double x1, double y1, double x2, double y2,
                   const Ink& ink)
{
    // From here on x means the longer axis and y the other one, whatever the line's direction;
    // pixel and the clip's limits turn them back.
    const bool steep = std::fabs(y2 - y1) > std::fabs(x2 - x1);
    if (steep) {
        std::swap(x1, y1);
        std::swap(x2, y2);
    }
    // The swap makes the steps run upwards. It is remembered because dashes and continued lines
    // count from the end where the line began.
    const bool backwards = x1 > x2;
    if (backwards) {
        std::swap(x1, x2);
        std::swap(y1, y2);
    }

    // Dashes of a line that hardly leans would be sharp and blurred in turn.
    if (ink.isSmooth && !ink.isOfCurve && std::fabs(y2 - y1) < leastLean)
        y1 = y2 = (y1 + y2) / 2;

    constexpr double one = 4294967296.0; // 32 bits behind the point
    const std::int64_t first = whole(x1), last = whole(x2);
    const double slope = x2 > x1 ? (y2 - y1) / (x2 - x1) : 0;
    const auto step = static_cast<std::int64_t>(slope * one);
    const double middle = static_cast<double>(first) + 0.5;
    // The height at the centre of the first pixel: a line from 2, 3 with slope 0.5 has 3.25 there.
    // Heights must stay below 2^31 in size to fit with their 32 bits of fraction.
    const std::int64_t start = whole((y1 + (middle - x1) * slope) * one);

    const int along1 = steep ? clip.y1 : clip.x1, along2 = steep ? clip.y2 : clip.x2;
    const int across1 = steep ? clip.x1 : clip.y1, across2 = steep ? clip.x2 : clip.y2;
    // The clip limits the steps only; start and step still come from the whole line, so a clipped
    // repaint meets the same pixels.
    auto from = std::max<std::int64_t>(first, along1), to = std::min<std::int64_t>(last, along2);
    constexpr std::int64_t many = 32; // to look at fewer pixels takes less time than to divide
    if (step != 0 && to - from >= many) {
        // Only the steps whose row lies in the clip, or the one beside that smooth lines cover in part; one
        // more on each side for rounding.
        const int beside = ink.isSmooth ? 1 : 0;
        const auto stepAt = [&](int across) {
            // Solves start + n * step for the step n at which the line reaches a row.
            return (static_cast<double>(across) * one - static_cast<double>(start)) /
                   static_cast<double>(step);
        };
        const double atLow = stepAt(across1 - beside), atHigh = stepAt(across2 + 1 + beside);
        // A falling line reaches the high side first, hence the minimum and maximum.
        const double low = std::min(atLow, atHigh) - 1, high = std::max(atLow, atHigh) + 1;
        if (low > static_cast<double>(to - first) || high < static_cast<double>(from - first))
            return;
        // Limited before the cast, as a nearly level line can give step numbers far beyond the
        // picture.
        from = std::max(from, first + static_cast<std::int64_t>(std::max(low, 0.0)));
        to = std::min(to, first + static_cast<std::int64_t>(std::min(high, 4e9)));
    }

    // The pixels at its ends don't lie beyond them. Half of all jumps there would be guessed wrong.
    const auto choose = [](bool takesFirst, std::int64_t a, std::int64_t b) {
        return b + (a - b) * takesFirst;
    };
    // If the line ends before the centre of its last pixel, the height there would lie beyond the
    // line, so that of the end itself is taken; the beginning is treated alike. A line from 2.8
    // uses its own height, not that at 2.5. Within a single pixel the beginning falls back on the
    // choice made for the end.
    const std::int64_t atEnd = choose(x2 < static_cast<double>(last) + 0.5, whole(y2 * one),
                                      start + (last - first) * step),
                       atStart = choose(x1 > middle, whole(y1 * one), first == last ? atEnd : start);
    const auto forEachStep = [&](const auto& paint) {
        // Multiplies up to the first visible step, so y is the same as if all the steps before had
        // been taken.
        for (auto x = from, y = start + (from - first) * step; x <= to; ++x, y += step)
            paint(x, x == first ? atStart : x == last ? atEnd : y);
    };
    std::uint32_t* const lowest = picture.row(0);
    const std::ptrdiff_t up = -picture.width(), alongStep = steep ? up : 1, acrossStep = steep ? 1 : up;
    const auto pixel = [=](std::int64_t x, std::int64_t across) -> std::uint32_t& {
        return lowest[x * alongStep + across * acrossStep];
    };
    const auto isLeftOut = [&](std::int64_t x) {
        // Counted from the end where the line began, and from the length already passed, so the
        // pattern runs on over several lines.
        return ink.dashes && !isDrawn(ink.dashes, ink.passed + (backwards ? last - x : x - first));
    };
    // Lines along the axes stay sharp; others share each step between the two pixels that they pass.
    if (ink.isSmooth && (step != 0 || ink.isOfCurve)) {
        constexpr std::int64_t half = std::int64_t{1} << 31;
        // Tests just the shorter axis, since from and to have already limited the longer one. The
        // two pixels are tested apart, as one may lie in the clip without the other.
        const auto blend = [&](std::int64_t x, std::int64_t across, std::int64_t covered) {
            if (across >= across1 && across <= across2)
                lay(pixel(x, across), ink, static_cast<int>(covered * ink.alpha / 255));
        };
        // A continued line leaves out the pixel where it began, which is the last one after a
        // swap. Otherwise first - 1 is taken, which no step reaches.
        const std::int64_t left = !ink.isContinued ? first - 1
                                  : backwards      ? last
                                                   : first; // out, lest it shines double
        forEachStep([&](std::int64_t x, std::int64_t y) {
            if (x == left || isLeftOut(x))
                return;
            // Measured between pixel centres: at a height of 5.75 the lower pixel is 5 and the
            // upper one gets 64, which leaves 191 for row 5.
            const std::int64_t below = (y - half) >> 32,
                               covered = (y - half) >> 24 & 0xFF; // of the upper one
            blend(x, below, 255 - covered);
            blend(x, below + 1, covered);
        });
        return;
    }
    forEachStep([&](std::int64_t x, std::int64_t y) {
        // The shift rounds down below 0 too, so a height just under row 0 isn't taken for row 0.
        const std::int64_t across = y >> 32;
        if (across >= across1 && across <= across2 && !isLeftOut(x))
            lay(pixel(x, across), ink, ink.alpha);
    });
}

} // namespace

// Clips along the row only: y must already be a row within the clip. A run that lies outside ends
// up with x1 above x2 and paints nothing.
void paintSpan(FrameBuffer& picture, const PixelRect& clip, int x1, int x2, int y, const Ink& ink)
{
    x1 = std::max(x1, clip.x1);
    x2 = std::min(x2, clip.x2);
    auto* row = picture.row(y);
    for (int x = x1; x <= x2; ++x)
        lay(row[x], ink, ink.alpha);
}

void FrameBuffer::resize(int width, int height)
{
    // At least one pixel each way, so that row 0 exists even for a window without a size.
    m_width = std::max(width, 1);
    m_height = std::max(height, 1);
    const std::vector<std::uint32_t> line(static_cast<std::size_t>(m_width), 0xFF000000);
    m_pixels.clear();
    m_pixels.reserve(line.size() * static_cast<std::size_t>(m_height));
    for (int y = 0; y < m_height; ++y) // copies are several times as fast as filling all
        m_pixels.insert(m_pixels.end(), line.begin(), line.end());
}

// The area must lie within the picture, as nothing is clipped here. The first row is filled and
// then serves as the pattern for the others.
void FrameBuffer::fill(const PixelRect& area, std::uint32_t colour)
{
    if (area.y1 > area.y2)
        return;
    const std::uint32_t* const first = row(area.y1) + area.x1;
    std::fill_n(row(area.y1) + area.x1, area.width(), 0xFF000000 | colour);
    for (int y = area.y1 + 1; y <= area.y2; ++y)
        std::copy_n(first, area.width(), row(y) + area.x1);
}

// The area has the same place in both pictures and must lie within each.
void FrameBuffer::copy(const FrameBuffer& from, const PixelRect& area)
{
    for (int y = area.y1; y <= area.y2; ++y)
        std::copy_n(from.row(y) + area.x1, area.width(), row(y) + area.x1);
}

// Rows follow one another from y1 upwards without gaps, the layout that restoreOutside expects.
std::vector<std::uint32_t> FrameBuffer::part(const PixelRect& area) const
{
    std::vector<std::uint32_t> pixels;
    pixels.reserve(static_cast<std::size_t>(area.width()) * static_cast<std::size_t>(area.height()));
    for (int y = area.y1; y <= area.y2; ++y)
        pixels.insert(pixels.end(), row(y) + area.x1, row(y) + area.x2 + 1);
    return pixels;
}

void paintLine(FrameBuffer& picture, const PixelRect& clip, double x1, double y1, double x2, double y2,
               const Ink& ink)
{
    if (ink.width > 1)
        paintStroke(picture, clip, {x1, y1, x2, y2}, ink);
    else
        paintHairline(picture, clip, x1, y1, x2, y2, ink);
}

void paintDot(FrameBuffer& picture, const PixelRect& clip, double x, double y, const Ink& ink)
{
    // A dot of size 3 at x = 10.3 takes the columns 9 to 11, one of size 2 takes 10 and 11.
    const int size = std::max(static_cast<int>(std::lround(ink.width)), 1);
    // Clamped first because a double beyond the range of int can't be converted.
    const int left = static_cast<int>(std::floor(std::clamp(x, -1e9, 1e9))) - (size - 1) / 2;
    const int low = static_cast<int>(std::floor(std::clamp(y, -1e9, 1e9))) - (size - 1) / 2;
    for (int row = std::max(low, clip.y1); row <= std::min(low + size - 1, clip.y2); ++row)
        paintSpan(picture, clip, left, left + size - 1, row, ink);
}

void paintPolygon(FrameBuffer& picture, const PixelRect& clip, const std::vector<double>& xy,
                  const std::vector<int>& loopCounts, const Ink& ink)
{
    forEachSpan(clip, xy, loopCounts,
                [&](int x1, int x2, int y) { paintSpan(picture, clip, x1, x2, y, ink); });
}

void paintShadedTriangle(FrameBuffer& picture, const PixelRect& clip, const double (&xy)[6],
                         const std::uint32_t (&colours)[3], int alpha)
{
    const double ax = xy[2] - xy[0], ay = xy[3] - xy[1], bx = xy[4] - xy[0], by = xy[5] - xy[1];
    // Twice the area, with a sign for the direction of the corners. The weights are divided by it,
    // so both directions give the same colours; corners on one line give 0 and no triangle.
    const double area = ax * by - ay * bx;
    if (area == 0)
        return;
    const auto colourAt = [&](int x, int y) {
        const double px = x + 0.5 - xy[0], py = y + 0.5 - xy[1];
        // A painted pixel's centre may lie a little outside the triangle. Clamping keeps the
        // weights of all three corners from 0 to 1 with the sum 1, so no channel runs over into
        // the next.
        const double second = std::clamp((px * by - py * bx) / area, 0.0, 1.0);
        const double third = std::clamp((ax * py - ay * px) / area, 0.0, 1 - second);
        std::uint32_t colour = 0;
        for (const int shift : {0, 8, 16}) {
            const auto part = [&](int corner) {
                return static_cast<double>(colours[corner] >> shift & 0xFF);
            };
            const double mixed = part(0) * (1 - second - third) + part(1) * second + part(2) * third;
            colour |= static_cast<std::uint32_t>(mixed + 0.5) << shift;
        }
        return colour;
    };
    forEachSpan(clip, {xy, xy + 6}, {3}, [&](int x1, int x2, int y) {
        // Clipped before colourAt, which would otherwise reckon colours for pixels that aren't
        // shown.
        for (int x = std::max(x1, clip.x1); x <= std::min(x2, clip.x2); ++x)
            paintSpan(picture, clip, x, x, y, {colourAt(x, y), alpha});
    });
}

// Dashes leave out slanting stripes, so that marked text shows between them.
void paintMask(FrameBuffer& picture, const PixelRect& clip, const Mask& mask, int x, int y, const Ink& ink)
{
    x += mask.x;
    y += mask.y;
    const int left = std::max(clip.x1, x), right = std::min(clip.x2, x + mask.width - 1);
    const int top = std::min(clip.y2, y + mask.height - 1);
    for (int line = std::max(clip.y1, y); line <= top; ++line) {
        std::uint32_t* const row = picture.row(line);
        // Moved back by x so that the column of the picture can serve as index; only columns from
        // left to right may be read through it.
        const std::uint8_t* const covered =
            mask.covered.data() + static_cast<std::ptrdiff_t>(line - y) * mask.width - x;
        for (int column = left; column <= right; ++column) {
            if (covered[column] == 0 || (ink.dashes && !isDrawn(ink.dashes, column + line)))
                continue;
            // Coverage and alpha multiply: 128 of each gives 64.
            lay(row[column], ink, covered[column] * ink.alpha / 255);
        }
    }
}

// Keeps what was painted inside the loops and brings back the rest. The pixels before must come
// from the same part, taken before the painting. They serve as the place where both are put
// together, so afterwards they hold the result and no longer the old picture.
void restoreOutside(FrameBuffer& picture, const PixelRect& part, std::vector<std::uint32_t>& before,
                    const std::vector<double>& xy, const std::vector<int>& loopCounts)
{
    const auto rowBefore = [&](int y) { return before.begin() + std::ptrdiff_t{y - part.y1} * part.width(); };
    forEachSpan(part, xy, loopCounts, [&](int x1, int x2, int y) {
        // Spans may reach beyond the part, where the saved pixels have no place for them.
        x1 = std::max(x1, part.x1);
        x2 = std::min(x2, part.x2);
        if (x1 <= x2)
            std::copy(picture.row(y) + x1, picture.row(y) + x2 + 1, rowBefore(y) + (x1 - part.x1));
    });
    // Runs after all spans have been saved, or it would overwrite painted pixels that are to stay.
    for (int y = part.y1; y <= part.y2; ++y)
        std::copy_n(rowBefore(y), part.width(), picture.row(y) + part.x1);
}

} // namespace zr
