/*
 * Composes the text a dimension shows, from its measurement, its style and the text the user gave
 * it. contents is the entry: it fills the user's text with value and alternate, both of which
 * format through withTolerance and number and are then set into their prefix and suffix by inForm.
 * The two differ in the Units they pass, which mainUnits and alternateUnits derive from the style.
 * Angles stay in radians until number writes them, while lengths are multiplied by their factors
 * beforehand. The result holds formatting codes for stacks, heights and alignment.
 */
#include "database/dimensions/measured_text.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "database/unit_texts.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDimension.h"

namespace zr
{

// Both makers fill this by position, so a field that is moved or added has to be moved or added in
// mainUnits and alternateUnits, too. The factor is applied to tolerances in withTolerance, but to
// the value by the caller.
struct MeasuredText::Units {
    int units, decimals, zeros;
    int toleranceDecimals, toleranceZeros;
    double factor, rounding;
    ZrString form; // what stands round the value
    bool stacksFractions;
};

namespace
{

constexpr int windowsDecimal = 6, decimal = 2, engineering = 3, architectural = 4, fractional = 5;

double rounded(double value, double step)
{
    // A step of 0 or less means no rounding. Otherwise the step is handed on as parts per unit:
    // 0.25 becomes 4.
    return step > 0 ? halvesUp(value, 1 / step) : value;
}

// "1 3/4" with a stacked fraction, as DIMFRAC has it: level, slanted, in line. The whole number stands beside
// the fraction's middle: at its foot 6 1/4 reads as 64.
ZrString withStack(const ZrString& text, int kind, double height)
{
    constexpr wchar_t dividers[] = {L'/', L'#'};
    const std::size_t slash = text.find(L'/');
    // Kind 0 divides level and 1 slanted; another one leaves the fraction in line, and would also
    // lie outside the dividers.
    if (slash == text.npos || kind < 0 || kind > 1)
        return text;
    const auto isDigit = [&](std::size_t at) {
        return at < text.size() && text[at] >= L'0' && text[at] <= L'9';
    };
    // Widens from the slash over the digits on both sides. In "1 3/4" this finds "3" and "4"; the
    // blank before them is dropped, and with kind 0 and height 1 the result is
    // "1{\A1;\H1x;\S3/4;}". What follows the digits, such as an inch mark, stays behind the stack.
    std::size_t from = slash, to = slash + 1;
    while (from > 0 && isDigit(from - 1))
        --from;
    while (isDigit(to))
        ++to;
    const std::size_t whole = from > 0 && text[from - 1] == L' ' ? from - 1 : from;
    return text.substr(0, whole) + ZrString::format(L"{\\A1;\\H%gx;\\S", height) +
           text.substr(from, slash - from) + ZrString(1, dividers[kind]) +
           text.substr(slash + 1, to - slash - 1) + L";}" + text.substr(to);
}

// "<>" in the form is where the value stands; without one the form follows it. The usual prefix gives way to
// another one.
ZrString inForm(const ZrString& value, const ZrString& form, const wchar_t* mark, const ZrString& usualPrefix)
{
    // With the value 5 and the usual prefix R, "<> mm" gives "R5 mm", "D<>" gives "D5" and " mm"
    // gives "R5 mm". The + 2 below relies on a mark of two characters.
    const std::size_t at = form.find(mark);
    if (at == form.npos)
        return usualPrefix + value + form;
    return (at > 0 ? form.substr(0, at) : usualPrefix) + value + form.substr(at + 2);
}

// Into how many parts each further place divides the one before: decimals, or the halvings of a fraction. 0:
// places count otherwise.
int partsOfPlace(int units)
{
    return units == decimal || units == engineering        ? 10
           : units == architectural || units == fractional ? 2
                                                           : 0;
}

// As many places as a tolerance needs not to become another one: with two decimals 0.005 would read 0.01, and
// 0.004 nothing at all, as 1/16 does in quarters.
int decimalsFor(double tolerance, int decimals, int parts)
{
    constexpr int most = 8;
    constexpr double share = 0.05;
    // A place count will do if rounding moves the tolerance by no more than 5 percent: 0.1234 may
    // stay at two decimals, as 0.12 is off by 0.0034 and 0.00617 is allowed.
    const auto isOff = [&] {
        const double step = std::pow(parts, -decimals);
        return std::abs(rounded(tolerance, step) - tolerance) > share * std::abs(tolerance);
    };
    // 0.005 goes from two decimals to three, 1/16 from quarters (2) to sixteenths (4). A tolerance
    // of 0 is never off and needs no more places; negative counts are returned as they came, and
    // growth ends at 8.
    while (decimals >= 0 && decimals < most && isOff())
        ++decimals;
    return decimals;
}

// Fractions in it stay in line: a stack holds no other.
ZrString stacked(ZrString upper, ZrString lower, double height)
{
    // A bare slash within \S would divide the stack itself, so it is escaped; the ^ sets one text
    // above the other without a line.
    return ZrString::format(L"{\\H%gx;\\S%s^%s;}", height, upper.replaceAll(L"/", L"\\/").c_str(),
                            lower.replaceAll(L"/", L"\\/").c_str());
}

} // namespace

ZrString withSigns(ZrString text)
{
    const struct {
        const wchar_t *code, *sign;
    } signs[] = {{L"%%c", L"\u2205"}, {L"%%C", L"\u2205"}, {L"%%d", L"\u00B0"},
                 {L"%%D", L"\u00B0"}, {L"%%p", L"\u00B1"}, {L"%%P", L"\u00B1"}};
    for (const auto& each : signs)
        text.replaceAll(each.code, each.sign);
    return text;
}

// Below 0 they have as many as lengths: the usual value of older programs.
int decimalsOfAngles(const ZrDbHeader& look)
{
    return look.dimadec() < 0 ? look.dimdec() : look.dimadec();
}

MeasuredText::Units MeasuredText::mainUnits() const
{
    const bool isAngular = m_dimension.isAngular();
    // The factor is 1 because measured has already applied that of lengths. For angles the places
    // of tolerances follow those of angles, and number ignores both zero settings.
    return {m_look.dimlunit() == windowsDecimal ? decimal : m_look.dimlunit(),
            isAngular ? decimalsOfAngles(m_look) : m_look.dimdec(),
            m_look.dimzin(),
            isAngular ? decimalsOfAngles(m_look) : m_look.dimtdec(),
            m_look.dimtzin(),
            1,
            isAngular ? 0 : m_look.dimrnd(), // it tells a length
            withSigns(m_look.dimpost()),
            true};
}

MeasuredText::Units MeasuredText::alternateUnits() const
{
    constexpr int stackedArchitectural = 4, stackedFractional = 5, unstackedArchitectural = 6,
                  unstackedFractional = 7, windowsAlternate = 8;
    const int units = m_look.dimaltu();
    // The alternate codes combine unit and stacking, so they are split here: 7 becomes fractional
    // with stacksFractions off, 5 the same unit with it on.
    return {units == stackedArchitectural || units == unstackedArchitectural ? architectural
            : units == stackedFractional || units == unstackedFractional     ? fractional
            : units == windowsAlternate                                      ? decimal
                                                                             : units,
            m_look.dimaltd(),
            m_look.dimaltz(),
            m_look.dimalttd(),
            m_look.dimalttz(),
            m_look.dimaltf(),
            m_look.dimaltrnd(),
            withSigns(m_look.dimapost()),
            units != unstackedArchitectural && units != unstackedFractional};
}

// Below 0 the factor of lengths holds only on sheets.
double MeasuredText::measured() const
{
    const double value = m_dimension.measurement(), factor = m_look.dimlfac();
    const ZrDbDatabase* const drawing = m_dimension.database();
    // Every space but the model's counts as a sheet here, blocks included. With a factor of -2, a
    // length of 10 stays 10 in the model and reads 20 elsewhere; with 2 it reads 20 in both. A
    // factor of 0 changes nothing.
    const bool isInModel = !drawing || m_dimension.blockId() == drawing->modelSpaceId();
    if (m_dimension.isAngular() || factor == 0 || (factor < 0 && isInModel))
        return value;
    return value * std::abs(factor);
}

ZrString drawnAngle(double radians, const UnitForm& form)
{
    constexpr int decimalDegrees = 0;
    const ZrString angle = angleText(radians, form);
    // Decimal degrees come without a sign and get one; in the other forms the letter d stands
    // where the sign belongs.
    return form.units == decimalDegrees ? angle + L"\u00B0" : ZrString(angle).replaceAll(L"d", L"\u00B0");
}

ZrString MeasuredText::number(double value, const Units& units, int decimals, int zeros) const
{
    constexpr int noLeading = 1, noTrailing = 2;
    const auto separated = [&](const ZrString& text) {
        const ZrString& separator = m_look.dimdsep();
        return separator.empty() ? text : ZrString(text).replaceAll(L".", separator);
    };
    // Angles take their unit and zeros from the style's own angular settings, so only `decimals`
    // of the arguments matters for them. The value has to be in radians.
    if (m_dimension.isAngular()) {
        const int left = m_look.dimazin();
        return separated(drawnAngle(value, {m_look.dimaunit(), decimals,
                                            (left & noLeading ? DimZin::NoLeadingZeros : 0) |
                                                (left & noTrailing ? DimZin::NoTrailingZeros : 0)}));
    }
    const ZrString text = distanceText(value, {units.units, decimals, zeros});
    // Fractional forms keep their text as it is; the style's decimal separator replaces the point
    // in the others.
    return units.units == architectural || units.units == fractional ? text : separated(text);
}

ZrString MeasuredText::withTolerance(double value, const Units& units) const
{
    // Angular tolerances are given in degrees but the measurement is in radians, so they are
    // converted to be added to it. Those of lengths are brought into the unit shown.
    const double scale = m_dimension.isAngular() ? std::numbers::pi / 180 : units.factor;
    const double more = m_look.dimtp() * scale, less = m_look.dimtm() * scale;
    // Only decimal degrees gain places by tens; for other angular forms parts is 0 and the places
    // stay as set.
    const int parts = !m_dimension.isAngular() ? partsOfPlace(units.units) : m_look.dimaunit() == 0 ? 10 : 0;
    // Both tolerances get the places of the one that needs more, so that they line up. Angles are
    // taken back to degrees for this, as places count in those.
    const auto decimalsOfBoth = [&](int least) {
        const double unit = m_dimension.isAngular() ? std::numbers::pi / 180 : 1;
        return parts
                   ? std::max(decimalsFor(more / unit, least, parts), decimalsFor(less / unit, least, parts))
                   : least;
    };
    const auto text = [&](double each) {
        return number(each, units, decimalsOfBoth(units.toleranceDecimals), units.toleranceZeros);
    };
    const double size = rounded(value, units.rounding); // only that is: tolerances are finer
    const auto main = [&](double each, int decimals) { return number(each, units, decimals, units.zeros); };
    // Limits replace the value and win over tolerances if both are on. For 10 with +0.1 and -0.05
    // at one decimal, 0.05 needs two, so 10.10 stands above 9.95 if trailing zeros are kept.
    if (m_look.dimlim()) {
        const int decimals = decimalsOfBoth(units.decimals);
        return stacked(main(size + more, decimals), main(size - less, decimals), m_look.dimtfac());
    }
    const auto withFraction = [&](const ZrString& each) {
        return units.stacksFractions ? withStack(each, m_look.dimfrac(), m_look.dimtfac()) : each;
    };
    // The value keeps its own places, however many the tolerances beside it need.
    const ZrString shown = withFraction(main(size, units.decimals));
    if (!m_look.dimtol())
        return shown;
    if (more == less)
        return shown + L"\u00B1" + withFraction(text(more));
    // A negative tolerance turns its sign round: a lower one of -0.1 reads +0.1. Zero gets a blank
    // instead of a sign, so that its digits stay in line with the other's.
    const auto withSign = [&](double each, const wchar_t* sign) {
        return each == 0 ? L" " + text(0)
                         : (each < 0 ? ZrString(sign[0] == L'+' ? L"-" : L"+") : ZrString(sign)) +
                               text(std::abs(each));
    };
    // The value stands beside the stack as DIMTOLJ has it: at its foot, in its middle, at its top.
    return ZrString::format(L"\\A%d;", int{m_look.dimtolj()}) + shown +
           stacked(withSign(more, L"+"), withSign(less, L"-"), m_look.dimtfac());
}

ZrString MeasuredText::usualPrefix() const
{
    return m_dimension.isKindOf(ZrDbRadialDimension::desc())      ? L"R"
           : m_dimension.isKindOf(ZrDbDiametricDimension::desc()) ? L"\u2205"
                                                                  : L"";
}

ZrString MeasuredText::value() const
{
    const Units units = mainUnits();
    return inForm(withTolerance(measured(), units), units.form, ZrDbDimension::valueMark, usualPrefix());
}

ZrString MeasuredText::alternate() const
{
    const Units units = alternateUnits();
    // The value is multiplied here and the tolerances in withTolerance: 10 at 25.4 gives [254]. No
    // usual prefix is passed, so R or the diameter sign isn't repeated in the brackets.
    return L"[" +
           inForm(withTolerance(measured() * units.factor, units), units.form, ZrDbDimension::alternateMark,
                  L"") +
           L"]";
}

// The value brings the one in other units along, unless that has its own place.
ZrString MeasuredText::shownFor(const ZrString& mark) const
{
    if (mark == ZrDbDimension::alternateMark)
        return alternate();
    const ZrString& own = m_dimension.dimensionText();
    // Angles have no second unit, so they are shown once whatever the style says.
    const bool hasAlternate = m_look.dimalt() && !m_dimension.isAngular();
    return hasAlternate && own.find(ZrDbDimension::alternateMark) == own.npos ? value() + L" " + alternate()
                                                                              : value();
}

ZrString MeasuredText::contents() const
{
    const ZrString& own = m_dimension.dimensionText();
    // A single blank is how a user hides the text, unlike an empty one, which asks for the plain
    // measurement.
    if (own == L" ")
        return {};
    const ZrString all = shownFor(ZrDbDimension::valueMark);
    if (own.empty())
        return all;
    // What stands behind \X belongs below the dimension line.
    return withSigns(own)
        .replaceAll(L"\\X", L"\\P")
        .replaceAll(ZrDbDimension::valueMark, all)
        .replaceAll(ZrDbDimension::alternateMark, alternate());
}

} // namespace zr
