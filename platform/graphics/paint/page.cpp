// The kept drawing as primitives of a page, in the same order and with the same colours and widths as on the
// screen.
#include "fonts/ZrFontHandle.h"
#include "graphics/pagesink.h"
#include "graphics/paint/area.h"
#include "graphics/paint/ellipse.h"
#include "graphics/paint/page_window.h"
#include "graphics/paint/painter.h"
#include "graphics/paint/path.h"
#include "graphics/paint/text.h"
#include "graphics/raster/clip.h"
#include "graphics/raster/dashes.h"
#include "graphics/scene/pen_text.h"
#include "runtime/units.h"

#include <algorithm>
#include <cmath>

namespace zr
{

namespace
{

using Sink = VrelPageSink;

// Writes the entries of one viewport to the page. Each entry sets the pen first, and that also
// settles m_dashes, on which the choice between whole primitives and single dashes rests. It holds
// references only, so scene, settings, viewport and sink must outlive it.
class EntryWriter
{
public:
    EntryWriter(const Scene& scene, const PaintSettings& settings, const ViewportState& viewport,
                PageWindow& sink)
        : m_scene(scene), m_settings(settings), m_viewport(viewport), m_toPage(pixelsOf(viewport)),
          m_sink(sink)
    {
        // With 600 steps to the inch a pattern unit is 6.25 steps long.
        m_pen.dashUnit = settings.pixelsPerMillimetre * zr::inch / 96; // patterns are made for pixels
    }

    void write(Entry kind, const std::uint32_t* words, std::uint32_t length, const Ink& ink)
    {
        setPen(ink);
        switch (kind) {
        case Entry::Vector: line(atX(words[0]), atY(words[1]), atX(words[2]), atY(words[3])); break;
        case Entry::Polyline: polyline(points(words, length)); break;
        case Entry::Fill: fill(points(words, length), {static_cast<int>(length / 2)}); break;
        // Six words make a triangle, and each one becomes a loop of its own.
        case Entry::Triangles: fill(points(words, length), std::vector<int>(length / 6, 3)); break;
        case Entry::Shaded: shade(words, ink); break;
        case Entry::Ellipse: {
            // Word 10 tells a filled ellipse. The sink is asked last, because by returning true it
            // has already drawn the arc; fills, dashes and refused arcs go on as points.
            if (!words[10] && m_dashes.empty() && m_sink.arc(arcOf(KeptEllipse::read(words))))
                break;
            const auto xy = mapped(ellipsePoints(words, m_viewport));
            if (words[10])
                fill(xy, {static_cast<int>(xy.size() / 2)});
            else
                polyline(xy);
            break;
        }
        case Entry::Text: text(TextRun::read(words, length)); break;
        case Entry::PenText:
            // What the page can't take as letters is taken apart into strokes, and each comes back
            // through write() with the same ink. Four words are two points and so a single line.
            if (const PenText text = readPenText(words, length); !penText(text))
                forEachPenLetter(text, [&](const auto& letter, auto& frame) {
                    forEachStrokeOf(letter, frame, [&](const std::uint32_t* xy, std::uint32_t count) {
                        write(count > 4 ? Entry::Polyline : Entry::Vector, xy, count, ink);
                    });
                });
            break;
        case Entry::Record: record(words, ink); break;
        default: break;
        }
    }

private:
    // The words hold signed numbers. The added half must be the same as in mapped(), or lines and
    // arcs of one drawing would no longer meet.
    double atX(std::uint32_t word) const { return m_viewport.pixelX(static_cast<int>(word) + 0.5); }
    double atY(std::uint32_t word) const { return m_viewport.pixelY(static_cast<int>(word) + 0.5); }

    std::vector<double> points(const std::uint32_t* words, std::uint32_t length) const
    {
        std::vector<double> xy;
        xy.reserve(length);
        // A single word left at the end is passed over.
        for (std::uint32_t i = 0; i + 1 < length; i += 2)
            xy.insert(xy.end(), {atX(words[i]), atY(words[i + 1])});
        return xy;
    }

    Sink::Arc arcOf(const KeptEllipse& kept) const
    {
        const double s = std::sin(kept.rotation), c = std::cos(kept.rotation);
        // The centre and the ends of both axes are mapped as points, and their differences are the
        // axes on the page; shifts cancel out. The rotation is in the axes already, so the angles
        // stay as they are.
        const std::vector<double> xy = mapped({kept.x, kept.y, kept.x + kept.rx * c, kept.y + kept.rx * s,
                                               kept.x - kept.ry * s, kept.y + kept.ry * c});
        return {{xy[0], xy[1]},
                {xy[2] - xy[0], xy[3] - xy[1]},
                {xy[4] - xy[0], xy[5] - xy[1]},
                kept.start,
                kept.end};
    }

    std::vector<double> mapped(std::vector<double> logical) const
    {
        for (std::size_t i = 0; i + 1 < logical.size(); i += 2) {
            logical[i] = m_viewport.pixelX(logical[i] + 0.5);
            logical[i + 1] = m_viewport.pixelY(logical[i + 1] + 0.5);
        }
        return logical;
    }

    void setPen(const Ink& ink)
    {
        // A linetype is cut into dashes here and reaches the sink as separate lines, whereas the
        // dashes of the pen below are left to the sink. Without a linetype the list is empty,
        // which means solid.
        m_dashes = ink.lineType ? dashLengths(ink, m_viewport) : std::vector<double>();
        m_pen.colour = ink.colour;
        m_pen.alpha = ink.alpha;
        m_pen.merges = ink.merge != Merge::None;
        m_pen.width = ink.width;
        m_pen.ends = ink.ends == LineEnd::RoundThenButt ? LineEnd::Round : ink.ends;
        m_pen.joins = ink.joins;
        m_pen.dashes = ink.dashes;
        m_sink.pen(m_pen);
    }

    void polyline(const std::vector<double>& xy)
    {
        if (m_dashes.empty())
            return m_sink.polyline(xy);
        forEachDash(xy, m_dashes, m_viewport.bounds, m_pen.width, [&](const std::vector<double>& dash) {
            // Two points make four numbers.
            if (dash.size() == 4)
                m_sink.line(dash[0], dash[1], dash[2], dash[3]);
            else
                m_sink.polyline(dash);
        });
    }

    void line(double x1, double y1, double x2, double y2)
    {
        // A dashed line goes the way of a polyline, so that both are cut into dashes by the same
        // code.
        if (!m_dashes.empty())
            return polyline({x1, y1, x2, y2});
        if (cutToWindow(m_viewport.bounds, m_pen.width, x1, y1, x2, y2))
            m_sink.line(x1, y1, x2, y2);
    }

    void fill(const std::vector<double>& xy, const std::vector<int>& counts)
    {
        m_sink.polygon({xy, counts}, Sink::Rule::EvenOdd);
    }

    // In pieces so small that one colour each does.
    void shade(const std::uint32_t* words, const Ink& ink)
    {
        constexpr int pieces = 16; // along each edge
        double colours[3][3];
        for (int corner = 0; corner < 3; ++corner) {
            // A corner whose colour can't be resolved takes the colour of the ink.
            const auto colour = m_settings.colourOf(ComplexColor(words[6 + corner])).value_or(ink.colour);
            for (int channel = 0; channel < 3; ++channel)
                colours[corner][channel] = colour >> 8 * channel & 0xFF;
        }
        const auto corners = points(words, 6);
        const auto piece = [&](const double(&places)[3][2]) {
            std::vector<double> xy;
            // Begins at a half, so that cutting off the fraction rounds. A piece with shares 0,
            // 1/16 and 0 of a corner of 240, the others being 0, gets 240 / 16 / 3 = 5.
            double sum[3] = {0.5, 0.5, 0.5};
            for (const auto& [second, third] : places) {
                // The weights of the three corners, which add up to 1. The colour of the piece is
                // the mean over its own three corners.
                const double share[3] = {1 - second - third, second, third};
                double x = 0, y = 0;
                for (std::size_t corner = 0; corner < 3; ++corner) {
                    x += share[corner] * corners[2 * corner];
                    y += share[corner] * corners[2 * corner + 1];
                    for (int channel = 0; channel < 3; ++channel)
                        sum[channel] += share[corner] * colours[corner][channel] / 3;
                }
                xy.insert(xy.end(), {x, y});
            }
            Ink own = ink;
            own.colour = static_cast<std::uint32_t>(sum[0]) | static_cast<std::uint32_t>(sum[1]) << 8 |
                         static_cast<std::uint32_t>(sum[2]) << 16;
            // The pen is left with the colour of the last piece; the next entry sets its own.
            setPen(own);
            fill(xy, {3});
        };
        // A sixteenth is exact in binary, so neighbouring pieces compute identical corners and
        // leave no gap. Another number of pieces should be a power of two as well.
        constexpr double step = 1.0 / pieces;
        for (int i = 0; i < pieces; ++i)
            for (int j = 0; i + j < pieces; ++j) {
                const double u = i * step, v = j * step;
                piece({{u, v}, {u + step, v}, {u, v + step}});
                // The piece that fills the gap between two upright ones; next to the slanted edge
                // there is none. Together 136 + 120 = 256 pieces.
                if (i + j + 1 < pieces)
                    piece({{u + step, v}, {u + step, v + step}, {u, v + step}});
            }
    }

    bool penText(const PenText& text)
    {
        // The sink's letters have no place for a linetype or for vertical writing. False makes
        // write() draw the strokes instead.
        if (!m_dashes.empty() || text.isVertical || text.tracking <= 0)
            return false;
        const std::vector<double> xy = mapped({text.x, text.y, text.x + text.alongX, text.y + text.alongY,
                                               text.x + text.upX, text.y + text.upY});
        return m_sink.penText({*text.font,
                               text.letters,
                               {xy[0], xy[1]},
                               {xy[2] - xy[0], xy[3] - xy[1]},
                               {xy[4] - xy[0], xy[5] - xy[1]},
                               text.tracking});
    }

    void text(const TextRun& run)
    {
        std::wstring letters;
        double length = 0; // ems
        for (std::uint32_t i = 0; i < run.count; ++i) {
            letters += static_cast<wchar_t>(run.letters[i]);
            // Three letters with an advance of 0.5 and a tracking of 1.2 make 1.8 ems, by which
            // the way along the baseline is multiplied below.
            length += run.font->glyph(run.letters[i]).advance * run.tracking;
        }
        const std::vector<double> xy =
            mapped({run.x, run.y, run.x + run.alongX * length, run.y + run.alongY * length, run.x + run.upX,
                    run.y + run.upY});
        const Sink::Text words{letters,
                               run.font,
                               {xy[0], xy[1]},
                               {xy[2] - xy[0], xy[3] - xy[1]},
                               {xy[4] - xy[0], xy[5] - xy[1]},
                               run.tracking};
        // Letters the page takes as text need no second copy. Otherwise their outlines are drawn
        // and the words added unseen, so that the page can still be searched; an unseen run gets
        // only the latter.
        if (run.look == TextRun::Look::Filled && m_sink.text(words))
            return;
        if (run.look != TextRun::Look::Unseen)
            outlines(run);
        m_sink.unseenText(words);
    }

    void outlines(const TextRun& run)
    {
        std::vector<double> all;
        std::vector<int> counts;
        forEachTextLoop(run, m_viewport, [&](const std::vector<double>& xy) {
            all.insert(all.end(), xy.begin(), xy.end());
            counts.push_back(static_cast<int>(xy.size() / 2));
        });
        // Blanks alone have no loops.
        if (counts.empty())
            return;
        all = mapped(std::move(all));
        if (run.look == TextRun::Look::Filled) {
            // With the non-zero rule, loops of the same direction that overlap stay filled.
            m_sink.polygon({all, counts}, Sink::Rule::NonZero);
            return;
        }
        auto from = all.begin();
        for (const int count : counts) {
            std::vector<double> loop(from, from + 2 * count);
            // A polyline doesn't close itself, so the first point is repeated. It goes straight to
            // the sink and is thus not cut by a linetype.
            loop.insert(loop.end(), {loop[0], loop[1]});
            m_sink.polyline(loop);
            from += 2 * count;
        }
    }

    void record(const std::uint32_t* words, const Ink& ink)
    {
        // The first word is the number of the record, the placement follows. The placement is
        // applied first and the viewport after it.
        const Affine toPage = m_toPage.after(readPlacement(words + 1));
        const Record& kept = m_scene.record(words[0]);
        if (const auto* image = std::get_if<ImageRecord>(&kept)) {
            const Loops frame = frameOf(*image).mapped(toPage);
            m_sink.beginClip({frame.xy, frame.counts});
            const Affine map = toPage.after(image->toLogical);
            // If the sharper way gives up halfway, the stored level is placed over the tiles that
            // are there already. Both stay within the clip of the frame.
            if (!placeSharper(*image->picture, map))
                place(levelFor(*image->picture, map), map);
            m_sink.endClip();
            return;
        }
        if (const auto* curve = std::get_if<CurveRecord>(&kept))
            return polyline(curvePoints(*curve, toPage));
        area(std::get<AreaRecord>(kept), toPage, ink);
    }

    double pixelsOnPaper(const Affine& map) const // of a picture, where it is as sharp as print
    {
        constexpr double pixelsPerInch = 300;
        // From steps to inches to pixels: 4800 steps at 600 to the inch are 8 inches and give
        // 2400.
        return std::hypot(map.xx, map.yx) / m_settings.pixelsPerMillimetre / zr::inch * pixelsPerInch;
    }

    // Long pages, and those shown larger than they are, have too few pixels for their small letters, and so
    // have the last of many scans. What is seen of them is painted anew, in tiles that the memory takes
    // easily.
    bool placeSharper(const SharedPicture& picture, const Affine& map)
    {
        constexpr double enough = 0.65, most = 1e8;
        constexpr int side = 5600, overlap = 1; // no gap shows where they meet
        // A picture of pixels is reduced only by whole numbers: 5000 pixels where 2000 are wanted
        // are joined two by two, which gives 2500. It never gets more than its own width. Others
        // are painted at the wanted width.
        const double wanted = std::floor(std::min(pixelsOnPaper(map), std::hypot(map.xx, map.yx))),
                     together = picture.isOfPixels ? std::max(1.0, std::floor(picture.width / wanted)) : 0,
                     across = together > 0 ? std::ceil(picture.width / together) : wanted,
                     down = across * picture.height / picture.width;
        // A stored level with 65 percent of the needed width will do: 1300 where 2000 are needed.
        // The upper limit also keeps the sizes below within an int.
        if (!picture.paintPart || picture.levels.front().width >= std::min(wanted, across) * enough ||
            across + down > most)
            return false;
        const int width = static_cast<int>(across);
        // The level has no pixels and only lends its size and its place on the page.
        const PixelRect seen =
            m_sink.seenPixels(imageOf({width, static_cast<int>(std::ceil(down)), {}}, map));
        for (int top = seen.y1; top <= seen.y2; top += side)
            for (int left = seen.x1; left <= seen.x2; left += side) {
                // The last column and row count as seen, hence the 1. With 0 to 9999 seen, the
                // first tile takes 0 to 5600 and the second begins at 5600 with 4400 pixels, so
                // they share one column.
                const PixelLevel tile =
                    picture.paintPart({width, left, top, std::min(side + overlap, seen.x2 - left + 1),
                                       std::min(side + overlap, seen.y2 - top + 1)});
                if (tile.pixels.empty())
                    return false;
                // The unit square of the tile is shrunk to its share of the whole picture and
                // moved to its place there, before the map of the picture applies.
                place(tile,
                      map.after({tile.width / across, 0, left / across, 0, tile.height / down, top / down}));
            }
        return true;
    }

    // Lines of a page that is shown small would be thinner than any printer prints them. Photographs have at
    // least twice the pixels of print, for who looks closer: with all of them a sheet is too large to be
    // sent.
    const PixelLevel& levelFor(const SharedPicture& picture, const Affine& map) const
    {
        // With 2400 pixels on paper, ink may be up to 3600 wide and other pictures up to 9600.
        const auto isCoarse = [&, most = pixelsOnPaper(map) * (picture.isInk ? 1.5 : 4)](
                                  const PixelLevel& level) { return level.width <= most; };
        // The first level that fits is taken; if all are too wide, the last one has to do. There
        // must be at least one level.
        const auto level = std::ranges::find_if(picture.levels, isCoarse);
        return level == picture.levels.end() ? picture.levels.back() : *level;
    }

    // The map takes the unit square to the page: its origin becomes the corner, its columns the
    // ways along and down. The pixels are only borrowed, so the level must live until the sink has
    // taken the image.
    static Sink::Image imageOf(const PixelLevel& level, const Affine& map)
    {
        return {level.width,      level.height,     level.pixels.data(),
                {map.x0, map.y0}, {map.xx, map.yx}, {map.xy, map.yy}};
    }

    void place(const PixelLevel& level, const Affine& map) { m_sink.image(imageOf(level, map)); }

    void area(const AreaRecord& area, const Affine& toPage, const Ink& ink)
    {
        Loops loops = area.loops.mapped(toPage);
        if (!area.pattern.empty()) {
            const Ink dashes = inkOfDashes(area, ink);
            forEachPatternLine(
                area, toPage, m_viewport.bounds,
                [&](double x1, double y1, double x2, double y2) {
                    const bool isDot = x1 == x2 && y1 == y2;
                    // Set for each line, because dots and dashes differ and a tint of another
                    // family may have changed the pen in between.
                    setPen(isDot ? ink : dashes);
                    line(x1, y1, x2, y2);
                },
                [&](double strength) {
                    Ink tint = ink;
                    tint.alpha = static_cast<int>(ink.alpha * strength + 0.5);
                    setPen(tint);
                    fillOutsideCuts(loops);
                });
            return;
        }
        // The way from the gradient back to the area is needed for shading, and a map without area
        // has none.
        if (area.colours.empty() || area.toGradient.area() == 0)
            return fillOutsideCuts(loops);
        outsideCuts(loops, [&](const std::vector<double>& xy, const std::vector<int>& counts) {
            m_sink.beginClip({xy, counts});
            shadeGradient(area, toPage);
            m_sink.endClip();
        });
    }

    // As a picture that covers the whole area, also where it goes on beyond the gradient.
    void shadeGradient(const AreaRecord& area, const Affine& toPage)
    {
        const Loops loops = area.loops.mapped(area.toGradient);
        // Begins with the square of the gradient itself and grows to hold the loops; colours
        // beyond it come from its edge, as gradientColour() limits the place.
        double low[2] = {0, 0}, high[2] = {1, 1};
        for (std::size_t i = 0; i < loops.xy.size(); ++i) {
            low[i % 2] = std::min(low[i % 2], loops.xy[i]);
            high[i % 2] = std::max(high[i % 2], loops.xy[i]);
        }
        constexpr int side = 256;
        const double width = high[0] - low[0], height = high[1] - low[1];
        PixelLevel picture{side, side, {}};
        // The topmost row comes first while v grows upwards, so v falls from row to row: from 0 to
        // 1 the first row has 1 - 0.5 / 256.
        for (int y = 0; y < side; ++y)
            for (int x = 0; x < side; ++x)
                picture.pixels.push_back(0xFF000000 | gradientColour(area, low[0] + (x + 0.5) / side * width,
                                                                     high[1] - (y + 0.5) / side * height));
        // Takes the unit square of the picture to the sampled range, with its top left corner at
        // the lowest u and the highest v, then to the area and on to the page.
        place(picture,
              toPage.after(area.toGradient.inverse()).after({width, 0, low[0], 0, -height, high[1]}));
    }

    void fillOutsideCuts(const Loops& loops)
    {
        outsideCuts(loops, [this](const std::vector<double>& xy, const std::vector<int>& counts) {
            fill(xy, counts);
        });
    }

    // What the cuts leave: everything outside them, round a frame that holds all.
    template <class Draw> void outsideCuts(const Loops& loops, const Draw& draw)
    {
        const auto cutsFrom = static_cast<std::size_t>(loops.cutsFrom);
        if (cutsFrom >= loops.counts.size())
            return draw(loops.xy, loops.counts);
        std::size_t points = 0;
        for (std::size_t i = 0; i < cutsFrom; ++i)
            points += static_cast<std::size_t>(loops.counts[i]);
        // Two numbers for each point: with counts 4 and 3 and the cut being the second loop, the
        // cuts begin at 8.
        const auto middle = loops.xy.begin() + static_cast<std::ptrdiff_t>(2 * points);
        const auto& b = m_viewport.bounds;
        const double left = b.x1, right = b.x2 + 1, low = b.y1, high = b.y2 + 1;
        // Frame and cuts form one even-odd clip: inside a cut a point lies within two loops and so
        // counts as outside. The bounds include their last pixel, hence the 1 added above.
        std::vector<double> outside{left, low, right, low, right, high, left, high};
        std::vector<int> counts{4};
        outside.insert(outside.end(), middle, loops.xy.end());
        counts.insert(counts.end(), loops.counts.begin() + static_cast<std::ptrdiff_t>(cutsFrom),
                      loops.counts.end());
        m_sink.beginClip({outside, counts});
        draw({loops.xy.begin(), middle},
             {loops.counts.begin(), loops.counts.begin() + static_cast<std::ptrdiff_t>(cutsFrom)});
        m_sink.endClip();
    }

    const Scene& m_scene;
    const PaintSettings& m_settings;
    const ViewportState& m_viewport;
    const Affine m_toPage;
    PageWindow& m_sink;
    // Lives on from entry to entry; setPen() renews all but the dash unit, which the constructor
    // sets once.
    Sink::Pen m_pen;
    std::vector<double> m_dashes; // of a linetype, in steps
};

// The box round the outline of a clipped viewport.
PixelRect seenPart(const ViewportState& viewport)
{
    if (viewport.clip.xy.empty())
        return viewport.bounds;
    double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};
    for (std::size_t i = 0; i < viewport.clip.xy.size(); ++i) {
        low[i % 2] = std::min(low[i % 2], viewport.clip.xy[i]);
        high[i % 2] = std::max(high[i % 2], viewport.clip.xy[i]);
    }
    // Limited before the cast, since a double that doesn't fit an int has no defined result there.
    const auto whole = [](double place) {
        return static_cast<int>(std::clamp(std::floor(place), -1e9, 1e9));
    };
    return viewport.bounds.intersected({whole(low[0]), whole(low[1]), whole(high[0]), whole(high[1])});
}

// What forEachVisible() calls for each layer and entry; it only passes them on to the sink and the
// writer.
struct PageVisit {
    EntryWriter& writer;
    VrelPageSink& page;

    void layer(std::uint32_t number) const { page.layer(static_cast<int>(number)); }
    void operator()(Entry kind, const std::uint32_t* words, std::uint32_t length, const Ink& ink) const
    {
        writer.write(kind, words, length, ink);
    }
};

} // namespace

// Writes the visible viewports that show the main mode, in their order, each inside a clip of its
// own. Returns false as soon as goesOn() does, and the page is then incomplete.
bool Painter::writePage(VrelPageSink& sink, const std::function<bool()>& goesOn) const
{
    constexpr std::size_t listsBetweenQuestions = 4096;
    // Counts across all viewports, so that many small ones are interrupted as readily as a big
    // one.
    std::size_t count = 0;
    for (const int index : m_viewports.order()) {
        const auto& viewport = *m_viewports.find(index);
        if (!viewport.visible || !viewport.showsMainMode)
            continue;
        const PixelRect b = seenPart(viewport);
        // The loops handed to the sink only refer to their vectors, so frame and four need names
        // and must last until the clip is begun.
        const std::vector<double> frame{double(b.x1), double(b.y1),     double(b.x2 + 1),
                                        double(b.y1), double(b.x2 + 1), double(b.y2 + 1),
                                        double(b.x1), double(b.y2 + 1)};
        const std::vector<int> four{4};
        const bool isClipped = !viewport.clip.counts.empty();
        sink.beginClip(isClipped ? VrelPageSink::Loops{viewport.clip.xy, viewport.clip.counts}
                                 : VrelPageSink::Loops{frame, four});
        PageWindow window(sink, b);
        EntryWriter writer(m_scene, m_settings, viewport, window);
        bool isWhole = true;
        // Lists are gathered for the visible part with a margin around it.
        std::vector<SeenLists> seen{{index, viewport.logical(b, pixelWidth(24))}};
        gather(seen);
        for (const SceneList* list : seen.front().lists) {
            if (++count % listsBetweenQuestions == 0 && !goesOn()) {
                isWhole = false;
                break;
            }
            // Comes before the entries of the list, since the key applies to what follows.
            window.object(list->key);
            forEachVisible(wordsOf(*list), viewport, PageVisit{writer, window});
        }
        // Reached after an interruption too, so that each begun clip is also ended.
        sink.endClip();
        if (!isWhole)
            return false;
    }
    return true;
}

} // namespace zr
