#include "blocks/block_units.h"

#include <iterator>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbLayout.h"
#include "variables/system_variables.h"
#include "viewports/current_paper.h"

namespace
{
constexpr double inch = 0.0254, foot = 12 * inch, surveyFoot = 1200.0 / 3937;

// In metres, by the numbers of INSUNITS; 0: no units.
constexpr double lengths[] = {0,
                              inch,
                              foot,
                              5280 * foot, // mile
                              1e-3,
                              1e-2,
                              1,
                              1e3,
                              1e-6 * inch,
                              1e-3 * inch,
                              3 * foot, // yard
                              1e-10,    // ångström
                              1e-9,
                              1e-6,
                              0.1,
                              10,
                              100,
                              1e9,
                              149597870700.0,        // astronomical unit
                              9460730472580800.0,    // light year
                              3.0856775814913674e16, // parsec
                              surveyFoot,
                              surveyFoot / 12,
                              3 * surveyFoot,
                              5280 * surveyFoot};

double lengthOf(int units, const wchar_t* otherwise)
{
    if (units == 0)
        units = getSysVarInt(otherwise, 0);
    return units > 0 && units < static_cast<int>(std::size(lengths)) ? lengths[units] : 0;
}
} // namespace

bool zredGetUnitsConversion(int units, double& factor)
{
    const double from = lengthOf(units, L"INSUNITSDEFSOURCE");
    const double to = lengthOf(getSysVarInt(L"INSUNITS"), L"INSUNITSDEFTARGET");
    if (from == 0 || to == 0)
        return false;
    factor = from / to;
    return true;
}

int unitOfSheet()
{
    constexpr int inches = 1, millimetres = 4;
    const ZrDbObjectPointer<ZrDbLayout> sheet(workingInPaperSpace() ? shownLayout() : ZrDbObjectId());
    return !sheet ? 0 : sheet->plotPaperUnits() == ZrDbPlotSettings::kMillimetres ? millimetres : inches;
}

Zorv::ErrorStatus zredGetUnitsValueString(int units, ZrString& name)
{
    const bool isKnown = units >= 0 && units < static_cast<int>(std::size(lengths));
    name = isKnown ? rcCoreMsg(Message::Unitless + static_cast<unsigned>(units)) : ZrString();
    return isKnown ? Zorv::eOk : Zorv::eBadArgument;
}

std::unique_ptr<ZrDbBlockReference> referenceTo(ZrDbObjectId block, const ZrGePoint3d& place)
{
    auto made = std::make_unique<ZrDbBlockReference>(place, block);
    double factor = 1;
    if (const ZrDbObjectPointer<ZrDbBlockTableRecord> record(block); record && !zrdbIsAnnotative(block))
        zredGetUnitsConversion(record->blockInsertUnits(), factor);
    made->setBlockScale({factor, factor, factor});
    addCurrentScale(*made);
    return made;
}
