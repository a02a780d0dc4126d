/*
 * Turns the bytes of rich or plain text into the contents of a paragraph text, and such contents
 * into rich text. Inwards, rich text is read into runs and CodeWriter puts codes round those that
 * differ from the usual look, while other bytes are decoded and go through asCodes. Outwards, the
 * contents are read into paragraphs, and RichTextWriter gathers runs, fonts and colours in one
 * RichText that gives the bytes. Both ways use the same scriptHeight, so raised and lowered
 * letters keep their size.
 */
#include "database/text_files.h"

#include <algorithm>
#include <cmath>

#include "database/text/paragraph_codes.h"
#include "database/text/rich_text.h"
#include "database/ZrDbMText.h"
#include "database/ZrFontDescription.h"
#include "fonts/ZrFontHandle.h"
#include "runtime/encoded_text.h"

namespace zr
{

namespace
{
constexpr double scriptHeight = 0.75; // of raised and lowered letters, times those round them

// The end of its last paragraph comes with whatever is copied.
RichText readRichText(std::string_view bytes)
{
    RichText text = RichText::read(bytes);
    if (!text.runs.empty() && text.runs.back().letters.ends_with(L'\n'))
        text.runs.back().letters.pop_back();
    return text;
}

ZrString asCodes(const ZrString& letters)
{
    ZrString codes = asContents(letters);
    // Pairs go first: replaced singly, "\r\n" would become two paragraph breaks.
    codes.replaceAll(L"\r\n", L"\n");
    codes.replaceAll(L"\r", L"\n");
    return codes.replaceAll(L"\n", ZrDbMText::paragraphBreak);
}

// Writes only what differs from the usual look of the text, so that the rest follows the look at
// the place where it is inserted. It refers to the text and that look without copying them, so
// both must last until write() is done.
class CodeWriter
{
public:
    CodeWriter(const RichText& text, const LetterLook& there)
        : m_text(text), m_usual(text.usualLook()), m_there(there),
          m_makesPlain(isStrong(there) && std::ranges::any_of(text.runs, [](const RichText::Run& run) {
                           // Where the font at the place is bold or italic and the text has such
                           // runs too, each run names its typeface. Otherwise plain runs would
                           // take on the bold of the place and no longer differ from the others.
                           return run.look.isBold || run.look.isItalic;
                       }))
    {
    }

    ZrString write() const
    {
        ZrString all;
        for (const RichText::Run& run : m_text.runs) {
            const ZrString codes = lookOf(run.look), letters = lettersOf(run);
            // The braces end the codes with their run, so each run starts again from the look of
            // the place.
            all += codes.empty() ? letters : L"{" + codes + letters + L"}";
        }
        return all;
    }

private:
    static bool isStrong(const LetterLook& look)
    {
        const ZrFontHandle* const font = look.fonts ? look.fonts->font : nullptr;
        return font && (font->description().bold || font->description().italic);
    }

    ZrString lookOf(const RichText::Look& look) const
    {
        ZrString codes;
        // Heights are written as factors: 36 half points where 24 are usual give \H1.5x;. Without
        // both heights there is no factor to write.
        if (look.halfPoints != m_usual.halfPoints && look.halfPoints > 0 && m_usual.halfPoints > 0)
            codes +=
                ZrString::format(L"\\H%.4gx;", static_cast<double>(look.halfPoints) / m_usual.halfPoints);
        if (look.font != m_usual.font || look.isBold || look.isItalic || m_makesPlain)
            codes += ZrString::format(L"\\f%s|b%d|i%d|c0|p0;", typefaceOf(look), look.isBold ? 1 : 0,
                                      look.isItalic ? 1 : 0);
        codes += colourOf(look);
        codes += look.isUnderlined ? L"\\L" : L"";
        codes += look.isStruckThrough ? L"\\K" : L"";
        return codes;
    }

    // Strokes are neither bold nor italic.
    ZrString typefaceOf(const RichText::Look& look) const
    {
        const ZrFontHandle* const here = m_there.fonts ? m_there.fonts->font : nullptr;
        // The usual font of the text gives way to the one at the place, so only runs in other
        // fonts bring their own.
        if (look.font == m_usual.font && here)
            return m_there.fonts->name;
        const auto found = m_text.fonts.find(look.font);
        ZrString name = found == m_text.fonts.end() ? ZrString() : found->second;
        name.trim();
        // These letters would end or split the font code, so a name with one of them is replaced
        // as a missing one is.
        return name.empty() || name.find_first_of(L"\\;|{}") != name.npos ? ZrString(L"Arial") : name;
    }

    // Black letters are those that nobody has coloured: on the drawing's black they couldn't be seen.
    ZrString colourOf(const RichText::Look& look) const
    {
        // A negative number becomes a huge one here, so the one comparison turns away numbers on
        // both sides of the table.
        const auto number = static_cast<std::size_t>(look.colour);
        if (number >= m_text.colours.size() || m_text.colours[number].isUsual)
            return {};
        const auto& [red, green, blue, isUsual] = m_text.colours[number];
        // Red is in the lowest byte: pure red gives 255, pure blue 16711680.
        const int word = (red & 255) | (green & 255) << 8 | (blue & 255) << 16;
        return word == 0 ? ZrString() : ZrString::format(L"\\c%d;", word);
    }

    static ZrString lettersOf(const RichText::Run& run)
    {
        // A stack holds only a piece of one line, so raised or lowered runs with a break or tab
        // are written level.
        if (run.look.script == RichText::Level || run.letters.find_first_of(L"\n\t") != run.letters.npos)
            return asCodes(run.letters);
        ZrString letters;
        for (const wchar_t letter : run.letters) {
            // Inside a stack these would divide it, end it or begin a code, so they are escaped
            // here and not by asCodes.
            if (ZrString(L"\\;{}/#^").find(letter) != ZrString::npos)
                letters += L'\\';
            letters += letter;
        }
        const bool isRaised = run.look.script == RichText::Raised;
        // Raised letters stand before the divider and lowered ones behind it, with a blank for the
        // other half: a raised 2 becomes {\H0.75x;\S2^ ;}.
        return ZrString::format(isRaised ? L"{\\H%.4gx;\\S%s^ ;}" : L"{\\H%.4gx;\\S^ %s;}", scriptHeight,
                                letters);
    }

    const RichText& m_text;
    const RichText::Look m_usual;
    const LetterLook& m_there;
    const bool m_makesPlain; // its headings stand out also where all letters were bold
};

class RichTextWriter
{
public:
    // The first colour is the usual one, so number 0 means letters without a colour of their own.
    // The height must not be 0, as the sizes are divided by it.
    explicit RichTextWriter(double usualHeight) : m_height(usualHeight) { m_text.colours.emplace_back(); }

    std::string write(const std::vector<Paragraph>& paragraphs)
    {
        for (const Paragraph& paragraph : paragraphs) {
            // Breaks stand between paragraphs and not behind the last one: three paragraphs have
            // two.
            if (&paragraph != paragraphs.data())
                m_text.runs.push_back({lookOf(paragraphs.front().end), L"\n"});
            for (const ParagraphPiece& piece : paragraph.pieces)
                piece.kind == ParagraphPiece::Stack ? addStack(piece) : add(piece.look, piece.letters);
        }
        return m_text.bytes();
    }

private:
    void add(const LetterLook& look, const std::wstring& letters, RichText::Script script = RichText::Level)
    {
        if (letters.empty())
            return;
        m_text.runs.push_back({lookOf(look), letters});
        m_text.runs.back().look.script = script;
    }

    // Raised and lowered letters of others are smaller by themselves.
    void addStack(const ParagraphPiece& piece)
    {
        LetterLook look = piece.look;
        // The look holds the reduced height, so it is enlarged again before the reader reduces it:
        // 1.5 is written as 2.
        if (piece.divider == L'^')
            look.height /= scriptHeight;
        add(look, piece.letters, piece.divider == L'^' ? RichText::Raised : RichText::Level);
        // Any other divider becomes a slash between level letters. Without a divider the halves
        // follow each other directly.
        if (piece.divider && piece.divider != L'^')
            add(look, L"/");
        add(look, piece.lower, piece.divider == L'^' ? RichText::Lowered : RichText::Level);
    }

    RichText::Look lookOf(const LetterLook& look)
    {
        constexpr double usualHalfPoints = 24;
        RichText::Look written;
        // The usual height is written as 24 half points, which are 12 points. Letters of 5 where
        // 2.5 is usual get 48, and tiny ones at least 1.
        written.halfPoints =
            std::max(1, static_cast<int>(std::lround(usualHalfPoints * look.height / m_height)));
        const ZrFontHandle* const font = look.fonts ? look.fonts->font : nullptr;
        written.font = numberOf(font ? look.fonts->name : ZrString(L"Arial"));
        written.isBold = font && font->description().bold;
        written.isItalic = font && font->description().italic;
        written.isUnderlined = look.isUnderlined;
        written.isStruckThrough = look.isStruckThrough;
        written.colour = numberOf(look.color);
        return written;
    }

    int numberOf(const ZrString& typeface)
    {
        // Each typeface is entered once. Numbers are given in turn from 0 and none is removed, so
        // the size of the table is the next free one.
        for (const auto& [number, name] : m_text.fonts)
            if (name == typeface)
                return number;
        const int number = static_cast<int>(m_text.fonts.size());
        m_text.fonts[number] = typeface;
        return number;
    }

    int numberOf(const ZrCmEntityColor& colour)
    {
        // Colours taken from elsewhere, such as from the layer, and the foreground colour stay the
        // usual one, so the reader can show them on its own background.
        if (!colour.isByRGB() && (!colour.isByIndex() || colour.colorIndex() == ZrCm::indexForeground))
            return 0;
        m_text.colours.push_back({colour.red(), colour.green(), colour.blue(), false});
        return static_cast<int>(m_text.colours.size()) - 1;
    }

    const double m_height;
    RichText m_text;
};
} // namespace

ZrString textOfFile(std::string_view bytes)
{
    std::wstring letters;
    if (RichText::isIn(bytes)) {
        for (const RichText::Run& run : readRichText(bytes).runs)
            letters += run.letters;
    } else {
        // Line ends stay as they were in the bytes here; contentsOfFile makes them alike through
        // asCodes.
        const ZrString text = decodedText(bytes);
        letters.assign(text.begin(), text.end());
        std::erase(letters, L'\0'); // would end the text for whoever reads it later
    }
    return letters;
}

ZrString contentsOfFile(std::string_view bytes, const LetterLook& there)
{
    // The text that is read lives until the end of the whole expression, which is long enough for
    // the writer that refers to it.
    return RichText::isIn(bytes) ? CodeWriter(readRichText(bytes), there).write()
                                 : asCodes(textOfFile(bytes));
}

std::string asRichText(const ZrString& contents, const LetterLook& usual, ZrDbDatabase* drawing)
{
    return RichTextWriter(usual.height).write(readParagraphs(contents, usual, drawing));
}

} // namespace zr
