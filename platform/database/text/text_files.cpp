#include "database/text_files.h"

#include <charconv>
#include <string>
#include <vector>

#include "runtime/utf8.h"

namespace zr
{

namespace
{
// The characters from 0x80 to 0x9F that Western texts mean. The others are those of Unicode.
constexpr wchar_t western[] =
    L"\u20AC\u0081\u201A\u0192\u201E\u2026\u2020\u2021\u02C6\u2030\u0160\u2039\u0152"
    L"\u008D\u017D\u008F\u0090\u2018\u2019\u201C\u201D\u2022\u2013\u2014\u02DC\u2122"
    L"\u0161\u203A\u0153\u009D\u017E\u0178";

wchar_t fromWestern(unsigned byte)
{
    return byte >= 0x80 && byte < 0xA0 ? western[byte - 0x80] : static_cast<wchar_t>(byte);
}

class RichTextReader
{
public:
    explicit RichTextReader(std::string_view bytes) : m_left(bytes) {}

    std::wstring read()
    {
        while (!m_left.empty()) {
            const char next = take();
            if (next == '{')
                m_groups.push_back(m_groups.back());
            else if (next == '}' && m_groups.size() > 1)
                m_groups.pop_back();
            else if (next == '\\')
                readWord();
            else if (next != '\r' && next != '\n')
                add(fromWestern(static_cast<unsigned char>(next)));
        }
        return std::move(m_text);
    }

private:
    struct Group {
        bool isHidden = false; // fonts, pictures and what else isn't text
        int replacements = 1;  // letters behind a character for those who don't know it
    };
    struct Sign {
        std::string_view word;
        wchar_t letter;
    };
    static constexpr Sign signs[] = {{"par", L'\n'},          {"line", L'\n'},       {"tab", L'\t'},
                                     {"emdash", L'\u2014'},   {"endash", L'\u2013'}, {"bullet", L'\u2022'},
                                     {"lquote", L'\u2018'},   {"rquote", L'\u2019'}, {"ldblquote", L'\u201C'},
                                     {"rdblquote", L'\u201D'}};
    static constexpr std::string_view hidden[] = {"fonttbl", "colortbl", "stylesheet", "info",
                                                  "pict",    "header",   "footer",     "object"};

    char take()
    {
        const char next = m_left.front();
        m_left.remove_prefix(1);
        return next;
    }

    void add(wchar_t letter)
    {
        if (m_skips > 0)
            --m_skips;
        else if (!m_groups.back().isHidden)
            m_text += letter;
    }

    void readWord()
    {
        std::size_t length = 0;
        while (length < m_left.size() && ((m_left[length] | 0x20) >= 'a' && (m_left[length] | 0x20) <= 'z'))
            ++length;
        if (length == 0) {
            if (!m_left.empty())
                readSign(take());
            return;
        }
        const std::string_view word = m_left.substr(0, length);
        m_left.remove_prefix(length);
        int value = 0;
        const auto number = std::from_chars(m_left.data(), m_left.data() + m_left.size(), value);
        m_left.remove_prefix(static_cast<std::size_t>(number.ptr - m_left.data()));
        if (!m_left.empty() && m_left.front() == ' ')
            m_left.remove_prefix(1);
        apply(word, value);
    }

    void readSign(char sign)
    {
        unsigned byte = 0;
        if (sign == '\'' && m_left.size() >= 2) {
            std::from_chars(m_left.data(), m_left.data() + 2, byte, 16);
            m_left.remove_prefix(2);
            add(fromWestern(byte));
        } else if (sign == '*') {
            m_groups.back().isHidden = true;
        } else if (sign == '~') {
            add(L'\u00A0');
        } else if (sign == '\\' || sign == '{' || sign == '}') {
            add(static_cast<wchar_t>(sign));
        } else if (sign == '\n' || sign == '\r') {
            add(L'\n');
        }
    }

    void apply(std::string_view word, int value)
    {
        constexpr int units = 0x10000; // they are written as signed numbers
        if (word == "u") {
            m_skips = 0;
            add(static_cast<wchar_t>(value < 0 ? value + units : value));
            m_skips = m_groups.back().replacements;
        } else if (word == "uc") {
            m_groups.back().replacements = value;
        }
        for (const std::string_view each : hidden)
            m_groups.back().isHidden |= each == word;
        for (const Sign& sign : signs)
            if (sign.word == word)
                add(sign.letter);
    }

    std::string_view m_left;
    std::vector<Group> m_groups{{}};
    int m_skips = 0;
    std::wstring m_text;
};

// Pairs make one character.
std::wstring fromUtf16(std::string_view bytes, bool bigEndian)
{
    std::wstring text;
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto low = static_cast<unsigned char>(bytes[i + bigEndian]);
        const auto high = static_cast<unsigned char>(bytes[i + !bigEndian]);
        const auto unit = static_cast<wchar_t>(high << 8 | low);
        const bool completes =
            unit >= 0xDC00 && unit < 0xE000 && !text.empty() && text.back() >= 0xD800 && text.back() < 0xDC00;
        if (completes)
            text.back() = 0x10000 + ((text.back() - 0xD800) << 10) + (unit - 0xDC00);
        else
            text += unit;
    }
    return text;
}

std::wstring fromPlain(std::string_view bytes)
{
    std::wstring text;
    bool isUtf8 = true;
    for (std::string_view left = bytes; !left.empty() && isUtf8;) {
        wchar_t character = 0;
        const int length = decodeUtf8(left, character);
        isUtf8 = length > 0;
        text += character;
        left.remove_prefix(static_cast<std::size_t>(length));
    }
    if (!isUtf8) {
        text.clear();
        for (const char byte : bytes)
            text += fromWestern(static_cast<unsigned char>(byte));
    }
    return text;
}
} // namespace

ZrString textOfFile(std::string_view bytes)
{
    using namespace std::string_view_literals;
    std::wstring text;
    if (bytes.starts_with("{\\rtf1"sv))
        text = RichTextReader(bytes).read();
    else if (bytes.starts_with("\xFF\xFE"sv) || bytes.starts_with("\xFE\xFF"sv))
        text = fromUtf16(bytes.substr(2), bytes.front() == '\xFE');
    else
        text = fromPlain(bytes.starts_with("\xEF\xBB\xBF"sv) ? bytes.substr(3) : bytes);
    std::erase(text, L'\0'); // would end the text for whoever reads it later
    return text;
}

} // namespace zr
