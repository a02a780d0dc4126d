#include "hostui/pasted_points.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace
{
constexpr wchar_t blank = L' ';

std::wstring trimmed(const std::wstring& text)
{
    const std::size_t first = text.find_first_not_of(blank), last = text.find_last_not_of(blank);
    return first == std::wstring::npos ? std::wstring() : text.substr(first, last - first + 1);
}

std::vector<std::wstring> partsOf(const std::wstring& text, wchar_t separator)
{
    std::vector<std::wstring> parts;
    for (std::size_t from = 0, to = 0; to != std::wstring::npos; from = to + 1) {
        to = text.find(separator, from);
        parts.push_back(trimmed(text.substr(from, to == std::wstring::npos ? to : to - from)));
    }
    if (separator == blank) // columns are lined up with several
        std::erase(parts, std::wstring());
    return parts;
}

wchar_t separatorIn(const std::wstring& text)
{
    for (const wchar_t each : {L'\t', L';', L','})
        if (text.find(each) != std::wstring::npos)
            return each;
    return blank;
}

bool isNumber(const std::wstring& text)
{
    const std::size_t digits = text.find_first_not_of(L"+-");
    return digits != std::wstring::npos && digits <= 1 &&
           text.find_first_not_of(L"0123456789.", digits) == std::wstring::npos &&
           text.find_first_of(L"0123456789") != std::wstring::npos && std::ranges::count(text, L'.') <= 1;
}

std::optional<std::wstring> pointIn(const std::wstring& row, wchar_t separator)
{
    constexpr std::size_t nameAndPlace = 4;
    std::vector<std::wstring> cells = partsOf(row, separator);
    // Behind commas four numbers may as well be two with decimals.
    if (cells.size() == nameAndPlace && (separator != L',' || !isNumber(cells.front())))
        cells.erase(cells.begin());
    if (cells.size() < 2 || cells.size() >= nameAndPlace)
        return {};
    std::wstring point;
    for (std::wstring& cell : cells) {
        std::ranges::replace(cell, L',', L'.'); // as numbers are written in many countries
        if (!isNumber(cell))
            return {};
        point += (point.empty() ? L"" : L",") + cell;
    }
    return point;
}
} // namespace

std::wstring answersOf(std::wstring pasted)
{
    const wchar_t separator = separatorIn(pasted);
    std::wstring answers;
    int points = 0;
    bool isTable = true, isFirst = true; // which may name the columns, or the command
    for (const std::wstring& row : partsOf(pasted, L'\n')) {
        const auto point = pointIn(row, separator);
        points += point.has_value();
        isTable = isTable && (point || row.empty() || isFirst);
        answers += (isFirst ? L"" : L"\n") + point.value_or(row);
        isFirst = false;
    }
    const int least = separator == blank ? 2 : 1; // one row of numbers may answer several questions
    if (isTable && points >= least)
        return answers;
    std::ranges::replace(pasted, L'\t', L',');
    return pasted;
}
