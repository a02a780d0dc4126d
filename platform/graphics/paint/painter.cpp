/*
 * Turns the word lists of a scene into pixels of a FrameBuffer, viewport by viewport. The
 * constructor resolves the scene's pens to inks; inkOf later adds what depends on layer, look and
 * background. paintMain gathers the lists that may show, and paintBands deals them out to
 * horizontal bands that are painted in parallel through paintList and paintEntry. paintOverlays
 * paints the modes above the main one, with highlights, dragged objects and loose strokes. Both
 * set m_strength before they paint, and the threads read it, so it must not change while bands are
 * running.
 */
#include "graphics/paint/painter.h"
#include "graphics/paint/text.h"
#include "graphics/paint/thin_fill.h"

#include "gi/lineweight.h"
#include "graphics/paint/area.h"
#include "graphics/paint/ellipse.h"
#include "graphics/paint/path.h"
#include "graphics/scene/pen_text.h"
#include "pal/workers.h"

#include <algorithm>
#include <bit>
#include <cmath>

namespace zr
{

namespace
{

// Rows in a band. forEachBand and paintBands both divide by it and must arrive at the same bands.
constexpr int bandRows = 64;

// From the bottom up; the main mode lies below all of them.
constexpr DrawingMode overlayOrder[] = {
    kImageMode,     kDirectMode,          kPreviewMode,  kRenderMode,    kHighlightDragMode,
    kHighlightMode, kHighlightStrokeMode, kDragMode,     kTopmostMode,   kGripMode,
    kContrastMode,  kFirstContrastMode,   kFeedbackMode, kCursorAidMode, kStrokeMode};

// Runs of pixels, drawn and left out in turn.
constexpr int highlightDashes[] = {3, 3, 0};
// Used for line pattern 32, which has no row in the table below.
constexpr int contrastDashes[] = {6, 4, 0};
// Row n - 1 belongs to line pattern n, so pattern 4 draws 8 pixels and leaves out 4. The longest
// row has six runs, and the seventh place is for the zero that closes it.
constexpr int patterns[][7] = {
    {1, 1, 0},
    {2, 2, 0},
    {4, 4, 0},
    {8, 4, 0},
    {8, 8, 0},
    {12, 4, 0},
    {12, 8, 0},
    {1, 3, 0},
    {1, 7, 0},
    {8, 3, 2, 3, 0},
    {12, 3, 2, 3, 0},
    {16, 4, 4, 4, 0},
    {8, 2, 2, 2, 2, 2, 0},
    {12, 3, 2, 3, 2, 3, 0},
    {24, 6, 0},
    {24, 6, 6, 6, 0},
};

// Number of a look, as callers of highlighting give it; they don't ask for the last one.
enum HighlightLook { Usual = 0, Thick = 1, ThickDashed = 2, Dashed = 3, Glow = 5, Tinted };
// Index into PaintSettings::look, not a HighlightLook, though Glow has the same number.
constexpr std::uint8_t lookOfDragged = 5; // among the looks of segments
// Taken when the settings give no colour for highlights.
constexpr std::uint32_t glowColour = 0x3C9BFF;

// A stroke without the colours of what it crosses would vanish among them on a background of that kind.
bool isDark(std::uint32_t colour)
{
    // Sum of red, green and blue against three times the middle: 0x808080 gives exactly 384 and
    // still counts as dark.
    return (colour >> 16 & 0xFF) + (colour >> 8 & 0xFF) + (colour & 0xFF) <= 3 * 128;
}
Merge mergeOn(std::uint32_t background)
{
    return isDark(background) ? Merge::Lighter : Merge::Darker;
}

int whole(std::uint32_t word)
{
    // Coordinates are stored as unsigned words but may be negative: 0xFFFFFFFF is -1. Converting
    // the unsigned word straight to double would put it far outside.
    return static_cast<int>(word);
}

// Whatever is painted while it lives shows within the viewport's clip region only.
class ClipScope
{
public:
    // Copies the pixels of the part before anything is painted; the destructor puts back those
    // outside the clip loops. So the scope must begin before the background is filled and end
    // after the last stroke. Without clip loops nothing is copied or restored.
    ClipScope(FrameBuffer& picture, const PixelRect& part, const ViewportState& viewport)
        : m_picture(picture), m_part(part), m_clip(viewport.clip)
    {
        if (!m_clip.counts.empty() && !part.isEmpty())
            m_before = picture.part(part);
    }
    ~ClipScope()
    {
        if (!m_before.empty())
            restoreOutside(m_picture, m_part, m_before, m_clip.xy, m_clip.counts);
    }
    // A copy would restore the old pixels a second time, over whatever was painted in between.
    ClipScope(const ClipScope&) = delete;
    ClipScope& operator=(const ClipScope&) = delete;

private:
    FrameBuffer& m_picture;
    const PixelRect m_part;
    // Refers to the viewport's own loops, so the viewport has to outlive the scope.
    const ClipLoops& m_clip;
    std::vector<std::uint32_t> m_before;
};

} // namespace

// Nothing as a result means that there is no colour to paint with, and resolve then leaves the pen
// invisible.
std::optional<std::uint32_t> PaintSettings::colourOf(ComplexColor colour) const
{
    // Looked up once only: a layer whose own colour is again ByLayer ends at palette[7] below. A
    // layer number beyond the table gets a fixed colour word instead of reading past its end.
    if (colour.method() == ComplexColor::ByLayer)
        colour = colour.layerIndex() < layerColours.size() ? layerColours[colour.layerIndex()]
                                                           : ComplexColor(0xC5000000);
    switch (colour.method()) {
    case ComplexColor::True: return colour.word & 0xFFFFFF;
    case ComplexColor::Index:
    case ComplexColor::Pen:
        if (colour.paletteIndex() < 0)
            return {};
        // The mask keeps the index within 256 entries; 263 would give entry 7.
        return palette[colour.paletteIndex() & 0xFF];
    case ComplexColor::ByLayer:
    case ComplexColor::ByBlock:
    case ComplexColor::Foreground: return palette[7];
    default: return {};
    }
}

Painter::Painter(const Scene& scene, const ViewportList& viewports, const PaintSettings& settings)
    : m_scene(scene), m_viewports(viewports), m_settings(settings)
{
    trimLetterCache();
    // m_pens has the same numbering as the scene's pens, because lists name their pens by these
    // numbers.
    m_pens.resize(scene.penCount());
    for (std::size_t i = 0; i < m_pens.size(); ++i)
        m_pens[i] = resolve(scene.pen(static_cast<std::uint32_t>(i)));
}

// Among very many lines nobody sees edges, and everybody waits.
bool smoothsLines(const PaintSettings& settings, const Scene& scene)
{
    constexpr std::size_t most = 200'000;
    return settings.smoothsLines && scene.listCount() <= most;
}

// How many pixels beside its middle the widest line may be seen.
int Painter::strokeReach() const
{
    constexpr int widest = 24;
    // Half the widest stroke lies on either side of its middle, and two pixels are added: a width
    // of 9 gives 2 + 4 = 6.
    return 2 + pixelWidth(widest) / 2;
}

int Painter::pixelWidth(int weightIndex) const
{
    return static_cast<int>(std::lround(widthOfWeight(weightIndex)));
}

// At least one pixel, so that no line vanishes, and at most 4096. With 10 pixels to the
// millimetre, 0.25 mm are 2.5, which becomes 3 where the target has pixels and stays 2.5 where it
// has none.
double Painter::widthOf(double millimetres) const
{
    constexpr double widest = 4096;
    const double pixels = millimetres * m_settings.pixelsPerMillimetre;
    return std::clamp(m_settings.hasPixels ? std::round(pixels) : pixels, 1.0, widest);
}

double Painter::widthOfWeight(int weightIndex) const
{
    if (!m_settings.showsWeights)
        return 1;
    // Index 0 stands for the default weight, which may itself be zero or less and then ends as one
    // pixel below.
    if (weightIndex == 0)
        weightIndex = m_settings.defaultWeight;
    if (weightIndex <= 0)
        return 1;
    // Line weights count hundredths of a millimetre, so 25 is 0.25 mm.
    const double millimetres =
        static_cast<int>(ZrGiLineAttrUtils::zrgiIndexToLineWeight(weightIndex)) / 100.0;
    const double factor = m_settings.weightsAreAnnotational ? m_settings.annotationalFactor : 1;
    return widthOf(millimetres * factor);
}

// Works out all of an ink that depends on neither layer nor background, so that it can be done
// once for each pen. A width by layer is left open and inkOf fills it in.
Painter::ResolvedPen Painter::resolve(const Pen& pen) const
{
    ResolvedPen resolved;
    const auto colour = m_settings.colourOf(pen.colour);
    if (!colour)
        return resolved;
    resolved.visible = true;
    resolved.ink.colour = *colour;
    resolved.ink.isSmooth = smoothsLines(m_settings, m_scene);
    resolved.ink.ends = pen.attributes.ends();
    resolved.ink.joins = pen.attributes.joins();

    const auto attributes = pen.attributes;
    if (m_settings.mergesLines && !(attributes.word & VrelLineAttributes::neverMerges))
        resolved.ink.merge = Merge::Darker; // or lighter, as the background wants it
    resolved.onlyHighlighted = attributes.word & VrelLineAttributes::onlyHighlighted;
    // Pens of these two kinds are not painted normally; paintHighlighted still lets those through
    // that have onlyHighlighted set.
    if (resolved.onlyHighlighted || attributes.word & VrelLineAttributes::undashedPath)
        resolved.visible = false;
    if (m_settings.showsTransparency)
        resolved.ink.alpha = pen.transparency.alpha();
    resolved.weightByLayer = attributes.isLineWeightByLayer();
    // The weight index has three meanings: a width in pixels here, a place among the custom
    // weights next, and otherwise a standard weight.
    if (attributes.word & VrelLineAttributes::pointSize)
        resolved.ink.width = std::max(attributes.weightIndex(), 1);
    else if (attributes.word & VrelLineAttributes::customWeight) {
        const auto index = static_cast<std::size_t>(attributes.weightIndex());
        // A number beyond the custom weights gives 0 mm, which widthOf raises to one pixel.
        const double millimetres =
            index < m_settings.customWeights.size() ? m_settings.customWeights[index] : 0;
        resolved.ink.width = widthOf(millimetres);
    } else if (!resolved.weightByLayer)
        resolved.ink.width = widthOfWeight(attributes.weightIndex());

    // Number 0 means no line type.
    if (pen.lineType)
        resolved.ink.lineType = &m_scene.lineType(pen.lineType).dashes();
    // Patterns 1 to 16 are rows of the table, 31 hides the line and 32 has dashes of its own.
    // Other numbers leave it solid.
    const int pattern = attributes.linePattern();
    if (pattern >= 1 && pattern <= 16)
        resolved.ink.dashes = patterns[pattern - 1];
    else if (pattern == 31)
        resolved.visible = false;
    else if (pattern == 32)
        resolved.ink.dashes = contrastDashes;
    return resolved;
}

namespace
{

// Pairs of units become places in pixels.
std::vector<double> inPixels(std::vector<double> xy, const ViewportState& viewport)
{
    // The half leads from the edge of a unit to its middle. pointsOf and paintEntry add it too;
    // without it, outlines and ellipses would lie half a unit off the lines around them.
    for (std::size_t i = 0; i + 1 < xy.size(); i += 2) {
        xy[i] = viewport.pixelX(xy[i] + 0.5);
        xy[i + 1] = viewport.pixelY(xy[i + 1] + 0.5);
    }
    return xy;
}

// Reads the words as signed pairs of x and y. An odd word at the end is passed over.
std::vector<double> pointsOf(const std::uint32_t* words, std::uint32_t length, const ViewportState& viewport)
{
    std::vector<double> xy;
    xy.reserve(length);
    for (std::uint32_t i = 0; i + 1 < length; i += 2)
        xy.insert(xy.end(),
                  {viewport.pixelX(whole(words[i]) + 0.5), viewport.pixelY(whole(words[i + 1]) + 0.5)});
    return xy;
}

// The pixel that holds all of it, as it does most strokes of distant letters.
std::optional<std::pair<double, double>> onePixelOf(const std::uint32_t* words, std::uint32_t length,
                                                    const ViewportState& viewport)
{
    LogicalBox box;
    for (std::uint32_t i = 0; i + 1 < length; i += 2)
        box.add(whole(words[i]), whole(words[i + 1]));
    // Only two corners of the box are compared: if both fall into one pixel, so does everything
    // between them.
    const double x = std::floor(viewport.pixelX(box.x1 + 0.5)), y = std::floor(viewport.pixelY(box.y1 + 0.5));
    if (x != std::floor(viewport.pixelX(box.x2 + 0.5)) || y != std::floor(viewport.pixelY(box.y2 + 0.5)))
        return {};
    return std::pair(x, y);
}

// Painting a pixel again changes nothing.
bool isPlainHairline(const Ink& ink)
{
    constexpr int opaque = 255;
    return ink.width <= 1 && !ink.isSmooth && !ink.dashes && !ink.lineType && ink.alpha == opaque;
}

void paintPolyline(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport,
                   const std::uint32_t* words, std::uint32_t length, const Ink& ink)
{
    // Saves making a path for a stroke that would colour one pixel anyway. It needs the plain ink,
    // because width, dashes, smoothing or transparency would give another picture than a dot.
    if (isPlainHairline(ink))
        if (const auto pixel = onePixelOf(words, length, viewport))
            return paintDot(picture, clip, pixel->first, pixel->second, ink);
    paintPath(picture, clip, viewport, pointsOf(words, length, viewport), ink);
}

// A fill narrower than a pixel could miss the middle of every pixel and vanish, so a thin one also
// gets a line one pixel wide. pathOfThinFill gives no points for a fill that is not thin.
void paintFill(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport,
               const std::vector<double>& xy, const Ink& ink)
{
    constexpr int opaque = 255;
    Ink hairline = ink;
    hairline.width = 1;
    const std::vector<double> thin = pathOfThinFill(xy);
    paintPath(picture, clip, viewport, thin, hairline);
    if (!thin.empty() && ink.alpha != opaque) // pixels would get darker where both are
        return;
    // Also of a thin one: between two others it may hold the middle of pixels beside the line.
    paintPolygon(picture, clip, xy, {static_cast<int>(xy.size() / 2)}, ink);
    // A fill that is wide as a whole may still have thin tips, which get lines of their own. This
    // is done for opaque ink only, since a transparent line over the fill would show as a darker
    // streak.
    if (thin.empty() && ink.alpha == opaque)
        for (const auto& [x1, y1, x2, y2] : linesOfThinTips(xy))
            paintVector(picture, clip, viewport, x1, y1, x2, y2, hairline);
}

void paintTriangles(FrameBuffer& picture, const PixelRect& clip, const std::vector<double>& xy,
                    const Ink& ink)
{
    constexpr std::ptrdiff_t size = 6; // numbers in a triangle
    // Compares the distance left, so the iterator is not moved past the end: of 14 numbers the
    // first 12 make two triangles and 2 are ignored.
    for (auto each = xy.begin(); xy.end() - each >= size; each += size)
        paintPolygon(picture, clip, {each, each + size}, {3}, ink);
}

void paintTextRun(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport,
                  const TextRun& text, const Ink& ink)
{
    if (text.look == TextRun::Look::Filled)
        paintText(picture, clip, text, viewport, ink);
    if (text.look == TextRun::Look::Outlined)
        forEachTextLoop(text, viewport, [&](std::vector<double> xy) {
            // The first corner is repeated to close the outline. The braces hold copies of both
            // numbers, so it does no harm if the vector moves its storage while growing.
            xy.insert(xy.end(), {xy[0], xy[1]});
            paintPath(picture, clip, viewport, inPixels(std::move(xy), viewport), ink);
        });
}

void paintEllipse(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport,
                  const std::uint32_t* words, const Ink& ink)
{
    const std::vector<double> xy = inPixels(ellipsePoints(words, viewport), viewport);
    // The eleventh word tells a filled ellipse from a mere curve.
    const bool isFilled = words[10];
    if (isFilled)
        paintPolygon(picture, clip, xy, {static_cast<int>(xy.size() / 2)}, ink);
    else
        paintPath(picture, clip, viewport, xy, ink);
}

} // namespace

// Paints one entry, and its kind decides how the words are read. Kinds that only change state,
// such as pens and layers, paint nothing here; whoever walks the list has to follow them and pass
// the ink that results.
void Painter::paintEntry(FrameBuffer& picture, const PixelRect& clip, Entry kind, const std::uint32_t* words,
                         std::uint32_t length, const ViewportState& viewport, const Ink& ink) const
{
    const auto x = [&](std::uint32_t i) { return viewport.pixelX(whole(words[i]) + 0.5); };
    const auto y = [&](std::uint32_t i) { return viewport.pixelY(whole(words[i]) + 0.5); };

    switch (kind) {
    case Entry::Vector:
        // A vector whose ends coincide has no direction, so it is painted as a dot.
        if (words[0] == words[2] && words[1] == words[3])
            paintDot(picture, clip, x(0), y(1), ink);
        else
            paintVector(picture, clip, viewport, x(0), y(1), x(2), y(3), ink);
        break;
    case Entry::Polyline: paintPolyline(picture, clip, viewport, words, length, ink); break;
    case Entry::Fill: paintFill(picture, clip, viewport, pointsOf(words, length, viewport), ink); break;
    case Entry::Triangles: paintTriangles(picture, clip, pointsOf(words, length, viewport), ink); break;
    case Entry::Shaded: {
        const double corners[6] = {x(0), y(1), x(2), y(3), x(4), y(5)};
        std::uint32_t colours[3];
        // Three colour words follow the six coordinates. A corner without a colour of its own
        // takes that of the pen.
        for (int i = 0; i < 3; ++i)
            colours[i] = m_settings.colourOf(ComplexColor(words[6 + i])).value_or(ink.colour);
        paintShadedTriangle(picture, clip, corners, colours, ink.alpha);
        break;
    }
    case Entry::Text: paintTextRun(picture, clip, viewport, TextRun::read(words, length), ink); break;
    case Entry::PenText: paintPenText(picture, clip, readPenText(words, length), viewport, ink); break;
    case Entry::Ellipse: paintEllipse(picture, clip, viewport, words, ink); break;
    case Entry::Record: {
        // The first word is the record's number and its placement follows. The placement is
        // applied first and the way to pixels after it; the other way round, the units would not
        // fit.
        const Affine toPixels = pixelsOf(viewport).after(readPlacement(words + 1));
        const Record& record = m_scene.record(words[0]);
        if (const auto* area = std::get_if<AreaRecord>(&record))
            paintArea(picture, clip, *area, toPixels, viewport, ink);
        else if (const auto* curve = std::get_if<CurveRecord>(&record))
            paintPath(picture, clip, viewport, curvePoints(*curve, toPixels), ink);
        else if (m_showsImageFrames)
            paintImageFrame(picture, clip, std::get<ImageRecord>(record), toPixels, viewport, ink);
        else if (!m_settings.skipsImages) {
            // Neither an area nor a curve, so it has to be an image; std::get throws for anything
            // else. Its own strength is multiplied by that of the current pass.
            const auto& image = std::get<ImageRecord>(record);
            paintImage(
                picture, clip, image, toPixels,
                {ink.alpha, image.strength * m_strength, {viewport.background, isDark(viewport.background)}});
        }
        break;
    }
    default: break;
    }
}

// Letters that nobody can read are a line, which takes a hundredth of the time. Nothing: they are larger.
static std::optional<std::array<std::uint32_t, 4>> lineOfTinyText(const PenText& text,
                                                                  const ViewportState& viewport)
{
    constexpr double readable = 2; // pixels
    // Height of a capital on the screen decides: with an up vector 2 pixels long and 0.7 from
    // above(), it is 1.4 pixels and the text becomes a line.
    const double capital = text.font->above();
    if (std::hypot(text.upX * viewport.scaleX(), text.upY * viewport.scaleY()) * capital >= readable)
        return {};
    // The sum of all advances, which is where the text ends.
    ZrGeVector2d way;
    for (const std::uint32_t code : text.letters)
        way += text.font->letter(code, text.isVertical).advance * text.tracking;
    // Runs through the middle of the capitals, where most of the ink would be; vertical text keeps
    // to its own axis.
    const double above = text.isVertical ? 0 : capital / 2;
    const auto place = [&](double along, double up, double from, double alongUnit, double upUnit) {
        // Clamped to what 32 bits can hold before the cast, which would be undefined beyond that.
        // The words then have the order of a Vector entry: x and y of the start, x and y of the
        // end.
        return static_cast<std::uint32_t>(
            static_cast<int>(std::clamp(from + along * alongUnit + up * upUnit, -2e9, 2e9)));
    };
    return std::array{place(0, above, text.x, text.alongX, text.upX),
                      place(0, above, text.y, text.alongY, text.upY),
                      place(way.x, way.y + above, text.x, text.alongX, text.upX),
                      place(way.x, way.y + above, text.y, text.alongY, text.upY)};
}

void Painter::paintPenText(FrameBuffer& picture, const PixelRect& clip, const PenText& text,
                           const ViewportState& viewport, const Ink& ink) const
{
    // Four words are two points, enough for a Vector; longer strokes go on as a Polyline.
    constexpr std::uint32_t ofOneLine = 4;
    const bool isPlain = isPlainHairline(ink);
    if (const auto line = lineOfTinyText(text, viewport))
        return paintEntry(picture, clip, Entry::Vector, line->data(), ofOneLine, viewport, ink);
    forEachPenLetter(text, [&](const PenGlyph& letter, PenFrame& frame) {
        // A letter whose four corners share one pixel becomes a dot. The return leaves only this
        // lambda, so the next letter follows.
        if (isPlain)
            if (const auto pixel = onePixelOf(frame.corners(letter).data(), 8, viewport))
                return paintDot(picture, clip, pixel->first, pixel->second, ink);
        forEachStrokeOf(letter, frame, [&](const std::uint32_t* xy, std::uint32_t count) {
            const Entry kind = count > ofOneLine ? Entry::Polyline : Entry::Vector;
            paintEntry(picture, clip, kind, xy, count, viewport, ink);
        });
    });
}

namespace
{

// What can be seen in an area, told by its corners alone.
class Near
{
public:
    // The area is turned into units once, so that testing an entry needs no conversion of its
    // points.
    Near(const ViewportState& viewport, const PixelRect& area, int reach)
        : m_box(viewport.logical(area, reach))
    {
    }

    bool mayMeet(Entry kind, const std::uint32_t* words, std::uint32_t length) const
    {
        // Only the kinds from Vector to Triangles hold nothing but coordinates, and this relies on
        // their order in Entry. The rest are let through, as their words cannot be read as points.
        if (kind < Entry::Vector || kind > Entry::Triangles)
            return true;
        LogicalBox box;
        for (std::uint32_t i = 0; i + 1 < length; i += 2)
            box.add(whole(words[i]), whole(words[i + 1]));
        return box.meets(m_box);
    }

private:
    const LogicalBox m_box;
};

// Is the part that a highlight names the one being read? The path lists the containers from the
// outermost inwards; its last entry is the entity itself.
bool isMarked(const Highlight& highlight, const std::vector<std::int64_t>& nesting, std::int64_t marker)
{
    const SegmentPart& part = highlight.part();
    // The length is compared first, since std::equal would otherwise read past the end of nesting.
    // The path {7, 12} fits a nesting of {7, 12, 30}, but not one of {7, 30}.
    if (part.path.size() > nesting.size() || !std::equal(part.path.begin(), part.path.end(), nesting.begin()))
        return false;
    // Marker 0 names the whole entity, whatever marker is being read.
    return part.marker == 0 || part.marker == marker;
}

} // namespace

namespace
{

// Lines that can be picked each by itself, but go on from one another: where they are half transparent, a
// corner that both paint would be darker.
class SeeThroughRun
{
public:
    SeeThroughRun(FrameBuffer& picture, const PixelRect& clip, const ViewportState& viewport)
        : m_picture(picture), m_clip(clip), m_viewport(viewport)
    {
    }

    // Collects lines that follow one another with the same colour, transparency and width, and
    // paints them as one path. When it gives false, the caller paints the entry itself; what was
    // collected has been painted by then, so the drawing order stays.
    bool takes(Entry kind, const std::uint32_t* words, const Ink& ink) // false: it is no such line
    {
        constexpr int opaque = 255;
        // Most ink is opaque, and as long as nothing is waiting it costs just this test.
        if (ink.alpha == opaque && m_words.empty()) [[likely]]
            return false;
        const bool isLine = kind == Entry::Vector && ink.alpha != opaque && ink.width > 1 && !ink.dashes &&
                            !ink.lineType && (words[0] != words[2] || words[1] != words[3]);
        const bool goesOn = isLine && !m_words.empty() && std::equal(words, words + 2, m_words.end() - 2) &&
                            ink.colour == m_ink.colour && ink.alpha == m_ink.alpha &&
                            ink.width == m_ink.width;
        if (!goesOn)
            paint();
        if (isLine) {
            // A line that goes on adds its far end alone: (0,0)-(5,0) and then (5,0)-(5,5) give
            // three corners, not four.
            m_words.insert(m_words.end(), goesOn ? words + 2 : words, words + 4);
            m_ink = ink;
        }
        return isLine;
    }
    // Has to be called once more after the last entry, or the run still waiting would be lost.
    void paint()
    {
        if (!m_words.empty())
            paintPath(m_picture, m_clip, m_viewport,
                      pointsOf(m_words.data(), static_cast<std::uint32_t>(m_words.size()), m_viewport),
                      m_ink);
        m_words.clear();
    }

private:
    FrameBuffer& m_picture;
    const PixelRect& m_clip;
    const ViewportState& m_viewport;
    std::vector<std::uint32_t> m_words; // the corners
    Ink m_ink;
};

} // namespace

// Paints one list within clip. Highlighted lists are walked by paintHighlighted, short ones entry
// by entry, and long ones with a test that passes over entries elsewhere. For a short list that
// test would cost more than it saves.
void Painter::paintList(FrameBuffer& picture, const PixelRect& clip, const ListWords& list,
                        const ViewportState& viewport, const Highlight* highlight)
{
    constexpr std::uint32_t isLong = 500; // words: of an object with many pieces most may lie elsewhere
    SeeThroughRun run(picture, clip, viewport);
    const auto paint = [&](Entry kind, const std::uint32_t* words, std::uint32_t length, const Ink& ink) {
        if (!run.takes(kind, words, ink))
            paintEntry(picture, clip, kind, words, length, viewport, ink);
    };
    // Refers to the lambda above, so it must not outlive this call.
    struct NearPieces {
        const decltype(paint)& paintIt;
        const Near near;
        bool wants(Entry kind, const std::uint32_t* words, std::uint32_t length) const
        {
            return near.mayMeet(kind, words, length);
        }
        void operator()(Entry kind, const std::uint32_t* words, std::uint32_t length, const Ink& ink) const
        {
            paintIt(kind, words, length, ink);
        }
    };
    if (highlight)
        paintHighlighted(picture, clip, list, viewport, *highlight);
    else if (list.length < isLong)
        forEachVisible(list, viewport, paint);
    else
        forEachVisible(list, viewport, NearPieces{paint, Near(viewport, clip, strokeReach())});
    run.paint();
}

// Completes a pen's ink in a fixed order: width by layer, then the look, then the strength of the
// pass, and the merge last. Look 0 leaves the colour alone.
Ink Painter::inkOf(const ResolvedPen& pen, std::uint32_t layer, int look, const ViewportState& viewport) const
{
    Ink ink = pen.ink;
    // A layer beyond the table has weight 0, which widthOfWeight takes as the default.
    if (pen.weightByLayer)
        ink.width =
            widthOfWeight(layer < m_settings.layerWeights.size() ? m_settings.layerWeights[layer] : 0);
    // The remainder keeps any number of a look inside the table.
    if (look)
        ink = withLook(ink, m_settings.look[static_cast<std::size_t>(look) % PaintSettings::looks],
                       viewport.background);
    // The empty look changes no colour, it only moves the ink towards the background.
    if (m_strength < 1)
        ink = withLook(ink, {{}, m_strength}, viewport.background);
    if (ink.merge != Merge::None)
        ink.merge = mergeOn(viewport.background);
    return ink;
}

// Usual is replaced by the look from the settings. Glow gives way to Tinted when more than 5000
// highlights would each need a wide transparent stroke.
int Painter::lookOf(const Highlight& highlight) const
{
    constexpr std::size_t mostGlowing = 5000; // wide strokes take time
    const int look = highlight.look == Usual ? m_settings.usualHighlight : highlight.look;
    return look == Glow && m_scene.highlights().size() > mostGlowing ? Tinted : look;
}

// Over an image its own pixels would show nothing.
void Painter::paintHighlightedEntry(FrameBuffer& picture, const PixelRect& clip, Entry kind,
                                    const std::uint32_t* words, std::uint32_t length,
                                    const ViewportState& viewport, const Ink& ink) const
{
    // Only records can be images, so words[0] is taken as a record's number for that kind alone.
    const ImageRecord* const image =
        kind == Entry::Record ? std::get_if<ImageRecord>(&m_scene.record(words[0])) : nullptr;
    if (!image) {
        paintEntry(picture, clip, kind, words, length, viewport, ink);
        return;
    }
    const Affine toPixels = pixelsOf(viewport).after(readPlacement(words + 1));
    if (!m_settings.highlightsImageFrames) {
        const Loops frame = frameOf(*image).mapped(toPixels);
        // A veil of 96 in 255 lets the image show through. The frame is painted over it below, and
        // alone if the settings ask for frames.
        Ink veil = ink;
        veil.alpha = 96;
        paintPolygon(picture, clip, frame.xy, frame.counts, veil);
    }
    paintImageFrame(picture, clip, *image, toPixels, viewport, ink);
}

void Painter::paintImageFrame(FrameBuffer& picture, const PixelRect& clip, const ImageRecord& image,
                              const Affine& toPixels, const ViewportState& viewport, const Ink& ink) const
{
    const Loops frame = frameOf(image).mapped(toPixels);
    auto first = frame.xy.begin();
    for (const int count : frame.counts) {
        // The loops lie one after another in xy, each with two numbers for a point, so first must
        // move on by twice the count.
        std::vector<double> loop(first, first + 2 * std::ptrdiff_t{count});
        first += 2 * std::ptrdiff_t{count};
        loop.insert(loop.end(), {loop[0], loop[1]});
        paintPath(picture, clip, viewport, loop, ink);
    }
}

// Walks the list itself, since it needs the nesting and markers to tell which entries are named.
// Entries that match are painted once, or twice where dashes need their gaps covered.
void Painter::paintHighlighted(FrameBuffer& picture, const PixelRect& clip, const ListWords& list,
                               const ViewportState& viewport, const Highlight& highlight) const
{
    // A highlight may be wider than the line under it, so its width is added to the reach;
    // otherwise strokes would be cut at the edge of a band or area.
    const Near near(viewport, clip, strokeReach() + strokeMargin + m_settings.highlightWidth);
    const auto* words = list.words;
    const ResolvedPen* pen = nullptr;
    std::uint32_t layer = 0;
    std::int64_t marker = 0;
    // Starts with the key of the segment, the outermost container of any path.
    std::vector<std::int64_t> nesting{m_scene.keyOf(highlight.segment)};

    for (std::uint32_t i = 0; i < list.length;) {
        const auto kind = entryKind(words[i]);
        const auto length = entryLength(words[i]);
        const auto* values = words + i + 1;
        // Moves past the head word and its values before the switch, so that each continue below
        // reaches the next entry.
        i += 1 + length;
        switch (kind) {
        case Entry::Pen: pen = &m_pens[values[0]]; continue;
        case Entry::Layer: layer = values[0]; continue;
        case Entry::Marker:
            // The low word comes first: 5 and 1 make 4294967301.
            marker = static_cast<std::int64_t>(values[0] | static_cast<std::uint64_t>(values[1]) << 32);
            continue;
        case Entry::EntityBegin:
            nesting.push_back(
                static_cast<std::int64_t>(values[0] | static_cast<std::uint64_t>(values[1]) << 32));
            continue;
        case Entry::EntityEnd: nesting.pop_back(); continue;
        default: break;
        }
        // Tested after the state has been followed, so that pens, layers and nesting stay right
        // behind entries that are left out.
        if ((layer & hiddenLayer) || !pen || !(pen->visible || pen->onlyHighlighted) ||
            !isMarked(highlight, nesting, marker) || !near.mayMeet(kind, values, length))
            continue;

        auto ink = inkOf(*pen, layer, 0, viewport);
        const int look = lookOf(highlight);
        // The whole ink is replaced, not just its colour: width, dashes and transparency then come
        // from a pen with default attributes.
        if (m_settings.highlightColour.method() != ComplexColor::None)
            ink = resolve({m_settings.highlightColour, {}, {}, 0}).ink;
        const bool isTinted = look == Glow || look == Tinted;
        if (isTinted)
            ink.colour = m_settings.colourOf(m_settings.highlightColour).value_or(glowColour);
        if (look == Glow) {
            // Two pixels more on either side, half transparent: a line of width 1 glows 5 wide.
            ink.width += 4;
            ink.alpha = 128;
        } else if (look == Thick || look == ThickDashed)
            ink.width = std::max<double>(ink.width, m_settings.highlightWidth);
        if (look != Thick && !isTinted) {
            // The line below is solid, so its gaps are painted first.
            auto gaps = ink;
            gaps.colour = viewport.background;
            gaps.dashes = nullptr;
            paintHighlightedEntry(picture, clip, kind, values, length, viewport, gaps);
            // The settings count patterns from 1 to 16; zero or less takes the usual highlight
            // dashes.
            ink.dashes =
                m_settings.highlightPattern > 0 ? patterns[m_settings.highlightPattern - 1] : highlightDashes;
        }
        paintHighlightedEntry(picture, clip, kind, values, length, viewport, ink);
    }
}

std::uint8_t Painter::draggedLook() const
{
    // Without a colour for dragged objects they keep their own, as look 0 changes nothing.
    return m_settings.look[lookOfDragged].colour ? lookOfDragged : 0;
}

// Asks the scene for the lists of each box, and goes through all lists once if it fails for any of
// them.
void Painter::gather(std::vector<SeenLists>& seen) const
{
    if (std::ranges::all_of(seen, [&](SeenLists& each) {
            return m_scene.findPainted(each.viewport, each.within, each.lists);
        }))
        return;
    // Some boxes may have been filled before one failed, and their lists would otherwise be there
    // twice.
    for (SeenLists& each : seen)
        each.lists.clear();
    m_scene.forEachList(kMainMode, [&](const SceneList& list) {
        for (SeenLists& each : seen)
            if (list.viewport == each.viewport && !list.hidden && list.box.meets(each.within))
                each.lists.push_back(&list);
    });
}

namespace
{
template <class Paint> void forEachBand(const PixelRect& area, Paint paint)
{
    // The added band takes the rows left over: 130 rows make bands of 64, 64 and 2. With 128 rows
    // it is empty and is skipped.
    parallel(area.height() / bandRows + 1, [&](int band) {
        const PixelRect clip{area.x1, area.y1 + band * bandRows, area.x2,
                             std::min(area.y1 + (band + 1) * bandRows - 1, area.y2)};
        if (!clip.isEmpty())
            paint(static_cast<std::size_t>(band), clip);
    });
}
} // namespace

// Lists are dealt out to horizontal bands once, in drawing order; then the bands are painted side
// by side. Each pixel is written by one band in drawing order, whatever the number of threads.
template <class BoxAt, class WordsAt>
void Painter::paintBands(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                         std::size_t count, const BoxAt& boxAt, const WordsAt& wordsAt)
{
    // The same number of bands as in forEachBand, whose band numbers are used as indices below.
    const int bands = area.height() / bandRows + 1;
    constexpr std::size_t portion = 1 << 16;
    // Rounded up, so 65537 lists make two portions and no lists make none.
    const int portions = static_cast<int>((count + portion - 1) / portion);
    // By portion, then by band. Each thread fills the lists of its own portion, so no lock is
    // needed, and reading the portions in turn gives back the drawing order.
    std::vector<std::vector<std::vector<ListWords>>> dealt(static_cast<std::size_t>(portions));
    const int margin = strokeReach();
    const LogicalBox seen = viewport.logical(area, margin);
    const double rowsPerUnit = viewport.scaleY();
    // Band of a row in units, counted from the top of the area. beyond widens it by pixels: a box
    // that starts at row 66 with a margin of 6 reaches row 60 and so begins in band 0, not 1.
    const auto bandAt = [&](int y, int beyond) {
        const double row =
            viewport.bounds.y1 - area.y1 + beyond + static_cast<double>(y - viewport.view.y1) * rowsPerUnit;
        return static_cast<int>(std::clamp<double>(row / bandRows, 0, bands - 1));
    };
    parallel(portions, [&](int part) {
        auto& own = dealt[static_cast<std::size_t>(part)];
        own.resize(static_cast<std::size_t>(bands));
        const auto begin = static_cast<std::size_t>(part) * portion;
        for (auto i = begin; i < std::min(begin + portion, count); ++i) {
            const LogicalBox& box = boxAt(i);
            if (!box.meets(seen))
                continue;
            const int last = bandAt(box.y2, margin + 1);
            // A list that crosses several bands is entered in each of them, and the clip of a band
            // keeps its part apart.
            for (int band = bandAt(box.y1, -margin); band <= last; ++band)
                own[static_cast<std::size_t>(band)].push_back(wordsAt(i));
        }
    });

    forEachBand(area, [&](std::size_t band, const PixelRect& clip) {
        for (const auto& part : dealt) {
            const auto& own = part[band];
            for (std::size_t i = 0; i < own.size(); ++i) {
                constexpr std::size_t ahead = 12; // lists; by then their words have come from memory
                if (i + ahead < own.size()) {
                    __builtin_prefetch(own[i + ahead].words);
                    __builtin_prefetch(own[i + ahead].words + 8);
                }
                paintList(picture, clip, own[i], viewport, nullptr);
            }
        }
    });
}

void Painter::paintBands(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                         const std::vector<const SceneList*>& lists, std::uint8_t look)
{
    paintBands(
        picture, area, viewport, lists.size(),
        [&](std::size_t i) -> const LogicalBox& { return lists[i]->box; },
        [&](std::size_t i) { return wordsOf(*lists[i], look); });
}

// Runs over the viewports twice: first to find what each one needs to see, so that the scene is
// asked once for all, then to paint. Viewports later in the order cover earlier ones.
void Painter::paintMain(FrameBuffer& picture, const std::vector<PixelRect>& areas)
{
    m_strength = m_settings.strength;
    std::vector<SeenLists> seen;
    for (const int index : m_viewports.order()) {
        const auto& viewport = *m_viewports.find(index);
        // One box round all areas in this viewport. It may take in lists between two areas;
        // paintBands drops them again.
        LogicalBox within;
        for (const auto& area : areas)
            if (const auto part = area.intersected(viewport.bounds); !part.isEmpty())
                within.add(viewport.logical(part, pixelWidth(24)));
        if (viewport.visible && viewport.showsMainMode && !within.isEmpty())
            seen.push_back({index, within});
    }
    gather(seen);
    for (const int index : m_viewports.order()) {
        const auto& viewport = *m_viewports.find(index);
        if (!viewport.visible)
            continue;
        // A viewport without an entry shows no lists but still gets its background.
        const auto own = std::ranges::find(seen, index, &SeenLists::viewport);
        const auto lists = own == seen.end() ? std::vector<const SceneList*>() : std::move(own->lists);
        for (const auto& area : areas) {
            const auto part = area.intersected(viewport.bounds).intersected(picture.bounds());
            if (part.isEmpty())
                continue;
            // Must come before the fill, or the background would be kept outside the clip region
            // as well.
            const ClipScope clipped(picture, part, viewport);
            if (viewport.hasBackground)
                picture.fill(part, viewport.background);
            if (viewport.showsMainMode)
                paintBands(picture, part, viewport, lists);
        }
    }
}

// Adds one segment to a picture that is already there. Nothing is cleared and no other list is
// painted again, so the segment comes to lie on top.
void Painter::paintSegment(FrameBuffer& picture, SegmentId id)
{
    m_strength = m_settings.strength;
    for (const int index : m_viewports.order()) {
        const auto& viewport = *m_viewports.find(index);
        const auto* list = m_scene.listOf(id, index);
        if (!list || list->hidden || !viewport.visible || !viewport.showsMainMode)
            continue;
        const auto part = viewport.pixels(list->box, strokeMargin).intersected(picture.bounds());
        const ClipScope clipped(picture, part, viewport);
        if (!part.isEmpty())
            paintList(picture, part, wordsOf(*list), viewport, nullptr);
    }
}

void Painter::paintHighlights(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                              int index)
{
    for (const auto& highlight : m_scene.highlights()) {
        // A highlight with a negative viewport number is for all viewports.
        if (highlight.look == Highlight::pale || (highlight.viewport >= 0 && highlight.viewport != index))
            continue;
        const auto* list = m_scene.listOf(highlight.segment, index);
        if (list && !list->hidden && !viewport.pixels(list->box, 8).intersected(area).isEmpty())
            paintList(picture, area, wordsOf(*list), viewport, &highlight);
    }
}

// Replaces the colour if the look has one, then mixes each channel with the background: 200 over 0
// at strength 0.5 gives 100. The strength must lie between 0 and 1, since a result above 255 would
// run into the next channel.
Ink Painter::withLook(Ink ink, const Look& look, std::uint32_t background) const
{
    if (look.colour)
        ink.colour = m_settings.colourOf(*look.colour).value_or(ink.colour);
    std::uint32_t mixed = 0;
    for (const int shift : {0, 8, 16}) {
        const double own = ink.colour >> shift & 0xFF, below = background >> shift & 0xFF;
        mixed |= static_cast<std::uint32_t>(below + (own - below) * look.strength + 0.5) << shift;
    }
    ink.colour = mixed;
    return ink;
}

void Painter::paintDragged(FrameBuffer& picture, const PixelRect& area, const ViewportState& viewport,
                           int index, const DragList& drag)
{
    if (!drag.isShown)
        return;
    // Turned objects have words and boxes of their own, all words in one buffer where a piece
    // knows its first word and length. They are painted with the viewport as it is.
    if (const auto& [pieces, words, box] = drag.turned; !pieces.empty())
        return paintBands(
            picture, area, viewport, pieces.size(),
            [&](std::size_t i) -> const LogicalBox& { return pieces[i].box; },
            [&](std::size_t i) {
                return ListWords{words.data() + pieces[i].firstWord, pieces[i].length, draggedLook()};
            });
    std::vector<const SceneList*> lists;
    for (const SegmentId segment : drag.segments)
        if (const auto* list = m_scene.listOf(segment, index))
            lists.push_back(list);
    // Moves the view instead of the objects, so no words are rewritten. A drag of 30 pixels at 0.5
    // pixels to the unit is 60 units; the view starts 60 earlier and everything shows 30 pixels
    // further on.
    ViewportState moved = viewport;
    const auto dx = std::llround(drag.dx / moved.scaleX()), dy = std::llround(drag.dy / moved.scaleY());
    moved.view = {moved.view.x1 - dx, moved.view.y1 - dy, moved.view.x2 - dx, moved.view.y2 - dy};
    paintBands(picture, area, moved, lists, draggedLook());
}

Painter::Overlays Painter::partOf(DrawingMode mode)
{
    // The place in overlayOrder decides. A mode that is not listed is found at the end and counts
    // as above the highlights.
    const auto begin = std::begin(overlayOrder), end = std::end(overlayOrder);
    return std::find(begin, end, mode) <= std::find(begin, end, kHighlightMode) ? Overlays::UpToHighlights
                                                                                : Overlays::AboveHighlights;
}

void Painter::paintOverlays(FrameBuffer& picture, const std::vector<PixelRect>& areas, Overlays part,
                            const std::vector<InvertedStroke> (&strokes)[drawingModes],
                            const std::map<int, DragList>& dragged)
{
    // Overlays keep their full colours, whatever strength the settings give the main mode.
    m_strength = 1;
    for (const int index : m_viewports.order()) {
        const auto& viewport = *m_viewports.find(index);
        if (!viewport.visible)
            continue;
        for (const auto& whole : areas) {
            const auto area = whole.intersected(viewport.bounds).intersected(picture.bounds());
            if (area.isEmpty())
                continue;
            const ClipScope clipped(picture, area, viewport);
            for (const auto mode : overlayOrder) {
                if (partOf(mode) != part)
                    continue;
                // Set anew for each mode, so only dragging shows frames in place of images. Other
                // modes follow kDragMode in its part, which leaves the flag false for later
                // painting.
                m_showsImageFrames = mode == kDragMode && !m_settings.dragsWholeImages;
                if (mode == kHighlightMode)
                    paintHighlights(picture, area, viewport, index);
                if (const auto drag = dragged.find(index); mode == kDragMode && drag != dragged.end())
                    paintDragged(picture, area, viewport, index, drag->second);
                m_scene.forEachList(mode, [&](const SceneList& list) {
                    if (list.viewport == index && !list.hidden)
                        paintList(picture, area, wordsOf(list, mode == kDragMode ? draggedLook() : 0),
                                  viewport, nullptr);
                });
                for (const auto& stroke : strokes[mode]) {
                    if (stroke.viewport != index)
                        continue;
                    // The stroke is given the form of a Vector entry, whose signed coordinates
                    // paintEntry reads back from the words.
                    const std::uint32_t words[4] = {
                        static_cast<std::uint32_t>(stroke.x1), static_cast<std::uint32_t>(stroke.y1),
                        static_cast<std::uint32_t>(stroke.x2), static_cast<std::uint32_t>(stroke.y2)};
                    // These strokes bring a pen of their own instead of a number in m_pens, so it
                    // is resolved here.
                    const auto pen = resolve(stroke.pen);
                    if (pen.visible)
                        paintEntry(picture, area, Entry::Vector, words, 4, viewport, pen.ink);
                }
            }
        }
    }
}

} // namespace zr
