/*
 * Turns the pieces of a glyph into polylines and measures a run of text as a box in two ways.
 * Glyph::loops carries a current point from piece to piece and splits curves into the edges that
 * edgesFor counts. Both box functions work in units of the em and multiply by size.em() once at
 * the end. The widths that textBox writes hold neither em nor tracking, so inkBox can take them in
 * place of the glyphs' advances and apply the tracking itself.
 */
#include <algorithm>
#include <cmath>

#include "fonts/text_measure.h"
#include "fonts/ZrFontHandle.h"
#include "geometry/corners.h"

namespace zr
{

namespace
{

// Edges that stay within the tolerance: the distance of curve and chord goes with the square of their number.
int edgesFor(double bend, double tolerance)
{
    constexpr int most = 64;
    // With n edges the distance is bend / (n * n), so a bend of 1 and a tolerance of 0.01 take 10
    // edges. Above a ratio of 4096 the limit of 64 wins and the tolerance is no longer kept.
    return std::clamp(static_cast<int>(std::ceil(std::sqrt(bend / tolerance))), 1, most);
}

} // namespace

std::vector<std::vector<ZrGePoint2d>> Glyph::loops(double tolerance) const
{
    std::vector<std::vector<ZrGePoint2d>> loops;
    ZrGePoint2d from;
    for (const Piece& piece : pieces) {
        const ZrGePoint2d a{piece.x[0], piece.y[0]}, b{piece.x[1], piece.y[1]}, c{piece.x[2], piece.y[2]};
        if (piece.kind == Piece::Start) {
            loops.emplace_back();
            loops.back().push_back(from = a);
            continue;
        }
        // A Start has to come first, since all other pieces add to the last loop.
        auto& loop = loops.back();
        if (piece.kind == Piece::Line)
            loop.push_back(from = a);
        else if (piece.kind == Piece::Quadratic) {
            // A quadratic is furthest from its chord by a quarter of this second difference:
            // (0,0), (1,2), (2,0) give (0,-4) and a bend of 1.
            const int edges =
                edgesFor(std::hypot(from.x - 2 * a.x + b.x, from.y - 2 * a.y + b.y) / 4, tolerance);
            // Starts at 1 because the loop already holds the beginning; the last t is exactly 1,
            // so the curve ends on b without rounding.
            for (int i = 1; i <= edges; ++i) {
                const double t = static_cast<double>(i) / edges, s = 1 - t;
                loop.push_back({s * s * from.x + 2 * s * t * a.x + t * t * b.x,
                                s * s * from.y + 2 * s * t * a.y + t * t * b.y});
            }
            from = b;
        } else {
            const double bend = std::max(std::hypot(from.x - 2 * a.x + b.x, from.y - 2 * a.y + b.y),
                                         std::hypot(a.x - 2 * b.x + c.x, a.y - 2 * b.y + c.y));
            // For a cubic the larger of its two second differences, times 3/4, is an upper bound.
            const int edges = edgesFor(bend * 0.75, tolerance);
            for (int i = 1; i <= edges; ++i) {
                const double t = static_cast<double>(i) / edges, s = 1 - t;
                const double w[4] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
                loop.push_back({w[0] * from.x + w[1] * a.x + w[2] * b.x + w[3] * c.x,
                                w[0] * from.y + w[1] * a.y + w[2] * b.y + w[3] * c.y});
            }
            from = c;
        }
    }
    return loops;
}

void textBox(const ZrFontHandle& font, const wchar_t* text, int count, const TextSize& size,
             double (&box)[4][3], float* widths)
{
    double length = 0;
    for (int i = 0; i < count; ++i) {
        const double advance = font.glyph(static_cast<char32_t>(text[i])).advance;
        length += advance;
        if (widths)
            widths[i] = static_cast<float>(advance);
    }
    const double em = size.em();
    setCorners(box, 0, -font.descent() * em, length * size.tracking * em, font.ascent() * em);
}

void inkBox(const ZrFontHandle& font, const wchar_t* text, int count, const TextSize& size,
            bool ignoresBlanks, double (&box)[4][3], const float* widths)
{
    double left = INFINITY, low = INFINITY, right = -INFINITY, high = -INFINITY, at = 0;
    for (int i = 0; i < count; ++i) {
        const Glyph& glyph = font.glyph(static_cast<char32_t>(text[i]));
        const double advance = (widths ? widths[i] : glyph.advance) * size.tracking;
        if (!glyph.pieces.empty()) {
            left = std::min(left, at + glyph.left);
            right = std::max(right, at + glyph.right);
            low = std::min(low, glyph.low);
            high = std::max(high, glyph.high);
        } else if (!ignoresBlanks) {
            left = std::min(left, at);
            right = std::max(right, at + advance);
            low = std::min(low, 0.0);
            high = std::max(high, 0.0);
        }
        at += advance;
    }
    const double em = size.em();
    // Still true when no glyph counted, as with empty text, and keeps the infinities out of the
    // box.
    if (left > right)
        return setCorners(box, 0, 0, 0, 0);
    setCorners(box, left * em, low * em, right * em, high * em);
}

} // namespace zr
