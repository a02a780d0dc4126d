/*
 * Writes lengths, areas and angles as text, and reads lengths back. A UnitForm picks the unit, the
 * precision and the zeros to leave out. Numbers are rounded by halvesUp before they are formatted,
 * in the smallest part that will be shown, so that a carry reaches the larger parts. Most texts
 * are made from the size alone and get their sign from withSign. Angles come in radians;
 * smallestAngle must agree with the steps of sexagesimalText, because bearings and directions use
 * it to see what rounds to a quarter or a full circle.
 */
#include "database/unit_texts.h"
#include "database/classic_numbers.h"
#include "database/host/texts.h"
#include "database/message_names.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

namespace
{
constexpr int mostPlaces = 15;
constexpr double inchesInFoot = 12;
constexpr double exactUpTo = 1e15; // beyond it a number has no places left, nor feet
constexpr double nearHalf = 1e-6;  // of the last place: what is so near to its half is the half

// Plain enums, as they are compared with the number in UnitForm::units.
enum LinearUnits { Scientific = 1, Decimal = 2, Engineering = 3, Architectural = 4, Fractional = 5 };
enum AngularUnits { Degrees = 0, DegreesMinutesSeconds = 1, Grads = 2, Radians = 3, Surveyor = 4 };

int places(const UnitForm& form)
{
    return std::clamp(form.precision, 0, mostPlaces);
}

ZrString withoutZeros(ZrString text, int zeros)
{
    // Without a point the zeros belong to the number: 100 must not become 1. With one, 1.500
    // becomes 1.5 and 2.000 becomes 2.
    if (zeros & DimZin::NoTrailingZeros && text.find(L'.') != ZrString::npos)
        text = text.trimRight(L"0").trimRight(L".");
    if (zeros & DimZin::NoLeadingZeros && text.starts_with(L"0."))
        text = text.substr(1);
    return text;
}

ZrString decimalText(double size, const UnitForm& form)
{
    const int decimals = places(form);
    // Rounded beforehand because the formatting works on the binary value: 1.005 is stored a
    // little too small and would give 1.00 instead of 1.01.
    return withoutZeros(ZrString::format(L"%.*f", decimals, halvesUp(size, std::pow(10, decimals))),
                        form.zeros);
}

ZrString scientificText(double size, const UnitForm& form)
{
    // The decimal place of the last digit shown: 1234.5 with precision 2 has 2 - 3 = -1, so it is
    // rounded to tens and gives 1.23E+03. For 0 the logarithm is infinite, and halvesUp hands the
    // 0 back.
    const double lastPlace = places(form) - std::floor(std::log10(size));
    const ZrString text =
        ZrString::format(L"%.*e", places(form), halvesUp(size, std::pow(10, lastPlace))).makeUpper();
    // The power is set apart so that its own zeros stay: 1.50E+10 becomes 1.5E+10, not 1.50E+1.
    const std::size_t power = text.find(L'E');
    return withoutZeros(text.substr(0, power), form.zeros) + text.substr(power);
}

// Whole numbers and the smallest parts of one, so that nothing is rounded twice.
struct Parts {
    double whole;
    long long part;
    long long inOne;
};

Parts split(double size, long long inOne)
{
    double whole = std::floor(size);
    auto part = static_cast<long long>(halvesUp((size - whole) * static_cast<double>(inOne)));
    // Rounding can fill the last part: 2.999 in eighths is 2 and 8/8, which becomes 3 and 0/8.
    if (part == inOne) {
        whole += 1;
        part = 0;
    }
    return {whole, part, inOne};
}

Parts splitIntoFractions(double size, const UnitForm& form)
{
    constexpr int finest = 8; // 1/256
    // The precision is a power of two here: 4 means sixteenths.
    return split(size, 1LL << std::clamp(form.precision, 0, finest));
}

ZrString fractionText(double whole, Parts parts)
{
    // Also keeps 0 out of the loop below, which would halve it forever.
    if (!parts.part)
        return ZrString::format(L"%.0f", whole);
    // Halving is enough to reduce the fraction, as inOne is a power of two: 8/16 becomes 1/2.
    while (parts.part % 2 == 0) {
        parts.part /= 2;
        parts.inOne /= 2;
    }
    const ZrString fraction = ZrString::format(L"%lld/%lld", parts.part, parts.inOne);
    return whole ? ZrString::format(L"%.0f %s", whole, fraction) : fraction;
}

bool showsFeet(double feet, int zeros)
{
    const int kept = zeros & DimZin::FeetAndInches;
    return feet || kept == DimZin::BothZeros || kept == DimZin::ZeroFeet;
}

ZrString feetAndInches(double feet, bool hasInches, const ZrString& inches, int zeros)
{
    const int kept = zeros & DimZin::FeetAndInches;
    const bool showFeet = showsFeet(feet, zeros);
    // Inches also appear whenever feet don't, so the text is never without a number.
    const bool showInches = hasInches || !showFeet || kept == DimZin::BothZeros || kept == DimZin::ZeroInches;
    ZrString text;
    if (showFeet)
        text = ZrString::format(L"%.0f'", feet);
    if (showFeet && showInches)
        text += L'-';
    return showInches ? text + inches + L"\"" : text;
}

ZrString engineeringText(double size, const UnitForm& form)
{
    const double parts = std::pow(10, places(form)), unit = 1 / parts;
    // Rounding comes before the feet are split off: 11.996 with two places is 12.00 and gives 1',
    // not 12.00".
    const double rounded = halvesUp(size, parts);
    // Half of the last place, measured in feet, is added so that a quotient just below a whole
    // number doesn't lose a foot.
    const double feet = std::floor(rounded / inchesInFoot + unit / (2 * inchesInFoot));
    // That addition can put the feet a trace above the rounded size, which would leave negative
    // inches.
    const double inches = std::max(0.0, rounded - feet * inchesInFoot);
    return feetAndInches(feet, inches > unit / 2, decimalText(inches, form), form.zeros);
}

ZrString architecturalText(double size, const UnitForm& form)
{
    const Parts parts = splitIntoFractions(size, form);
    // Feet come from the whole inches that split has already carried: 149.5 is 149 and 8/16, so 12
    // feet, 5 inches and 1/2.
    const double feet = std::floor(parts.whole / inchesInFoot);
    const double inches = parts.whole - feet * inchesInFoot;
    // A fraction alone behind feet is misread: 12'-0 1/2".
    const bool hasOnlyFraction = parts.part && !inches && showsFeet(feet, form.zeros);
    return feetAndInches(feet, inches || parts.part,
                         (hasOnlyFraction ? L"0 " : L"") + fractionText(inches, parts), form.zeros);
}

ZrString sizeText(double size, const UnitForm& form)
{
    // Written as a negation so that whatever isn't below the limit goes this way. Scientific form
    // is the only one here that suits such sizes.
    if (form.units == Scientific || !(size < exactUpTo))
        return scientificText(size, form);
    switch (form.units) {
    case Engineering: return engineeringText(size, form);
    case Architectural: return architecturalText(size, form);
    case Fractional: {
        const Parts parts = splitIntoFractions(size, form);
        return fractionText(parts.whole, parts);
    }
    default: return decimalText(size, form);
    }
}

// Nothing but zeros has no sign.
ZrString withSign(bool negative, const ZrString& text)
{
    // Judged by the finished text: -0.001 with two places reads 0.00 and loses its minus.
    const bool isZero = text.find_first_of(L"123456789") == ZrString::npos;
    return negative && !isZero ? L"-" + text : text;
}

// Angles

constexpr double degree = std::numbers::pi / 180;

// One place shows minutes, three show seconds, more are places of the seconds.
ZrString sexagesimalText(double degrees, const UnitForm& form)
{
    constexpr int fromMinutes = 1, fromSeconds = 3, wholeSeconds = 4;
    const int digits = places(form);
    // The first four places lead up to whole seconds: 5 shows tenths of a second, 6 hundredths.
    const int decimals = std::max(0, digits - wholeSeconds);
    const double inDegree = digits < fromMinutes   ? 1
                            : digits < fromSeconds ? 60
                                                   : 3600 * std::pow(10, decimals);
    // Everything below is cut from this one rounded number, so a carry reaches the degrees:
    // 29.9999 in minutes is 1799.994, rounded 1800, and gives 30d0'.
    const double units = halvesUp(degrees * inDegree);
    ZrString text = ZrString::format(L"%.0fd", std::floor(units / inDegree));
    if (digits < fromMinutes)
        return text;
    const double minutes = std::fmod(units, inDegree) * 60 / inDegree;
    if (digits < fromSeconds)
        return text + ZrString::format(L"%.0f'", minutes);
    // With whole seconds, 12.5125 degrees are 45045 units: 12 degrees leave 1845, which are 30
    // minutes and 45 seconds.
    const double inMinute = inDegree / 60;
    const double seconds = std::fmod(std::fmod(units, inDegree), inMinute) * 60 / inMinute;
    // Half a unit is added before the floor, so that a quotient just below a whole minute isn't
    // cut to the one before.
    return text +
           ZrString::format(L"%.0f'%.*f\"", std::floor(minutes + 1 / (2 * inMinute)), decimals, seconds);
}

// From north or south towards east or west.
ZrString bearingText(double degrees, const UnitForm& form)
{
    const bool north = degrees < 180, east = degrees < 90 || degrees > 270;
    // Measured from the nearer of north and south: 30 degrees is N 60d E, 300 degrees is S 30d E.
    const double turn = std::abs(degrees - (north ? 90 : 270));
    const double parts = degree / smallestAngle(form), shown = halvesUp(turn, parts);
    // A turn that rounds to 0 is north or south itself, and one that rounds to 90 is east or west;
    // the letter then stands alone.
    if (shown * parts < 0.5)
        return north ? L"N" : L"S";
    if ((90 - shown) * parts < 0.5)
        return east ? L"E" : L"W";
    return ZrString::format(L"%s %s %s", north ? L"N" : L"S", sexagesimalText(turn, form),
                            east ? L"E" : L"W");
}

double intoCircle(double degrees)
{
    // fmod keeps the sign, so -90 stays -90 and needs a whole circle added to become 270.
    const double rest = std::fmod(degrees, 360);
    return rest < 0 ? rest + 360 : rest;
}
} // namespace

double halvesUp(double size, double partsOfOne)
{
    const double parts = std::abs(size) * partsOfOne;
    // The negation also catches a product that is no number, such as 0 times infinity.
    if (!(parts < exactUpTo))
        return size;
    // Large numbers carry a larger error than nearHalf, so the allowance grows with them.
    const double leftOver = std::max(nearHalf, parts * std::numeric_limits<double>::epsilon());
    // The sign returns last, so halves go away from 0: -0.125 in hundredths is -0.13.
    return std::copysign(std::floor(parts + 0.5 + leftOver) / partsOfOne, size);
}

ZrString distanceText(double distance, const UnitForm& form)
{
    if (!std::isfinite(distance))
        return ZrString::format(L"%f", distance);
    return withSign(distance < 0, sizeText(std::abs(distance), form));
}

bool scanDistanceIn(const wchar_t* text, double* value, int units)
{
    const bool hasMarks = units == Engineering || units == Architectural;
    // Feet and fractions need more than a plain number; for the other units this is usually the
    // end.
    if (!hasMarks && units != Fractional && scanrval(text, value, false))
        return true;
    ZrString number = text;
    number.trim();
    if (units == Fractional && number.ends_with(L"\"")) // mostly of inches
        number.erase(number.size() - 1);
    if (!hasMarks)
        return scanrval(number, value, units == Fractional); // what is shown can be typed back

    // The sign belongs to the whole length: -5'-6" is -66 inches, not -60 + 6.
    const bool isNegative = number.front() == L'-';
    if (isNegative)
        number.erase(0, 1);
    double feet = 0, inches = 0;
    const std::size_t mark = number.find(L'\'');
    // 5'-6 1/2" is cut at the mark: 5 feet, then one - or blank is dropped, and 6 1/2 is left for
    // the inches, 66.5 in all.
    if (mark != ZrString::npos) {
        if (!scanrval(number.substr(0, mark), &feet, true))
            return false;
        number.erase(0, mark + 1);
        if (number.front() == L'-' || number.front() == L' ')
            number.erase(0, 1);
    }
    if (number.ends_with(L"\""))
        number.erase(number.size() - 1);
    // 5' may stand alone, but without feet there have to be inches.
    const bool hasInches = mark == ZrString::npos || !number.empty();
    if (hasInches && !scanrval(number, &inches, true))
        return false;
    const bool hasSecondSign = feet < 0 || inches < 0; // 5'--6" is a slip
    // Behind feet the inches must stay below a foot: 5'14" is refused, while 14" alone is
    // accepted.
    if (hasSecondSign || (mark != ZrString::npos && inches >= inchesInFoot))
        return false;
    const double length = feet * inchesInFoot + inches;
    *value = isNegative ? -length : length;
    return true;
}

ZrString smallNumberText(double value, int decimals, int leftOut)
{
    constexpr double rounding = 1e-12; // less is left of sums that should be 0
    const double size = std::abs(value);
    // Counts the zeros between the point and the first other digit, so that small values keep
    // their digits: 0.00123 has two, and with two decimals asked for it reads 0.0012.
    const int zeros = size > rounding && size < 1 ? static_cast<int>(std::ceil(-std::log10(size))) - 1 : 0;
    return distanceText(value, {Decimal, decimals + zeros, leftOut});
}

ZrString distanceAtMostText(double value)
{
    constexpr int decimals = 2;
    // The step is the last place that smallNumberText will show, so rounding up to it survives the
    // formatting: 0.00123 has the step 0.0001 and becomes 0.0013. The value must be above 0, as
    // its logarithm is taken.
    const double step = std::pow(10, std::min(0., std::floor(std::log10(value)) + 1) - decimals);
    return smallNumberText(std::ceil(value / step) * step, decimals);
}

ZrString areaText(double area, const UnitForm& form)
{
    constexpr double squareInches = 144; // in a square foot
    if (form.units == Decimal)
        return smallNumberText(area, form.precision);
    if (form.units != Engineering && form.units != Architectural)
        return distanceText(area, form);
    // An architectural precision counts halvings, not decimals, so it can't be used for plain
    // numbers.
    const UnitForm plain{Decimal, form.units == Architectural ? 4 : form.precision};
    return ZrString::format(zr::databaseText(Message::AreaInInches), distanceText(area, plain),
                            distanceText(area / squareInches, plain));
}

double smallestAngle(const UnitForm& form)
{
    const int digits = places(form);
    switch (form.units) {
    case DegreesMinutesSeconds:
    case Surveyor:
        // The same limits as in sexagesimalText: degrees, then minutes, then seconds, and tenths
        // of them from 5 places on. The result is in radians.
        return digits < 1   ? degree
               : digits < 3 ? degree / 60
                            : degree / 3600 * std::pow(10, -std::max(0, digits - 4));
    case Grads: return 0.9 * degree * std::pow(10, -digits);
    case Radians: return std::pow(10, -digits);
    default: return degree * std::pow(10, -digits);
    }
}

UnitForm formOfMeasured(double radians, const UnitForm& form)
{
    // Indexed by the unit, so the order must follow the enum.
    constexpr int enough[] = {2, 2, 2, 4, 2}; // for each of AngularUnits
    UnitForm fine = form;
    fine.precision = std::max(form.precision, enough[std::clamp(form.units, 0, 4)]);
    // How far the angle lies from what form can show. In whole degrees, 45.5 is 0.5 off and gets
    // two places; 45.001 is closer than half of 0.01 and stays 45.
    const double rest = std::abs(std::remainder(radians, smallestAngle(form)));
    return rest < smallestAngle(fine) / 2 ? form : fine;
}

ZrString angleText(double radians, const UnitForm& form)
{
    if (!std::isfinite(radians))
        return ZrString::format(L"%f", radians);
    const double degrees = std::abs(radians) / degree;
    switch (form.units) {
    // A bearing has no sign, so the angle is brought into the circle instead.
    case Surveyor: return bearingText(intoCircle(radians / degree), form);
    case DegreesMinutesSeconds: return withSign(radians < 0, sexagesimalText(degrees, form));
    // The letters g and r name the unit, so getang reads the text rightly whatever unit is set.
    case Grads: return withSign(radians < 0, decimalText(degrees / 0.9, form) + L"g");
    case Radians: return withSign(radians < 0, decimalText(std::abs(radians), form) + L"r");
    default: return withSign(radians < 0, decimalText(degrees, form));
    }
}

ZrString directionText(double radians, const UnitForm& form, double baseAngle, bool isClockwise)
{
    constexpr double circle = 2 * std::numbers::pi;
    // Bearings are absolute: neither the base nor the direction of the drawing counts.
    if (form.units == Surveyor)
        return angleText(radians, form);
    // Undoes what getang adds: with a base of 90 degrees and clockwise angles, 60 is shown as 30.
    double turn = std::fmod(isClockwise ? baseAngle - radians : radians - baseAngle, circle);
    if (turn < 0)
        turn += circle;
    // An angle that would round up to the full circle is shown as 0: 359.9999 degrees with two
    // places is not 360.00.
    return angleText(circle - turn < smallestAngle(form) * (0.5 + nearHalf) ? 0 : turn, form);
}

ZrString turnText(double radians, UnitForm form)
{
    // The size of a turn points nowhere, so it is written in degrees, minutes and seconds instead
    // of as a bearing.
    if (form.units == Surveyor)
        form.units = DegreesMinutesSeconds;
    return angleText(radians, form);
}
