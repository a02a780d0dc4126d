/*
 * Paints an area by mapping its loops to pixels and then choosing pattern lines, a gradient or a
 * plain fill, in that order of preference. For a pattern each family of parallel lines is handled
 * in its own coordinates, where the lines stand on whole x and run along y, so that crossing it
 * with the loops is counting. Lines and tints leave through callbacks, so the same geometry serves
 * the screen and a printed page. The loops from cutsFrom on are cuts, and each way of painting
 * passes that index on.
 */
#include "graphics/paint/area.h"

#include "geometry/hatching.h"
#include "graphics/paint/path.h"
#include "graphics/raster/clip.h"
#include "graphics/raster/spans.h"

#include <algorithm>
#include <cmath>

namespace zr
{

namespace
{

constexpr double closestLines = 2;   // pixels
constexpr double shortestDashes = 1; // pixels of a whole period
constexpr double onLine = 1e-3;      // of the way to the next one: corners stand on units of the picture

// Begins turned inside out, so the first value sets both ends. Without any value low stays above
// high, and no line is found in it.
struct Range {
    double low = HUGE_VAL, high = -HUGE_VAL;

    void add(double value)
    {
        low = std::min(low, value);
        high = std::max(high, value);
    }
};

// Where the edges cross lines with whole numbers, within the range.
std::vector<LineCrossing> crossingsOf(const Loops& loops, const Range& lines)
{
    std::vector<LineCrossing> crossings;
    std::size_t begin = 0;
    for (std::size_t loop = 0; loop < loops.counts.size(); ++loop) {
        const auto count = static_cast<std::size_t>(loops.counts[loop]);
        for (std::size_t i = 0; i < count; ++i) {
            const double* p = &loops.xy[begin + 2 * i];
            const double* q = &loops.xy[begin + 2 * ((i + 1) % count)];
            if (p[0] > q[0])
                std::swap(p, q);
            const double from = numberAt(p[0], onLine), to = numberAt(q[0], onLine);
            const double first = std::ceil(std::max(from, lines.low)),
                         end = std::ceil(std::min(to, std::floor(lines.high) + 1));
            const double slope = (q[1] - p[1]) / (to - from);
            for (double line = first; canCount(first, end) && line < end; ++line)
                crossings.push_back({static_cast<std::int64_t>(line), p[1] + (line - from) * slope,
                                     static_cast<int>(loop) >= loops.cutsFrom});
        }
        begin += 2 * count;
    }
    return crossings;
}

void drawFamily(const PatternLines& lines, const Loops& loops, int mostLines, const Affine& toPixels,
                const PixelRect& clip, const LineTaker& take, const std::function<void(double)>& tint)
{
    const Affine place = toPixels.after(lines.place);
    const double unit = std::hypot(place.xy, place.yy); // pixels along the line for one of its units
    // The area of the cell between two lines, divided by its side along them, is their distance at
    // right angles. Written as a negated comparison below, the test also refuses NaN.
    const double spacing = std::fabs(place.area()) / unit;
    if (!place.isFinite() || !(spacing > 0))
        return;
    const DashPattern dashes(lines.dashes);
    const bool isSolid = !(dashes.period * unit >= shortestDashes);
    const auto dots = static_cast<double>(std::ranges::count(lines.dashes, 0)); // each as large as a pixel
    // The part of a period that has ink; a dot counts as one pixel. With 4 of 8 units drawn, one
    // dot and 2 pixels to the unit it is (4 + 0.5) / 8 = 0.5625.
    const double share = dashes.period > 0 ? (dashes.drawn + dots / unit) / dashes.period : 1;

    const Loops own = loops.mapped(place.inverse());
    Range all, seen;
    for (std::size_t i = 0; i < own.xy.size(); i += 2)
        all.add(own.xy[i]);
    // Measured on the whole area and not on the clip, so that parts painted one by one agree on
    // lines or tint. A line counts as one pixel wide: solid ones 1.6 pixels apart give 1 / 1.6 =
    // 0.625, and closer than one pixel gives 1.
    if (spacing < closestLines || all.high - all.low > mostLines)
        return tint(std::min(1.0, share / spacing));

    const Affine back = place.inverse();
    // Two pixels more on each side; x2 and y2 belong to the clip, hence 3. The map is affine, so
    // its extremes lie at the corners.
    for (const int x : {clip.x1 - 2, clip.x2 + 3})
        for (const int y : {clip.y1 - 2, clip.y2 + 3})
            seen.add(back.atX(x, y));
    const auto draw = [&](double line, double from, double to) {
        take(place.atX(line, from), place.atY(line, from), place.atX(line, to), place.atY(line, to));
    };

    std::vector<LineCrossing> crossings = crossingsOf(own, seen);
    forEachStretch(crossings, [&](std::int64_t line, double from, double to) {
        const auto k = static_cast<double>(line);
        if (isSolid) {
            draw(k, from, to);
            return;
        }
        double enter = 0, leave = 1;
        if (!cutToRectangle(clip, 2, place.atX(k, from), place.atY(k, from), place.atX(k, to),
                            place.atY(k, to), enter, leave))
            return;
        const double length = to - from;
        // The whole stretch is passed along with its visible part. From 10 to 50 with enter 0.25
        // and leave 0.5, the visible part is 20 to 30.
        dashes.cut(from, to, from + enter * length, from + leave * length,
                   [&](double start, double end) { draw(k, start, end); });
    });
}

} // namespace

Affine pixelsOf(const ViewportState& viewport)
{
    return {viewport.scaleX(), 0, viewport.pixelX(0), 0, viewport.scaleY(), viewport.pixelY(0)};
}

// The tint may be called once for each family, so an area can get both lines and tints.
void forEachPatternLine(const AreaRecord& area, const Affine& toPixels, const PixelRect& clip,
                        const LineTaker& take, const std::function<void(double)>& tint)
{
    const Loops loops = area.loops.mapped(toPixels);
    for (const PatternLines& lines : area.pattern)
        drawFamily(lines, loops, area.mostLines, toPixels, clip, take, tint);
}

// Round ends of wide lines would fill the gaps. Only where lines run in several directions corners need them.
Ink inkOfDashes(const AreaRecord& area, const Ink& ink)
{
    constexpr double straight = 1e-6; // sine
    const auto isDashed = [](const PatternLines& lines) { return !lines.dashes.empty(); };
    // The cross product of both directions along the lines, compared with the sine; opposite
    // directions count as parallel too. The pattern must not be empty, which the callers check
    // first.
    const auto isParallel = [&first = area.pattern.front().place](const PatternLines& lines) {
        const Affine& own = lines.place;
        return std::fabs(own.xy * first.yy - own.yy * first.xy) <=
               straight * std::hypot(own.xy, own.yy) * std::hypot(first.xy, first.yy);
    };
    Ink dashes = ink;
    if (ink.ends == LineEnd::Round && std::ranges::any_of(area.pattern, isDashed) &&
        std::ranges::all_of(area.pattern, isParallel))
        dashes.ends = LineEnd::Butt;
    return dashes;
}

bool hasPatternLines(const AreaRecord& area)
{
    return std::ranges::any_of(area.pattern, [&](const PatternLines& lines) {
        const Loops own = area.loops.mapped(lines.place.inverse());
        Range all;
        for (std::size_t i = 0; i < own.xy.size(); i += 2)
            all.add(own.xy[i]);
        return std::ceil(all.low) <= all.high;
    });
}

// 1 from one side to the other, 2 from the middle to both sides, 4 round a bright centre, 5 round the middle
// of an edge, 6 under an arch; 3, 7, 8 and 9 are 2, 4, 5 and 6 with the colours the other way round.
std::uint32_t gradientColour(const AreaRecord& area, double u, double v)
{
    constexpr int otherWay[] = {0, 0, 0, 2, 0, 0, 0, 4, 5, 6};
    // Number 7 becomes shape 4 with its place turned round. Numbers without a shape of their own
    // run from side to side like 1.
    const int inverse = area.gradient >= 0 && area.gradient <= 9 ? otherWay[area.gradient] : 0;
    double place = u;
    switch (inverse ? inverse : area.gradient) {
    case 2: place = 1 - std::fabs(2 * u - 1); break;
    case 4: place = 1 - std::hypot(u - 0.5, v - 0.5) * std::sqrt(2.0); break;
    case 5: place = 1 - std::hypot(u - 0.5, v) / std::hypot(0.5, 1.0); break;
    case 6: place = 1 - std::fabs(v - (1 - (2 * u - 1) * (2 * u - 1)) / 2); break;
    default: break;
    }
    place = std::clamp(inverse ? 1 - place : place, 0.0, 1.0);
    // Needs at least one colour. With three, place 0.75 gives 1.5: halfway from the second to the
    // third. At place 1 both indices stay on the last colour.
    const double along = place * static_cast<double>(area.colours.size() - 1);
    const auto first = std::min(static_cast<std::size_t>(along), area.colours.size() - 1);
    const auto second = std::min(first + 1, area.colours.size() - 1);
    return mix(area.colours[first], area.colours[second],
               static_cast<int>((along - static_cast<double>(first)) * 255 + 0.5)) &
           0xFFFFFF;
}

void paintArea(FrameBuffer& picture, const PixelRect& clip, const AreaRecord& area, const Affine& toPixels,
               const ViewportState& viewport, const Ink& ink)
{
    const Loops loops = area.loops.mapped(toPixels);
    const auto fill = [&](const Ink& with) {
        forEachSpan(
            clip, loops.xy, loops.counts,
            [&](int x1, int x2, int y) { paintSpan(picture, clip, x1, x2, y, with); }, loops.cutsFrom);
    };
    if (!area.pattern.empty()) {
        const Ink dashes = inkOfDashes(area, ink);
        forEachPatternLine(
            area, toPixels, clip,
            [&](double x1, double y1, double x2, double y2) {
                // Equal ends pass through the same sums, so the exact comparison holds. With flat
                // ends a dot would have no extent.
                const bool isDot = x1 == x2 && y1 == y2;
                paintVector(picture, clip, viewport, x1, y1, x2, y2, isDot ? ink : dashes);
            },
            [&](double strength) {
                Ink tint = ink;
                tint.alpha = static_cast<int>(ink.alpha * strength + 0.5);
                fill(tint);
            });
        return;
    }
    // A map without area can't be inverted, so there is no way back from a pixel to the gradient.
    if (area.colours.empty() || toPixels.area() == 0)
        return fill(ink);
    const Affine back = area.toGradient.after(toPixels.inverse());
    forEachSpan(
        clip, loops.xy, loops.counts,
        [&](int x1, int x2, int y) {
            auto* row = picture.row(y);
            for (int x = std::max(x1, clip.x1); x <= std::min(x2, clip.x2); ++x) {
                // The colour is taken at the middle of the pixel.
                const auto colour =
                    gradientColour(area, back.atX(x + 0.5, y + 0.5), back.atY(x + 0.5, y + 0.5));
                row[x] = mix(row[x], colour, ink.alpha);
            }
        },
        loops.cutsFrom);
}

} // namespace zr
