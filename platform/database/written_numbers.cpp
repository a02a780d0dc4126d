#include "database/written_numbers.h"

#include <algorithm>
#include <cmath>
#include <cwchar>

namespace zr
{

namespace
{
constexpr const wchar_t* units[] = {
    L"mm",   L"cm",   L"dm",  L"m",   L"km",  L"in",  L"ft",  L"yd",  L"mi",  L"mm²",   L"cm²",
    L"dm²",  L"m²",   L"m2",  L"km²", L"ha",  L"sqm", L"qm",  L"ft²", L"in²", L"yd²",   L"sq ft",
    L"sq m", L"sqft", L"mm³", L"cm³", L"dm³", L"m³",  L"m3",  L"ft³", L"yd³", L"cu ft", L"ml",
    L"l",    L"g",    L"kg",  L"t",   L"lb",  L"lbs", L"W",   L"kW",  L"kWh", L"V",     L"A",
    L"N",    L"kN",   L"s",   L"min", L"h",   L"%",   L"°",   L"€",   L"$",   L"£",     L"EUR",
    L"USD",  L"GBP",  L"CHF", L"pcs", L"pc",  L"Stk", L"Stk."};

// Three digits behind each comma, and then no more.
bool hasThousands(const ZrString& text)
{
    constexpr std::size_t group = 3;
    for (std::size_t comma = text.find(L','); comma != ZrString::npos; comma = text.find(L',', comma + 1))
        if (std::min(text.find_first_of(L".,", comma + 1), text.size()) - comma - 1 != group)
            return false;
    return true;
}

ZrString written(const ZrString& number, wchar_t thousands, wchar_t point)
{
    ZrString plain;
    for (const wchar_t letter : number)
        if (letter != thousands)
            plain += letter == point ? L'.' : letter;
    return plain;
}

// Nothing: "1,250" may be both, and a sum without it would look right.
std::optional<ZrString> withPoint(const ZrString& text)
{
    const std::size_t comma = text.find(L','), point = text.find(L'.');
    if (comma == ZrString::npos)
        return text;
    const bool isOnly = text.find(L',', comma + 1) == ZrString::npos;
    if (isOnly && (point == ZrString::npos ? !hasThousands(text) : point < comma))
        return written(text, L'.', L',');
    if (!hasThousands(text))
        return text;
    return isOnly && point == ZrString::npos ? std::nullopt : std::optional(written(text, L',', L'.'));
}

// Whoever writes "€ 52,50" means "52,50 €".
ZrString withCurrencyBehind(const ZrString& text)
{
    constexpr const wchar_t* currencies[] = {L"€", L"$", L"£", L"EUR", L"USD", L"GBP", L"CHF"};
    for (const ZrString currency : currencies)
        if (text.starts_with(currency))
            return ZrString(text.substr(currency.size())).trim() + currency;
    return text;
}

// "12 900,00" and "12'900.00" are one number. Without decimals it may be two, such as those of rooms.
ZrString withoutGaps(const ZrString& text)
{
    constexpr std::size_t group = 3;
    constexpr const wchar_t *digits = L"0123456789", *gaps = L" '’\u00A0\u202F";
    const std::size_t decimals = text.find_first_of(L".,");
    ZrString joined;
    std::size_t start = 0;
    for (std::size_t gap = text.find_first_of(gaps); gap < decimals; gap = text.find_first_of(gaps, start)) {
        const std::size_t end = text.find_first_not_of(digits, gap + 1);
        if (gap == 0 || decimals == ZrString::npos || end - gap - 1 != group)
            return text;
        joined += text.substr(start, gap - start);
        start = gap + 1;
    }
    return joined + text.substr(start);
}
} // namespace

std::optional<WrittenNumber> numberWritten(const ZrString& text)
{
    const ZrString whole = withoutGaps(withCurrencyBehind(ZrString(text).trim()));
    const std::size_t end = std::min(whole.find_first_not_of(L"+-0123456789.,"), whole.size());
    ZrString unit = whole.substr(end);
    unit.trim();
    const bool hasUnit = std::ranges::any_of(units, [&](const wchar_t* each) { return unit == each; });
    const std::optional<ZrString> number =
        hasUnit || unit.empty() ? withPoint(ZrString(whole.substr(0, end))) : whole; // such as 1e5
    if (!number)
        return WrittenNumber{NAN, unit};
    wchar_t* rest = nullptr;
    const double value = std::wcstod(number->c_str(), &rest);
    if (rest == number->c_str() || *rest)
        return {};
    return WrittenNumber{value, hasUnit ? unit : ZrString()};
}

} // namespace zr
