#include "variables/typed_distance.h"

#include <cmath>

#include "database/unit_texts.h"
#include "variables/system_variables.h"

bool scanDistance(const wchar_t* text, double* value)
{
    constexpr double farthest = 1e18; // squares and cubes of lengths must stay numbers
    double typed = 0;
    if (!scanDistanceIn(text, &typed, getSysVarInt(L"LUNITS")) || std::abs(typed) > farthest)
        return false;
    *value = typed;
    return true;
}
