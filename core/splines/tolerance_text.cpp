#include "splines/tolerance_text.h"

#include <cmath>

#include "database/unit_texts.h"
#include "variables/system_variables.h"

ZrString toleranceText(double tolerance)
{
    constexpr int scientific = 1, decimal = 2;
    const int places = getSysVarInt(L"LUPREC", 4);
    const bool isTiny = tolerance != 0 && std::ceil(std::abs(std::log10(tolerance))) > places;
    return distanceText(tolerance, {isTiny ? scientific : decimal, places});
}
