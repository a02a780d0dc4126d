/*
 * Turns a string into letters and rules, then measures them or collects their strokes. The
 * constructor resolves the codes once; measure() and collect() afterwards work on plain letters
 * and take their sizes from the same helper, so that ink and measured box agree. Rules are kept as
 * ranges of letters and get their coordinates when they are collected, from the pen positions of
 * that font and tracking.
 */
#include "database/text/written_line.h"

#include <algorithm>
#include <cwchar>
#include <cwctype>

#include "fonts/stroke_font.h"
#include "fonts/ZrFontHandle.h"

namespace zr
{

namespace
{

constexpr double outlineTolerance = 0.005; // of the em

// Reads exactly count digits, or gives -1 if the text ends too soon or a character is no digit of
// the base. In base 10, "065" gives 65, while "06A" fails, because A counts as 10.
int digits(const wchar_t* text, const wchar_t* end, int count, int base)
{
    int value = 0;
    if (end - text < count)
        return -1;
    for (int i = 0; i < count; ++i) {
        const wchar_t c = text[i];
        const int digit = c >= L'0' && c <= L'9' ? c - L'0'
                          : std::towupper(static_cast<wint_t>(c)) >= L'A'
                              ? static_cast<int>(std::towupper(static_cast<wint_t>(c))) - L'A' + 10
                              : base;
        if (digit >= base)
            return -1;
        value = value * base + digit;
    }
    return value;
}

// Letters of either kind, at the height of capitals 1.
struct Letter {
    ZrGePoint2d low, high;
    ZrGeVector2d advance;
    bool hasInk;
};

// Hides whether a font has outlines or strokes. It keeps a reference to the description, which
// therefore has to outlive it.
class Letters
{
public:
    explicit Letters(const ZrFontDescription& fonts)
        : m_fonts(fonts), m_isVertical(fonts.flags & ZrFontDescription::Vertical),
          m_scale(fonts.font ? fonts.secondMetric / fonts.firstMetric
                             : 1 / std::max(fonts.strokes->above(), 1.0))
    {
    }

    Letter operator()(wchar_t code) const
    {
        if (m_fonts.font) {
            const Glyph& glyph = m_fonts.font->glyph(static_cast<char32_t>(code));
            return {{glyph.left * m_scale, glyph.low * m_scale},
                    {glyph.right * m_scale, glyph.high * m_scale},
                    {glyph.advance * m_scale, 0},
                    !glyph.pieces.empty()};
        }
        const PenGlyph& glyph = strokes(code);
        return {{glyph.low.x * m_scale, glyph.low.y * m_scale},
                {glyph.high.x * m_scale, glyph.high.y * m_scale},
                glyph.advance * m_scale,
                !glyph.points.empty()};
    }

    const PenGlyph& strokes(wchar_t code) const
    {
        return m_fonts.strokes->letter(static_cast<char32_t>(code), m_isVertical);
    }
    double scale() const { return m_scale; }

private:
    const ZrFontDescription& m_fonts;
    bool m_isVertical;
    double m_scale;
};

} // namespace

int lengthOf(const wchar_t* text, int length)
{
    // -1 asks for the terminating zero, so the text needs one; -6 means 5 characters, and 5 means
    // 5 as well.
    return length == -1 ? static_cast<int>(std::wcslen(text)) : length < 0 ? ~length : length;
}

ControlCode readControlCode(const wchar_t* text, const wchar_t* end)
{
    if (end - text < 3 || text[0] != L'%' || text[1] != L'%')
        return {};
    switch (text[2]) {
    case L'c':
    case L'C': return {L'\u2205', {}, 3};
    case L'd':
    case L'D': return {L'\u00B0', {}, 3};
    case L'p':
    case L'P': return {L'\u00B1', {}, 3};
    case L'u':
    case L'U': return {0, TextRule::Under, 3};
    case L'o':
    case L'O': return {0, TextRule::Over, 3};
    case L'k':
    case L'K': return {0, TextRule::Through, 3};
    case L'%': return {L'%', {}, 3};
    default: break;
    }
    // "%%065" becomes A and takes up 5 characters. "%%000" and numbers with fewer than three
    // digits are no codes, so their characters stay in the text.
    const int number = digits(text + 2, end, 3, 10);
    return number > 0 ? ControlCode{static_cast<wchar_t>(number), {}, 5} : ControlCode{};
}

WrittenLine::WrittenLine(const wchar_t* text, int length, Codes codes)
{
    const int count = lengthOf(text, length);
    if (codes == Codes::Resolve && std::wmemchr(text, L'%', static_cast<std::size_t>(count)))
        resolve(text, count);
    else
        m_letters.assign(text, static_cast<std::size_t>(count));
}

void WrittenLine::addRule(Rule::Kind kind)
{
    // The range ends at the letters that are there now.
    m_rules.push_back({kind, 0, static_cast<int>(m_letters.size())});
}

// %%u, %%o and %%k begin and end lines under, over and through the text; a sign, or a letter by its number,
// is the rest.
void WrittenLine::resolve(const wchar_t* text, int length)
{
    const wchar_t* const end = text + length;
    // The letter at which each kind of line was begun, or -1 while it is off; the kinds serve as
    // indices.
    int begins[3] = {-1, -1, -1};
    const auto toggle = [&](Rule::Kind kind) {
        const int here = static_cast<int>(m_letters.size());
        // Positions count resolved letters, not characters: "%%uAB%%u C" gives "AB C" with a line
        // from 0 to 2. A line that ends where it began leaves no rule.
        if (begins[kind] >= 0 && here > begins[kind])
            m_rules.push_back({kind, begins[kind], here});
        begins[kind] = begins[kind] < 0 ? here : -1;
    };
    while (text < end) {
        const ControlCode code = readControlCode(text, end);
        if (code.length && !code.letter)
            toggle(code.rule);
        else
            m_letters += code.length ? code.letter : *text;
        // A percent sign that begins no code is one letter, and the step of at least 1 keeps the
        // loop going.
        text += std::max(code.length, 1);
    }
    // What is still open runs to the end of the text.
    for (const Rule::Kind kind : {Rule::Under, Rule::Over, Rule::Through})
        if (begins[kind] >= 0)
            toggle(kind);
}

WrittenLine::Box WrittenLine::measure(std::wstring_view letters, const ZrFontDescription& fonts,
                                      double tracking, bool countsBlanks)
{
    const Letters letter(fonts);
    Box box;
    const auto widen = [&](ZrGePoint2d low, ZrGePoint2d high) {
        box.low = box.isEmpty ? low : ZrGePoint2d(std::min(box.low.x, low.x), std::min(box.low.y, low.y));
        box.high =
            box.isEmpty ? high : ZrGePoint2d(std::max(box.high.x, high.x), std::max(box.high.y, high.y));
        box.isEmpty = false;
    };
    for (const wchar_t code : letters) {
        const Letter next = letter(code);
        if (next.hasInk)
            widen(next.low + box.advance, next.high + box.advance);
        // Tracking stretches the advance and not the letter: three advances of 0.5 at a tracking
        // of 1.2 end at 1.8.
        box.advance += next.advance * tracking;
    }
    if (countsBlanks && !letters.empty()) {
        // The way of the pen counts as if it were ink, so blanks alone give a box that is not
        // empty. The smaller and larger ends are sorted out because an advance can be negative.
        const ZrGePoint2d start, end = start + box.advance;
        widen({std::min(start.x, end.x), std::min(start.y, end.y)},
              {std::max(start.x, end.x), std::max(start.y, end.y)});
    }
    return box;
}

void WrittenLine::collect(const ZrFontDescription& fonts, double tracking, std::vector<ZrGePoint2d>& points,
                          std::vector<int>& counts) const
{
    const Letters letter(fonts);
    const double scale = letter.scale();
    // Where the pen stands before each letter, and behind the last one. That extra entry lets a
    // rule end at the number of letters.
    std::vector<ZrGePoint2d> starts{{0, 0}};
    for (const wchar_t code : m_letters) {
        const ZrGeVector2d at = starts.back() - ZrGePoint2d();
        if (fonts.font) {
            for (const auto& loop : fonts.font->glyph(static_cast<char32_t>(code)).loops(outlineTolerance)) {
                for (const ZrGePoint2d& point : loop)
                    points.push_back(ZrGePoint2d(point.x * scale, point.y * scale) + at);
                // The first point comes again to close the outline, hence one more in its count.
                // draw() steps through the points by these counts, so both lists have to stay in
                // step.
                points.push_back(ZrGePoint2d(loop[0].x * scale, loop[0].y * scale) + at);
                counts.push_back(static_cast<int>(loop.size()) + 1);
            }
        } else {
            const PenGlyph& glyph = letter.strokes(code);
            for (const ZrGePoint2d& point : glyph.points)
                points.push_back(ZrGePoint2d(point.x * scale, point.y * scale) + at);
            // A letter may consist of several open strokes; their points already lie one behind
            // the other.
            counts.insert(counts.end(), glyph.counts.begin(), glyph.counts.end());
        }
        starts.push_back(starts.back() + letter(code).advance * tracking);
    }
    for (const Rule& rule : m_rules) {
        const double height = rule.height();
        const ZrGePoint2d &from = starts[static_cast<std::size_t>(rule.from)],
                          &to = starts[static_cast<std::size_t>(rule.to)];
        points.push_back({from.x, from.y + height});
        points.push_back({to.x, to.y + height});
        counts.push_back(2);
    }
}

} // namespace zr
