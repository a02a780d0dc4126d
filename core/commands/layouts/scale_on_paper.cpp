/*
 * Tells users what a drawing's ratio comes to on paper when INSUNITS differs from the paper's
 * unit. unitsOfPaper gives the factor, isMeantForPaper judges whether the ratio already allowed
 * for it, and scaleOnPaper words both.
 */
#include "layouts/scale_on_paper.h"

#include <algorithm>

#include "application/say.h"
#include "blocks/block_units.h"
#include "runtime/units.h"
#include "variables/system_variables.h"
#include "viewports/message_names.h"

namespace
{

constexpr int inches = 1, millimetres = 4; // of INSUNITS

// 1:20 has one digit that counts, 1:508 has three.
std::size_t digitsOf(double ratio)
{
    // 1:20 becomes 2.00000e+01 and is cut to "2."; 1:508 leaves "5.08". The point is counted on
    // both sides of the comparison.
    const ZrString times = ZrString::format(L"%.5e", std::max(ratio, 1 / ratio));
    return times.substr(0, times.find(L'e')).trimRight(L"0").size();
}

} // namespace

double unitsOfPaper(bool isMetric)
{
    double units = 1;
    if (getSysVarInt(L"INSUNITS"))
        zredGetUnitsConversion(isMetric ? millimetres : inches, units);
    return units;
}

bool isMeantForPaper(double ratio, bool isPaperMetric)
{
    constexpr double leastMetric = 0.1, leastInFeet = 0.009;
    const int unit = getSysVarInt(L"INSUNITS");
    // Inches on metric paper: 1:20 is 1:508 there, which is less round, so 1:20 was meant for the
    // paper.
    if (unit && zr::isMetricUnit(unit) != isPaperMetric)
        return digitsOf(ratio) < digitsOf(ratio * unitsOfPaper(isPaperMetric));
    return ratio < (isPaperMetric ? leastMetric : leastInFeet);
}

ZrString scaleOnPaper(double ratio, bool isPaperMetric, ZrString (*typed)(double))
{
    const double paper = unitsOfPaper(isPaperMetric);
    if (paper == 1)
        return {};
    ZrString name;
    zredGetUnitsValueString(getSysVarInt(L"INSUNITS"), name);
    ZrString said =
        ZrString::format(rcCoreMsg(Message::ScaleOnPaper), name.makeLower(), nameOfRatio(ratio * paper));
    if (isMeantForPaper(ratio, isPaperMetric))
        said += ZrString::format(rcCoreMsg(Message::ScaleForPaper), nameOfRatio(ratio), typed(ratio / paper));
    return said;
}
