/*
 * Finds out whether a comma or a point separates thousands or decimals, rewrites the text in the
 * form that wcstod reads, and gives nothing, NAN or the number. The last separator is looked at
 * first: what stands before it shows which one groups digits.
 */
#include "database/written_numbers.h"

#include <algorithm>
#include <cmath>
#include <cwchar>

namespace zr
{

// "1,234,567", but neither "0,125" nor "1234,567".
static bool isOfThousands(const ZrString& number, wchar_t separator)
{
    constexpr std::size_t group = 3;
    const std::size_t start = number.starts_with(L"-") ? 1 : 0;
    std::size_t at = number.find(separator, start);
    // Only the first group may be short, and it can't begin with a zero.
    if (at == ZrString::npos || at == start || at - start > group || number[start] == L'0')
        return false;
    while (at < number.size()) {
        const std::size_t end = std::min(number.find(separator, at + 1), number.size());
        // The separator is counted, too: 4 for ",234".
        if (end - at != group + 1)
            return false;
        at = end;
    }
    return true;
}

static ZrString without(wchar_t separator, const ZrString& number)
{
    return ZrString(number).replaceAll(ZrString(1, separator), L"");
}

std::optional<double> numberWritten(const ZrString& text)
{
    ZrString number = ZrString(text).trim();
    const std::size_t last = number.find_last_of(L".,"), sign = number.starts_with(L"-") ? 1 : 0;
    // Also keeps out words that wcstod itself would take, such as "inf" and "nan".
    if (number.size() == sign || ZrString(L"0123456789.,").find(number[sign]) == ZrString::npos)
        return {};
    // "1.234,50" has its comma last and thousands before it, which gives "1234.50". "1,2,3" fits
    // no form and becomes "1,2.3", where wcstod stops at the comma: no number.
    if (last != ZrString::npos) {
        const wchar_t separator = number[last], other = separator == L',' ? L'.' : L',';
        const ZrString whole = number.substr(0, last);
        if (whole.find(separator) != ZrString::npos && isOfThousands(number, separator))
            number = without(separator, number);
        else if (isOfThousands(whole, other))
            number = without(other, whole) + L"." + number.substr(last + 1);
        else if (separator == L',' && isOfThousands(number, separator))
            return NAN;
        else
            number = whole + L"." + number.substr(last + 1);
    }
    wchar_t* end = nullptr;
    const double value = std::wcstod(number.c_str(), &end);
    return *end ? std::nullopt : std::optional(value);
}

} // namespace zr
