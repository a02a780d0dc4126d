// Letters, and the codes that stand between them.
#include <cwchar>
#include <string_view>

#include "database/text/paragraph_codes.h"
#include "database/text/written_line.h"
#include "database/text_editing.h"
#include "database/ZrDbDimension.h"

namespace zr
{
namespace
{
// Goes through the contents once. take() makes a unit of one visible letter and its code, skip()
// passes over codes that show nothing, so gaps between units are where such codes stand. The
// pointers lead into the contents, which must outlive the reader, and read() gives its units away,
// so it serves once.
class UnitReader
{
public:
    UnitReader(const ZrString& contents, bool hasParagraphs, bool hasMeasures)
        : m_begin(contents.begin()), m_at(contents.begin()), m_end(contents.end()),
          m_hasParagraphs(hasParagraphs), m_hasMeasures(hasMeasures)
    {
    }

    std::vector<TextUnit> read()
    {
        // Each unit covers at least one letter, so there can't be more units than this.
        m_units.reserve(static_cast<std::size_t>(m_end - m_at));
        // The order decides what a letter means: control codes hold in all texts, measures come
        // before paragraph codes, and what is left stands for itself.
        while (m_at < m_end)
            if (isPlain(*m_at)) // nearly all are
                take(1, *m_at);
            else if (const ControlCode code = readControlCode(m_at, m_end); code.length)
                code.letter ? take(code.length, code.letter) : skip(code.length);
            else if (m_hasMeasures && isMeasure())
                take(measureLength, TextUnit::Measure);
            else if (m_hasParagraphs)
                readParagraphLetter();
            else
                take(1, *m_at);
        return std::move(m_units);
    }

private:
    static constexpr int measureLength = 2;
    static constexpr bool isPlain(wchar_t letter) // no code begins with it
    {
        // Just ASCII signs and control letters can begin a code, so blanks, digits, Latin letters
        // and all above 0x7F skip the slower tests.
        return letter == L' ' || (letter >= L'0' && letter <= L'9') || (letter >= L'A' && letter <= L'Z') ||
               (letter >= L'a' && letter <= L'z') || letter > 0x7F;
    }
    bool isMeasure() const
    {
        const std::wstring_view next(m_at, static_cast<std::size_t>(m_end - m_at));
        return next.starts_with(ZrDbDimension::valueMark) || next.starts_with(ZrDbDimension::alternateMark);
    }

    void skip(std::ptrdiff_t length) { m_at += length; }
    void take(std::ptrdiff_t length, wchar_t letter)
    {
        const auto from = static_cast<std::size_t>(m_at - m_begin);
        m_units.push_back({from, from + static_cast<std::size_t>(length), letter});
        m_at += length;
    }

    void readParagraphLetter()
    {
        // behindCode() returns where it started if no code begins here.
        if (const wchar_t* const next = behindCode(m_at, m_end); next != m_at) {
            // Both braces count as L'{' here, so that neither is mistaken for P, N, X or S below.
            const wchar_t code = *m_at == L'\\' ? m_at[1] : L'{';
            if (*m_at == L'}' && m_openBraces == 0) // closes nothing: it is seen
                return take(1, *m_at);
            // Counts the groups that are open. In {a}b neither brace is a letter, but in a}b the
            // brace closes nothing and becomes one.
            m_openBraces += *m_at == L'{' ? 1 : *m_at == L'}' ? -1 : 0;
            const bool ends = code == L'P' || code == L'N' || code == L'X';
            // Ends of paragraphs, columns and lines are all one line break to the editor, and a
            // whole stack such as \S1/2; is one letter that covers six.
            if (ends || code == L'S')
                take(next - m_at, ends ? L'\n' : TextUnit::Stack);
            else
                skip(next - m_at);
            return;
        }
        const wchar_t next = m_end - m_at > 1 ? m_at[1] : L'\0';
        // A protected backslash or brace is one unit of two letters, so erasing it takes its
        // backslash along.
        if (*m_at == L'\\' && (next == L'\\' || next == L'{' || next == L'}'))
            take(2, next);
        else if (*m_at == L'\\' && next == L'~')
            take(2, L' ');
        else if (const wchar_t coded = unicodeLetter(m_at, m_end))
            take(unicodeLength, coded);
        else if (*m_at == L'\r')
            skip(1);
        else
            take(1, *m_at);
    }

    const wchar_t* const m_begin;
    const wchar_t* m_at;
    const wchar_t* const m_end;
    const bool m_hasParagraphs, m_hasMeasures;
    int m_openBraces = 0;
    std::vector<TextUnit> m_units;
};
} // namespace

std::vector<TextUnit> unitsOf(const ZrString& contents, bool hasParagraphs, bool hasMeasures)
{
    return UnitReader(contents, hasParagraphs, hasMeasures).read();
}
} // namespace zr
