#include "hostui/pasted_points.h"

#include <algorithm>
#include <cwctype>
#include <functional>
#include <ranges>
#include <set>
#include <string_view>
#include <utility>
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

// "12,5", "1.025,97" and "0+012,50" as the numbers that they are; all else is a word.
struct Cell {
    std::wstring text;
    bool isNumber = false;

    // Has decimals or a sign, which "71." hasn't: no point is counted so.
    bool isFine() const { return isNumber && (text.find(L'.') < text.size() - 1 || text.starts_with(L'-')); }
};
using Row = std::vector<Cell>;

// Between blanks the words of a name or remark are one cell: "Old oak 12,5 3,2 felled in May".
Row rowOf(const std::wstring& line, wchar_t separator)
{
    Row row;
    for (const std::wstring& part : partsOf(line, separator)) {
        std::wstring number = withoutStations(separator == L',' ? part : withoutGroups(part));
        std::ranges::replace(number, L',', L'.'); // as numbers are written in many countries
        if (isNumber(number))
            row.push_back({number, true});
        else if (separator == blank && !row.empty() && !row.back().isNumber)
            row.back().text += blank + part;
        else
            row.push_back({part});
    }
    return row;
}

// "P7 12.5 3.2"
bool isNumbered(const Row& row)
{
    return std::ranges::any_of(row, [](const Cell& each) {
        return !each.isNumber && each.text.find_first_of(L"0123456789") != std::wstring::npos;
    });
}

std::size_t numbersFrom(const Row& row, std::size_t column)
{
    std::size_t end = column;
    while (end < row.size() && row[end].isNumber)
        ++end;
    return end - column;
}

// Two numbers side by side, behind nothing but names and further numbers.
bool holdsPoint(const Row& row, wchar_t separator)
{
    for (std::size_t i = 0; i < row.size(); ++i) {
        if (numbersFrom(row, i) > 1)
            return true;
        const bool isLeftOut = row[i].text.empty() && separator != L',';
        if (!row[i].isNumber && !isLeftOut && !isName(row[i].text, separator))
            return false;
    }
    return false;
}

// What rows hold below each other, where they hold something.
enum class Column { Whole, Fine, Other };

Column columnOf(const std::vector<Row>& rows, std::size_t column)
{
    Column found = Column::Whole;
    for (const Row& row : rows)
        if (column >= row.size() || row[column].text.empty())
            continue;
        else if (!row[column].isNumber)
            return Column::Other;
        else if (row[column].isFine())
            found = Column::Fine;
    return found;
}

std::vector<Column> columnsOf(const std::vector<Row>& rows)
{
    std::vector<Column> columns;
    for (std::size_t i = 0; i < std::ranges::max(rows, {}, &Row::size).size(); ++i)
        columns.push_back(columnOf(rows, i));
    return columns;
}

// Between blanks a name that is left out moves the rest of its row: a column of names holds numbers, too.
bool areShifted(const std::vector<Row>& rows, std::size_t names)
{
    const auto length = [&](const Row& row) { return numbersFrom(row, names); };
    const bool isEven = std::ranges::adjacent_find(rows, std::not_equal_to(), length) == rows.end();
    for (std::size_t i = 0; i < names; ++i) {
        const auto words = std::ranges::count_if(rows, [i](const Row& row) { return !row[i].isNumber; });
        const bool isFine = std::ranges::any_of(rows, [i](const Row& row) { return row[i].isFine(); });
        if (words > 0 && words < std::ssize(rows) && (isFine || !isEven))
            return true;
    }
    return false;
}

bool tellsApart(const std::vector<Row>& rows, std::size_t column)
{
    std::set<std::wstring> found;
    for (const Row& row : rows)
        found.insert(row[column].text);
    return found.size() == rows.size();
}

bool countsUp(const std::vector<Row>& rows, std::size_t column)
{
    constexpr std::size_t mostDigits = 8;
    const auto isLong = [&](const Row& row) { return row[column].text.size() > mostDigits; };
    if (rows.size() < 2 || std::ranges::any_of(rows, isLong))
        return false;
    const auto hasGap = [&](const Row& one, const Row& next) {
        return std::stoi(next[column].text) != std::stoi(one[column].text) + 1;
    };
    return std::ranges::adjacent_find(rows, hasGap) == rows.end();
}

// As in "1001 2683100.12 1247800.45": no height has as many digits as the places of a country, unless it is
// in millimeters, as X is then.
bool standsBeforeSurveyedPlace(const std::vector<Row>& rows, std::size_t column)
{
    constexpr std::size_t leastDigits = 6;
    const auto digits = [](const Cell& cell) {
        return std::min(cell.text.find(L'.'), cell.text.size()) - cell.text.starts_with(L'-');
    };
    return std::ranges::all_of(rows, [&](const Row& row) {
        if (numbersFrom(row, column) != 3)
            return false;
        const auto [least, most] = std::minmax({digits(row[column + 1]), digits(row[column + 2])});
        return least >= leastDigits && most <= least + 1 && digits(row[column]) < least;
    });
}

// Columns of numbers side by side: at first whole ones, then those with decimals.
struct Numbers {
    std::size_t whole, fine, count;
    bool tellsApart, mayCount; // the first one
};

// How many may stand in front of X; the likeliest first. Who pastes X, Y and Z as they are isn't asked,
// unless X counts 1, 2, 3, or Z would be out of this world.
std::vector<std::size_t> numbersBeforeX(const Numbers& all)
{
    if (all.count == 3 && all.mayCount)
        return {1, 0};
    if (all.whole == 0 || all.count <= 3)
        return {0};
    if (all.fine > 2)
        return {all.whole};
    if (all.whole == 2 && all.fine == 2)
        return {2, 1};
    return {all.tellsApart ? 1u : 0u};
}

// What stands in front of the numbers. "P1 10 5.2 100.1" needs no further one, but codes do, as many points
// may have the same: "GR1 71 3.268 2.200".
enum class Names { CountPoints, Differ, Repeat };

std::vector<std::size_t> numbersBeforeX(const Numbers& all, Names names)
{
    const bool mayCount = names != Names::CountPoints && all.tellsApart && (all.fine == 2 || all.count > 3);
    if (all.whole == 0 || (all.fine < 3 && !mayCount))
        return {0};
    const std::size_t numbers = all.fine > 1 ? all.whole : 1;
    if (names == Names::Repeat && all.fine > 2)
        return {numbers};
    return {numbers, numbers - 1};
}

Names namesIn(const std::vector<Row>& rows, std::size_t width)
{
    const auto stemOf = [](const std::wstring& name) {
        return name.substr(0, name.find_last_not_of(L"0123456789") + 1);
    };
    Names found = Names::Repeat;
    for (std::size_t i = 0; i < width; ++i) {
        const std::wstring stem = stemOf(rows[0][i].text);
        if (!tellsApart(rows, i))
            continue;
        if (std::ranges::all_of(rows, [&](const Row& row) { return stemOf(row[i].text) == stem; }))
            return Names::CountPoints;
        found = Names::Differ;
    }
    return found;
}

// The columns that may be X.
std::vector<std::size_t> beginningsIn(const std::vector<Row>& rows, wchar_t separator)
{
    const std::vector<Column> columns = columnsOf(rows);
    const auto areNumbers = [](Column one, Column next) {
        return one != Column::Other && next != Column::Other;
    };
    const auto first = std::ranges::adjacent_find(columns, areNumbers);
    const std::size_t names = first - columns.begin();
    const auto length = [&](const Row& row) { return numbersFrom(row, names); };
    const auto isShort = [&](const Row& row) { return length(row) < 2; };
    if (first == columns.end() || std::ranges::any_of(rows, isShort) ||
        (separator == blank && areShifted(rows, names)))
        return {};
    const auto fine = std::find_if(first, columns.end(), [](Column each) { return each != Column::Whole; });
    const auto behind = std::find_if(fine, columns.end(), [](Column each) { return each != Column::Fine; });
    const bool isWhole = fine != first;
    const Numbers all{static_cast<std::size_t>(fine - first), static_cast<std::size_t>(behind - fine),
                      length(std::ranges::max(rows, {}, length)), tellsApart(rows, names),
                      (isWhole && countsUp(rows, names)) || standsBeforeSurveyedPlace(rows, names)};
    std::vector<std::size_t> beginnings =
        names == 0 ? numbersBeforeX(all) : numbersBeforeX(all, namesIn(rows, names));
    for (std::size_t& each : beginnings)
        each += names;
    return beginnings;
}

// Where rows hold a point; the height may be missing.
struct Place {
    std::size_t x, y, z;
    bool tellsDepth = false; // z does, by its name
};
constexpr std::size_t nowhere = std::wstring::npos;

std::optional<std::wstring> pointIn(const Row& row, const Place& place)
{
    const auto isNumber = [&](std::size_t column) { return column < row.size() && row[column].isNumber; };
    if (!isNumber(place.x) || !isNumber(place.y))
        return {};
    return row[place.x].text + L',' + row[place.y].text +
           (isNumber(place.z) ? L',' + row[place.z].text : std::wstring());
}

// Some surveyors call the east Y, and the north X.
constexpr struct {
    std::wstring_view x, y;
    bool mayBeSwapped;
} namesOfPlaces[] = {{L" e east easting ost osten ostwert rechts rechtswert rw est este ",
                      L" n north northing nord norden nordwert hoch hochwert hw norte ", false},
                     {L" lon long lng longitude ", L" lat latitude ", false},
                     {L" x ", L" y ", true}};
constexpr std::wstring_view namesOfHeights =
    L" z h height heights elevation elev level rl alt altitude höhe hoehe nhn kote cota quota elevación "
    L"elevacion altitud depth sounding tiefe ";
constexpr std::wstring_view namesOfAxes = L" gradiente "; // beside a height it is the slope, as in Spanish
constexpr std::wstring_view namesOfDepths = L" depth sounding tiefe ";

// "Easting (m)" and "X-Koordinate" are such names, too.
std::vector<std::size_t> columnsNamed(std::wstring_view names, const std::vector<std::wstring>& heading)
{
    const auto isMeant = [&](std::wstring text) {
        std::ranges::transform(text, text.begin(), [](wchar_t letter) {
            return std::iswalpha(letter) ? static_cast<wchar_t>(std::towlower(letter)) : blank;
        });
        return std::ranges::any_of(partsOf(text, blank), [&](const std::wstring& word) {
            return names.find(blank + word + blank) != std::wstring_view::npos;
        });
    };
    std::vector<std::size_t> found;
    for (std::size_t i = 0; i < heading.size(); ++i)
        if (isMeant(heading[i]))
            found.push_back(i);
    return found;
}

std::vector<Place> placesNamedIn(const std::vector<std::wstring>& heading)
{
    for (const auto& [east, north, mayBeSwapped] : namesOfPlaces) {
        const auto x = columnsNamed(east, heading), y = columnsNamed(north, heading);
        if (x.size() != 1 || y.size() != 1 || x == y)
            continue;
        auto heights = columnsNamed(namesOfHeights, heading);
        if (heights.empty())
            heights = columnsNamed(namesOfAxes, heading);
        const std::size_t last = std::max(x[0], y[0]) + 1;
        const std::size_t z = !heights.empty() ? heights[0] : last == heading.size() ? last : nowhere;
        const bool tellsDepth = z < heading.size() && !columnsNamed(namesOfDepths, {heading[z]}).empty();
        if (mayBeSwapped && y < x)
            return {{x[0], y[0], z, tellsDepth}, {y[0], x[0], z, tellsDepth}};
        return {{x[0], y[0], z, tellsDepth}};
    }
    return {};
}

// "E 980.00 N 5003.50", "x=12,5; y=3,2" and "P7 E980 N5003 H101.4" tell what each number is.
struct NamedNumbers {
    std::vector<std::wstring> names; // empty: the number has none
    Row numbers;
};

// "N45d30'E" is a direction, and the number behind it a length.
bool isBearing(const std::wstring& word)
{
    const auto isOneOf = [](wchar_t letter, std::wstring_view letters) {
        return letters.find(letter) != std::wstring_view::npos;
    };
    return word.size() > 2 && isOneOf(word.front(), L"NSns") && isOneOf(word.back(), L"EWew") &&
           std::iswdigit(word[1]);
}

NamedNumbers namedNumbersIn(const std::wstring& line)
{
    if (std::ranges::any_of(partsOf(line, blank), isBearing))
        return {};
    std::wstring parted;
    for (const wchar_t letter : line) {
        if (!parted.empty() && !std::iswalpha(letter) != !std::iswalpha(parted.back()))
            parted += blank;
        parted += std::wstring_view(L"\t;:=").find(letter) == std::wstring_view::npos ? letter : blank;
    }
    NamedNumbers all;
    std::wstring name;
    for (std::wstring& word : partsOf(parted, blank)) {
        word.erase(word.find_last_not_of(L',') + 1);
        const Row cell = rowOf(word, blank);
        const bool isWord = !word.empty() && std::iswalpha(word[0]), isBehindWord = !name.empty();
        if (!cell.empty() && cell[0].isNumber) {
            all.names.push_back(std::exchange(name, {}));
            all.numbers.push_back(cell[0]);
        } else if (all.numbers.empty() &&
                   (isWord ? isBehindWord && !columnsNamed(L" x y ", {word}).empty() : !isBehindWord)) {
            return {}; // a formula, or a command: "INSERT tree X 2 Y 3"
        } else if (isWord) {
            name = word;
        }
    }
    return all;
}

// In each way that the row can be read. None: it doesn't tell, or leaves a further number without a name.
std::vector<std::wstring> pointsNamedIn(const std::wstring& line)
{
    const auto [names, numbers] = namedNumbersIn(line);
    std::vector<std::wstring> points;
    if (std::ranges::any_of(names | std::views::drop(1), &std::wstring::empty))
        return points;
    for (const Place& place : placesNamedIn(names))
        if (const auto point = pointIn(numbers, place))
            points.push_back(*point);
    return points;
}

// "X1 Y1 X2 Y2"
bool namesSeveralPoints(const std::vector<std::wstring>& heading)
{
    return std::ranges::any_of(namesOfPlaces, [&](const auto& each) {
        return columnsNamed(each.x, heading).size() > 1 && columnsNamed(each.y, heading).size() > 1;
    });
}

// Its units would be columns of their own between blanks.
std::vector<std::wstring> headingIn(std::wstring line, wchar_t separator)
{
    for (std::size_t from; (from = line.find_first_of(L"([")) != std::wstring::npos;)
        line.erase(from, std::min(line.find_first_of(L")]", from), line.size()) - from + 1);
    return partsOf(line, separator);
}

// Between blanks the words of a heading aren't columns one by one, as in "Point No X Coordinate Y
// Coordinate". Elsewhere the first or last columns may have no name.
std::vector<std::size_t> beginningsBelow(std::size_t words, const Place& named, const std::vector<Row>& rows,
                                         const std::vector<std::size_t>& beginnings)
{
    const std::size_t first = std::min({named.x, named.y, named.z}), count = named.z < words ? 3 : 2;
    const auto isColumn = [&](const Row& row) {
        return row.size() == words && numbersFrom(row, first) >= count;
    };
    const bool isLikely = std::ranges::find(beginnings, first) != beginnings.end();
    if ((first == 0 || isLikely) && (std::ranges::all_of(rows, isColumn) || (first == 0 && isLikely)))
        return {first};
    if (first > 0 && std::ranges::all_of(rows, isColumn) && columnOf(rows, first - 1) != Column::Fine) {
        std::vector<std::size_t> both = beginnings;
        both.insert(both.begin(), first);
        return both;
    }
    const auto hasMore = [&](const Row& row) { return numbersFrom(row, 0) > count; };
    const bool mayCount =
        first > 0 && columnOf(rows, 0) == Column::Whole && std::ranges::all_of(rows, hasMore);
    return beginnings == std::vector<std::size_t>{0} && mayCount ? std::vector<std::size_t>{1, 0}
                                                                 : beginnings;
}

// In the order of the names. What has other words between them may be a title.
std::vector<Place> placesBelow(const std::vector<std::wstring>& heading, const std::vector<Row>& rows,
                               const std::vector<std::size_t>& beginnings)
{
    std::vector<Place> places;
    const std::vector<Place> named = placesNamedIn(heading);
    const auto [least, most] = std::minmax(named[0].x, named[0].y);
    const bool mayBeTitle =
        named.size() == 1 && most - least > (least < named[0].z && named[0].z < most ? 2 : 1);
    for (const std::size_t x : beginningsBelow(heading.size(), named[0], rows, beginnings)) {
        for (const Place& each : named) {
            const auto columnOf = [&](std::size_t name) {
                return name == nowhere ? nowhere : x + (each.x < name) + (each.y < name) + (each.z < name);
            };
            places.push_back({columnOf(each.x), columnOf(each.y), columnOf(each.z), each.tellsDepth});
        }
        if (mayBeTitle && named[0].y < named[0].x)
            places.push_back({x, x + 1, x + 2});
    }
    return places;
}

// What stands above the first point.
struct Above {
    std::vector<std::wstring> heading;
    std::wstring answers; // a command, such as "LINE 0,0,0"
};

// Cells stand below their names. Behind the last one there may be remarks, unless the first column seems to
// count the points and to have no name. Between blanks a name may be of two words, so that only a further
// column between X, Y and Z tells where each of them stands.
bool standBelowTheirNames(const std::vector<Row>& rows, std::size_t names, const Place& place,
                          wchar_t separator)
{
    const auto [first, last] = std::minmax({place.x, place.y, place.z});
    if (separator == blank) {
        const auto isWhole = [&](const Row& row) {
            return row.size() == names && pointIn(row, place) && place.z < names && row[place.z].isNumber;
        };
        const bool mayBeX = first > 0 && columnOf(rows, first - 1) == Column::Fine;
        return last - first > 2 && !mayBeX && std::ranges::all_of(rows, isWhole);
    }
    const auto isBelow = [&](const Row& row) {
        return pointIn(row, place) && std::ranges::none_of(row | std::views::drop(names), &Cell::isNumber);
    };
    const auto isLonger = [&](const Row& row) { return row.size() > names; };
    const bool mayCount = first == 0 && columnOf(rows, 0) == Column::Whole &&
                          columnOf(rows, 1) == Column::Fine && std::ranges::any_of(rows, isLonger);
    return !mayCount && std::ranges::all_of(rows, isBelow);
}

// What the heading says, or else what the columns hold; the likeliest first.
std::vector<Place> placesIn(const std::vector<Row>& rows, const Above& above, wchar_t separator)
{
    std::vector<std::size_t> beginnings = beginningsIn(rows, separator);
    if (namesSeveralPoints(above.heading))
        return {};
    if (const auto named = placesNamedIn(above.heading); !named.empty()) {
        return standBelowTheirNames(rows, above.heading.size(), named[0], separator)
                   ? named
                   : placesBelow(above.heading, rows, beginnings);
    }
    const bool isCommand = separator == L',' && !above.answers.empty();
    if (isCommand && beginnings.size() > 1)
        beginnings = {beginnings.back()};
    const auto hasMore = [](const Row& row) { return numbersFrom(row, 0) > 3; }; // another point, or a color
    if (std::ranges::any_of(rows, hasMore))
        std::erase(beginnings, 0);
    std::vector<Place> places;
    for (const std::size_t x : beginnings)
        places.push_back({x, x + 1, x + 2});
    return places;
}

// "1,50,3,20" may be 1.50 and 3.20, but "1,12500,3200,0" has too many digits behind the first comma.
bool mayHaveDecimalCommas(const std::vector<Row>& rows)
{
    constexpr std::size_t mostDecimals = 3;
    return std::ranges::all_of(rows, [](const Row& row) {
        return row.size() == 4 && numbersFrom(row, 0) == 4 && std::ranges::none_of(row, &Cell::isFine) &&
               row[1].text.size() <= mostDecimals && row[3].text.size() <= mostDecimals;
    });
}

std::vector<Row> withDecimalCommas(std::vector<Row> rows)
{
    for (Row& row : rows)
        if (!row.empty())
            row = {{row[0].text + L'.' + row[1].text, true}, {row[2].text + L'.' + row[3].text, true}};
    return rows;
}

std::vector<std::wstring> wordsOf(std::wstring line)
{
    std::ranges::replace_if(
        line, [](wchar_t letter) { return letter == L'\t' || letter == L';' || letter == L','; }, blank);
    return partsOf(line, blank);
}

// "12,5 3,2" and "P7 12.5 3.2" hold several numbers and nothing else, however they are parted.
bool hasSeveralNumbersAlone(const std::wstring& line)
{
    std::vector<std::wstring> words = wordsOf(line);
    const bool isNumbered =
        !words.empty() && std::iswalpha(words[0].front()) && std::iswdigit(words[0].back());
    if (isNumbered)
        words.erase(words.begin());
    return words.size() > 1 &&
           std::ranges::all_of(words, [](const auto& word) { return isNumber(withoutStations(word)); });
}

// "71 GR1 3.268 2.200" and "P7 12,5 3,2 oak" do, and a word. A single letter is an option, such as C.
bool hasNumbersAndRemarks(const std::wstring& line)
{
    const std::vector<std::wstring> words = wordsOf(line);
    const auto numbers = std::ranges::count_if(words, isNumber);
    const auto remarks = std::ranges::count_if(
        words, [](const auto& word) { return word.size() > 1 && std::iswalpha(word.front()); });
    return numbers > 1 && remarks > 0 && words[0].find_first_of(L"0123456789") != std::wstring::npos;
}

// "R 4500.10 H 5300.20", and rows with a place that isn't told in full.
bool namesNumbersAlone(const std::wstring& line)
{
    const std::vector<std::wstring> names = namedNumbersIn(line).names;
    return names.size() > 1 && std::ranges::all_of(names, [](const auto& each) { return each.size() == 1; });
}

// Such rows may mean one thing or another: two points or one with decimal commas, a point or a length and a
// width.
bool areUnsure(std::vector<std::wstring> lines)
{
    std::erase(lines, std::wstring());
    const bool hasTitle = !lines.empty() && !hasSeveralNumbersAlone(lines[0]) && wordsOf(lines[0]).size() > 1;
    const auto namesPlace = [](const auto& line) {
        return !placesNamedIn(namedNumbersIn(line).names).empty();
    };
    return std::ranges::any_of(lines, namesPlace) || std::ranges::count_if(lines, namesNumbersAlone) > 1 ||
           std::ranges::count_if(lines, hasNumbersAndRemarks) > 1 ||
           (lines.size() > (hasTitle ? 2 : 1) &&
            std::all_of(lines.begin() + hasTitle, lines.end(), hasSeveralNumbersAlone));
}

// Or it is a title: commands have blanks and commas, such as "LINE 0,0,0".
bool namesColumns(const std::wstring& line, wchar_t separator)
{
    return separator != L',' ? wordsOf(line).size() > 1
                             : partsOf(line, separator).size() > 1 &&
                                   line.find_first_of(L"0123456789") == std::wstring::npos;
}

std::optional<Above> aboveOf(const std::vector<std::wstring>& lines, wchar_t separator)
{
    for (const std::wstring& line : lines)
        if (const auto heading = headingIn(line, separator); !placesNamedIn(heading).empty())
            return Above{heading, {}};
    if (lines.empty())
        return Above{};
    const auto others =
        std::count_if(lines.begin() + 1, lines.end(), [](const auto& each) { return !each.empty(); });
    if (others > 0 || hasSeveralNumbersAlone(lines[0]))
        return {};
    if (namesColumns(lines[0], separator))
        return Above{headingIn(lines[0], separator), {}};
    return Above{{}, lines[0] + std::wstring(lines.size(), L'\n')};
}

// A point in place of each row; nothing: one of them has none.
std::wstring answersIn(const std::vector<Row>& rows, const Place& place)
{
    std::wstring answers;
    for (const Row& row : rows) {
        const auto point = pointIn(row, place);
        if (!point && !row.empty())
            return {};
        answers += point.value_or(std::wstring()) + (&row == &rows.back() ? L"" : L"\n");
    }
    return answers;
}

// Of rows that tell their directions by letters.
std::vector<std::wstring> pointsBehindNames(const std::vector<std::wstring>& rows, const std::wstring& above)
{
    std::vector<std::wstring> readings;
    for (const std::wstring& row : rows) {
        const std::vector<std::wstring> points = row.empty() ? std::vector{row} : pointsNamedIn(row);
        if (points.empty())
            return {};
        readings.resize(std::max(readings.size(), points.size()), readings.empty() ? above : readings[0]);
        for (std::size_t i = 0; i < readings.size(); ++i)
            readings[i] += (&row == &rows.front() ? L"" : L"\n") + points[std::min(i, points.size() - 1)];
    }
    return readings;
}

// Soundings are mostly written without: the bed would lie above the water.
bool hasSigns(const std::vector<Row>& rows, std::size_t column)
{
    return std::ranges::any_of(rows, [&](const Row& row) {
        return column < row.size() && row[column].text.find_first_of(L"+-") != std::wstring::npos;
    });
}

std::vector<Row> withMinus(std::vector<Row> rows, std::size_t column)
{
    for (Row& row : rows)
        if (column < row.size() && row[column].text.find_first_of(L"123456789") != std::wstring::npos)
            row[column].text.insert(0, 1, L'-');
    return rows;
}

// The points that a table may mean, in each way that it can be read.
std::vector<std::wstring> pointsOfTable(const std::vector<std::wstring>& lines, wchar_t separator)
{
    const auto named =
        std::ranges::find_if(lines, [](const auto& line) { return !pointsNamedIn(line).empty(); });
    if (named != lines.end()) {
        const auto above = aboveOf({lines.begin(), named}, separator);
        const std::vector<std::wstring> readings =
            above ? pointsBehindNames({named, lines.end()}, above->answers) : std::vector<std::wstring>();
        const bool mayBeHeading = named->find_first_of(L".,") == std::wstring::npos; // "X1 Y1"
        if (!readings.empty() || !mayBeHeading)
            return readings;
    }
    std::vector<Row> rows, filled;
    for (const std::wstring& line : lines)
        rows.push_back(line.empty() ? Row() : rowOf(line, separator));
    const auto isPoint = [&](const Row& row) { return holdsPoint(row, separator); };
    const auto first = std::ranges::find_if(rows, isPoint);
    const auto above = aboveOf({lines.begin(), lines.begin() + (first - rows.begin())}, separator);
    rows.erase(rows.begin(), first);
    std::ranges::copy_if(rows, std::back_inserter(filled), std::not_fn(&Row::empty));
    if (!above || filled.empty() || !std::ranges::all_of(filled, isPoint))
        return {};
    const bool mayBeAnswers =
        filled.size() == 1 && placesNamedIn(above->heading).empty() && !isNumbered(filled[0]);
    if (separator == blank && mayBeAnswers) // to several questions
        return {};

    std::vector<std::wstring> readings;
    const auto add = [&](const std::vector<Row>& points, const Place& place) {
        if (const std::wstring answers = answersIn(points, place); !answers.empty())
            readings.push_back(above->answers + answers);
    };
    const bool mayBePairs = separator == L',' && above->heading.empty() && mayHaveDecimalCommas(filled);
    if (mayBePairs && !countsUp(filled, 0))
        return {};
    for (const Place& place : placesIn(filled, *above, separator)) {
        if (place.tellsDepth && !hasSigns(filled, place.z))
            add(withMinus(rows, place.z), place);
        add(rows, place);
    }
    if (mayBePairs)
        readings.push_back(answersIn(withDecimalCommas(rows), {0, 1, nowhere}));
    return readings;
}
// Without the empty rows of a spreadsheet, which are no answers.
std::vector<std::wstring> linesOf(const std::wstring& pasted)
{
    std::vector<std::wstring> lines = partsOf(pasted, L'\n');
    std::erase_if(lines, [](const std::wstring& line) {
        return !line.empty() && line.find_first_not_of(L"\t; ") == std::wstring::npos;
    });
    return lines;
}
} // namespace

std::optional<std::wstring> answersOf(std::wstring pasted)
{
    const std::vector<std::wstring> lines = linesOf(pasted);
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
    const std::vector<std::wstring> lines = linesOf(pasted);
    std::vector<std::wstring> readings = pointsOfTable(lines, separatorIn(pasted));
    if (!readings.empty())
        return readings;
    readings = pointsOfTable(lines, blank); // with decimal commas
    if (!readings.empty())
        readings.push_back(pasted);
    return readings;
}

bool mayBeginWithNorth(const std::wstring& pasted)
{
    const std::vector<std::wstring> lines = linesOf(pasted);
    const wchar_t separator = separatorIn(pasted);
    const auto tellsOrder = [&](const std::wstring& line) {
        return !placesNamedIn(headingIn(line, separator)).empty() || !pointsNamedIn(line).empty();
    };
    const std::vector<std::wstring> readings = pointsOfTable(lines, separator);
    if (readings.size() != 1 || std::ranges::any_of(lines, tellsOrder))
        return false;
    const Row first = rowOf(lines[0], separator), point = rowOf(partsOf(readings[0], L'\n')[0], L',');
    return point.size() > 2 && point[0].text != first[0].text;
}

std::wstring withNorthFirst(const std::wstring& answers)
{
    std::wstring swapped;
    for (const std::wstring& line : partsOf(answers, L'\n')) {
        Row point = rowOf(line, L',');
        const bool isPoint = numbersFrom(point, 0) > 1;
        if (isPoint)
            std::swap(point[0], point[1]);
        swapped += isPoint ? *pointIn(point, {0, 1, 2}) : line;
        swapped += L'\n';
    }
    swapped.pop_back();
    return swapped;
}
