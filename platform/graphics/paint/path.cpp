/*
 * Turns curves into pixel points and paints chains of points as hairlines, wide strokes or dashes.
 * paintPath first splits off dashes that are measured as lengths and calls itself for each with a
 * solid ink; the rest goes to paintStroke if wider than a pixel, or else piece by piece to
 * paintLine. paintVector sends a single line straight to paintLine unless its dashes are measured.
 */
#include "graphics/paint/path.h"

#include "graphics/raster/clip.h"
#include "graphics/raster/dashes.h"

#include <algorithm>
#include <cmath>

namespace zr
{

std::vector<double> curvePoints(const CurveRecord& curve, const Affine& toPixels)
{
    // The larger stretch of the two axes: a map that stretches x by 10 and y by 2 asks for points
    // at scale 10.
    const double scale = std::max(std::hypot(toPixels.xx, toPixels.yx), std::hypot(toPixels.xy, toPixels.yy));
    std::vector<double> xy = curve.points(scale);
    for (std::size_t i = 0; i + 1 < xy.size(); i += 2) {
        const double x = xy[i], y = xy[i + 1];
        xy[i] = toPixels.atX(x, y);
        xy[i + 1] = toPixels.atY(x, y);
    }
    return xy;
}

std::vector<double> dashLengths(const Ink& ink, const ViewportState& viewport)
{
    constexpr double shortestPeriod = 2; // pixels
    std::vector<double> lengths;
    double period = 0;
    // The line type wins over the dashes. Those are a list that ends with 0, and every second run
    // turns negative: 6, 3, 0 at a dashScale of 2 becomes 12, -6.
    if (ink.lineType)
        for (const double length : *ink.lineType)
            lengths.push_back(length * viewport.scaleX());
    else if (ink.dashes)
        for (const int* run = ink.dashes; *run; ++run)
            lengths.push_back(((run - ink.dashes) % 2 ? -*run : *run) * viewport.dashScale);
    for (const double length : lengths)
        period += std::fabs(length);
    // Negated so that a NaN period fails too. Without lengths, paintPath draws the line solid.
    if (!(period >= shortestPeriod) || !std::isfinite(period))
        lengths.clear();
    return lengths;
}

// Hairlines count the pixels of their dashes while they are drawn.
static bool hasMeasuredDashes(const Ink& ink, const ViewportState& viewport)
{
    return ink.lineType || (ink.dashes && (ink.width > 1 || viewport.dashScale != 1));
}

// A piece along an axis, from the point `i` on, that goes on with a slight turn.
static bool isOfCurve(const std::vector<double>& xy, std::size_t i)
{
    constexpr double least = 1e-6, slight = 0.4; // sine
    const double dx = xy[i + 2] - xy[i], dy = xy[i + 3] - xy[i + 1];
    if (std::min(std::fabs(dx), std::fabs(dy)) >= leastLean)
        return false;
    const auto turnsTo = [&](std::size_t j) {
        const double nextX = xy[j + 2] - xy[j], nextY = xy[j + 3] - xy[j + 1];
        const double across = dx * nextY - dy * nextX;
        const double lengths = (dx * dx + dy * dy) * (nextX * nextX + nextY * nextY);
        // The squared cross product is the squared sine times both squared lengths, so the limits
        // are squared too. A straight continuation has sine 0 and a right angle no positive dot
        // product, so neither counts.
        const double sine = across * across; // squared, as the lengths: roots take long
        return dx * nextX + dy * nextY > 0 && sine > least * least * lengths &&
               sine < slight * slight * lengths;
    };
    return (i > 1 && turnsTo(i - 2)) || (i + 5 < xy.size() && turnsTo(i + 2));
}

void paintPath(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport,
               const std::vector<double>& xy, const Ink& ink)
{
    if (hasMeasuredDashes(ink, viewport)) {
        // Has neither kind of dashes, so the calls below don't come back into this branch.
        Ink solid = ink;
        solid.lineType = nullptr;
        solid.dashes = nullptr;
        const auto lengths = dashLengths(ink, viewport);
        if (lengths.empty())
            return paintPath(picture, clip, viewport, xy, solid);
        if (ink.dashes)
            solid.ends = LineEnd::Butt; // round ones would fill the gaps
        return forEachDash(
            xy, lengths, viewport.bounds, 64 + ink.width,
            [&](const std::vector<double>& dash) { paintPath(picture, clip, viewport, dash, solid); });
    }
    if (ink.width > 1)
        return paintStroke(picture, clip, xy, ink);
    Ink own = ink;
    for (std::size_t i = 0; i + 3 < xy.size(); i += 2) {
        double x1 = xy[i], y1 = xy[i + 1], x2 = xy[i + 2], y2 = xy[i + 3];
        // Taken before the cut, so that the dash count moves on by the whole piece even where it
        // lies outside. The longer axis counts: from 0, 0 to 10, 4 it is 10 pixels.
        const double steps = std::max(std::fabs(x2 - x1), std::fabs(y2 - y1));
        if (cutToWindow(viewport.bounds, 1, x1, y1, x2, y2)) {
            own.isOfCurve = ink.isSmooth && isOfCurve(xy, i);
            paintLine(picture, clip, x1, y1, x2, y2, own);
        }
        own.isContinued = true;
        if (own.dashes)
            own.passed += std::lround(std::min(steps, 1e9));
    }
}

void paintVector(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport, double x1,
                 double y1, double x2, double y2, const Ink& ink)
{
    if (hasMeasuredDashes(ink, viewport))
        return paintPath(picture, clip, viewport, {x1, y1, x2, y2}, ink);
    if (cutToWindow(viewport.bounds, ink.width, x1, y1, x2, y2))
        paintLine(picture, clip, x1, y1, x2, y2, ink);
}

} // namespace zr
