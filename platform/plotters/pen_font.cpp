/*
 * Turns pen-drawn letters into PDF fonts whose glyphs are small stroke programs. PdfPenFonts::use
 * finds or adds the font for a look and a block of 128 characters, and advanceOf then marks a
 * letter as used and stores its advance. letters() and toUnicode() write out just the marked
 * letters, so they belong after the last advanceOf.
 */
#include "plotters/pen_font.h"

#include <algorithm>
#include <cmath>

#include "fonts/stroke_font.h"
#include "plotters/pdf_page.h"

namespace
{
constexpr double thousandths = 1000;

// With a tenth: letters may be as high as a house number.
std::string number(double value)
{
    const auto tenths = std::lround(value * 10);
    std::string text = std::to_string(std::abs(tenths) / 10);
    if (tenths % 10)
        text += "." + std::to_string(std::abs(tenths) % 10);
    // The sign is added here because the division drops it: -0.5 gives -5 tenths, and -5 / 10 is
    // 0.
    return (tenths < 0 ? "-" : "") + text + " ";
}
} // namespace

double PdfPenFont::advanceOf(std::uint32_t letter)
{
    // Only the place within the block is kept, so the caller must have chosen the font for this
    // letter's block.
    const std::size_t place = letter % lettersOfBlock;
    if (!m_isUsed[place]) {
        m_isUsed[place] = true;
        m_advances[place] = m_look.font->letter(letter).advance.x / m_look.font->above() * thousandths;
    }
    return m_advances[place];
}

std::string PdfPenFont::drawingOf(std::uint32_t letter) const
{
    const zr::PenGlyph& glyph = m_look.font->letter(letter);
    const double unit = thousandths / m_look.font->above(), half = m_look.penWidth / 2;
    double low[2] = {HUGE_VAL, HUGE_VAL}, high[2] = {-HUGE_VAL, -HUGE_VAL};
    std::string lines;
    auto at = glyph.points.begin();
    for (const int count : glyph.counts) {
        // A count of 1 runs twice over the same point, giving "m" and then "l".
        for (int i = 0; i < std::max(count, 2); ++i) { // a dot is a line to where it begins
            const ZrGePoint2d& point = at[std::min(i, count - 1)];
            // With above() 20, slant 200 and height 900, the point (2, 10) becomes 50 * (2 + 2) =
            // 200 and 50 * 10 * 0.9 = 450.
            const double xy[] = {unit * (point.x + point.y * m_look.slant / thousandths),
                                 unit * point.y * m_look.height / thousandths};
            for (const int axis : {0, 1}) {
                // Points lie on the middle of the stroke, so half the pen's width is added on both
                // sides.
                low[axis] = std::min(low[axis], xy[axis] - half);
                high[axis] = std::max(high[axis], xy[axis] + half);
                lines += number(xy[axis]);
            }
            lines += i == 0 ? "m\n" : "l\n";
        }
        at += count;
    }
    const std::string advance = number(m_advances[letter % lettersOfBlock]) + "0 ";
    // Without points the extents are still infinite and can't be written: a blank gets an empty
    // box and its advance.
    if (lines.empty())
        return advance + "0 0 0 0 d1";
    constexpr int caps[] = {1, 0, 2}, joins[] = {1, 0, 2};
    // Rounded outwards, so that the box doesn't cut the strokes: 12.3 to 40.2 becomes 12 to 41.
    return advance + number(std::floor(low[0])) + number(std::floor(low[1])) + number(std::ceil(high[0])) +
           number(std::ceil(high[1])) + "d1\n" + number(m_look.penWidth) +
           printed("w %d J %d j\n", caps[static_cast<int>(m_look.ends)],
                   joins[static_cast<int>(m_look.joins)]) +
           lines + "S";
}

std::deque<PdfPenFont::Letter> PdfPenFont::letters() const
{
    std::deque<Letter> letters;
    for (std::uint32_t i = 0; i < lettersOfBlock; ++i)
        if (m_isUsed[i])
            letters.push_back({codeOf(i), m_advances[i], drawingOf(m_block * lettersOfBlock + i)});
    return letters;
}

std::string PdfPenFont::toUnicode() const
{
    constexpr std::uint32_t most = 100; // in one list
    std::string map, list;
    std::uint32_t count = 0;
    // The number of entries stands before them, so they are gathered first. All 128 letters make
    // lists of 100 and 28.
    const auto finish = [&] {
        if (count)
            map += printed("%u beginbfchar\n", count) + list + "endbfchar\n";
        list.clear();
        count = 0;
    };
    for (std::uint32_t i = 0; i < lettersOfBlock; ++i) {
        if (!m_isUsed[i])
            continue;
        const std::wstring letter(1, static_cast<wchar_t>(m_block * lettersOfBlock + i));
        list += printed("<%02X> <", static_cast<unsigned>(codeOf(i))) + utf16Digits(letter) + ">\n";
        if (++count == most)
            finish();
    }
    finish();
    return map;
}

PdfPenFonts::Used PdfPenFonts::use(const PenLook& look, std::uint32_t letter)
{
    constexpr std::size_t most = 1000; // each has all letters anew
    const std::pair key(look, letter / PdfPenFont::lettersOfBlock);
    const auto known = m_numbers.find(key);
    if (known != m_numbers.end())
        return {known->second, &m_fonts[known->second]};
    // Looks known already are still served when the limit is reached. The 0 here is no font:
    // callers must check the pointer.
    if (m_fonts.size() >= most)
        return {0, nullptr};
    m_numbers.emplace(key, m_fonts.size());
    // A deque keeps its elements in place when it grows at the end, so pointers handed out earlier
    // stay valid.
    m_fonts.emplace_back(look, key.second);
    return {m_fonts.size() - 1, &m_fonts.back()};
}
