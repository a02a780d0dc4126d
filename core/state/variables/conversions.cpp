/*
 * Writes lengths and angles as texts and reads them back, filling in from the drawing's variables
 * whatever unit or precision the caller leaves at -1. Small helpers first make a complete form of
 * units, places and zeros, which the writing functions then use. The variants with a buffer go
 * through those with a string. The high precision ones write, read their own text back, and write
 * again with more places only when the number has changed.
 */
#include "variables/conversions.h"

#include <cmath>
#include <numbers>

#include "base/result_buffers.h"
#include "database/classic_numbers.h"
#include "database/unit_texts.h"
#include "variables/system_variables.h"
#include "variables/typed_distance.h"

namespace
{
int orDrawings(int given, const wchar_t* variable, int usual)
{
    return given == -1 ? getSysVarInt(variable, usual) : given;
}

// A negative unit means its positive form with both zeros shown: -4 gives unit 4 with BothZeros.
// -1 can't be given in this way, as it asks for LUNITS; there too the sign counts.
UnitForm lengths(int units, int precision)
{
    constexpr int decimal = 2, places = 4;
    const int form = orDrawings(units, L"LUNITS", decimal);
    // Below 0: with "0'" and "0"", whatever DIMZIN says.
    return {std::abs(form), orDrawings(precision, L"LUPREC", places),
            form < 0 ? DimZin::BothZeros : getSysVarInt(L"DIMZIN")};
}

UnitForm angles(int units, int precision)
{
    return {std::abs(orDrawings(units, L"AUNITS", 0)), orDrawings(precision, L"AUPREC", 0),
            getSysVarInt(L"DIMZIN")};
}

// Adds the drawing's base angle and sense of rotation, which makes a direction of the angle. Raw
// angles go to angleText() without them.
ZrString directionText(double angle, const UnitForm& form)
{
    return directionText(angle, form, getSysVarReal(L"ANGBASE"), getSysVarInt(L"ANGDIR") != 0);
}

bool isUnit(int units, int first, int last)
{
    return units == -1 || (units >= first && units <= last);
}

// One call of getang() yields both readings, and `isRaw` picks one. Blanks at the end are ignored.
// `*angle` is written only on success, and -1 for the units is handed on as it is.
int readAngle(const wchar_t* text, int units, double* angle, bool isRaw)
{
    constexpr int firstUnit = 0, lastUnit = 4;
    double whole = 0, raw = 0;
    if (!text || !angle || !isUnit(units, firstUnit, lastUnit) ||
        !getang(ZrString(text).trimRight(), AngleMode::Drawing, &whole, &raw, units))
        return ListStatus::Error;
    *angle = isRaw ? raw : whole;
    return ListStatus::Normal;
}

// An absolute limit: from 8 upwards neighbouring doubles are further apart than this, so there the
// number must come back exactly.
constexpr double same = 1e-15;
constexpr int allPlaces = 15;
// Whatever DIMZIN says: 0.5, 3'-0", but not 0.50.
constexpr int shortestZeros = DimZin::NoTrailingZeros | DimZin::ZeroFeet;
} // namespace

int zrdbRToS(double value, ZrString& text, int units, int precision)
{
    text = distanceText(value, lengths(units, precision));
    return ListStatus::Normal;
}

int zrdbAngToS(double angle, ZrString& text, int units, int precision)
{
    text = directionText(angle, angles(units, precision));
    return ListStatus::Normal;
}

ZrString directionAsTyped(double angle)
{
    const UnitForm usual{getSysVarInt(L"AUNITS"), getSysVarInt(L"AUPREC")};
    // The decimals are chosen for the angle from ANGBASE, since that is what the text shows; a
    // round angle may need many decimals once the base is taken off.
    return directionText(angle, formOfMeasured(angle - getSysVarReal(L"ANGBASE"), usual));
}

int zrdbRawAngToS(double angle, ZrString& text, int units, int precision)
{
    text = angleText(angle, angles(units, precision));
    return ListStatus::Normal;
}

int zrdbRToS(double value, int units, int precision, wchar_t* buffer, std::size_t size)
{
    ZrString text;
    // CopyResult() gets the status too, so what it answers is the caller's result.
    return copyResult(zrdbRToS(value, text, units, precision), text, buffer, size);
}

int zrdbAngToS(double angle, int units, int precision, wchar_t* buffer, std::size_t size)
{
    ZrString text;
    return copyResult(zrdbAngToS(angle, text, units, precision), text, buffer, size);
}

int zrdbRawAngToS(double angle, int units, int precision, wchar_t* buffer, std::size_t size)
{
    ZrString text;
    return copyResult(zrdbRawAngToS(angle, text, units, precision), text, buffer, size);
}

int zrdbDisToF(const wchar_t* text, int units, double* value)
{
    constexpr int firstUnit = 1, lastUnit = 5, decimal = 2;
    // The null tests must stay in front, as the string is made from `text` right after them.
    return text && value && isUnit(units, firstUnit, lastUnit) &&
                   scanDistanceIn(ZrString(text).trimRight(), value, orDrawings(units, L"LUNITS", decimal))
               ? ListStatus::Normal
               : ListStatus::Error;
}

int zrdbAngToF(const wchar_t* text, int units, double* angle)
{
    return readAngle(text, units, angle, false);
}

int zrdbRawAngToF(const wchar_t* text, int units, double* angle)
{
    return readAngle(text, units, angle, true);
}

int zrdbRToSHighPrecision(double value, ZrString& text, int units)
{
    constexpr int architectural = 4, fractional = 5, finestFraction = 8;
    double again = 0;
    // First the drawing's own precision, which is the shorter text where it suffices.
    zrdbRToS(value, text, units, -1);
    if (zrdbDisToF(text, units, &again) != ListStatus::Normal) {
        text.clear();
        return ListStatus::Error;
    }
    if (std::abs(value - again) < same)
        return ListStatus::Normal;
    UnitForm form = lengths(units, -1);
    const bool isFraction = form.units == architectural || form.units == fractional;
    // Places of fractions are powers of two: precision 4, sixteenths, becomes 6, and 7 stops at 8,
    // which is 1/256. Other units get 15 places: 0.123456 at four places reads back as 0.1235, so
    // it's written anew.
    form.precision = isFraction ? std::min(form.precision + 2, finestFraction) : allPlaces;
    // DIMZIN may ask for zeros at the end, which would fill up all 15 places.
    form.zeros = shortestZeros;
    text = distanceText(value, form);
    return ListStatus::Normal;
}

int zrdbAngToSHighPrecision(double angle, ZrString& text, int units)
{
    double again = 0;
    zrdbAngToS(angle, text, units, -1);
    if (zrdbAngToF(text, units, &again) != ListStatus::Normal)
        return ListStatus::Error;
    if (std::abs(angle - again) < same)
        return ListStatus::Normal;
    // Angles have no fractions to care for, so all units get the same number of places.
    UnitForm form = angles(units, allPlaces);
    form.zeros = shortestZeros;
    text = directionText(angle, form);
    return ListStatus::Normal;
}
