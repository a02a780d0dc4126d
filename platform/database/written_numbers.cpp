#include "database/written_numbers.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <regex>
#include <utility>

#include "database/text/written_line.h"

namespace zr
{

namespace
{
constexpr const wchar_t* units[] = {
    L"mm",   L"cm",   L"dm",  L"m",   L"km",  L"in",  L"ft", L"yd",  L"mi",  L"mm²",   L"cm²",
    L"dm²",  L"m²",   L"m2",  L"km²", L"ha",  L"sqm", L"qm", L"ft²", L"in²", L"yd²",   L"sq ft",
    L"sq m", L"sqft", L"mm³", L"cm³", L"dm³", L"m³",  L"m3", L"ft³", L"yd³", L"cu ft", L"ml",
    L"l",    L"g",    L"kg",  L"t",   L"lb",  L"lbs", L"W",  L"kW",  L"kWh", L"V",     L"A",
    L"N",    L"kN",   L"s",   L"min", L"h",   L"%",   L"°"};
constexpr const wchar_t* pieces[] = {L"pcs", L"pc", L"Stk", L"Stück"};
constexpr const wchar_t* currencies[] = {L"€",   L"$",   L"£",   L"¥",   L"USD", L"CHF", L"kr",  L"zł", L"Kč",
                                         L"SEK", L"NOK", L"DKK", L"PLN", L"CZK", L"HUF", L"AUD", L"JPY"};
constexpr std::pair<const wchar_t*, const wchar_t*> sameCurrencies[] = {
    {L"EUR", L"€"}, {L"GBP", L"£"}, {L"SFr", L"CHF"}};
constexpr const wchar_t *blanks = L" \t\u00A0\u2009\u202F", *gaps = L" '’\u00A0\u2009\u202F",
                        *dashes = L"-–—−", *points = L".,";

// Lists in capitals have MM and PCS. But 12 M3 are screws, and single letters name flats.
ZrString knownUnit(const ZrString& written)
{
    const ZrString word = ZrString(written).trimRight(L".");
    const bool isAbbreviation = word.size() > 1 && word.find_first_of(L"0123456789") == ZrString::npos;
    const auto isWritten = [&](const wchar_t* unit) {
        return written == unit || (isAbbreviation && word.equalsNoCase(unit));
    };
    if (std::ranges::any_of(pieces, isWritten))
        return *pieces;
    const auto* const known = std::ranges::find_if(units, isWritten);
    return known == std::end(units) ? ZrString() : ZrString(*known);
}

// Whoever writes kr means KR and "Kr.", too. But FR 30 is a door.
ZrString knownCurrency(const ZrString& written)
{
    const ZrString word = ZrString(written).trimRight(L".");
    if (written == L"Fr.")
        return L"CHF";
    for (const auto& [same, currency] : sameCurrencies)
        if (word.equalsNoCase(same))
            return currency;
    const auto* const known =
        std::ranges::find_if(currencies, [&](const auto* each) { return word.equalsNoCase(each); });
    return known == std::end(currencies) ? ZrString() : ZrString(*known);
}

// "1 234 567", but neither "0,125" nor "1234,567" nor "1.2.3".
bool isOfThousands(const ZrString& number, const wchar_t* separators)
{
    constexpr std::size_t group = 3;
    std::size_t start = std::min(number.find_first_not_of(L"+-"), number.size());
    std::size_t end = number.find_first_of(separators, start);
    if (end == ZrString::npos || end == start || end - start > group || number[start] == L'0')
        return false;
    while (end < number.size()) {
        start = end + 1;
        end = std::min(number.find_first_of(separators, start), number.size());
        if (end - start != group)
            return false;
    }
    return true;
}

ZrString without(const ZrString& separators, const ZrString& number)
{
    ZrString plain;
    for (const wchar_t letter : number)
        if (separators.find(letter) == ZrString::npos)
            plain += letter;
    return plain;
}

// "- 50" and "−50" are "-50".
ZrString withPlainSign(const ZrString& text)
{
    const bool isMinus = text.find_first_of(dashes) == 0;
    return isMinus || text.starts_with(L"+")
               ? (isMinus ? L"-" : L"+") + ZrString(text.substr(1)).trimLeft(blanks)
               : text;
}

// Whoever writes "€ 52,50" means "52,50 €", and "kr. 250" is no quarter.
ZrString withCurrencyBehind(const ZrString& text)
{
    const std::size_t sign = text.find_first_of(L"+-") == 0 ? 1 : 0;
    const std::size_t end = text.find_first_of(ZrString(L"+0123456789") + points + dashes + blanks, sign);
    if (end == ZrString::npos)
        return text;
    const bool isShortened = end > sign + 1 && text[end] == L'.'; // but €.50
    const std::size_t behind = end + isShortened;
    const ZrString currency = knownCurrency(text.substr(sign, behind - sign));
    return currency.empty() ? text : text.substr(0, sign) + ZrString(text.substr(behind)).trim() + currency;
}

// "820,-" is 820, but "3-" perhaps the first of several.
ZrString withoutDash(const ZrString& number)
{
    const ZrString plain = ZrString(number).trimRight(dashes);
    return plain.ends_with(L",") || plain.ends_with(L".") ? plain : number;
}

struct PlainNumber {
    std::optional<ZrString> text; // nothing: it may be both, and a sum without it would look right
    int style = 0;
};

enum class Gaps : std::uint8_t { InOneNumber, BetweenNames, Unclear };

// "1 250" is one number, "101 102" are rooms, and "+49 170 123 456" is a telephone. "120 500" may be both,
// unless its blank joins them.
Gaps gapsIn(const ZrString& whole, int beside)
{
    const auto isBlank = [](wchar_t letter) { return ZrString(blanks).find(letter) != ZrString::npos; };
    const auto count = std::ranges::count_if(whole, isBlank);
    const std::size_t start = whole.find_first_not_of(L"+-"), second = whole.find_first_of(blanks) + 1;
    const bool isLong = second - start > 3;
    if (count == 0) // 1'250
        return Gaps::InOneNumber;
    if (count > 2 || (count == 2 && (isLong || whole.starts_with(L"+"))))
        return Gaps::BetweenNames;
    if (!isLong || (beside & NumberStyle::GapsInThousands) || whole.ends_with(L" 000") ||
        whole.find(L' ') == ZrString::npos)
        return Gaps::InOneNumber;
    return whole[start] == whole[second] ? Gaps::BetweenNames : Gaps::Unclear;
}

// "12 900,00" and "12'900 €" are one number. Those with neither decimals nor a unit may be two.
PlainNumber withoutGaps(const ZrString& number, bool hasUnit, int beside)
{
    const std::size_t decimals = std::min(number.find_first_of(points), number.size());
    const ZrString whole = number.substr(0, decimals);
    if (!isOfThousands(whole, gaps))
        return {number};
    switch (hasUnit || decimals < number.size() ? Gaps::InOneNumber : gapsIn(whole, beside)) {
    case Gaps::InOneNumber:
        return {without(gaps, whole) + number.substr(decimals), NumberStyle::GapsInThousands};
    case Gaps::BetweenNames: return {number};
    default: return {};
    }
}

// "1.250" and "1,250", as the table in the header says.
std::optional<ZrString> readAsBeside(const ZrString& number, int beside, bool isPriceOrCount)
{
    using namespace NumberStyle;
    const bool isComma = number.find(L',') != ZrString::npos;
    const bool areDecimals = beside & (isComma ? DecimalComma : DecimalPoint);
    const bool areOthers = beside & (isComma ? DecimalPoint : DecimalComma); // "6,5" beside "1.250"
    const bool areThousands =
        (beside & (isComma ? CommasInThousands : PointsInThousands)) || (isPriceOrCount && areOthers);
    if (areThousands && !areDecimals)
        return without(points, number);
    const bool isUsual = !isComma && !areOthers; // as programs write it
    if (areThousands || isPriceOrCount || !(areDecimals || isUsual))
        return std::nullopt;
    return ZrString(number).replaceAll(L",", L".");
}

PlainNumber withPoint(const ZrString& number, bool isPriceOrCount, int beside)
{
    using namespace NumberStyle;
    const std::size_t last = number.find_last_of(points);
    if (last == ZrString::npos)
        return {number};
    const bool isComma = number[last] == L',', isOnly = number.find(number[last]) == last;
    const ZrString whole = number.substr(0, last), decimals = number.substr(last + 1);
    if (whole.find_first_of(points) != ZrString::npos) {
        const bool arePoints = isOnly == isComma;
        const wchar_t* const thousands = arePoints ? L"." : L",";
        if (!isOfThousands(isOnly ? whole : number, thousands))
            return {number};
        const int style = arePoints ? PointsInThousands : CommasInThousands;
        return isOnly ? PlainNumber{without(thousands, whole) + L"." + decimals,
                                    style | (isComma ? DecimalComma : DecimalPoint)}
                      : PlainNumber{without(thousands, number), style};
    }
    if (isOfThousands(number, points))
        return {readAsBeside(number, beside, isPriceOrCount)};
    return {whole + L"." + decimals, isComma ? DecimalComma : DecimalPoint};
}
} // namespace

ZrString asTyped(const ZrString& text)
{
    static constexpr std::pair<wchar_t, const wchar_t*> signs[] = {
        {L'½', L" 1/2"}, {L'¼', L" 1/4"}, {L'¾', L" 3/4"}, {L'⅓', L" 1/3"}, {L'⅔', L" 2/3"},
        {L'⅛', L" 1/8"}, {L'⅜', L" 3/8"}, {L'⅝', L" 5/8"}, {L'⅞', L" 7/8"}};
    ZrString spelt = withPlainSign(text);
    for (const auto& [sign, fraction] : signs)
        spelt.replaceAll(ZrString(1, sign), fraction);
    return spelt;
}

// "3 1/2", "3½ m", and "1/2" beside them: alone it's the first sheet of two, as "3-1/2" names a detail.
static std::optional<WrittenNumber> fractionWritten(const ZrString& text, int styleBeside)
{
    constexpr int minus = 1, whole = 2, above = 3, below = 4, behind = 5;
    static const std::wregex form(LR"((-?)(?:(\d{1,6}) +)? *(\d{1,2})/([1-9]\d?) *(.*))");
    const std::wstring spelt = asTyped(text).c_str();
    std::wsmatch parts;
    if (spelt.find(L'/') == std::wstring::npos || !std::regex_match(spelt, parts, form))
        return {};
    const auto number = [&](int part) { return std::wcstod(parts[part].str().c_str(), nullptr); };
    const ZrString written = parts[behind].str().c_str(), unit = knownUnit(written);
    const bool hasSign = text.find(L'/') == ZrString::npos;
    const bool isMixed = parts[whole].matched, hasUnit = !unit.empty();
    const bool isOne = isMixed ? number(above) < number(below)
                               : hasSign || hasUnit || (styleBeside & NumberStyle::Fractions);
    if (!isOne || !(hasUnit || written.empty()))
        return {};
    const double value = number(whole) + number(above) / number(below);
    return WrittenNumber{parts[minus].length() ? -value : value, unit, true, NumberStyle::Fractions};
}

std::optional<WrittenNumber> numberWritten(const ZrString& text, int styleBeside)
{
    const ZrString letters(WrittenLine(text.c_str(), -1, Codes::Resolve).letters().c_str()); // 45%%d is 45°
    const ZrString whole = withPlainSign(withCurrencyBehind(withPlainSign(ZrString(letters).trim())));
    if (const auto fraction = fractionWritten(whole, styleBeside))
        return fraction;
    const std::size_t end =
        std::min(whole.find_first_not_of(ZrString(L"+0123456789") + points + dashes + gaps), whole.size());
    const ZrString written = whole.substr(end);
    const ZrString currency = knownCurrency(written), unit = currency.empty() ? knownUnit(written) : currency;
    const bool hasUnit = !unit.empty(), isMeasure = hasUnit && currency.empty();
    const bool isPriceOrCount = hasUnit && (!isMeasure || unit == *pieces);
    const int beside = isMeasure ? styleBeside | styleBeside / NumberStyle::OfMeasures : styleBeside;
    PlainNumber number{whole};
    if (hasUnit || written.empty()) {
        number = withoutGaps(withoutDash(whole.substr(0, end).trimRight(blanks)), hasUnit, beside);
        if (const int gapStyle = number.style; number.text) {
            number = withPoint(*number.text, isPriceOrCount, beside);
            number.style |= gapStyle;
        }
    } else if (end == 0 || (written[0] != L'e' && written[0] != L'E')) { // 1e5, but not Inf
        return {};
    }
    if (!number.text)
        return WrittenNumber{NAN, unit, true, 0};
    wchar_t* rest = nullptr;
    const double value = std::wcstod(number.text->c_str(), &rest);
    if (rest == number.text->c_str() || *rest)
        return {};
    const bool hasDecimals = number.text->find(L'.') < number.text->size() - 1;
    if (const int thousands = number.style & NumberStyle::Thousands; isMeasure)
        number.style += thousands * (NumberStyle::OfMeasures - 1);
    return WrittenNumber{value, unit, hasDecimals, number.style};
}

} // namespace zr
