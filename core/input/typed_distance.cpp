/*
 * Turns a typed length into a number. Reading moves a text pointer forward, and a reader that
 * fails leaves it where it was, so that another can be tried. Feet, inches and fractions count
 * only in units 3 and 4; otherwise a plain decimal is taken. The result is written only if the
 * whole text was used up.
 */
#include "input/typed_distance.h"

#include <cwchar>

#include "variables/system_variables.h"

namespace
{

constexpr double inchesInFoot = 12;

bool isDigit(wchar_t c)
{
    return c >= L'0' && c <= L'9';
}

void skipBlanks(const wchar_t*& text)
{
    while (*text == L' ')
        ++text;
}

// Digits with a point and an exponent; not the hexadecimal and special numbers that the C library knows.
bool readDecimal(const wchar_t*& text, double& value)
{
    if (!isDigit(*text) && !(*text == L'.' && isDigit(text[1])))
        return false;
    // wcstod would take "0x1F" as 31. Reading just the zero leaves the x, at which get1dist1 gives
    // up.
    if (text[0] == L'0' && (text[1] == L'x' || text[1] == L'X')) {
        value = 0;
        ++text;
        return true;
    }
    wchar_t* end = nullptr;
    value = std::wcstod(text, &end);
    text = end;
    return true;
}

// "1/2", behind nothing or a whole number.
bool readFraction(const wchar_t*& text, double& value)
{
    const wchar_t* at = text;
    double top = 0, bottom = 0;
    if (!readDecimal(at, top) || *at != L'/' || !readDecimal(++at, bottom) || bottom == 0)
        return false;
    text = at;
    value = top / bottom;
    return true;
}

bool readNumber(const wchar_t*& text, double& value, bool fractions)
{
    // Tried first, or "1/2" would be read as 1 and stop at the slash.
    if (fractions && readFraction(text, value))
        return true;
    if (!readDecimal(text, value))
        return false;
    // A copy, since a blank behind the number may have no fraction after it.
    const wchar_t* behind = text;
    double part = 0;
    if (fractions && (*behind == L'-' || *behind == L' ') && readFraction(++behind, part)) {
        value += part;
        text = behind;
    }
    return true;
}

} // namespace

bool get1dist(const wchar_t* text, double* value)
{
    return get1dist1(text, value, getSysVarInt(L"LUNITS", 2));
}

bool get1dist1(const wchar_t* text, double* value, int units)
{
    enum { Engineering = 3, Architectural = 4 };
    const bool hasMarks = units == Engineering || units == Architectural;
    skipBlanks(text);
    const bool isNegative = *text == L'-';
    if (*text == L'-' || *text == L'+')
        ++text;
    double number = 0, feet = 0;
    if (!readNumber(text, number, hasMarks))
        return false;
    if (hasMarks && *text == L'\'') {
        feet = number;
        number = 0;
        ++text;
        if (*text == L'-' || *text == L' ')
            ++text;
        if (*text && (!readNumber(text, number, true) || number >= inchesInFoot))
            return false;
    }
    if (hasMarks && *text == L'"')
        ++text;
    skipBlanks(text);
    if (*text)
        return false;
    // For 5'6-1/2" feet is 5 and number is 6.5, which makes 66.5. The sign comes last, so it
    // covers feet and inches alike.
    const double length = feet * inchesInFoot + number;
    *value = isNegative ? -length : length;
    return true;
}
