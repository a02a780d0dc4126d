#include "host/terminal_line.h"

#include "runtime/utf8.h"

#include <algorithm>
#include <clocale>
#include <cwchar>
#include <utility>

namespace
{

struct Place {
    int row = 0, column = 0;
};

// 2 for East Asian letters, 0 for accents that go onto the letter before.
int columnsOf(wchar_t character)
{
    if (character < 0x300)
        return 1;
    static const locale_t unicode = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    if (!unicode)
        return 1;
    const locale_t before = uselocale(unicode);
    const int columns = wcwidth(character);
    uselocale(before);
    return columns < 0 ? 1 : columns;
}

// Where the cursor stands behind so many characters. Behind a full row it waits at the edge: column ==
// columns.
Place placeBehind(const std::wstring& text, std::size_t count, int columns)
{
    Place place;
    for (std::size_t i = 0; i < count; ++i) {
        const int wide = columnsOf(text[i]);
        if (place.column + wide > columns)
            place = {place.row + 1, 0};
        place.column += wide;
    }
    return place;
}

// The next letter's place.
Place placeBefore(const std::wstring& text, std::size_t caret, int columns)
{
    const Place place = placeBehind(text, caret, columns);
    return place.column >= columns ? Place{place.row + 1, 0} : place;
}

std::string command(int count, char letter)
{
    return count > 0 ? "\x1B[" + std::to_string(count) + letter : std::string();
}

} // namespace

std::wstring printable(std::wstring text)
{
    const auto steers = [](wchar_t each) {
        return (each < L' ' && each != L'\n' && each != L'\t') || (each >= 0x7F && each < 0xA0);
    };
    std::replace_if(text.begin(), text.end(), steers, L'?');
    return text;
}

std::string TerminalLine::clear(TerminalSize size)
{
    if (!std::exchange(m_isShown, false))
        return {};
    // After a change of its width the terminal has broken the text anew.
    return command(placeBefore(m_text, m_caret, size.columns).row, 'A') + "\r\x1B[J";
}

std::string TerminalLine::show(std::wstring text, std::size_t caret, TerminalSize size)
{
    std::replace(text.begin(), text.end(), L'\n', L' ');
    std::replace(text.begin(), text.end(), L'\t', L' ');
    text = printable(std::move(text));
    caret = std::min(caret, text.size());
    // What doesn't fit in the whole terminal loses its beginning: rows that have left it can't be drawn over.
    while (placeBefore(text, text.size(), size.columns).row >= size.rows && caret > 0) {
        const std::size_t cut = std::min(caret, static_cast<std::size_t>(size.columns));
        text.erase(0, cut);
        caret -= cut;
    }
    if (m_isShown && text == m_text && caret == m_caret && size.columns == m_size.columns)
        return {};

    std::string sent = clear(size) + zr::toUtf8(text);
    const Place end = placeBefore(text, text.size(), size.columns);
    const Place wanted = placeBefore(text, caret, size.columns);
    if (placeBehind(text, text.size(), size.columns).column >= size.columns)
        sent += "\r\n";
    if (wanted.row != end.row || wanted.column != end.column)
        sent += command(end.row - wanted.row, 'A') + "\r" + command(wanted.column, 'C');
    m_text = std::move(text);
    m_caret = caret;
    m_size = size;
    m_isShown = true;
    return sent;
}
