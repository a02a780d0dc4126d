// Text of the device: fonts, measures, outlines.
#include "graphics/vrel.h"

#include <algorithm>
#include <cmath>

#include "fonts/text_measure.h"
#include "fonts/ZrFontHandle.h"
#include "graphics/paint/text.h"
#include "graphics/records.h"
#include "graphics/scene/pen_text.h"
#include "graphics/text_pieces.h"
#include "graphics/vrel_state.h"

void Vrel::AddText(int viewport, const TextInfo& text, ComplexColor colour, DrawingMode mode,
                   VrelTransparency transparency)
{
    zr::LogicalBox box;
    const std::vector<std::uint32_t> words = zr::textWords(text, box);
    // Text that yields no words adds no entry, and so no loose segment gets opened for it in
    // State::add().
    if (!words.empty())
        m_state->add(viewport, mode, {colour, {}, transparency, 0}, zr::Entry::Text, words.data(),
                     words.size(), box);
}

void Vrel::AddPenText(int viewport, const zr::PenText& text, ComplexColor colour, DrawingMode mode,
                      VrelLineAttributes attributes, VrelTransparency transparency)
{
    zr::LogicalBox box;
    const std::vector<std::uint32_t> words = zr::penTextWords(text, box);
    if (!words.empty())
        m_state->add(viewport, mode, {colour, attributes, transparency, 0}, zr::Entry::PenText, words.data(),
                     words.size(), box);
}

// Tells a substitute by comparing typeface names without regard to case. Both output pointers may
// be null. If loading fails, the result is null and isSubstitute becomes 0, but used is still
// written.
ZrFontHandle* Vrel::LoadFont(const VrelFontDescriptor& wanted, int, VrelFontDescriptor* used,
                             int* isSubstitute)
{
    VrelFontDescriptor found;
    ZrFontHandle* const font = ZrFontHandle::load(wanted, &found);
    if (isSubstitute)
        *isSubstitute = font && !found.typeface.equalsNoCase(wanted.typeface);
    if (used)
        *used = found;
    return font;
}

// Gives 0 on success and -1 without a font, in which case info keeps its old content.
int Vrel::GetFontInfo(const ZrFontHandle* font, FontInfo& info) const
{
    if (!font)
        return -1;
    info = {font->ascent(), font->descent(), font->capitalHeight(), font->lineGap(), false};
    return 0;
}

bool Vrel::FontHasGlyph(const ZrFontHandle* font, unsigned letter) const
{
    return font && font->hasGlyph(letter);
}

// The advance is a fraction of the em: 0.5 at an em of 10 gives 5. Tracking is fixed at 1 here, so
// callers have to apply their own. On failure width isn't written.
int Vrel::GetCharacterWidth(const ZrFontHandle* font, wchar_t letter, double height, double first,
                            double second, double* width) const
{
    if (!font || !width)
        return -1;
    *width = font->glyph(static_cast<char32_t>(letter)).advance * zr::TextSize{height, 1, first, second}.em();
    return 0;
}

int Vrel::GetTextBox(const ZrFontHandle* font, const wchar_t* text, int count, double height, double tracking,
                     double first, double second, double (&box)[4][3], float* widths) const
{
    // Cleared before the checks, so that a failed call leaves zeros in all 12 numbers.
    std::fill_n(&box[0][0], 12, 0);
    if (!font || !text)
        return -1;
    zr::textBox(*font, text, count, {height, tracking, first, second}, box, widths);
    return 0;
}

int Vrel::GetTextExtents(const ZrFontHandle* font, const wchar_t* text, int count, double height,
                         double tracking, double first, double second, double (&box)[4][3],
                         double (&ink)[4][3], int ignoresBlanks, const float* widths) const
{
    // This call also checks font and text for the next one. When it fails, box holds zeros and ink
    // is left as it was. The widths matter to the ink alone.
    if (GetTextBox(font, text, count, height, tracking, first, second, box, nullptr) != 0)
        return -1;
    zr::inkBox(*font, text, count, {height, tracking, first, second}, ignoresBlanks != 0, ink, widths);
    return 0;
}

int Vrel::GetCharOutline(const ZrFontHandle* font, wchar_t letter, double height, double tracking,
                         double first, double second, float width, OutlineTaker polygon,
                         OutlineTaker polyline, OutlineTaker third, int quality, int filled,
                         const double start[3]) const
{
    // The letter and its width serve as arrays of one element. The width moves only what follows a
    // letter, so it has no effect on this single outline.
    return GetTextOutline(font, &letter, 1, height, tracking, first, second, &width, polygon, polyline, third,
                          quality, filled, start);
}

// Walks along the text, scales the loops of a letter by the em, moves them to the pen position and
// hands them to a taker. The third taker is ignored. If the taker that filled asks for is null,
// nothing is sent and the result is still 0. start must point to three numbers.
int Vrel::GetTextOutline(const ZrFontHandle* font, const wchar_t* text, int count, double height,
                         double tracking, double first, double second, const float* widths,
                         OutlineTaker polygon, OutlineTaker polyline, OutlineTaker, int quality, int filled,
                         const double start[3]) const
{
    if (!font || !text)
        return -1;
    const double em = zr::TextSize{height, tracking, first, second}.em();
    // Higher quality means finer curves: 1 allows a deviation of 0.25, 100 one of 0.0025. The
    // clamp also keeps zero out of the division.
    const double tolerance = 1 / (4.0 * std::clamp(quality, 1, 10000));
    double x = start[0];
    for (int i = 0; i < count; ++i) {
        const zr::Glyph& glyph = font->glyph(static_cast<char32_t>(text[i]));
        // A copy of its own, because the points are changed in place below.
        auto loops = glyph.loops(tolerance);
        for (auto& loop : loops)
            for (ZrGePoint2d& point : loop)
                point = {x + point.x * em, start[1] + point.y * em};
        // Gives the points the height of the start and packs them as triples. The array is gone
        // after the call, so a taker has to copy what it wants to keep.
        const auto send = [&](OutlineTaker taker, const std::vector<ZrGePoint2d>& points) {
            std::vector<std::array<double, 3>> sent;
            for (const ZrGePoint2d& point : points)
                sent.push_back({point.x, point.y, start[2]});
            taker(static_cast<int>(sent.size()), reinterpret_cast<double(*)[3]>(sent.data()));
        };
        // Filled letters go out as pieces of three or four corners, with holes already left out;
        // otherwise the bare loops go out.
        if (filled && polygon)
            for (const auto& piece : zr::fillPieces(loops))
                send(polygon, piece);
        else if (!filled && polyline)
            for (const auto& loop : loops)
                send(polyline, loop);
        // A width of 0.5 with an em of 10 and a tracking of 1.2 moves the pen by 6. Given widths
        // replace the font's advances, so there must be one for every letter.
        x += (widths ? widths[i] : glyph.advance) * em * tracking;
    }
    return 0;
}

void Vrel::unloadFontData()
{
    zr::dropLetterCache();
}
