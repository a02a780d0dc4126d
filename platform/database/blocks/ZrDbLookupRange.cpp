/*
 * Reads lists of numbers and intervals from text and writes them back. The reader goes through the
 * text once with a single position, which its methods share and move on. How a number looks is
 * left to the function passed in; doubleFromString and doubleToString do it for plain ones.
 */
#include "database/ZrDbLookupRange.h"

#include <charconv>
#include <string>
#include <string_view>

namespace
{
// Texts of values may hold brackets themselves, but don't begin with one: "288 sq.in. (2 sq. ft.)".
class RangeReader
{
public:
    RangeReader(const ZrString& text, const std::function<double(const ZrString&)>& read)
        : m_text(text), m_read(read)
    {
    }

    std::vector<ZrDbLookupInterval> intervals()
    {
        constexpr std::wstring_view separators = L", ])"; // brackets that close nothing are passed over
        std::vector<ZrDbLookupInterval> found;
        while (m_at < m_text.length()) {
            const wchar_t first = m_text[m_at];
            if (separators.find(first) != separators.npos) {
                ++m_at;
            } else if (first == L'[' || first == L'(') {
                ++m_at;
                found.push_back(interval(first == L'['));
            } else {
                // The first character is neither separator nor opening bracket, so value() takes
                // at least that one and the loop moves on.
                found.push_back({value(), {}, true, true, true});
            }
        }
        return found;
    }

private:
    ZrDbLookupInterval interval(bool hasFrom)
    {
        // "[1,5)" gives 1 to 5 without the 5. "[7]" has no comma and is the value 7, while "[]"
        // has no value at all and stays an interval open at both ends.
        ZrDbLookupInterval found{value(), {}, hasFrom};
        if (character() == L',') {
            ++m_at;
            found.to = value();
        } else {
            found.isValue = found.from.has_value();
        }
        // A bracket missing at the end of the text counts as "]".
        found.hasTo = character() != L')';
        ++m_at;
        return found;
    }

    // Up to the comma or bracket that ends it.
    std::optional<double> value()
    {
        const std::size_t start = m_at;
        // Counts brackets opened inside the value, so the ")" of "(2 sq. ft.)" closes its own and
        // doesn't end the value.
        for (int open = 0; m_at < m_text.length(); ++m_at) {
            const wchar_t c = m_text[m_at];
            if (open == 0 && (c == L',' || c == L']' || c == L')'))
                break;
            open += c == L'(' ? 1 : c == L')' ? -1 : 0;
        }
        const ZrString text = m_text.substr(start, m_at - start).trim();
        return text.empty() ? std::nullopt : std::optional(m_read(text));
    }

    wchar_t character() const { return m_at < m_text.length() ? m_text[m_at] : 0; }

    // References, so text and function must outlive the reader.
    const ZrString& m_text;
    const std::function<double(const ZrString&)>& m_read;
    std::size_t m_at = 0;
};
} // namespace

double ZrDbLookupInterval::doubleFromString(const ZrString& text)
{
    const std::string digits(text.begin(), text.end());
    // Stays 0 when the text doesn't begin with a number; what follows one is ignored, so "12 mm"
    // gives 12.
    double value = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), value);
    return value;
}

ZrString ZrDbLookupInterval::doubleToString(double value)
{
    // Small numbers fit too: 5e-324 takes 326 characters.
    char digits[400]; // of the largest number
    const char* const end =
        std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed).ptr;
    ZrString text;
    for (const char* each = digits; each != end; ++each)
        text += static_cast<wchar_t>(*each);
    return text;
}

void ZrDbLookupRange::FromString(const ZrString& text, const std::function<double(const ZrString&)>& read)
{
    intervals = RangeReader(text, read).intervals();
}

ZrString ZrDbLookupRange::ToString(const std::function<ZrString(double)>& show) const
{
    // An open end is written as nothing, which value() reads as no value again: "[,5)".
    const auto end = [&](const std::optional<double>& value) { return value ? show(*value) : ZrString(); };
    ZrString text;
    for (const ZrDbLookupInterval& each : intervals) {
        if (!text.empty())
            text += L',';
        text += each.isValue ? end(each.from)
                             : (each.hasFrom ? L"[" : L"(") + end(each.from) + L',' + end(each.to) +
                                   (each.hasTo ? L"]" : L")");
    }
    return text;
}
