#include "variables/typed_distance.h"

#include <cmath>

#include "database/classic_numbers.h"
#include "runtime/ZrString.h"
#include "variables/system_variables.h"

namespace
{

constexpr double inchesInFoot = 12;

} // namespace

bool scanDistance(const wchar_t* text, double* value)
{
    constexpr double farthest = 1e18; // squares and cubes of lengths must stay numbers
    double typed = 0;
    if (!scanDistanceIn(text, &typed, getSysVarInt(L"LUNITS")) || std::abs(typed) > farthest)
        return false;
    *value = typed;
    return true;
}

bool scanDistanceIn(const wchar_t* text, double* value, int units)
{
    enum { Engineering = 3, Architectural = 4, Fractional = 5 };
    const bool hasMarks = units == Engineering || units == Architectural;
    ZrString number = text;
    number.trim();
    if (!hasMarks)
        return scanrval(number, value, units == Fractional); // what is shown can be typed back

    const bool isNegative = number.front() == L'-';
    if (isNegative)
        number.erase(0, 1);
    double feet = 0, inches = 0;
    const std::size_t mark = number.find(L'\'');
    if (mark != ZrString::npos) {
        if (!scanrval(number.substr(0, mark), &feet, true))
            return false;
        number.erase(0, mark + 1);
        if (number.front() == L'-' || number.front() == L' ')
            number.erase(0, 1);
    }
    if (number.ends_with(L"\""))
        number.erase(number.size() - 1);
    const bool hasInches = mark == ZrString::npos || !number.empty();
    if (hasInches && !scanrval(number, &inches, true))
        return false;
    if (mark != ZrString::npos && inches >= inchesInFoot)
        return false;
    const double length = feet * inchesInFoot + inches;
    *value = isNegative ? -length : length;
    return true;
}
