#include "layouts/scale_on_paper.h"

#include "application/say.h"
#include "blocks/block_units.h"
#include "runtime/units.h"
#include "variables/system_variables.h"
#include "viewports/message_names.h"

ZrString nameOfRatio(double ratio)
{
    return ratio < 1 ? ZrString::format(L"1:%.6g", 1 / ratio) : ZrString::format(L"%.6g:1", ratio);
}

bool isMeantForPaper(double ratio)
{
    constexpr double leastMetric = 0.1, leastInFeet = 0.009;
    return ratio < (zr::isMetricUnit(getSysVarInt(L"INSUNITS")) ? leastMetric : leastInFeet);
}

ZrString scaleOnPaper(double ratio, bool isPaperMetric, ZrString (*typed)(double))
{
    constexpr int inches = 1, millimetres = 4; // of INSUNITS
    const int unit = getSysVarInt(L"INSUNITS");
    const bool isMetric = zr::isMetricUnit(unit);
    const int onPaper = isMetric ? millimetres : inches;
    double unitsOfPaper = 1;
    if (!unit || unit == onPaper || isPaperMetric != isMetric ||
        !zredGetUnitsConversion(onPaper, unitsOfPaper))
        return {};
    ZrString name;
    zredGetUnitsValueString(unit, name);
    ZrString said = ZrString::format(rcCoreMsg(Message::ScaleOnPaper), name.makeLower(),
                                     nameOfRatio(ratio * unitsOfPaper));
    if (isMeantForPaper(ratio))
        said += ZrString::format(rcCoreMsg(Message::ScaleForPaper), nameOfRatio(ratio),
                                 typed(ratio / unitsOfPaper));
    return said;
}
