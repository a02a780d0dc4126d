#include "variables/typed_distance.h"

#include <cmath>

#include "application/current_drawing.h"
#include "database/unit_texts.h"
#include "database/ZrDbHeader.h"
#include "variables/system_variables.h"

bool scanDistance(const wchar_t* text, double* value)
{
    constexpr double farthest = 1e18; // squares and cubes of lengths must stay numbers
    double typed = 0;
    const int units = activeHeader() ? activeHeader()->lunits() : getSysVarInt(L"LUNITS");
    if (!scanDistanceIn(text, &typed, units) || std::abs(typed) > farthest)
        return false;
    *value = typed;
    return true;
}
