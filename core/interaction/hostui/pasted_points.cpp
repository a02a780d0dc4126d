#include "hostui/pasted_points.h"

#include <algorithm>
#include <cwctype>
#include <string_view>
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

// "1.025,97" and "3'456'025.97" as "1025,97" and "3456025.97"; a date, such as 12.05.2026, has other groups.
std::wstring withoutGroups(const std::wstring& number)
{
    constexpr const wchar_t* marks = L".,'’\u00a0\u202f";
    const std::size_t first = number.find_first_of(marks);
    if (first == number.find_last_of(marks))
        return number;
    std::wstring whole = number.substr(0, first);
    std::size_t at = first;
    while (at < number.size() && number[at] == number[first]) {
        const std::size_t end = std::min(number.find_first_of(marks, at + 1), number.size());
        if (end != at + 4)
            return number;
        whole += number.substr(at + 1, 3);
        at = end;
    }
    return whole + number.substr(at);
}

// Stations count kilometers, or hundreds of feet, in front of a plus: "1+240.50" as "1240.50".
std::wstring withoutStations(const std::wstring& number)
{
    constexpr const wchar_t* digits = L"0123456789";
    const std::size_t plus = number.find_first_not_of(digits, number.starts_with(L'-') ? 1 : 0);
    if (plus == std::wstring::npos || number[plus] != L'+' || plus == 0 || number[plus - 1] == L'-')
        return number;
    const std::size_t end = std::min(number.find_first_not_of(digits, plus + 1), number.size());
    if (end != plus + 3 && end != plus + 4)
        return number;
    std::wstring whole = number.substr(0, plus) + number.substr(plus + 1, end - plus - 1);
    const std::size_t first = whole.starts_with(L'-') ? 1 : 0;
    whole.erase(first, std::min(whole.find_first_not_of(L'0', first), whole.size() - 1) - first);
    return whole + number.substr(end);
}

// Names of points are words, with or without a number. In front of commas "LINE 0" is a command.
bool isName(const std::wstring& text, wchar_t separator)
{
    const auto isLetter = [](wchar_t letter) { return std::iswalpha(letter) != 0; };
    const auto belongs = [](wchar_t letter) {
        return std::iswalnum(letter) || std::wstring_view(L" -_./").find(letter) != std::wstring_view::npos;
    };
    const bool isCommand = separator == L',' && text.find(blank) != std::wstring::npos &&
                           text.find_first_of(L"0123456789") != std::wstring::npos;
    return std::ranges::any_of(text, isLetter) && std::ranges::all_of(text, belongs) && !isCommand;
}

// The numbers of a row, between a name and remarks: "Old oak;12,5;3,2;101,4;felled".
struct Row {
    std::vector<std::wstring> numbers;
    bool isNamed = false;
};

Row rowOf(const std::wstring& text, wchar_t separator)
{
    Row row;
    for (std::wstring& cell : partsOf(text, separator)) {
        if (separator != L',')
            cell = withoutGroups(cell);
        cell = withoutStations(cell);
        std::ranges::replace(cell, L',', L'.'); // as numbers are written in many countries
        if (isNumber(cell))
            row.numbers.push_back(cell);
        else if (!row.numbers.empty())
            break;
        else if (isName(cell, separator))
            row.isNamed = true;
        else
            return {};
    }
    return row;
}

bool hasDecimals(const std::wstring& number)
{
    return number.find(L'.') != std::wstring::npos;
}

bool countsUp(const std::vector<Row>& rows)
{
    int previous = 0, counted = 0;
    for (const Row& row : rows) {
        if (row.numbers.empty())
            continue;
        if (row.isNamed || row.numbers.size() < 3 || row.numbers[0].size() > 8 || hasDecimals(row.numbers[0]))
            return false;
        const int number = std::stoi(row.numbers[0]);
        if (counted++ > 0 && number != previous + 1)
            return false;
        previous = number;
    }
    return counted > 1;
}

enum class FirstColumn { X, Number, WholePartOfX };

// "1,50,3,20" may be 1.50 and 3.20, but "1,12500,3200,0" has too many digits behind the first comma.
bool mayHaveDecimalCommas(const std::vector<Row>& rows)
{
    constexpr std::size_t mostDecimals = 3;
    return std::ranges::all_of(rows, [](const Row& row) {
        return row.numbers.empty() || (row.numbers.size() == 4 && row.numbers[1].size() <= mostDecimals &&
                                       row.numbers[3].size() <= mostDecimals);
    });
}

// What it may be. Three columns of which the first counts up, 1, 2, 3, are "number, X, Y" as well as "X, Y,
// height". A fourth one tells, or their heading, or a command in front, such as "LINE 0,0,0".
std::vector<FirstColumn> firstColumnOf(const std::vector<Row>& rows, const std::wstring& heading,
                                       wchar_t separator)
{
    using enum FirstColumn;
    if (!countsUp(rows))
        return {X};
    if (std::ranges::any_of(rows, [](const Row& row) { return row.numbers.size() > 3; })) {
        const bool isFine = std::ranges::any_of(
            rows, [](const Row& row) { return std::ranges::any_of(row.numbers, hasDecimals); });
        if (separator != L',' || isFine || !mayHaveDecimalCommas(rows))
            return {Number};
        return {Number, WholePartOfX};
    }
    const std::vector<std::wstring> names = partsOf(heading, separator);
    const bool isCommand = names.size() > 1 && !rows[0].isNamed && rows[0].numbers.empty();
    if (isCommand || (!names.empty() && (names[0] == L"X" || names[0] == L"Y")))
        return {X};
    if (std::ranges::count(names, L"X") == 1)
        return {Number};
    return {Number, X};
}

std::optional<std::wstring> pointIn(const Row& row, FirstColumn column, wchar_t separator)
{
    constexpr std::size_t numberAndPlace = 4;
    if (column == FirstColumn::WholePartOfX && row.numbers.size() == numberAndPlace)
        return row.numbers[0] + L'.' + row.numbers[1] + L',' + row.numbers[2] + L'.' + row.numbers[3];
    // Behind commas four numbers may as well be two with decimals.
    const bool isNumbered = column == FirstColumn::Number ||
                            (!row.isNamed && row.numbers.size() == numberAndPlace &&
                             (separator != L',' || std::ranges::any_of(row.numbers, hasDecimals)));
    const std::size_t first = isNumbered ? 1 : 0,
                      size = row.numbers.size() - std::min(first, row.numbers.size());
    if (size < 2 || (size > 3 && !isNumbered && !row.isNamed))
        return {};
    std::wstring point = row.numbers[first];
    for (std::size_t i = 1; i < std::min<std::size_t>(size, 3); ++i)
        point += L',' + row.numbers[first + i];
    return point;
}

// "12,5 3,2" and "P7 12.5 3.2" hold several numbers and nothing else, however they are parted.
bool hasSeveralNumbersAlone(const std::wstring& line)
{
    std::wstring spaced = line;
    std::ranges::replace_if(
        spaced, [](wchar_t letter) { return letter == L'\t' || letter == L';' || letter == L','; }, blank);
    std::vector<std::wstring> words = partsOf(spaced, blank);
    const bool isNumbered =
        !words.empty() && std::iswalpha(words[0].front()) && std::iswdigit(words[0].back());
    if (isNumbered)
        words.erase(words.begin());
    return words.size() > 1 &&
           std::ranges::all_of(words, [](const auto& word) { return isNumber(withoutStations(word)); });
}

// Such rows may mean one thing or another: two points or one with decimal commas, a point or a length and a
// width.
bool areUnsure(std::vector<std::wstring> lines)
{
    std::erase(lines, std::wstring());
    const std::vector<std::wstring> head = partsOf(lines.empty() ? std::wstring() : lines[0], blank);
    if (std::ranges::count(head, L"X") == 1 && std::ranges::count(head, L"Y") == 1)
        lines.erase(lines.begin());
    return lines.size() > 1 && std::ranges::all_of(lines, hasSeveralNumbersAlone);
}

bool namesColumns(const std::wstring& row, wchar_t separator)
{
    return partsOf(row, separator).size() > 1 && row.find_first_of(L"0123456789") == std::wstring::npos;
}

// Points in place of the rows; nothing: others are among them.
std::optional<std::wstring> pointsOfRows(const std::vector<Row>& rows, const std::vector<std::wstring>& lines,
                                         wchar_t separator, FirstColumn first)
{
    std::wstring answers;
    int points = 0;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const bool isFirst = i == 0, isLast = i + 1 == lines.size();
        const auto point = pointIn(rows[i], first, separator);
        points += point.has_value();
        const bool mayBeCommand = isFirst && !hasSeveralNumbersAlone(lines[i]);
        if (!point && !lines[i].empty() && !mayBeCommand)
            return {};
        if (point || !isFirst || !namesColumns(lines[i], separator))
            answers += point.value_or(lines[i]) + (isLast ? L"" : L"\n");
    }
    const int least = separator == blank ? 2 : 1; // one row of numbers may answer several questions
    return points >= least ? std::optional(answers) : std::nullopt;
}

// The points that a table may mean, in each way that it can be read.
std::vector<std::wstring> pointsOfTable(const std::vector<std::wstring>& lines, wchar_t separator)
{
    std::vector<Row> rows;
    for (const std::wstring& line : lines)
        rows.push_back(rowOf(line, separator));
    std::vector<std::wstring> readings;
    for (const FirstColumn each : firstColumnOf(rows, lines[0], separator))
        if (const auto points = pointsOfRows(rows, lines, separator, each))
            readings.push_back(*points);
    return readings;
}
} // namespace

std::optional<std::wstring> answersOf(std::wstring pasted)
{
    const std::vector<std::wstring> lines = partsOf(pasted, L'\n');
    const std::vector<std::wstring> readings = pointsOfTable(lines, separatorIn(pasted));
    if (readings.size() == 1)
        return readings[0];
    if (!readings.empty() || areUnsure(lines))
        return {};
    std::ranges::replace(pasted, L'\t', L',');
    return pasted;
}

std::vector<std::wstring> readingsOf(const std::wstring& pasted)
{
    const std::vector<std::wstring> lines = partsOf(pasted, L'\n');
    std::vector<std::wstring> readings = pointsOfTable(lines, separatorIn(pasted));
    if (!readings.empty())
        return readings;
    readings = pointsOfTable(lines, blank); // with decimal commas
    if (!readings.empty())
        readings.push_back(pasted);
    return readings;
}
