/*
 * Reads contents with codes into paragraphs, and changes codes inside contents. CodeReader walks
 * over the signs once: letters gather until a code, a brace, a tab or a line end comes, and then
 * become a piece with the look that held for them. plainText writes such paragraphs as mere
 * letters. The functions that begin with "with" go over the contents themselves and replace single
 * values, for text that is enlarged, leaned or gets other font files. What cannot be read as a
 * code stays as letters.
 */
#include "database/text/paragraph_codes.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <cwctype>
#include <numbers>
#include <utility>

#include "database/text/coded_text.h"
#include "database/text/style_fonts.h"
#include "database/text/written_line.h"
#include "geometry/classic_vectors.h"

namespace zr
{

namespace
{

constexpr wchar_t joiningBlank = L'\u00A0';

// A number with what follows it.
struct Value {
    explicit Value(const wchar_t* text) : text(text), number(std::wcstod(text, &end)) {}
    bool isThere() const { return end != text && std::isfinite(number); }
    bool isPositive() const { return isThere() && number > 0; }

    const wchar_t* text;
    // The order of the members matters: end must become null before number is read, since that
    // reading fills end.
    wchar_t* end = nullptr;
    double number;
};

// The state is m_look, the waiting m_letters and the last paragraph of m_all. endPiece has to come
// before each change of m_look, or letters already read would get the look of those behind them.
class CodeReader
{
public:
    // There is one paragraph from the beginning, so empty contents give one too, and back() has
    // something to return.
    CodeReader(const ZrString& contents, const LetterLook& first, ZrDbDatabase* drawing)
        : m_at(contents.begin()), m_end(contents.end()), m_look(first), m_drawing(drawing), m_all(1)
    {
    }

    // Once per reader: the paragraphs are moved out.
    std::vector<Paragraph> read()
    {
        while (m_at < m_end)
            next();
        endPiece();
        m_all.back().end = m_look;
        return std::move(m_all);
    }

    // Behind the code that begins here, or behind a brace; the same place where letters stand.
    static const wchar_t* behindCode(const wchar_t* at, const wchar_t* end);
    static constexpr double steepest = 85; // degrees that letters can lean

private:
    using Apply = void (CodeReader::*)(const ZrString& value);
    struct Code {
        wchar_t letter;
        Apply apply;
        bool hasValue = true; // up to a semicolon
    };
    static const Code codes[];
    static const Code* find(wchar_t letter);
    static const wchar_t* endOf(const Code& code, const wchar_t* at, const wchar_t* end); // null: it has none

    void next();
    bool takeCode();
    void takeLetter(wchar_t letter, int length)
    {
        m_letters += letter;
        m_at += length;
    }

    void endPiece()
    {
        if (!m_letters.empty())
            pieces().push_back({ParagraphPiece::Letters, m_look, std::move(m_letters), {}});
        // They may just have been moved from, and only clearing gives them a known state again.
        m_letters.clear();
    }
    std::vector<ParagraphPiece>& pieces() { return m_all.back().pieces; }

    // The new paragraph keeps tabs, indents, spacing and alignment, since these hold until other
    // codes come, but neither the pieces nor the column break. Letters still waiting must have
    // become a piece before.
    void endParagraph(const ZrString& = {})
    {
        m_all.back().end = m_look;
        Paragraph next = m_all.back();
        next.pieces.clear();
        next.beginsColumn = false;
        m_all.push_back(std::move(next));
    }
    void endColumn(const ZrString&)
    {
        endParagraph();
        m_all.back().beginsColumn = true;
    }
    void tab()
    {
        endPiece();
        pieces().push_back({ParagraphPiece::Tab, m_look, L"\t", {}});
    }

    template <bool LetterLook::*rule, bool on> void setRule(const ZrString&) { m_look.*rule = on; }
    // An x behind the number multiplies what holds now.
    template <double LetterLook::*measure> void setMeasure(const ZrString& text)
    {
        constexpr double least = 1e-9, most = 1e12; // beyond it nobody could read it
        const Value value(text);
        const bool multiplies = value.isThere() && (*value.end == L'x' || *value.end == L'X');
        // \H2x; on a height of 3 gives 6, \H2; gives 2; a result out of range leaves the measure
        // as it was.
        const double wanted = value.number * (multiplies ? m_look.*measure : 1);
        if (value.isThere() && wanted >= least && wanted <= most)
            m_look.*measure = wanted;
    }
    void setLean(const ZrString& text)
    {
        const Value value(text);
        if (value.isThere() && std::fabs(value.number) <= steepest)
            m_look.obliquing = value.number * std::numbers::pi / 180;
    }
    void setAlignment(const ZrString& text)
    {
        if (text[0] >= L'0' && text[0] <= L'2')
            m_look.alignment = text[0] - L'0';
    }
    void setColorIndex(const ZrString& text)
    {
        const Value value(text);
        if (value.isThere() && value.number >= 0 && value.number <= ZrCm::indexByLayer)
            m_look.color.setColorIndex(static_cast<short>(value.number));
    }
    void setTrueColor(const ZrString& text)
    {
        constexpr double white = 0xFFFFFF;
        const Value value(text);
        // Tested before the cast, which has no defined result for a number that does not fit.
        if (!value.isThere() || value.number < 0 || value.number > white)
            return;
        // 33023 is 0x80FF: red 255, green 128, blue 0.
        const auto word = static_cast<std::uint32_t>(value.number);
        m_look.color.setRGB(static_cast<std::uint8_t>(word), static_cast<std::uint8_t>(word >> 8),
                            static_cast<std::uint8_t>(word >> 16));
    }
    void setTypeface(const ZrString& text);
    void setFontFile(const ZrString& text);
    void setParagraph(const ZrString& text);
    void stack(const ZrString& text);

    const wchar_t* m_at;
    const wchar_t* const m_end;
    LetterLook m_look;
    std::vector<LetterLook> m_groups; // what held before each open brace
    std::wstring m_letters;
    ZrDbDatabase* const m_drawing;
    std::vector<Paragraph> m_all;
};

// Case matters, as with L and l. A letter that is neither here nor handled in takeCode begins no
// code, and its backslash is shown.
const CodeReader::Code CodeReader::codes[] = {
    {L'P', &CodeReader::endParagraph, false},
    {L'N', &CodeReader::endColumn, false},
    {L'X', &CodeReader::endParagraph, false}, // what stands below a dimension line
    {L'L', &CodeReader::setRule<&LetterLook::isUnderlined, true>, false},
    {L'l', &CodeReader::setRule<&LetterLook::isUnderlined, false>, false},
    {L'O', &CodeReader::setRule<&LetterLook::isOverlined, true>, false},
    {L'o', &CodeReader::setRule<&LetterLook::isOverlined, false>, false},
    {L'K', &CodeReader::setRule<&LetterLook::isStruckThrough, true>, false},
    {L'k', &CodeReader::setRule<&LetterLook::isStruckThrough, false>, false},
    {L'H', &CodeReader::setMeasure<&LetterLook::height>},
    {L'W', &CodeReader::setMeasure<&LetterLook::widthFactor>},
    {L'T', &CodeReader::setMeasure<&LetterLook::tracking>},
    {L'Q', &CodeReader::setLean},
    {L'A', &CodeReader::setAlignment},
    {L'C', &CodeReader::setColorIndex},
    {L'c', &CodeReader::setTrueColor},
    {L'f', &CodeReader::setTypeface},
    {L'F', &CodeReader::setFontFile},
    {L'p', &CodeReader::setParagraph},
    {L'S', &CodeReader::stack},
};

// The semicolon that ends a value; one behind a backslash belongs to it.
const wchar_t* endOfValue(const wchar_t* from, const wchar_t* end)
{
    // Where no semicolon comes before the end there is no value, and the code stays as letters.
    for (; from < end; ++from)
        if (*from == L'\\')
            ++from;
        else if (*from == L';')
            return from;
    return nullptr;
}

void CodeReader::next()
{
    const wchar_t c = *m_at;
    // Codes come first: a backslash that begins none goes on below and is read like other signs.
    if (c == L'\\' && takeCode())
        return;
    // A closing brace without an open one is a letter. Braces bring back the look only; what \p
    // has set in the paragraph stays.
    if (c == L'{' || (c == L'}' && !m_groups.empty())) {
        endPiece();
        if (c == L'{') {
            m_groups.push_back(m_look);
        } else {
            m_look = m_groups.back();
            m_groups.pop_back();
        }
        ++m_at;
    } else if (c == L'\t') {
        tab();
        ++m_at;
    } else if (c == L'\n') {
        // tab ends the piece itself, endParagraph does not.
        endPiece();
        endParagraph();
        ++m_at;
    } else if (c == L'\r') {
        // Skipped, so that CR and LF together end one paragraph, not two.
        ++m_at;
    } else if (const ControlCode sign = readControlCode(m_at, m_end); sign.letter) {
        takeLetter(sign.letter, sign.length);
    } else if (sign.length) {
        // A sign that stands for no letter switches a line on or off, so the same one twice
        // encloses the letters that have it.
        endPiece();
        (sign.rule == TextRule::Over      ? m_look.isOverlined
         : sign.rule == TextRule::Through ? m_look.isStruckThrough
                                          : m_look.isUnderlined) ^= true;
        m_at += sign.length;
    } else {
        takeLetter(c, 1);
    }
}

bool CodeReader::takeCode()
{
    if (m_end - m_at < 2)
        return false;
    const wchar_t letter = m_at[1];
    // These signs would be codes themselves without the backslash; asContents writes them this
    // way.
    if (letter == L'\\' || letter == L'{' || letter == L'}') {
        takeLetter(letter, 2);
        return true;
    }
    if (letter == L'~') {
        takeLetter(joiningBlank, 2);
        return true;
    }
    if (const wchar_t coded = unicodeLetter(m_at, m_end)) {
        takeLetter(coded, unicodeLength);
        return true;
    }
    const Code* const code = find(letter);
    const wchar_t* const end = code ? endOf(*code, m_at, m_end) : nullptr;
    if (!end)
        return false;
    // The function called next may change the look, so the letters before it are closed first.
    endPiece();
    const wchar_t* const value = m_at + 2;
    (this->*code->apply)(ZrString(value, static_cast<std::size_t>(end - value)));
    // A value ends at its semicolon, which is stepped over; a code without one ends right behind
    // its letter.
    m_at = end + (code->hasValue ? 1 : 0);
    return true;
}

const CodeReader::Code* CodeReader::find(wchar_t letter)
{
    const Code* const code = std::find_if(std::begin(codes), std::end(codes),
                                          [&](const Code& each) { return each.letter == letter; });
    return code == std::end(codes) ? nullptr : code;
}

const wchar_t* CodeReader::endOf(const Code& code, const wchar_t* at, const wchar_t* end)
{
    return code.hasValue ? endOfValue(at + 2, end) : at + 2;
}

const wchar_t* CodeReader::behindCode(const wchar_t* at, const wchar_t* end)
{
    if (*at == L'{' || *at == L'}')
        return at + 1;
    const Code* const code = *at == L'\\' && end - at > 1 ? find(at[1]) : nullptr;
    const wchar_t* const last = code ? endOf(*code, at, end) : nullptr;
    return last ? last + (code->hasValue ? 1 : 0) : at;
}

// "Arial|b1|i0|c0|p34": bold, italic, character set, pitch and family.
void CodeReader::setTypeface(const ZrString& text)
{
    constexpr int pitchBits = 3;
    FontNames names;
    VrelFontDescriptor& font = names.outline;
    int position = 0;
    // With a bar in front there is no name, and the first part would be taken for one.
    if (text.front() != L'|')
        font.typeface = text.tokenize(L"|", position);
    for (ZrString part = text.tokenize(L"|", position); position >= 0; part = text.tokenize(L"|", position)) {
        const int value = static_cast<int>(std::wcstol(part.c_str() + 1, nullptr, 10));
        switch (part.front()) {
        case L'b': font.bold = value != 0; break;
        case L'i': font.italic = value != 0; break;
        case L'c': font.charset = value; break;
        case L'p':
            // 34 gives pitch 34 & 3 = 2 and family 32.
            font.pitch = value & pitchBits;
            font.family = value & ~pitchBits;
            break;
        default: break;
        }
    }
    // The name comes from the fonts that hold now, so m_look.fonts must not be null for such a
    // value.
    if (font.typeface.empty())
        font.typeface = m_look.fonts->name; // only bold or italic changes
    // The look keeps only the address, so what findFonts returns must outlive the paragraphs.
    m_look.fonts = &findFonts(names, m_drawing);
}

void CodeReader::setFontFile(const ZrString& text)
{
    FontNames names;
    int position = 0;
    // \Ftxt,big; names both files; without any name the fonts stay.
    names.file = text.tokenize(L",|", position);
    if (position >= 0)
        names.bigFile = text.tokenize(L",|", position);
    if (!names.file.empty())
        m_look.fonts = &findFonts(names, m_drawing);
}

static double multipleOf(const wchar_t* text)
{
    // Out of range gives 0, the same as the star does for spacing.
    constexpr double least = 0.25, most = 4;
    const Value value(text);
    return value.isThere() && value.number >= least && value.number <= most ? value.number : 0;
}

// "i-3,l3,t3,c6,r9,sm1.5,qc". An x before them and a star for a usual value are what others write.
void CodeReader::setParagraph(const ZrString& text)
{
    // Changes the paragraph that is being read; those behind it begin as copies.
    Paragraph& paragraph = m_all.back();
    wchar_t kind = 0;
    int position = 0;
    for (ZrString part = text.tokenize(L",", position); position >= 0; part = text.tokenize(L",", position)) {
        const wchar_t* at = part.c_str();
        if (*at == L'x')
            ++at;
        // In t3,c6,r9 the kind stays t, so c6 is a centred tab at 6 and r9 one of the kind End at
        // 9; r is the right indent only where the kind before it is not t.
        const auto isOfTab = [&] { return kind == L't' && (*at == L'c' || *at == L'r'); };
        if (std::iswalpha(static_cast<wint_t>(*at)) && !isOfTab()) {
            kind = *at++;
            // These may be copies from the paragraph before; a new list takes their place, and t
            // without a number just clears them.
            if (kind == L't')
                paragraph.tabs.clear();
        }
        TabStop tab;
        if (isOfTab())
            tab.letters = *at++ == L'c' ? TabStop::Centre : TabStop::End;
        const Value value(at);
        // A star or a missing number gives 0 and so takes an indent back.
        const double number = value.isThere() ? value.number : 0;
        switch (kind) {
        case L'i': paragraph.firstIndent = number; break;
        case L'l': paragraph.leftIndent = number; break;
        case L'r': paragraph.rightIndent = number; break;
        case L't':
            tab.place = number;
            if (value.isPositive())
                paragraph.tabs.push_back(tab);
            break;
        case L's': // m1.5: a multiple
            if (*at == L'm')
                paragraph.spacing = multipleOf(at + 1);
            else if (*at == L'*')
                paragraph.spacing = 0;
            break;
        case L'q':
            paragraph.alignment = *at == L'l'   ? Paragraph::Left
                                  : *at == L'r' ? Paragraph::Right
                                  : *at == L'c' ? Paragraph::Centre
                                  : *at == L'j' ? Paragraph::Justified
                                  : *at == L'd' ? Paragraph::Distributed
                                                : Paragraph::ByAttachment;
            break;
        default: break;
        }
    }
    // widened relies on the last tab being the furthest.
    std::ranges::sort(paragraph.tabs, {}, &TabStop::place);
}

void CodeReader::stack(const ZrString& text)
{
    ParagraphPiece piece{ParagraphPiece::Stack, m_look, {}, {}};
    std::wstring* part = &piece.letters;
    for (const wchar_t* at = text.begin(); at < text.end(); ++at) {
        // A backslash makes the next sign a letter, so 1\/2 is not divided.
        if (*at == L'\\' && at + 1 < text.end()) {
            *part += *++at;
        } else if (!piece.divider && (*at == L'/' || *at == L'#' || *at == L'^')) {
            // Only the first divider counts; later ones do not divide.
            piece.divider = *at;
            part = &piece.lower;
        } else if (const ControlCode sign = readControlCode(at, text.end()); sign.letter) {
            *part += sign.letter;
            // One less, as the loop itself goes on by one.
            at += sign.length - 1;
        } else {
            *part += *at;
        }
    }
    // A tolerance of 0 has a blank in place of its sign: without it 60 would read 600.
    const bool isTolerance = piece.divider == L'^' && !piece.letters.empty() && !piece.lower.empty();
    const auto trim = [&](std::wstring& all) {
        // The lower part of +0.2^ 0 keeps one blank before its 0; other blanks around the parts
        // go.
        const bool hasPlaceOfSign = isTolerance && all.size() > 1 && all[0] == L' ' && std::iswdigit(all[1]);
        all = (hasPlaceOfSign ? L" " : L"") + std::wstring(ZrString(all).trim(L" ").c_str());
    };
    trim(piece.letters);
    trim(piece.lower);
    pieces().push_back(std::move(piece)); // also an empty one: whoever edits the text can take it away
}

} // namespace

// The drawing is only handed to findFonts, so withWiderForms, which reads nothing but \p codes,
// can pass null.
std::vector<Paragraph> readParagraphs(const ZrString& contents, const LetterLook& first,
                                      ZrDbDatabase* drawing)
{
    return CodeReader(contents, first, drawing).read();
}

const wchar_t* behindCode(const wchar_t* at, const wchar_t* end)
{
    return CodeReader::behindCode(at, end);
}

const wchar_t* behindLooks(const wchar_t* at, const wchar_t* end)
{
    const auto isLook = [](wchar_t code) { return ZrString(L"HWQF").find(code) != ZrString::npos; };
    while (end - at > 2 && *at == L'\\' && isLook(at[1])) {
        const wchar_t* const next = behindCode(at, end);
        // A value that is not closed gives the same place back; without this the loop would not
        // end.
        if (next == at)
            break;
        at = next;
    }
    return at;
}

wchar_t unicodeLetter(const wchar_t* at, const wchar_t* end)
{
    if (end - at < unicodeLength || at[0] != L'\\' || (at[1] != L'U' && at[1] != L'u') || at[2] != L'+')
        return 0;
    unsigned code = 0;
    for (const wchar_t* digit = at + 3; digit < at + unicodeLength; ++digit) {
        // iswxdigit alone might accept signs beyond ASCII, for which the arithmetic below does not
        // hold.
        if (*digit > 0x7F || !std::iswxdigit(static_cast<wint_t>(*digit)))
            return 0;
        const bool isNumber = *digit <= L'9';
        // B gives 98 - 97 + 10 = 11, so the digits B2 give 11 * 16 + 2 = 178.
        code = code * 16 + static_cast<unsigned>(isNumber ? *digit - L'0' : (*digit | 0x20) - L'a' + 10);
    }
    return static_cast<wchar_t>(code);
}

// Where there are such letters: the square of m² would be a number otherwise.
static std::wstring scriptLetters(const std::wstring& letters, bool isRaised)
{
    // The three strings go in step: a place in the first is the place in the others.
    constexpr std::wstring_view level = L"0123456789+-=()n",
                                raised = L"\u2070\u00B9\u00B2\u00B3\u2074\u2075\u2076\u2077\u2078\u2079"
                                         L"\u207A\u207B\u207C\u207D\u207E\u207F",
                                lowered = L"\u2080\u2081\u2082\u2083\u2084\u2085\u2086\u2087\u2088\u2089"
                                          L"\u208A\u208B\u208C\u208D\u208E\u2099";
    std::wstring all;
    for (const wchar_t letter : letters) {
        const std::size_t place = level.find(letter);
        // One letter without a raised or lowered form leaves all of them as they were, so that 2x
        // is not half raised.
        if (place == level.npos)
            return letters;
        all += (isRaised ? raised : lowered)[place];
    }
    return all;
}

ZrString plainText(const std::vector<Paragraph>& paragraphs)
{
    std::wstring text;
    for (const Paragraph& paragraph : paragraphs) {
        if (&paragraph != paragraphs.data())
            text += L'\n';
        for (const ParagraphPiece& piece : paragraph.pieces) {
            // Just one side is filled: 2^ is raised, ^2 is lowered.
            const bool isScript = piece.divider == L'^' && piece.letters.empty() != piece.lower.empty();
            if (isScript) {
                text += scriptLetters(piece.letters + piece.lower, piece.lower.empty());
                continue;
            }
            const bool isFraction = piece.divider && piece.divider != L'^' && !piece.letters.empty();
            if (isFraction && !text.empty() && std::iswdigit(text.back()) && std::iswdigit(piece.letters[0]))
                text += L' '; // 6 1/4, not 61/4
            text += piece.letters;
            // 1#2 and 1/2 both give 1/2, while +1^-2 gives +1 -2; a lower part that begins with a
            // blank brings its own.
            if (piece.divider && !piece.letters.empty() && !piece.lower.empty() && piece.lower[0] != L' ')
                text += piece.divider == L'^' ? L' ' : L'/';
            text += piece.lower;
        }
    }
    std::replace(text.begin(), text.end(), joiningBlank, L' ');
    return text;
}

ZrString asContents(const ZrString& line)
{
    if (line.find_first_of(L"\\{}") == ZrString::npos)
        return line;
    // a{b gives a\{b, which takeCode reads as the same letters again. Tabs and line ends go
    // through unchanged.
    ZrString contents;
    for (const wchar_t c : line) {
        if (c == L'\\' || c == L'{' || c == L'}')
            contents += L'\\';
        contents += c;
    }
    return contents;
}

// Those that multiply others follow them.
static ZrString withNumbers(const ZrString& contents, wchar_t code,
                            const std::function<double(double number)>& changedTo)
{
    std::wstring changed;
    const wchar_t* at = contents.begin();
    const wchar_t* const end = contents.end();
    while (at < end) {
        // Steps over both signs, so that the H in \\H2; is not taken for a code.
        const wchar_t* next = at + (*at == L'\\' && end - at > 1 ? 2 : 1);
        const bool isNumber = next - at == 2 && at[1] == code;
        const Value value(isNumber ? next : L"");
        // In \H2x; an x stands before the semicolon, so the code is copied as it is.
        const bool isWhole = value.isThere() && *value.end == L';';
        if (const double now = isWhole ? changedTo(value.number) : 0; isWhole && now != value.number) {
            changed += ZrString::format(L"\\%c%.15g", code, now);
            // The semicolon is left for the next round, which copies it.
            next = value.end;
        } else {
            changed.append(at, next);
        }
        at = next;
    }
    return changed;
}

static ZrString withMeasures(const ZrString& contents, wchar_t code, double enlargement)
{
    // CodeReader ignores measures of 0 and less, so they stay as written.
    return withNumbers(contents, code,
                       [&](double measure) { return measure > 0 ? measure * enlargement : measure; });
}

static bool keepsAll(double enlargement) // turning and moving do
{
    // A factor that is 1 but for rounding leaves the contents untouched.
    return std::fabs(enlargement - 1) < 1e-12;
}

ZrString withHeights(const ZrString& contents, double enlargement)
{
    return keepsAll(enlargement) ? contents : withMeasures(contents, L'H', enlargement);
}

// Of the codes that begin with one letter.
static ZrString withValues(const ZrString& contents, wchar_t code,
                           const std::function<ZrString(const ZrString& value)>& changedTo)
{
    ZrString result;
    for (const wchar_t *at = contents.begin(), *const end = contents.end(); at < end;) {
        const bool isPair = *at == L'\\' && end - at > 1; // no code begins at the second backslash of a pair
        const wchar_t* const signs = at + (isPair ? 2 : 1);
        // behindCode stays where no code begins; then the one or two signs are passed instead.
        const wchar_t* const next = std::max(behindCode(at, end), signs);
        const ZrString part(at, static_cast<std::size_t>(next - at));
        // Reaching beyond the first two signs means that there is a value. changedTo gets it with
        // its semicolon and must give one back.
        const bool isCode = next > signs && part[1] == code;
        at = next;
        result += isCode ? part.substr(0, 2) + changedTo(part.substr(2)) : part;
    }
    return result;
}

// Where letters are wider, usual tabs have to be written out: they follow the height of the text.
static ParagraphForm widened(ParagraphForm form, double enlargement, bool hasTabs)
{
    constexpr double longestLine = 15 * ParagraphForm::tabStep;
    // Taken before the loop, which adds tabs behind it.
    const double last = form.tabs.empty() ? 0 : form.tabs.back().place;
    for (double place = form.usualTabBehind(last); hasTabs && place <= longestLine;
         place += ParagraphForm::tabStep)
        form.tabs.push_back({place});
    // Only after the usual tabs are written out, so that they move as well: an enlargement of 2
    // takes a tab from 3 to 6.
    for (TabStop& tab : form.tabs)
        tab.place *= enlargement;
    for (double* const indent : {&form.leftIndent, &form.firstIndent, &form.rightIndent})
        *indent *= enlargement;
    return form;
}

static ZrString withWiderForms(const ZrString& contents, double enlargement)
{
    const bool hasTabs = contents.find(L'\t') != ZrString::npos;
    ZrString codes; // each one changes what those before it have set
    ParagraphForm before;
    const auto wider = [&](const ZrString& value) {
        codes += L"\\p" + value;
        const ParagraphForm form = widened(readParagraphs(codes, {}, nullptr).back(), enlargement, hasTabs);
        // codeOf gets the new form and the one before it; its first two signs are cut off, as
        // withValues has kept those that stood there.
        return codeOf(form, std::exchange(before, form)).substr(2);
    };
    // An empty code in front makes wider write the usual tabs out before the first letter. It has
    // to run before withValues, since wider builds on the codes it has been given so far.
    const ZrString first = hasTabs && !contents.starts_with(L"\\p") ? L"\\p" + wider(L";") : L"";
    return first + withValues(contents, L'p', wider);
}

ZrString withWidths(const ZrString& contents, double enlargement)
{
    // With 2, \W1.5;a becomes \W2x;\W3;a: the code in front is for letters before any other width,
    // and codes with an x follow by themselves.
    return keepsAll(enlargement) ? contents
                                 : ZrString::format(L"\\W%.15gx;", enlargement) +
                                       withWiderForms(withMeasures(contents, L'W', enlargement), enlargement);
}

ZrString withLeans(const ZrString& contents, double usual, const std::function<double(double angle)>& leansBy)
{
    constexpr double degree = std::numbers::pi / 180;
    const auto leans = [&](double degrees) {
        // CodeReader ignores leans beyond this limit, so they are brought back to it here.
        return std::clamp(leansBy(degrees * degree) / degree, -CodeReader::steepest, CodeReader::steepest);
    };
    const double before = usual / degree, now = leans(before);
    const ZrString changed = withNumbers(contents, L'Q', leans);
    // The code in front is for letters before any \Q and is needed only where the usual lean
    // changes.
    return fuzzeq(now, before) ? changed : ZrString::format(L"\\Q%.15g;", now) + changed;
}

ZrString withFontFiles(const ZrString& contents, const std::function<ZrString(const ZrString& file)>& named)
{
    constexpr const wchar_t* ends = L",|;";
    return withValues(contents, L'F', [&](const ZrString& files) {
        ZrString result;
        for (std::size_t from = 0; from < files.size();) {
            // txt,big; is taken as txt and big, each with the sign behind it kept; named is asked
            // about an empty name too.
            const std::size_t last = std::min(files.find_first_of(ends, from), files.size() - 1);
            const ZrString file = files.substr(from, last - from), other = named(file);
            // A new name with such a sign in it would divide or end the code, so the old one
            // stays.
            result += other.find_first_of(ends) == ZrString::npos ? other : file;
            result += files[last];
            from = last + 1;
        }
        return result;
    });
}

} // namespace zr
