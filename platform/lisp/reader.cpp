// Texts to values: numbers, texts, symbols, (lists), (pairs . of two), 'quoted, ; comments and ;| longer |;
#include <algorithm>
#include <cmath>
#include <cwchar>

#include "lisp/interpreter.h"

namespace zr::lisp
{
namespace
{
// Lists and quotes are read by functions that call each other, so each level takes room on the
// program's own stack. Deeper texts are refused as wrong before that runs out.
constexpr int deepestNesting = 5000;

// Walks once through the text, which must outlive it. The functions that read a value expect m_at
// on a character that is not blank, so skipBlanks() comes before them and must have given true.
class Reader
{
public:
    // Lists have the places of their lines; 0: they have none.
    Reader(Interpreter& interpreter, const ZrString& text, std::uint32_t firstPlace)
        : m_interpreter(interpreter), m_at(text.begin()), m_end(text.end()), m_firstPlace(firstPlace)
    {
    }

    Reading readAll(ListBuilder& forms)
    {
        while (isFine() && skipBlanks()) {
            m_begin = m_reading.line;
            // A value is kept only if it was read to its end; those before it stay in `forms` even
            // when a later one fails.
            if (Value value = readOne(); isFine())
                forms.add(value);
        }
        if (m_reading.state == State::NeedsMore)
            m_reading.line = m_begin;
        return m_reading;
    }

private:
    using State = Reading::State;
    bool isFine() const { return m_reading.state == State::Done; }
    // The first state stays. Callers further out may run into the end of the text after something
    // was wrong, and must not turn that into NeedsMore.
    void stop(State state)
    {
        if (isFine())
            m_reading.state = state;
    }

    // Whatever steps over characters without this must know that they are no line ends, or the
    // lines no longer count right.
    wchar_t take()
    {
        if (*m_at == L'\n')
            ++m_reading.line;
        return *m_at++;
    }

    bool skipBlanks() // false: nothing follows
    {
        while (m_at != m_end) {
            if (*m_at == L';')
                skipComment();
            else if (*m_at <= L' ')
                take();
            else
                return true;
        }
        return false;
    }

    void skipComment()
    {
        if (m_end - m_at > 1 && m_at[1] == L'|') {
            if (m_depth == 0)
                m_begin = m_reading.line;
            // Both characters are passed at once, so the bar that opens a comment can't close it
            // too: ;|; is still open.
            m_at += 2;
            while (m_end - m_at > 1 && !(m_at[0] == L'|' && m_at[1] == L';'))
                take();
            m_end - m_at > 1 ? void(m_at += 2) : stop(State::NeedsMore);
        } else
            while (m_at != m_end && *m_at != L'\n')
                ++m_at;
    }

    Value readOne()
    {
        switch (*m_at) {
        case L'(': return readList();
        case L')': stop(State::Wrong); return {};
        case L'\'': ++m_at; return readQuoted();
        case L'"': return readText();
        default: return readWord();
        }
    }

    Value readQuoted()
    {
        if (!skipBlanks()) {
            stop(State::NeedsMore);
            return {};
        }
        if (++m_depth > deepestNesting) {
            stop(State::Wrong);
            return {};
        }
        const Value quoted = readOne();
        --m_depth;
        // 'X becomes (QUOTE X).
        return {Value(m_interpreter.symbol(L"QUOTE")), Value(quoted, {})};
    }

    Value readList()
    {
        ++m_at;
        ++m_reading.openParentheses;
        if (++m_depth > deepestNesting)
            stop(State::Wrong);
        ListBuilder items;
        const auto linesBefore = static_cast<std::uint32_t>(m_reading.line - 1);
        const std::uint32_t place = m_firstPlace ? m_firstPlace + linesBefore : 0;
        while (isFine()) {
            if (!skipBlanks())
                stop(State::NeedsMore);
            else if (*m_at == L')') {
                ++m_at;
                --m_depth;
                --m_reading.openParentheses;
                return items.take(place);
            } else if (isPoint()) {
                ++m_at;
                readRest(items);
            } else
                items.add(readOne());
        }
        return {};
    }

    // What stands behind the point of a pair: one value.
    void readRest(ListBuilder& items)
    {
        if (!skipBlanks())
            return stop(State::NeedsMore);
        const Value rest = readOne();
        if (!skipBlanks())
            return stop(State::NeedsMore);
        if (*m_at != L')')
            stop(State::Wrong);
        items.end(rest);
    }

    // The point must stand alone: .5 is a number, and A.B is one word.
    bool isPoint() const { return *m_at == L'.' && m_end - m_at > 1 && endsWord(m_at[1]); }
    static bool endsWord(wchar_t c) { return c <= L' ' || std::wcschr(L"()'\";", c); }

    Value readText()
    {
        ++m_at;
        ZrString text;
        while (m_at != m_end && *m_at != L'"') {
            const wchar_t next = take();
            text += next == L'\\' && m_at != m_end ? readEscaped() : next;
        }
        if (m_at == m_end) {
            m_reading.isInText = true;
            stop(State::NeedsMore);
            return {};
        }
        ++m_at;
        return text;
    }

    wchar_t readEscaped()
    {
        const wchar_t next = take();
        switch (next) {
        case L'n': return L'\n';
        case L'r': return L'\r';
        case L't': return L'\t';
        case L'e': return L'\x1b';
        default: break;
        }
        if (next < L'0' || next > L'7')
            return next;
        // Up to three octal digits, the first of which is already taken: \101 gives 1, 8 and then
        // 65, which is A.
        int code = next - L'0';
        for (int digits = 1; digits < 3 && m_at != m_end && *m_at >= L'0' && *m_at <= L'7'; ++digits)
            code = code * 8 + (*m_at++ - L'0');
        return code ? static_cast<wchar_t>(code) : L' '; // no text holds 0
    }

    Value readWord()
    {
        const wchar_t* const begin = m_at;
        while (m_at != m_end && !endsWord(*m_at))
            ++m_at;
        const ZrString word(begin, static_cast<std::size_t>(m_at - begin));
        wchar_t* end = nullptr;
        // Keeps out what wcstod would also take, such as 0x10, inf or nan. It must then use up the
        // whole word, so 1+ remains a symbol.
        const bool mayBeNumber = word.find_first_of(L"0123456789") != ZrString::npos &&
                                 word.find_first_not_of(L"+-.0123456789eE") == ZrString::npos;
        const double number = mayBeNumber ? std::wcstod(word, &end) : 0;
        if (mayBeNumber && !*end && std::isfinite(number)) {
            const bool isWhole = word.find_first_of(L".eE") == ZrString::npos;
            return isWhole && std::abs(number) <= INT32_MAX ? Value(static_cast<std::int32_t>(number))
                                                            : Value(number);
        }
        return word.equalsNoCase(L"NIL") ? Value() : Value(m_interpreter.symbol(word));
    }

    Interpreter& m_interpreter;
    const wchar_t* m_at;
    const wchar_t* const m_end;
    const std::uint32_t m_firstPlace;
    int m_depth = 0;
    int m_begin = 1; // line of the outermost list that is read
    Reading m_reading;
};
} // namespace

Reading Interpreter::read(const ZrString& text, ListBuilder& forms, const ZrString& file)
{
    if (file.empty())
        return Reader(*this, text, 0).readAll(forms);
    m_files.push_back({file, m_nextPlace});
    // Sets aside one place for each line, so a place alone tells both file and line: three lines
    // from place 1 on leave 4 for the next file.
    m_nextPlace += static_cast<std::uint32_t>(std::ranges::count(text, L'\n')) + 1;
    return Reader(*this, text, m_files.back().firstPlace).readAll(forms);
}
} // namespace zr::lisp
