/*
 * Packs the letters that a document uses into a small font program in the compact font format,
 * with the widths and the character map that go with it. codeOf hands out codes while pages are
 * drawn; program(), widths() and toUnicode() later walk through the same list of letters, so they
 * agree on what a code means only once no more letters come. Outline turns a glyph into drawing
 * operators, and programOf lays the tables out behind one another and fills in their places.
 */
#include "plotters/pdf_font.h"

#include "fonts/ZrFontHandle.h"
#include "plotters/pdf_page.h"

#include <algorithm>
#include <cctype>
#include <cmath>

namespace
{

constexpr double unitsOfEm = 1000;
constexpr std::size_t longestName = 60;

int unitsOf(double ems)
{
    // Steps are differences of two such values, so at most 32000, which a signed number of 16 bits
    // still holds.
    constexpr double farthest = 16000; // ways between two points are numbers of 16 bits
    return static_cast<int>(std::lround(std::clamp(ems * unitsOfEm, -farthest, farthest)));
}

std::string wordOf(std::uint32_t value, int bytes)
{
    std::string word;
    // The highest byte comes first, so 391 in two bytes is 01 87. Higher bytes that don't fit are
    // dropped, which leaves negative numbers as two's complement.
    while (bytes-- > 0)
        word += static_cast<char>(value >> 8 * bytes & 0xFF);
    return word;
}

// Numbers before their operators, in outlines and in tables.
std::string number(int value)
{
    // Values from -107 to 107 become one byte from 32 to 246. Others take three: 500 is 1C 01 F4.
    constexpr int mostInOneByte = 107, zero = 139, asWord = 28;
    if (std::abs(value) <= mostInOneByte)
        return wordOf(static_cast<std::uint32_t>(value + zero), 1);
    return wordOf(asWord, 1) + wordOf(static_cast<std::uint32_t>(value), 2);
}

std::string place(std::size_t offset) // always as long, so that tables can be measured before they are filled
{
    constexpr int asLongWord = 29;
    return wordOf(asLongWord, 1) + wordOf(static_cast<std::uint32_t>(offset), 4);
}

std::string indexOf(const std::vector<std::string>& items)
{
    // A count, the size of the offsets, the offsets, then the data. Offsets start at 1 and there
    // is one more than items, as the end of one is the start of the next: items of 3 and 5 bytes
    // give 1, 4, 9. An empty index is the count alone.
    std::string index = wordOf(static_cast<std::uint32_t>(items.size()), 2), data;
    if (items.empty())
        return index;
    constexpr int bytes = 4;
    index += wordOf(bytes, 1) + wordOf(1, bytes);
    for (const std::string& item : items) {
        data += item;
        index += wordOf(static_cast<std::uint32_t>(data.size() + 1), bytes);
    }
    return index + data;
}

// An outline in steps from point to point.
class Outline
{
public:
    explicit Outline(const zr::Glyph& glyph) : m_words(number(unitsOf(glyph.advance)))
    {
        for (const zr::Glyph::Piece& piece : glyph.pieces)
            add(piece);
        constexpr int end = 14;
        operation(end);
    }
    const std::string& words() const { return m_words; }

private:
    void add(const zr::Glyph::Piece& piece)
    {
        constexpr int moveTo = 21, lineTo = 5, curveTo = 8;
        const float *const x = piece.x, *const y = piece.y;
        switch (piece.kind) {
        case zr::Glyph::Piece::Start: step(x[0], y[0]); return operation(moveTo);
        case zr::Glyph::Piece::Line: step(x[0], y[0]); return operation(lineTo);
        case zr::Glyph::Piece::Quadratic: {
            // The inner points lie two thirds of the way from either end to the control point:
            // from 0 over 3 to 6 they are 2 and 4. The start is kept because step() moves it.
            const double fromX = m_x, fromY = m_y; // the same curve with two points
            step((fromX + 2 * x[0]) / 3, (fromY + 2 * y[0]) / 3);
            step((x[1] + 2 * x[0]) / 3, (y[1] + 2 * y[0]) / 3);
            step(x[1], y[1]);
            return operation(curveTo);
        }
        case zr::Glyph::Piece::Cubic:
            for (int i = 0; i < 3; ++i)
                step(x[i], y[i]);
            return operation(curveTo);
        }
    }
    // Roundings don't add up.
    void step(double x, double y)
    {
        // Takes the difference of rounded places, not the rounded difference. Three steps of 0.4
        // units go to 0, 1 and 1 and so end where they should; rounded one by one they would stay
        // at 0.
        m_words += number(unitsOf(x) - unitsOf(m_x)) + number(unitsOf(y) - unitsOf(m_y));
        m_x = x;
        m_y = y;
    }
    void operation(int code) { m_words += static_cast<char>(code); }

    std::string m_words;
    double m_x = 0, m_y = 0;
};

// The first outline is that of letters that aren't there.
std::string programOf(const std::string& name, const std::vector<std::string>& outlines)
{
    // The format has 391 strings of its own, numbered from 0, so Adobe becomes 391 and Identity
    // 392.
    constexpr int firstString = 391;
    // Includes the outline for missing letters, which the list of codes leaves out: 3 outlines
    // make one range that starts at 1 and has 3 - 2 = 1 more.
    const auto count = static_cast<std::uint32_t>(outlines.size());
    const std::string head = std::string("\1\0\4\4", 4) + indexOf({name});
    const std::string tail = indexOf({"Adobe", "Identity"}) + indexOf({});
    const std::string letters = indexOf(outlines);
    // Codes are places in the list; all belong to the one part.
    const std::string codes =
        count > 1 ? wordOf(2, 1) + wordOf(1, 2) + wordOf(count - 2, 2) : std::string(1, '\0');
    const std::string parts = wordOf(3, 1) + wordOf(1, 2) + wordOf(0, 3) + wordOf(count, 2);
    const std::string widths = number(0) + wordOf(20, 1);

    std::size_t codesAt = 0, partsAt = 0, lettersAt = 0, listAt = 0;
    // Called twice: first with places of 0 to learn its length, then with the real ones. That
    // works because place() is always five bytes long. The sums below must follow the order in
    // which the return statement joins the parts.
    const auto table = [&] {
        return indexOf({number(firstString) + number(firstString + 1) + number(0) + "\x0C\x1E" +
                        place(count) + "\x0C\x22" + place(codesAt) + "\x0F" + place(partsAt) + "\x0C\x25" +
                        place(lettersAt) + "\x11" + place(listAt) + "\x0C\x24"});
    };
    codesAt = head.size() + table().size() + tail.size();
    partsAt = codesAt + codes.size();
    lettersAt = partsAt + parts.size();
    const std::size_t widthsAt = lettersAt + letters.size();
    listAt = widthsAt + widths.size();
    const std::string list = indexOf({number(static_cast<int>(widths.size())) + place(widthsAt) + "\x12"});
    return head + table() + tail + codes + parts + letters + widths + list;
}

} // namespace

int PdfFont::codeOf(char32_t letter)
{
    // Code 0 is the outline for missing letters, so a letter's code is its place in m_letters plus
    // 1: "anna" gives 1, 2, 2, 1.
    const auto [known, isNew] = m_codes.emplace(letter, static_cast<int>(m_letters.size()) + 1);
    if (isNew)
        m_letters.push_back(letter);
    return known->second;
}

std::string PdfFont::name() const
{
    const VrelFontDescriptor& font = m_font.description();
    std::string name;
    for (const wchar_t letter : std::wstring(font.typeface.c_str()))
        if (letter < 0x80 && std::isalnum(static_cast<int>(letter)) && name.size() < longestName)
            name += static_cast<char>(letter);
    if (name.empty())
        name = "Font";
    return name + (font.bold || font.italic ? "-" : "") + (font.bold ? "Bold" : "") +
           (font.italic ? "Italic" : "");
}

std::string PdfFont::program() const
{
    std::vector<std::string> outlines{Outline(zr::Glyph()).words()};
    for (const char32_t letter : m_letters)
        outlines.push_back(Outline(m_font.glyph(letter)).words());
    return programOf(name(), outlines);
}

std::string PdfFont::widths() const
{
    std::string widths;
    for (const char32_t letter : m_letters)
        widths += printed("%.3f ", m_font.glyph(letter).advance * unitsOfEm);
    return widths;
}

std::string PdfFont::toUnicode() const
{
    constexpr std::size_t most = 100; // in one list
    std::string map;
    for (std::size_t i = 0; i < m_letters.size(); ++i) {
        // The count has to stand before the list, so it is worked out ahead: 250 letters make
        // lists of 100, 100 and 50.
        if (i % most == 0)
            map += printed("%zu beginbfchar\n", std::min(most, m_letters.size() - i));
        map += printed("<%04zX> <", i + 1) +
               utf16Digits(std::wstring(1, static_cast<wchar_t>(m_letters[i]))) + ">\n";
        if (i % most == most - 1 || i + 1 == m_letters.size())
            map += "endbfchar\n";
    }
    return map;
}

int PdfFont::ascent() const
{
    return unitsOf(m_font.ascent());
}

int PdfFont::descent() const
{
    return -unitsOf(m_font.descent());
}

int PdfFont::capitalHeight() const
{
    return unitsOf(m_font.capitalHeight());
}

PdfFonts::Used PdfFonts::use(const ZrFontHandle& font)
{
    // Fonts are told apart by the address of their handle, so handles must stay where they are
    // while the document is in use. The deque leaves earlier PdfFonts in place when it grows, so
    // references handed out stay good.
    const auto [known, isNew] = m_numbers.emplace(&font, m_fonts.size());
    if (isNew)
        m_fonts.emplace_back(font);
    return {known->second, m_fonts[known->second]};
}

std::string emptyFontProgram(const std::string& name)
{
    return programOf(name, {Outline(zr::Glyph()).words()});
}
