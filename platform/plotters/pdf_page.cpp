/*
 * Turns drawing calls into the operators of a PDF page and collects them in a stream that is
 * packed in pieces as it grows. The page remembers which pen, fill colour and alpha it has written
 * and adds only what changes. Lines of one pen, or plain areas of one colour, are gathered in an
 * open path; stroke() paints it and has to come before a change of state, text, a picture or a
 * clip. Letters are registered with the shared fonts, and finish() closes the content once drawing
 * is over.
 */
#include "plotters/pdf_page.h"

#include "fonts/stroke_font.h"
#include "fonts/ZrFontHandle.h"
#include "geometry/area.h"
#include "imaging/jpeg.h"
#include "plotters/pdf_font.h"
#include "runtime/units.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstdio>
#include <utility>

#include <zlib.h>

namespace
{

constexpr double pointsPerMillimetre = 72 / zr::inch;
constexpr int parts = 10;           // of a step; coordinates are whole numbers of them
constexpr int longestPath = 1000;   // lines that are drawn at once
constexpr int mostCorners = 100000; // of areas that are

std::string colourWords(std::uint32_t colour, const char* operation)
{
    const auto part = [&](int shift) { return (colour >> shift & 0xFF) / 255.0; };
    return printed("%.4f %.4f %.4f %s\n", part(16), part(8), part(0), operation);
}

// As the page has it.
bool isSamePlace(ZrGePoint2d a, ZrGePoint2d b)
{
    // Rounded as number() does it: 0.96 and 1.04 both become 10 and are one place.
    return std::lround(a.x * parts) == std::lround(b.x * parts) &&
           std::lround(a.y * parts) == std::lround(b.y * parts);
}

} // namespace

// Numbers as the format knows them: without exponents.
std::string printed(const char* format, ...)
{
    // Longer results are cut off at 511 characters, so text of open length is joined to the result
    // and not passed through here.
    char text[512];
    va_list values;
    va_start(values, format);
    const int length = std::vsnprintf(text, sizeof text, format, values);
    va_end(values);
    return {text, static_cast<std::size_t>(std::clamp<int>(length, 0, sizeof text - 1))};
}

// Even no bytes give a short stream, so an empty result means that zlib has failed.
std::string deflated(const std::string& bytes)
{
    uLongf size = compressBound(static_cast<uLong>(bytes.size()));
    std::string packed(size, '\0');
    if (compress2(reinterpret_cast<Bytef*>(packed.data()), &size,
                  reinterpret_cast<const Bytef*>(bytes.data()), static_cast<uLong>(bytes.size()), 1) != Z_OK)
        return {};
    packed.resize(size);
    packed.shrink_to_fit(); // pictures wait until all pages are drawn
    return packed;
}

PdfPage::PdfPage(PdfFonts& fonts, double width, double height, double stepsPerMillimetre, double leftMargin,
                 double lowerMargin)
    : m_fonts(fonts), m_width(width * pointsPerMillimetre), m_height(height * pointsPerMillimetre)
{
    // Written first, so that all later coordinates can be whole tenths of a step, counted from the
    // corner within the margins.
    const double scale = pointsPerMillimetre / stepsPerMillimetre / parts;
    add(printed("%.10f 0 0 %.10f %.4f %.4f cm\n", scale, scale, leftMargin * pointsPerMillimetre,
                lowerMargin * pointsPerMillimetre));
}

void PdfPage::number(double steps)
{
    // Times 10 this is 2000000000, just within a signed number of 32 bits.
    constexpr double farthest = 2e8; // readers know numbers of 32 bits
    char digits[24];
    const auto value = std::lround(std::clamp(steps, -farthest, farthest) * parts);
    char* const end = std::to_chars(digits, digits + sizeof digits, value).ptr;
    *end = ' ';
    m_content.bytes.append(digits, static_cast<std::size_t>(end + 1 - digits));
}

void PdfPage::point(double x, double y, char operation)
{
    number(x);
    number(y);
    const char words[] = {operation, '\n'};
    m_content.bytes.append(words, sizeof words);
    m_content.passOn();
}

void PdfPage::forgetState()
{
    // Around a clip the reader saves its state and brings it back, and the page keeps no copy of
    // that. After this the next line or area writes its colour and alpha again.
    m_hasLinePen = false;
    m_fillColour = m_alpha = -1;
}

void PdfPage::useAlpha()
{
    const int alpha = m_pen.alpha + (m_pen.merges ? merging : 0);
    if (m_alpha == alpha)
        return;
    m_alpha = alpha;
    // Noted so that the page's resources define the name that is written here.
    m_alphas[alpha] = true;
    add(printed("/A%d gs\n", alpha));
}

void PdfPage::useForLines()
{
    if (m_gathersAreas)
        stroke();
    if (m_hasLinePen && m_linePen == m_pen)
        return;
    // What is gathered so far belongs to the old pen, and painting uses the state at its end, so
    // it has to be painted before the state changes.
    stroke();
    useAlpha();
    if (!m_hasLinePen || m_linePen.colour != m_pen.colour)
        add(colourWords(m_pen.colour, "RG"));
    if (!m_hasLinePen || m_linePen.width != m_pen.width) {
        number(m_pen.width);
        add("w\n");
    }
    constexpr int caps[] = {1, 0, 2},
                  joins[] = {1, 0, 2}; // round, then butt and mitre, then square and bevel
    add(printed("%d J %d j\n", caps[static_cast<int>(m_pen.ends)], joins[static_cast<int>(m_pen.joins)]));
    if (m_pen.dashes || (m_hasLinePen && m_linePen.dashes)) {
        add("[");
        // The runs end with a 0, and a null pointer stands for none.
        for (const int* run = m_pen.dashes; run && *run; ++run)
            number(*run * m_pen.dashUnit);
        add("] 0 d\n");
    }
    m_linePen = m_pen;
    m_hasLinePen = true;
}

void PdfPage::useForFills()
{
    // The open path can go on growing, as neither colour nor alpha would change.
    if (m_gathersAreas && m_alpha == m_pen.alpha && !m_pen.merges &&
        m_fillColour == static_cast<long>(m_pen.colour))
        return;
    stroke();
    useAlpha();
    // Lines and areas share one alpha operator. Without this a line with the earlier pen would
    // seem to need no change, and would be drawn with the alpha of the area.
    if (m_hasLinePen) {
        m_linePen.alpha = m_pen.alpha;
        m_linePen.merges = m_pen.merges;
    }
    if (m_fillColour == static_cast<long>(m_pen.colour))
        return;
    m_fillColour = m_pen.colour;
    add(colourWords(m_pen.colour, "rg"));
}

void PdfPage::stroke()
{
    // Writes nothing if nothing is gathered, so it can be called at any time. The outline ends
    // too: a later line must not go on from a path that has been painted.
    const bool areAreas = std::exchange(m_gathersAreas, false);
    m_inOutline = 0;
    if (std::exchange(m_gathered, 0))
        add(areAreas ? "f\n" : "S\n");
}

// Lines of one pen are one path. Those that shine through have to add up where they cross, but not where one
// goes on from the other. One that does is the same outline, also for programs that fill or cut along it.
void PdfPage::beginLine(ZrGePoint2d start)
{
    useForLines();
    // Lines from A to B and from B to C with a round opaque pen become one outline. With butt ends
    // or dashes the second gets a start of its own, since a join would show. Lines that shine
    // through go on with any pen, or B would be painted twice; if they start elsewhere, the path
    // is painted first, so that crossings add up.
    const bool goesOn = m_inOutline > 0 && isSamePlace(m_end, start), isOpaque = m_pen.alpha == 255,
               isRound = m_pen.ends == LineEnd::Round && m_pen.joins == LineJoin::Round;
    if (!isOpaque && !goesOn)
        stroke();
    if (goesOn && (!isOpaque || (isRound && !m_pen.dashes))) // else it looks otherwise
        return;
    point(start.x, start.y, 'm');
    m_start = m_end = start;
    m_inOutline = 0;
}

void PdfPage::lineTo(ZrGePoint2d end)
{
    constexpr int fewestSides = 3;
    ++m_gathered;
    m_end = end;
    // Back at the start after three sides or more, h draws the last side and joins the corner: a
    // triangle is m, l, l, h. Two sides, there and back, stay open. After h the next line starts a
    // new outline.
    if (++m_inOutline < fewestSides || !isSamePlace(m_end, m_start))
        return point(end.x, end.y, 'l');
    add("h\n");
    m_inOutline = 0;
}

void PdfPage::line(double x1, double y1, double x2, double y2)
{
    beginLine({x1, y1});
    lineTo({x2, y2});
    if (m_gathered >= longestPath)
        stroke();
}

void PdfPage::polyline(const std::vector<double>& xy)
{
    if (xy.size() < 4)
        return;
    // Has to come before the test below: with another pen it paints the open path and resets
    // m_inOutline, and then there is nothing to go on from.
    useForLines();
    const std::size_t count = xy.size() / 2;
    const auto at = [&](std::size_t i) { return ZrGePoint2d(xy[2 * i], xy[2 * i + 1]); };
    // If the open outline ends at B and these points run from C to B, they are drawn from B to C,
    // so that the outline isn't broken.
    const bool runsBack =
        m_inOutline > 0 && isSamePlace(m_end, at(count - 1)) && !isSamePlace(m_end, at(0)); // as arcs may
    const auto next = [&](std::size_t i) { return at(runsBack ? count - 1 - i : i); };
    beginLine(next(0));
    for (std::size_t i = 1; i < count; ++i)
        lineTo(next(i));
    if (m_gathered >= longestPath)
        stroke();
}

void PdfPage::path(const Loops& loops)
{
    std::size_t at = 0;
    for (const int count : loops.counts) {
        for (int i = 0; i < count; ++i, at += 2)
            point(loops.xy[at], loops.xy[at + 1], i == 0 ? 'm' : 'l');
        if (count > 0)
            add("h\n");
    }
}

// Areas of one colour are one path: where two touch, readers let the paper shine through between paths.
bool PdfPage::gather(const Loops& loops)
{
    // Where gathered areas overlap they are painted only once, which shows unless they are opaque.
    // Several loops may be holes and need the caller's rule.
    if (loops.counts.size() != 1 || m_pen.alpha != 255 || m_pen.merges)
        return false;
    std::vector<ZrGePoint2d> corners;
    for (std::size_t i = 0; i + 1 < loops.xy.size(); i += 2)
        if (const ZrGePoint2d corner(loops.xy[i], loops.xy[i + 1]);
            corners.empty() || corner != corners.back())
            corners.push_back(corner);
    if (corners.size() < 3 || !zr::isSimple(corners))
        return false;
    // The path is filled by the winding rule: two areas the same way round count 2 where they
    // overlap and are filled, opposite ones count 1 - 1 = 0 and would leave a hole.
    if (zr::signedArea(corners) < 0) // all run the same way round, or one would take away from another
        std::ranges::reverse(corners);
    for (const ZrGePoint2d& corner : corners)
        point(corner.x, corner.y, &corner == &corners.front() ? 'm' : 'l');
    add("h\n");
    m_gathersAreas = true;
    m_gathered += static_cast<int>(corners.size());
    if (m_gathered >= mostCorners)
        stroke();
    return true;
}

void PdfPage::polygon(const Loops& loops, Rule rule)
{
    useForFills();
    if (gather(loops))
        return;
    // The area has its own rule, so it can't share a path with those gathered before.
    stroke();
    path(loops);
    add(rule == Rule::EvenOdd ? "f*\n" : "f\n");
}

void PdfPage::beginClip(const Loops& loops)
{
    stroke();
    // Pairs with the Q in endClip(), so the two have to be called in turn. The path is painted
    // before, as it can't reach across a q.
    add("q\n");
    path(loops);
    add("W* n\n");
    forgetState();
}

void PdfPage::endClip()
{
    stroke();
    add("Q\n");
    forgetState();
}

void PdfPage::image(const Image& image)
{
    const auto count = static_cast<std::size_t>(image.width) * static_cast<std::size_t>(image.height);
    std::string colours, alphas;
    colours.reserve(3 * count);
    alphas.reserve(count);
    bool isOpaque = true;
    for (std::size_t i = 0; i < count; ++i) {
        const std::uint32_t pixel = image.pixels[i], alpha = pixel >> 24;
        isOpaque = isOpaque && alpha == 255;
        alphas += static_cast<char>(alpha);
        // The colours come multiplied by their alpha, and the format wants them plain: 64 at an
        // alpha of 128 becomes 127. Where alpha is 0 there is nothing to divide by, and white is
        // taken.
        for (const int shift : {16, 8, 0}) {
            const std::uint32_t part = pixel >> shift & 0xFF;
            colours += static_cast<char>(alpha ? std::min(part * 255 / alpha, 255u) : 255);
        }
    }
    // No alphas means opaque and spares the mask. Of 100 by 100 pixels, 30000 bytes, more than
    // 15000 have to be left after packing before a JPEG is tried.
    Picture picture{image.width, image.height, deflated(colours),
                    isOpaque ? std::string() : deflated(alphas)};
    // Drawings and letters shrink to a small part, and stay sharp. What doesn't is a photograph: a sheet with
    // one would be too large to be mailed.
    if (picture.colours.size() > colours.size() / 2)
        if (std::string photograph = zr::encodeJpeg(image.width, image.height, colours);
            !photograph.empty() && photograph.size() < picture.colours.size()) {
            // Only if it is shorter still. resourcesOf chooses the filter by the flag.
            picture.colours = std::move(photograph);
            picture.isPhotograph = true;
        }
    m_pictures.push_back(std::move(picture));

    // The format's pictures stand on their lower edge.
    stroke();
    useAlpha();
    add("q\n");
    // The format draws a picture into a square of side 1 with its origin at the lower left, so the
    // way up is minus down, and the origin is the corner plus down.
    for (const double value : {image.along[0], image.along[1], -image.down[0], -image.down[1],
                               image.corner[0] + image.down[0], image.corner[1] + image.down[1]})
        number(value);
    add(printed("cm /I%zu Do Q\n", m_pictures.size() - 1));
}

void PdfPage::finish()
{
    stroke();
    // A second call must not end the stream again.
    if (m_packed.empty())
        m_packed = m_content.finish();
}

std::string utf16Digits(const std::wstring& text)
{
    std::string digits;
    for (const wchar_t letter : text) {
        // Characters beyond FFFF become a pair: 1F600 gives D83D DE00. Where wchar_t has 16 bits,
        // pairs arrive as two letters and pass through as they are.
        const auto code = static_cast<std::uint32_t>(letter);
        if (code > 0xFFFF)
            digits += printed("%04X%04X", 0xD800 + ((code - 0x10000) >> 10), 0xDC00 + (code & 0x3FF));
        else
            digits += printed("%04X", code);
    }
    return digits;
}

// Shown in a font of the size 1; all its letters together have a length in ems.
void PdfPage::addText(const std::string& font, bool isSeen, const Text& text, double letters,
                      const std::string& shown)
{
    constexpr int filled = 0, invisible = 3;
    // The vector along spans the whole text, so it is divided by the length in ems: 5 ems over 100
    // steps make 200 tenths of a step for one em.
    const double share = parts / letters;
    stroke();
    add("BT /" + font +
        printed(" 1 Tf %d Tr %.4f %.4f %.4f %.4f %.4f %.4f Tm ", isSeen ? filled : invisible,
                text.along[0] * share, text.along[1] * share, text.up[0] * parts, text.up[1] * parts,
                text.start[0] * parts, text.start[1] * parts) +
        shown + " ET\n");
}

// The font has letters of one em each; the frame makes them as long together as the text is.
void PdfPage::unseenText(const Text& unseen)
{
    constexpr std::size_t digitsOfLetter = 4;
    const std::string digits = utf16Digits(unseen.letters);
    if (digits.empty())
        return;
    addText("F", false, unseen, static_cast<double>(digits.size()) / digitsOfLetter, "<" + digits + "> Tj");
    m_fonts.hasUnseenText = true;
}

bool PdfPage::text(const Text& text)
{
    constexpr double thousandths = 1000;
    const auto [number, font] = m_fonts.use(*text.font);
    std::string shown = "[<";
    double length = 0;
    for (const wchar_t letter : text.letters) {
        const auto code = static_cast<char32_t>(letter);
        // Numbers between the letters are taken off the advance, in thousandths. With a tracking
        // of 1.2 an advance of 0.5 gets -100, which moves on by 0.1 em more and agrees with the
        // 0.6 added to the length.
        const double advance = text.font->glyph(code).advance;
        length += advance * text.tracking;
        shown += printed("%04X", font.codeOf(code));
        if (text.tracking != 1)
            shown += printed("> %.3f <", advance * (1 - text.tracking) * thousandths);
    }
    // addText divides by this length.
    if (!(length > 0))
        return false;
    useForFills();
    addText(printed("T%zu", number), true, text, length, shown + ">] TJ");
    return true;
}

// Turned and moved by the frame; how high and slanted the letters are, and how wide the pen, their font
// knows.
bool PdfPage::penText(const PenText& text)
{
    constexpr double thousandths = 1000,
                     finest = 0.01; // of the pen's width: one font for all that look alike
    const double unit = std::hypot(text.along[0], text.along[1]), size = unit * text.font.above();
    if (!(size > 0) || !(m_pen.width > 0))
        return false;
    const double x = text.along[0] / unit, y = text.along[1] / unit;
    const auto share = [&](double length) {
        return static_cast<int>(std::lround(length / unit * thousandths));
    };
    // Keeps three digits of the width, whatever its size: 83.47 has a step of 0.1 and becomes
    // 83.5.
    const double width = m_pen.width / size * thousandths,
                 step = std::pow(10, std::floor(std::log10(width))) * finest;
    // The vector up is split into its part along the line of writing, which is the slant, and the
    // part across it, the height. Turned text can so share a font with level text.
    const PenLook look{&text.font,
                       share(text.up[0] * x + text.up[1] * y),
                       share(text.up[1] * x - text.up[0] * y),
                       std::round(width / step) * step,
                       m_pen.ends,
                       m_pen.joins};
    std::string shown;
    std::size_t font = 0;
    std::uint32_t block = 0;
    for (const std::uint32_t letter : text.letters) {
        // A pen font holds one block of letters, so a letter from another block closes the array
        // and selects another font. Nothing is on the page yet, so returning false leaves no half
        // a text behind.
        if (shown.empty() || letter / PdfPenFont::lettersOfBlock != block) {
            const PdfPenFonts::Used used = m_fonts.pen.use(look, letter);
            if (!used.font)
                return false;
            shown += printed(shown.empty() ? "/P%zu 1 Tf[<" : ">]TJ/P%zu 1 Tf[<", font = used.number);
            block = letter / PdfPenFont::lettersOfBlock;
        }
        const double advance = m_fonts.pen.advanceOf(font, letter);
        shown += printed("%02X", static_cast<unsigned>(PdfPenFont::codeOf(letter)));
        // These advances are thousandths already, unlike those in text().
        if (text.tracking != 1)
            shown += printed(">%.1f<", advance * (1 - text.tracking));
    }
    if (shown.empty())
        return true;
    useForLines(); // readers differ in which of both colours they take
    useForFills();
    // The frame only turns and scales evenly, as height and slant are in the font.
    const double em = size * parts;
    add(printed("BT 0 Tr %.2f %.2f %.2f %.2f %.0f %.0f Tm", x * em, y * em, -y * em, x * em,
                text.start[0] * parts, text.start[1] * parts) +
        shown + ">]TJ ET\n");
    return true;
}
