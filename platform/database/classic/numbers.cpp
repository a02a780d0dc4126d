#include "database/classic_numbers.h"

#include <cmath>
#include <cwchar>
#include <cwctype>
#include <initializer_list>
#include <numbers>
#include <utility>

namespace
{

void skipBlanks(const wchar_t*& text)
{
    while (*text == L' ')
        ++text;
}

bool startsDecimal(const wchar_t* text)
{
    return std::iswdigit(text[0]) || (text[0] == L'.' && std::iswdigit(text[1]));
}

// Not the hexadecimal and special numbers that the C library knows.
bool readDecimal(const wchar_t*& text, double& value)
{
    const bool isHexadecimal = text[0] == L'0' && std::towlower(text[1]) == L'x';
    if (!startsDecimal(text) || isHexadecimal)
        return false;
    wchar_t* end = nullptr;
    value = std::wcstod(text, &end);
    text = end;
    return std::isfinite(value);
}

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

double readSign(const wchar_t*& text)
{
    skipBlanks(text);
    const double sign = *text == L'-' ? -1 : 1;
    if (*text == L'-' || *text == L'+')
        ++text;
    return sign;
}

// The rest behind a number: what a degree is made of, or another unit. 0: neither.
bool readAngleRest(const wchar_t*& text, double& degrees)
{
    switch (std::towlower(*text)) {
    case L'g':
        degrees *= 0.9;
        ++text;
        return true;
    case L'r':
        degrees *= 180 / std::numbers::pi;
        ++text;
        return true;
    case L'd': ++text; break;
    default: return true;
    }
    double part = 0;
    for (const auto& [mark, share] : {std::pair(L'\'', 60.0), std::pair(L'"', 3600.0)}) {
        const wchar_t* at = text;
        if (!readDecimal(at, part) || *at != mark)
            continue;
        degrees += part / share;
        text = at + 1;
    }
    return true;
}

} // namespace

bool scanrval(const wchar_t* text, double* value, bool fractions)
{
    const double sign = readSign(text);
    double number = 0, part = 0;
    if (!(fractions && readFraction(text, number))) {
        if (!readDecimal(text, number))
            return false;
        const wchar_t* behind = text;
        if (fractions && (*behind == L'-' || *behind == L' ') && readFraction(++behind, part)) {
            number += part;
            text = behind;
        }
    }
    skipBlanks(text);
    if (*text)
        return false;
    *value = sign * number;
    return true;
}

// New drawings measure in degrees from the X axis, counter-clockwise, so all modes agree.
bool getang(const wchar_t* text, int, double* angle, double* raw)
{
    const double sign = readSign(text);
    double degrees = 0;
    if (!readDecimal(text, degrees) || !readAngleRest(text, degrees))
        return false;
    skipBlanks(text);
    if (*text)
        return false;
    *angle = sign * degrees * std::numbers::pi / 180;
    if (raw)
        *raw = *angle;
    return true;
}
