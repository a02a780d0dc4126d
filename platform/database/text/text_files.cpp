#include "database/text_files.h"

#include <charconv>
#include <string>
#include <vector>

#include "runtime/code_pages.h"
#include "runtime/encoded_text.h"

namespace zr
{

namespace
{
wchar_t fromWestern(char byte)
{
    return fromCodePage({&byte, 1}, CodePageId::Western).front();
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
                add(fromWestern(next));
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
            add(fromWestern(static_cast<char>(byte)));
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
} // namespace

ZrString textOfFile(std::string_view bytes)
{
    const ZrString text = bytes.starts_with("{\\rtf1") ? RichTextReader(bytes).read() : decodedText(bytes);
    std::wstring letters(text.begin(), text.end());
    std::erase(letters, L'\0'); // would end the text for whoever reads it later
    return letters;
}

} // namespace zr
