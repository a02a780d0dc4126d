/*
 * Filters drawing calls on their way to another page: what lies outside a rectangle of pixels is
 * dropped or cut, and the rest goes on to m_page. Lines are cut to stretches, closed loops to
 * smaller loops, images to the block of their pixels that may show, while texts and arcs are
 * tested by a box round them. pen has to come before the strokes it is for, since its width widens
 * the tested area and its dashes forbid cutting. beginClip and endClip must pair: a clip that is
 * cut to nothing is merely counted, and until that count is zero again no drawing goes on.
 */
#include "graphics/paint/page_window.h"

#include "fonts/stroke_font.h"
#include "graphics/raster/clip.h"

#include <algorithm>
#include <cmath>

namespace zr
{

// Boxes that merely touch count as meeting. A box of no points, as boxOf leaves it with low above
// high, meets nothing.
bool PageWindow::Box::meets(const Box& other) const
{
    return low[0] <= other.high[0] && other.low[0] <= high[0] && low[1] <= other.high[1] &&
           other.low[1] <= high[1];
}

// A box of no points lies in any other, so withCut hands an empty set of loops straight on and its
// callers have to look at counts themselves.
bool PageWindow::Box::contains(const Box& other) const
{
    return low[0] <= other.low[0] && other.high[0] <= high[0] && low[1] <= other.low[1] &&
           other.high[1] <= high[1];
}

// PixelRect names its last column and row, so one is added to reach their far edge: columns 0 to
// 99 become a window from 0 to 100.
PageWindow::PageWindow(VrelPageSink& page, const PixelRect& seen)
    : m_page(page), m_window{{double(seen.x1), double(seen.y1)}, {double(seen.x2 + 1), double(seen.y2 + 1)}},
      m_pixels(seen)
{
}

PageWindow::Box PageWindow::boxOf(const std::vector<double>& xy)
{
    Box box{{HUGE_VAL, HUGE_VAL}, {-HUGE_VAL, -HUGE_VAL}};
    for (std::size_t i = 0; i < xy.size(); ++i) {
        box.low[i % 2] = std::min(box.low[i % 2], xy[i]);
        box.high[i % 2] = std::max(box.high[i % 2], xy[i]);
    }
    return box;
}

// Letters reach over their line, and below it.
PageWindow::Box PageWindow::boxOf(const Text& text)
{
    std::vector<double> corners;
    for (const double along : {0.0, 1.0})
        for (const double up : {-1.0, 2.0})
            for (const int axis : {0, 1})
                corners.push_back(text.start[axis] + along * text.along[axis] + up * text.up[axis]);
    return boxOf(corners);
}

PageWindow::Box PageWindow::boxOf(const PenText& text)
{
    Box box{{HUGE_VAL, HUGE_VAL}, {-HUGE_VAL, -HUGE_VAL}};
    double x = 0;
    for (const std::uint32_t code : text.letters) {
        const PenGlyph& letter = text.font.letter(code);
        for (const double along : {x + letter.low.x, x + letter.high.x})
            for (const double up : {letter.low.y, letter.high.y})
                for (const std::size_t axis : {0, 1}) {
                    const double at = text.start[axis] + along * text.along[axis] + up * text.up[axis];
                    box.low[axis] = std::min(box.low[axis], at);
                    box.high[axis] = std::max(box.high[axis], at);
                }
        // The next letter starts where this one's advance ends, so the box follows the same
        // tracking as the text.
        x += letter.advance.x * text.tracking;
    }
    return box;
}

PageWindow::Box PageWindow::within() const
{
    // A stroke whose middle lies outside may still show its edge. With a pen 3 wide the window
    // grows by 4 on each side.
    const double margin = m_penWidth + 1;
    return {{m_window.low[0] - margin, m_window.low[1] - margin},
            {m_window.high[0] + margin, m_window.high[1] + margin}};
}

void PageWindow::pen(const Pen& pen)
{
    m_penWidth = pen.width;
    // Runs that begin with zero are no dashes, so such a pen may be cut like a solid one.
    m_isDashed = pen.dashes && *pen.dashes;
    m_page.pen(pen);
}

void PageWindow::line(double x1, double y1, double x2, double y2)
{
    double from, to;
    if (m_unseenClips || !cutToRectangle(m_pixels, m_penWidth + 1, x1, y1, x2, y2, from, to))
        return;
    if (m_isDashed) // where its dashes lie is counted from its start
        return m_page.line(x1, y1, x2, y2);
    const double alongX = x2 - x1, alongY = y2 - y1;
    // from and to are parts of the way, 0 at the first end and 1 at the second. An uncut far end
    // is passed as it came, since x1 + 1 * (x2 - x1) may round to another number.
    m_page.line(x1 + from * alongX, y1 + from * alongY, to == 1 ? x2 : x1 + to * alongX,
                to == 1 ? y2 : y1 + to * alongY);
}

void PageWindow::polyline(const std::vector<double>& xy)
{
    const Box all = boxOf(xy), window = within();
    if (m_unseenClips || !window.meets(all))
        return;
    if (m_isDashed || window.contains(all))
        return m_page.polyline(xy);
    emitPieces(xy);
}

// Goes through the segments and joins those that follow without a gap into one polyline, so that
// its corners stay corners. A segment out of sight, or one cut at either end, closes the piece,
// and one polyline may leave as several.
void PageWindow::emitPieces(const std::vector<double>& xy)
{
    std::vector<double> piece;
    const auto end = [&] {
        if (!piece.empty())
            m_page.polyline(piece);
        piece.clear();
    };
    for (std::size_t i = 0; i + 3 < xy.size(); i += 2) {
        const double x = xy[i], y = xy[i + 1], alongX = xy[i + 2] - x, alongY = xy[i + 3] - y;
        double from, to;
        if (!cutToRectangle(m_pixels, m_penWidth + 1, x, y, xy[i + 2], xy[i + 3], from, to)) {
            end();
            continue;
        }
        // The line comes in from outside here, so it must not be joined to the piece before.
        if (from > 0)
            end();
        if (piece.empty())
            piece = {x + from * alongX, y + from * alongY};
        piece.insert(piece.end(), {x + to * alongX, y + to * alongY});
        if (to < 1)
            end();
    }
    end();
}

// Cuts a closed loop as Sutherland and Hodgman do, one side after the other, each working on what
// the last one left. The loop needs at least one point, because the walk starts at the last one to
// take in the closing edge.
std::vector<double> PageWindow::cut(std::vector<double> loop) const
{
    constexpr double margin = 1; // the new edges lie outside
    for (const std::size_t axis : {0, 1})
        for (const double side : {-1.0, 1.0}) {
            const double limit = side < 0 ? m_window.low[axis] - margin : m_window.high[axis] + margin;
            const auto beyond = [&](std::size_t i) { return (loop[i + axis] - limit) * side; };
            std::vector<double> left;
            for (std::size_t i = 0, before = loop.size() - 2; i < loop.size(); before = i, i += 2) {
                const double last = beyond(before), now = beyond(i);
                if ((last > 0) != (now > 0)) {
                    // Part of the edge up to the limit. With a limit of 101 on the high side, an
                    // edge from 91 to 121 gives -10 and 20, so part is 1/3 and the new corner lies
                    // at 91 + 30 / 3 = 101.
                    const double part = last / (last - now);
                    for (const std::size_t each : {0, 1})
                        left.push_back(loop[before + each] + part * (loop[i + each] - loop[before + each]));
                }
                if (now <= 0)
                    left.insert(left.end(), {loop[i], loop[i + 1]});
            }
            loop = std::move(left);
            if (loop.empty())
                return loop;
        }
    return loop;
}

// Calls use exactly once, even when nothing is left; beginClip relies on this to note each clip.
// Loops that vanish are left out of counts too, so that counts and xy keep in step.
template <class Use> void PageWindow::withCut(const Loops& loops, Use use) const
{
    if (within().contains(boxOf(loops.xy)))
        return use(loops);
    std::vector<double> all;
    std::vector<int> counts;
    auto from = loops.xy.begin();
    for (const int count : loops.counts) {
        const auto to = from + 2 * count;
        if (from != to)
            if (const std::vector<double> left = cut({from, to}); !left.empty()) {
                all.insert(all.end(), left.begin(), left.end());
                counts.push_back(static_cast<int>(left.size() / 2));
            }
        from = to;
    }
    use(Loops{all, counts});
}

void PageWindow::polygon(const Loops& loops, Rule rule)
{
    withCut(loops, [&](const Loops& left) {
        if (!left.counts.empty() && !m_unseenClips)
            m_page.polygon(left, rule);
    });
}

// An outline of nothing would limit nothing.
void PageWindow::beginClip(const Loops& loops)
{
    withCut(loops, [&](const Loops& left) {
        if (left.counts.empty() || m_unseenClips) {
            ++m_unseenClips;
            return;
        }
        m_clips.push_back(boxOf(left.xy));
        m_page.beginClip(left);
    });
}

void PageWindow::endClip()
{
    // Once a clip is unseen, those begun inside it are counted as well, so the unseen ones are the
    // innermost and end first. The page gets an endClip just for a beginClip it was given.
    if (m_unseenClips) {
        --m_unseenClips;
        return;
    }
    m_clips.pop_back();
    m_page.endClip();
}

void PageWindow::unseenText(const Text& text)
{
    if (isSeen(text))
        m_page.unseenText(text);
}

bool PageWindow::text(const Text& text)
{
    // A text out of sight is reported as done, so the caller has no reason to draw it in another
    // way.
    return !isSeen(text) || m_page.text(text);
}

// What is cut is cut stroke by stroke.
bool PageWindow::penText(const PenText& text)
{
    // A text that is not wholly inside gives false without asking the page; its strokes then come
    // through line and polyline, which cut them.
    return m_unseenClips || (within().contains(boxOf(text)) && m_page.penText(text));
}

bool PageWindow::arc(const Arc& arc)
{
    std::vector<double> corners;
    // The corners centre ± x ± y enclose the whole ellipse, so an arc of it may go on though it
    // shows nothing, but none that shows is dropped.
    for (const double x : {-1.0, 1.0})
        for (const double y : {-1.0, 1.0})
            for (const int axis : {0, 1})
                corners.push_back(arc.centre[axis] + x * arc.x[axis] + y * arc.y[axis]);
    return m_unseenClips || !within().meets(boxOf(corners)) || m_page.arc(arc);
}

// Only its pixels that the window and what cuts it show: an aerial photograph may be a hundred times as
// large, and a picture that is cut into pieces would be there once for each of them.
PixelRect PageWindow::seenPixels(const Image& image) const
{
    // Determinant of the two edges. At zero the image has no surface, and the divisions below
    // would fail.
    const double area = image.along[0] * image.down[1] - image.along[1] * image.down[0];
    if (m_unseenClips || area == 0 || image.width <= 0 || image.height <= 0)
        return {};
    // The box of the innermost clip was taken after cutting, so it can stand in for the window.
    const Box& shown = m_clips.empty() ? m_window : m_clips.back();
    std::vector<double> places; // of its corners: parts of the first row and of the first column
    for (const double x : {shown.low[0], shown.high[0]})
        for (const double y : {shown.low[1], shown.high[1]}) {
            const double toX = x - image.corner[0], toY = y - image.corner[1];
            // Solves corner + u * along + v * down = (x, y) for u and v, so the window's corners
            // become parts of the image's width and height, also for turned or mirrored images.
            places.push_back((toX * image.down[1] - toY * image.down[0]) / area);
            places.push_back((image.along[0] * toY - image.along[1] * toX) / area);
        }
    const Box seen = boxOf(places);
    const auto pixel = [](double part, int count) {
        // Clamped before the cast, as a far corner may give a number no int can hold. For a width
        // of 100, parts 0.25 to 0.5 become columns 25 to 50, and with one pixel to spare 24 to 51.
        return static_cast<int>(std::clamp(std::floor(part * count), -1.0, count + 1.0));
    };
    return PixelRect{0, 0, image.width - 1, image.height - 1}.intersected(
        {pixel(seen.low[0], image.width) - 1, pixel(seen.low[1], image.height) - 1,
         pixel(seen.high[0], image.width) + 1, pixel(seen.high[1], image.height) + 1});
}

void PageWindow::image(const Image& image)
{
    const PixelRect seen = seenPixels(image);
    if (seen.isEmpty())
        return;
    if (seen.width() == image.width && seen.height() == image.height)
        return m_page.image(image);
    std::vector<std::uint32_t> pixels;
    pixels.reserve(static_cast<std::size_t>(seen.width()) * static_cast<std::size_t>(seen.height()));
    for (int row = seen.y1; row <= seen.y2; ++row) {
        // Widened before multiplying, since row times width may exceed an int in a large image.
        const auto* const begin = image.pixels + static_cast<std::ptrdiff_t>(row) * image.width;
        pixels.insert(pixels.end(), begin + seen.x1, begin + seen.x2 + 1);
    }
    // The copied pixels live until this method returns, so the page has to be done with them by
    // then.
    Image part{seen.width(), seen.height(), pixels.data(), {}, {}, {}};
    for (const int axis : {0, 1}) {
        const double across = image.along[axis] / image.width, down = image.down[axis] / image.height;
        // Keeps the pixels where they were. If 100 columns span 50 and columns 24 to 51 are left,
        // each is 0.5 wide, the corner moves by 12 and the new edge is 14 long.
        part.corner[axis] = image.corner[axis] + seen.x1 * across + seen.y1 * down;
        part.along[axis] = part.width * across;
        part.down[axis] = part.height * down;
    }
    m_page.image(part);
}

} // namespace zr
