/*
 * Turns a paragraph into lines, and lines into placed letters, bars and ink. LineBreaker cuts the
 * pieces into parts, fills lines with runs of parts that must stay together, and closes a line by
 * fixing its heights. What a part holds is measured from its own begin on the baseline until
 * addLetters moves it to its place. The order matters: stepTo and TextArea need lines that are
 * closed, and placeLine comes last, because it may stretch gaps and moves the letters out of the
 * line.
 */
#include "database/text/paragraph_lines.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <span>

#include "database/text/written_line.h"

namespace zr
{

namespace
{

constexpr double lineStep = 5.0 / 3;     // from baseline to baseline, of the text's height
constexpr double stackGap = 0.4;         // between the parts of a fraction, of their height
constexpr double rise = 0.6, drop = 0.4; // of raised and lowered letters, of their height

using Letters = ParagraphLayout::Letters;
using Box = ParagraphLayout::Box;

bool isIdeograph(wchar_t c)
{
    return (c >= 0x2E80 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) || (c >= 0xFF00 && c <= 0xFFEF) ||
           (c >= 0x20000 && c <= 0x3FFFF);
}

// Measures at a height of 1 and scales afterwards. A blank that joins becomes a plain one only
// here, after split has looked for blanks, so it stays inside its word.
Letters measured(std::wstring text, const LetterLook& look, Box& ink)
{
    std::replace(text.begin(), text.end(), L'\u00A0', L' ');
    const auto box = WrittenLine::measure(text, *look.fonts, look.tracking, false);
    const double wide = look.height * look.widthFactor;
    const double lean = look.obliquing == 0 ? 0 : std::tan(look.obliquing) * look.height;
    // A lean pushes the upper corners further than the lower ones, so the ink needs all four.
    if (!box.isEmpty)
        for (const ZrGePoint2d corner :
             {box.low, ZrGePoint2d(box.low.x, box.high.y), ZrGePoint2d(box.high.x, box.low.y), box.high})
            ink.grow({corner.x * wide + corner.y * lean, corner.y * look.height});
    return {std::move(text), look, {}, box.advance.x * wide};
}

Part partOf(Part::Kind kind, std::wstring text, const LetterLook& look)
{
    Part part;
    part.kind = kind;
    part.letters.push_back(measured(std::move(text), look, part.ink));
    part.width = part.letters.back().width;
    part.tall = part.high = look.height;
    part.alignment = look.alignment;
    return part;
}

// Words, gaps and single ideographs.
void split(const ParagraphPiece& piece, std::vector<Part>& parts)
{
    const std::wstring& text = piece.letters;
    for (std::size_t from = 0, to = 0; from < text.size(); from = to) {
        const bool isGap = text[from] == L' ';
        to = from + 1;
        // An ideograph stays a part of its own, so that a line may end beside it. Other letters
        // run on: "ab  c" gives a word, one gap of two blanks, and a word.
        if (!isIdeograph(text[from]))
            while (to < text.size() && (text[to] == L' ') == isGap && !isIdeograph(text[to]))
                ++to;
        parts.push_back(partOf(isGap ? Part::Gap : Part::Word, text.substr(from, to - from), piece.look));
    }
}

void place(Part& part, Letters letters, const Box& ink, ZrGePoint2d at)
{
    letters.start = at;
    part.ink.grow(ink, at - ZrGePoint2d());
    part.letters.push_back(std::move(letters));
}

Part fraction(const ParagraphPiece& piece)
{
    const LetterLook& look = piece.look;
    const double height = look.height;
    Part part;
    part.tall = height;
    part.alignment = look.alignment;
    Box upperInk, lowerInk;
    Letters upper = measured(piece.letters, look, upperInk), lower = measured(piece.lower, look, lowerInk);
    if (piece.letters.empty() || piece.lower.empty()) { // raised or lowered, or as all others
        const bool isRaised = piece.lower.empty();
        part.width = upper.width + lower.width;
        part.high = height;
        // With 0, end() doesn't move the part, and its offset counts from the line's baseline: at
        // a height of 10, raised letters stand at 6 and lowered ones at -4.
        part.alignment = 0;
        place(part, isRaised ? std::move(upper) : std::move(lower), isRaised ? upperInk : lowerInk,
              {0, !piece.divider ? 0
                  : isRaised     ? rise * height
                                 : -drop * height});
        return part;
    }
    // At a height of 10 the upper baseline lies at 14 and the top at 24. A level bar lies at 12,
    // halfway between 10 and 14.
    const double step = (1 + stackGap) * height;
    part.high = step + height;
    if (piece.divider == L'#') {
        // Height 10 and an upper width of 8: the bar runs from x 5.5 to 15.5, and the lower
        // letters begin at 13.
        const double slant = height / 2;
        part.width = upper.width + slant + lower.width;
        part.bars.push_back(
            {{upper.width - slant / 2, 0}, {upper.width + slant * 1.5, part.high}, look.color});
        place(part, std::move(lower), lowerInk, {upper.width + slant, 0});
        place(part, std::move(upper), upperInk, {0, step});
        return part;
    }
    part.width = std::max(upper.width, lower.width);
    const bool hasBar = piece.divider == L'/';
    const auto startOf = [&](const Letters& letters) {
        return hasBar ? (part.width - letters.width) / 2 : 0; // tolerances begin together
    };
    if (hasBar) {
        const double middle = (1 + stackGap / 2) * height;
        part.bars.push_back({{0, middle}, {part.width, middle}, look.color});
    }
    // startOf reads only the width, a plain number that a move leaves as it was, so the order of
    // the arguments doesn't matter.
    place(part, std::move(upper), upperInk, {startOf(upper), step});
    place(part, std::move(lower), lowerInk, {startOf(lower), 0});
    return part;
}

std::vector<Part> partsOf(const Paragraph& paragraph)
{
    std::vector<Part> parts;
    for (const ParagraphPiece& piece : paragraph.pieces)
        if (piece.kind == ParagraphPiece::Letters) {
            parts.reserve(parts.size() + piece.letters.size() / 2 + 1); // a word and a gap have three or more
            split(piece, parts);
        } else if (piece.kind == ParagraphPiece::Stack) {
            parts.push_back(fraction(piece));
            parts.back().isStack = true;
        } else {
            // A tab has no letters, by which listPlaces knows it, and no width until take() sees
            // how full its line is.
            parts.emplace_back().kind = Part::Tab;
            parts.back().tall = parts.back().high = piece.look.height;
        }
    return parts;
}

// Two words in a row are one word whose look changes, and must stay together. A stack has the kind
// Word too, so a 2 and the 1/2 behind it share a line.
bool mayPart(const Part& before, const Part& after)
{
    const auto stands = [](const Part& part) {
        return part.kind != Part::Word || (!part.letters.empty() && !part.letters[0].text.empty() &&
                                           isIdeograph(part.letters[0].text.front()));
    };
    return stands(before) || stands(after);
}

// The line in work is the last of m_lines. take() moves them all out at the end, so a breaker
// serves one paragraph.
class LineBreaker
{
public:
    explicit LineBreaker(const ParagraphFrame& frame) : m_frame(frame) {}

    std::vector<Line> take(const Paragraph& paragraph)
    {
        begin(paragraph, paragraph.leftIndent + paragraph.firstIndent);
        std::vector<Part> parts = partsOf(paragraph);
        for (std::size_t from = 0, to = 0; from < parts.size(); from = to) {
            double width = parts[from].width;
            for (to = from + 1; to < parts.size() && !mayPart(parts[to - 1], parts[to]); ++to)
                width += parts[to].width;
            Line& line = m_lines.back();
            // Only a word opens a new line; gaps may run over, since end() drops them. An empty
            // line takes its word however long it is. With a room of 10 and 7 used, a word of 4
            // makes 11 and goes to the next line.
            if (parts[from].kind == Part::Tab)
                parts[from].width =
                    tabWidth(paragraph, line,
                             widthToTab({parts.begin() + static_cast<std::ptrdiff_t>(to), parts.end()}));
            else if (parts[from].kind == Part::Word && line.room > 0 && !line.parts.empty() &&
                     line.width + width > line.room * (1 + tolerance)) {
                end();
                // Read before begin(), which adds to m_lines and may move its lines: the reference
                // must not be used afterwards.
                const std::size_t likely = line.parts.size() + 1;
                begin(paragraph, paragraph.leftIndent);
                m_lines.back().parts.reserve(std::min(likely, parts.size() - from));
            }
            for (std::size_t i = from; i < to; ++i) {
                m_lines.back().width += parts[i].width;
                m_lines.back().parts.push_back(std::move(parts[i]));
            }
        }
        m_lines.back().endsParagraph = true;
        end();
        // Must follow end(), which may take away the last blanks and sets the heights itself. An
        // empty line still needs a height for the step to it.
        if (m_lines.back().parts.empty())
            m_lines.back().tall = m_lines.back().high = paragraph.end.height;
        return std::move(m_lines);
    }

private:
    static constexpr double tolerance = 1e-9;

    void begin(const Paragraph& paragraph, double indent)
    {
        Line& line = m_lines.emplace_back();
        line.paragraph = &paragraph;
        line.indent = indent * m_frame.height;
        // A room of 0 would mean no limit, so indents that use up the column leave a tiny rest,
        // and a line then ends after its first word.
        if (m_frame.width > 0) // at the least a letter's
            line.room = std::max(m_frame.width - line.indent - paragraph.rightIndent * m_frame.height,
                                 m_frame.height * tolerance);
    }

    static double widthToTab(std::span<const Part> parts)
    {
        double width = 0;
        for (const Part& part : parts)
            if (part.kind == Part::Tab)
                break;
            else
                width += part.width;
        return width;
    }

    double tabWidth(const Paragraph& paragraph, const Line& line, double behind) const
    {
        // A trace too far, so that a stop right here counts as passed. The search needs the stops
        // in rising order.
        const double at = (line.indent + line.width) / m_frame.height * (1 + tolerance) + tolerance;
        const auto next = std::ranges::upper_bound(paragraph.tabs, at, {}, &TabStop::place);
        const TabStop stop = next == paragraph.tabs.end() ? TabStop{Paragraph::usualTabBehind(at)} : *next;
        constexpr double shares[] = {0, 0.5, 1}; // of the letters behind it that stand before the place
        // Height 2, a stop at 10 with share 0.5, 6 of letters behind and the line at 4: 20 - 3 - 4
        // = 13. Where the letters are too wide for that, the tab shrinks to 0.
        return std::max(
            stop.place * m_frame.height - shares[stop.letters] * behind - line.indent - line.width, 0.0);
    }

    // Blanks at its end count for nothing. High letters move the others by their alignment.
    void end()
    {
        Line& line = m_lines.back();
        while (!line.parts.empty() && line.parts.back().kind == Part::Gap && m_frame.width > 0) {
            line.width -= line.parts.back().width;
            line.blanksAtEnd += line.parts.back().letters[0].text.size();
            line.parts.pop_back();
        }
        // The tallest letters must be known before parts can move. With tall at 4 and alignment 1,
        // a part 2 high goes up by 1, and a fraction 6 high goes down by 1, which sets low to -1.
        for (const Part& part : line.parts)
            line.tall = std::max(line.tall, part.tall);
        line.high = line.tall;
        for (Part& part : line.parts) {
            const double up = (line.tall - part.high) * part.alignment / 2;
            part.low += up;
            part.high += up;
            line.low = std::min(line.low, part.low);
            line.high = std::max(line.high, part.high);
        }
    }

    const ParagraphFrame& m_frame;
    std::vector<Line> m_lines;
};

Paragraph::Alignment alignmentOf(const Line& line, int attachment)
{
    constexpr Paragraph::Alignment byColumn[] = {Paragraph::Left, Paragraph::Centre, Paragraph::Right};
    const Paragraph::Alignment own = line.paragraph->alignment;
    // Attachments count from 1 in rows of three: 5 gives 4 % 3 = 1, the centre.
    if (own == Paragraph::ByAttachment)
        return byColumn[(attachment - 1) % 3];
    // A justified paragraph keeps its last line unstretched, a distributed one doesn't.
    return own == Paragraph::Justified && line.endsParagraph ? Paragraph::Left : own;
}

// Wider blanks take up what a line lacks. Those before a tab keep their width.
void stretch(Line& line, double lacking)
{
    auto from = line.parts.begin();
    for (auto part = from; part != line.parts.end(); ++part)
        if (part->kind == Part::Tab)
            from = part;
    double gaps = 0;
    for (auto part = from; part != line.parts.end(); ++part)
        gaps += part->kind == Part::Gap ? part->width : 0;
    if (gaps <= 0)
        return;
    for (auto part = from; part != line.parts.end(); ++part)
        if (part->kind == Part::Gap) {
            // Gaps of 4 in all with 2 lacking grow by 1.5. The tracking grows too, because
            // listPlaces and oneByOne measure by the look, not by the width.
            const double growth = (gaps + lacking) / gaps;
            part->width *= growth;
            part->letters[0].width *= growth;
            part->letters[0].look.tracking *= growth;
        }
    line.width += lacking;
}

// From the line's begin to that of its letters.
double align(Line& line, double column, const ParagraphFrame& frame)
{
    // Column 20, indent 2 and width 12 leave 6, so centred letters move by 3. A line that is too
    // long gives less than 0 and, centred or on the right, begins further left.
    const double lacking = column - line.paragraph->rightIndent * frame.height - line.indent - line.width;
    switch (alignmentOf(line, frame.attachment)) {
    case Paragraph::Centre: return lacking / 2;
    case Paragraph::Right: return lacking;
    case Paragraph::Justified:
    case Paragraph::Distributed:
        if (lacking > 0)
            stretch(line, lacking);
        return 0;
    default: return 0;
    }
}

// Letters that look alike and follow one another are drawn together.
bool join(Letters& last, const Letters& next)
{
    constexpr double tolerance = 1e-9;
    if (!(last.look == next.look) || last.start.y != next.start.y ||
        std::fabs(last.start.x + last.width - next.start.x) > tolerance * next.look.height)
        return false;
    last.text += next.text;
    last.width += next.width;
    return true;
}

// To the next letter, in parts of the text's height. Fonts live as long as the program: most letters have
// been measured a moment ago.
double advanceOf(wchar_t letter, const LetterLook& look)
{
    struct Known {
        const ZrFontDescription* fonts = nullptr;
        double tracking = 0, advance = 0;
        wchar_t letter = 0;
    };
    constexpr std::size_t most = 512;
    thread_local std::array<Known, most> all;
    // Letters 512 apart, such as 65 and 577, share a slot and push each other out. That costs a
    // new measure, never a wrong one, since the whole key is compared. Height and width factor
    // aren't in it: listPlaces multiplies by them.
    Known& known = all[static_cast<std::size_t>(letter) % most];
    if (known.fonts != look.fonts || known.tracking != look.tracking || known.letter != letter) {
        const auto box = WrittenLine::measure({&letter, 1}, *look.fonts, look.tracking, false);
        known = {look.fonts, look.tracking, box.advance.x, letter};
    }
    return known.advance;
}

// Each letter of the line, and what stands for more.
void listPlaces(std::vector<ParagraphLayout::Place>& places, const Line& line, std::size_t number,
                ZrGeVector2d at)
{
    const auto add = [&](double x, double width, const LetterLook& look) {
        places.push_back({{x, at.y}, width, number, look});
    };
    // Blanks dropped at the end, and the end of the paragraph, get places of width 0: "ab " before
    // a break still has three.
    std::size_t letters = line.blanksAtEnd + line.endsParagraph;
    for (const Part& part : line.parts)
        letters += part.letters.empty() || part.isStack ? 1 : part.letters[0].text.size();
    if (places.empty()) // of this line alone
        places.reserve(letters);
    for (const Part& part : line.parts) {
        if (part.letters.empty() || part.isStack) {
            add(at.x, part.width, part.letters.empty() ? line.paragraph->end : part.letters[0].look);
            if (part.isStack)
                places.back().high = part.low + part.high;
        } else {
            const LetterLook& look = part.letters[0].look;
            double x = at.x;
            for (const wchar_t letter : part.letters[0].text) {
                const double width = advanceOf(letter, look) * look.height * look.widthFactor;
                add(x, width, look);
                x += width;
            }
        }
        at.x += part.width;
    }
    const LetterLook last = line.parts.empty() ? line.paragraph->end : places.back().look;
    for (std::size_t i = 0; i < line.blanksAtEnd + line.endsParagraph; ++i)
        add(at.x, 0, last);
}

void addLetters(ParagraphLayout& layout, Line& line, ZrGeVector2d at)
{
    Box ink;
    const std::size_t first = layout.letters.size();
    for (Part& part : line.parts) {
        const ZrGeVector2d move = at + ZrGeVector2d(0, part.low);
        ink.grow(part.ink, move);
        for (Letters& letters : part.letters) {
            letters.start += move;
            // Comparing with first keeps join() from adding to the letters of an earlier line.
            if (layout.letters.size() == first || !join(layout.letters.back(), letters))
                layout.letters.push_back(std::move(letters));
        }
        for (const ParagraphLayout::Bar& bar : part.bars) {
            layout.bars.push_back({bar.from + move, bar.to + move, bar.color});
            ink.grow(bar.from + move);
            ink.grow(bar.to + move);
        }
        at.x += part.width;
    }
    if (!ink.isEmpty)
        layout.lines.push_back(ink);
}

} // namespace

// The lines point to the paragraph, which must outlive them.
std::vector<Line> brokenLines(const Paragraph& paragraph, const ParagraphFrame& frame)
{
    return LineBreaker(frame).take(paragraph);
}

double endOf(const Line& line, const ParagraphFrame& frame)
{
    return line.indent + line.width + line.paragraph->rightIndent * frame.height;
}

double stepTo(const Line& line, const Line& before, const ParagraphFrame& frame)
{
    const double spacing = line.paragraph->spacing > 0 ? line.paragraph->spacing : frame.spacing;
    // Spacing 1 and tall 3 give 5. If high is 5, that adds 2, and a low of -1 in the line before
    // adds 1: 8 in all.
    const double step = (frame.isExact ? frame.height : line.tall) * lineStep * spacing;
    return frame.isExact ? step : step + line.high - line.tall - before.low; // fractions need more
}

TextArea::TextArea(const LineFlow& flow, const ParagraphFrame& frame)
    : column(frame.width > 0 ? frame.width : flow.widest),
      width(frame.columns.kind != TextColumns::None ? flow.width : column)
{
    // Attachment 5 gives row 1 and side 1: a text 10 wide and 4 high has its corner at (-5, 2),
    // with the holding point in its middle.
    const int row = (frame.attachment - 1) / 3, side = (frame.attachment - 1) % 3;
    corner = {-width * side / 2, flow.height * row / 2};
}

void placeLine(ParagraphLayout& layout, Line& line, std::size_t number, ZrGeVector2d start, double column,
               const ParagraphFrame& frame, ParagraphLayout::Wants wants)
{
    // align() comes first, since it may widen the gaps that both calls below read. listPlaces must
    // precede addLetters, which moves the letters away.
    start.x += line.indent + align(line, column, frame);
    if (wants == ParagraphLayout::Wants::Places)
        listPlaces(layout.places, line, number, start);
    addLetters(layout, line, start);
}

std::vector<Letters> oneByOne(const Letters& letters)
{
    std::vector<Letters> all;
    double x = letters.start.x;
    for (const wchar_t letter : letters.text) {
        Box ink;
        // Measured anew from the look, so the widths add up from letter to letter; measured()
        // leaves the start at 0, so it is set afterwards.
        all.push_back(measured({letter}, letters.look, ink));
        all.back().start = {x, letters.start.y};
        x += all.back().width;
    }
    return all;
}

} // namespace zr
