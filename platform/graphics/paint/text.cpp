/*
 * Paints texts letter by letter from masks, and hands out their outlines as loops. paintText gets
 * the Letters for its font and shape from a cache that all threads share, takes one mask for each
 * visible letter and moves on by the letter's advance; very small texts become a line, and very
 * large letters are drawn without the cache. The locks cover lookups, not the use of what was
 * found, so the cache may be emptied only while nobody paints. forEachTextLoop doesn't use the
 * cache.
 */
#include "graphics/paint/text.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <map>
#include <memory>
#include <mutex>
#include <shared_mutex>
#include <tuple>

#include "fonts/ZrFontHandle.h"
#include "geometry/joined_outlines.h"
#include "graphics/raster/coverage.h"

namespace zr
{

namespace
{

constexpr double smallestEm = 2.5;   // pixels; below it a text is a grey line
constexpr double largestKeptEm = 96; // larger letters are drawn anew
constexpr int phases = 4;            // places within a pixel, in each direction
constexpr double tolerance = 0.15;   // pixels between curve and edges
constexpr std::size_t mostKeptBytes = 64 << 20;

// Pixels for one em along the baseline and upwards.
struct Shape {
    double alongX, alongY, upX, upY;

    double em() const { return std::max(std::hypot(alongX, alongY), std::hypot(upX, upY)); }
};

Shape shapeOf(const TextRun& text, const ViewportState& viewport)
{
    const double scaleX = viewport.scaleX(), scaleY = viewport.scaleY();
    return {text.alongX * scaleX, text.alongY * scaleY, text.upX * scaleX, text.upY * scaleY};
}

// The letter's origin lies at x, y in pixels. The mask carries its own corner and size, and is
// empty if the letter has no outline or lies outside the bounds.
Mask drawLetter(const Glyph& glyph, const Shape& shape, double x, double y, const PixelRect& bounds)
{
    const auto atX = [&](double px, double py) { return x + px * shape.alongX + py * shape.upX; };
    const auto atY = [&](double px, double py) { return y + px * shape.alongY + py * shape.upY; };
    double left = INFINITY, right = -INFINITY, low = INFINITY, high = -INFINITY;
    // All four corners, since in a turned text any of them may be the outermost.
    for (const double px : {glyph.left, glyph.right})
        for (const double py : {glyph.low, glyph.high}) {
            left = std::min(left, atX(px, py));
            right = std::max(right, atX(px, py));
            low = std::min(low, atY(px, py));
            high = std::max(high, atY(px, py));
        }
    const auto whole = [](double value) {
        return static_cast<int>(std::floor(std::clamp(value, -1e6, 1e6)));
    };
    const PixelRect area = PixelRect{whole(left), whole(low), whole(right), whole(high)}.intersected(bounds);
    if (glyph.pieces.empty() || area.isEmpty())
        return {};
    Coverage coverage(area);
    // The tolerance goes from pixels to ems: at 30 pixels for an em, 0.15 becomes 0.005.
    for (const auto& loop : glyph.loops(tolerance / shape.em())) {
        ZrGePoint2d from = loop.back();
        for (const ZrGePoint2d& to : loop) {
            coverage.addEdge(atX(from.x, from.y), atY(from.x, from.y), atX(to.x, to.y), atY(to.x, to.y));
            from = to;
        }
    }
    return {area.x1, area.y1, area.width(), area.height(), coverage.finish()};
}

std::atomic<std::size_t> keptBytes = 0;

// The letters of one font in one size and angle. Many threads read it while they paint.
class Letters
{
public:
    // Keeps a reference to the font, which must therefore outlive these letters.
    Letters(const ZrFontHandle& font, const Shape& shape) : m_font(font), m_shape(shape) {}
    ~Letters()
    {
        for (auto& page : m_pages)
            delete page.load();
        for (auto& [index, page] : m_farPages)
            delete page.load();
    }

    // Draws the letter only if its slot is still empty; code 65 is slot 1 of page 1. An offset of
    // 0.3 pixels comes as phase 1 and is drawn at 0.375, the middle of its quarter, so a letter is
    // at most an eighth of a pixel off in each direction. The reference holds until this object is
    // destroyed.
    const Mask& get(std::uint32_t code, int phaseX, int phaseY)
    {
        std::atomic<Page*>& page = pageOf(code / Page::size);
        // Pairs with the exchange in keep: whoever sees the pointer also sees the finished page.
        Page* letters = page.load(std::memory_order_acquire);
        if (!letters)
            letters = keep(page, [] { return new Page; });
        Slot& slot = letters->slots[code % Page::size][phaseY * phases + phaseX];
        const Mask* const kept = slot.load(std::memory_order_acquire);
        return kept ? *kept : *keep(slot, [&] {
            // Not the clip of the current call, as later calls paint the same mask elsewhere.
            constexpr PixelRect everywhere{-10000, -10000, 10000, 10000};
            return new Mask(drawLetter(m_font.glyph(code), m_shape, (phaseX + 0.5) / phases,
                                       (phaseY + 0.5) / phases, everywhere));
        });
    }

private:
    using Slot = std::atomic<const Mask*>;
    struct Page {
        static constexpr std::uint32_t size = 64;
        Slot slots[size][phases * phases] = {};
        ~Page()
        {
            for (auto& letter : slots)
                for (Slot& slot : letter)
                    delete slot.load();
        }
    };
    static constexpr std::uint32_t nearPages = 0x400 / Page::size; // most alphabets of letters

    // The first 16 pages, for codes below 1024, need no lock. For the others it covers the lookup
    // only: a std::map doesn't move its entries, so the reference stays good while other threads
    // add pages.
    std::atomic<Page*>& pageOf(std::uint32_t index)
    {
        if (index < nearPages)
            return m_pages[index];
        const std::lock_guard lock(m_mutex);
        return m_farPages[index];
    }

    // Makes the object first, then tries to publish it. If two threads make the same one at once,
    // the slower exchange fails and puts the winner's pointer into `none`, which is returned
    // instead. So a place, once filled, doesn't change, and only what stays is counted.
    template <class T, class Make> static T* keep(std::atomic<T*>& place, Make make)
    {
        T* none = nullptr;
        T* const own = make();
        if (!place.compare_exchange_strong(none, own, std::memory_order_acq_rel)) {
            delete own; // another thread was faster
            return none;
        }
        if constexpr (std::is_same_v<T, const Mask>)
            keptBytes += sizeof(Mask) + own->covered.size();
        else
            keptBytes += sizeof(T);
        return own;
    }

    const ZrFontHandle& m_font;
    Shape m_shape;
    std::atomic<Page*> m_pages[nearPages] = {};
    std::map<std::uint32_t, std::atomic<Page*>> m_farPages;
    std::mutex m_mutex; // of the map
};

// Texts of one size differ by rounding only, and shall share their letters.
using LettersKey = std::tuple<const ZrFontHandle*, int, int, int, int>;
std::map<LettersKey, std::unique_ptr<Letters>> cache;
std::shared_mutex cacheMutex;

// Rounds the shape to 1/128 pixel: 12.003 becomes step 1536 and thus 12. The font is known by its
// address, so its entries must be gone before another font can take that address.
Letters& lettersOf(const ZrFontHandle& font, const Shape& shape)
{
    constexpr double steps = 128; // a pixel
    const auto step = [](double value) { return static_cast<int>(std::lround(value * steps)); };
    const LettersKey key{&font, step(shape.alongX), step(shape.alongY), step(shape.upX), step(shape.upY)};
    {
        const std::shared_lock lock(cacheMutex);
        if (const auto found = cache.find(key); found != cache.end())
            return *found->second;
    }
    const std::unique_lock lock(cacheMutex);
    // Looked up again, as another thread may have added it between the two locks.
    auto& letters = cache[key];
    if (!letters) {
        // From the rounded key, so that the letters don't depend on which text asked first.
        const auto [same, alongX, alongY, upX, upY] = key;
        letters =
            std::make_unique<Letters>(font, Shape{alongX / steps, alongY / steps, upX / steps, upY / steps});
        keptBytes += sizeof(Letters);
    }
    return *letters;
}

} // namespace

// The lock holds off lookups only. A paintText that already has its Letters would be left with a
// dangling reference, so none may be running.
void dropLetterCache()
{
    const std::unique_lock lock(cacheMutex);
    cache.clear();
    keptBytes = 0;
}

void trimLetterCache()
{
    if (keptBytes > mostKeptBytes)
        dropLetterCache();
}

void paintText(FrameBuffer& picture, const PixelRect& clip, const TextRun& text,
               const ViewportState& viewport, const Ink& ink)
{
    const Shape shape = shapeOf(text, viewport);
    double x = viewport.pixelX(text.x + 0.5), y = viewport.pixelY(text.y + 0.5);
    const auto advanceOf = [&](std::uint32_t letter) {
        return text.font->glyph(letter).advance * text.tracking;
    };

    if (shape.em() < smallestEm) {
        double length = 0;
        for (std::uint32_t i = 0; i < text.count; ++i)
            length += advanceOf(text.letters[i]);
        Ink grey = ink;
        grey.alpha = ink.alpha / 3;
        grey.width = 1;
        // Lifts the line from the baseline to half the height of the capitals.
        const double middle = text.font->capitalHeight() / 2;
        x += shape.upX * middle;
        y += shape.upY * middle;
        paintLine(picture, clip, x, y, x + shape.alongX * length, y + shape.alongY * length, grey);
        return;
    }

    const bool isKept = shape.em() <= largestKeptEm;
    // Looked up once for the whole text, so that its letters don't each lock the cache.
    Letters* const letters = isKept ? &lettersOf(*text.font, shape) : nullptr;
    // Letters that are clearly outside cost nothing but their advance.
    const double reach = 2 * shape.em();
    for (std::uint32_t i = 0; i < text.count; ++i) {
        const std::uint32_t letter = text.letters[i];
        if (x > clip.x1 - reach && x < clip.x2 + reach && y > clip.y1 - reach && y < clip.y2 + reach) {
            // Rounded down rather than cut towards zero, so that the phase counts from the pixel's
            // lower edge on both sides of 0: x = -0.3 gives left = -1 and phase 2.
            const int left = static_cast<int>(std::floor(x)), low = static_cast<int>(std::floor(y));
            if (isKept)
                paintMask(picture, clip,
                          letters->get(letter, static_cast<int>((x - left) * phases),
                                       static_cast<int>((y - low) * phases)),
                          left, low, ink);
            else {
                // Whole rows, so that the pixels don't depend on the part that is painted.
                const PixelRect rows{viewport.bounds.x1, clip.y1, viewport.bounds.x2, clip.y2};
                // This mask is already drawn at its place in the picture, hence no offset.
                paintMask(picture, clip, drawLetter(text.font->glyph(letter), shape, x, y, rows), 0, 0, ink);
            }
        }
        const double advance = advanceOf(letter);
        x += shape.alongX * advance;
        y += shape.alongY * advance;
    }
}

// Some fonts have outlines that are mere points: filled letters don't show them, a laser would burn a dot.
static bool hasSize(const std::vector<ZrGePoint2d>& loop) // in ems
{
    constexpr double least = 1e-3;
    return std::ranges::any_of(loop, [&](ZrGePoint2d p) { return p.distanceTo(loop.front()) > least; });
}

void forEachTextLoop(const TextRun& text, const ViewportState& viewport,
                     const std::function<void(const std::vector<double>& xy)>& take)
{
    // The size in pixels serves the tolerance only; the points go out without the viewport's
    // scale.
    const double em = shapeOf(text, viewport).em();
    double at = 0;
    std::vector<FlatFigure> letters; // in ems
    for (std::uint32_t i = 0; i < text.count; ++i) {
        const Glyph& glyph = text.font->glyph(text.letters[i]);
        letters.push_back(glyph.loops(tolerance / em));
        // Moves the letter to its place along the baseline, still in ems, so that joinedOutlines
        // gets all letters in the same coordinates.
        for (auto& loop : letters.back())
            for (ZrGePoint2d& corner : loop)
                corner.x += at;
        at += glyph.advance * text.tracking;
    }
    const auto takeLoops = [&](const FlatFigure& loops) {
        for (const auto& loop : loops) {
            if (!hasSize(loop))
                continue;
            std::vector<double> xy;
            for (const ZrGePoint2d& p : loop) {
                xy.push_back(text.x + p.x * text.alongX + p.y * text.upX);
                xy.push_back(text.y + p.x * text.alongY + p.y * text.upY);
            }
            take(xy);
        }
    };
    if (text.look == TextRun::Look::Outlined) // a cutter would part letters that lie over each other
        takeLoops(joinedOutlines(letters));
    else
        std::ranges::for_each(letters, takeLoops);
}

} // namespace zr
