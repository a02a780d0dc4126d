#include "blocks/block_units.h"

#include <iterator>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "blocks/message_names.h"
#include "blocks/private/annotative_blocks.h"
#include "database/annotative_objects.h"
#include "database/drawing_units.h"
#include "database/open_objects.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbLayout.h"
#include "variables/system_variables.h"
#include "viewports/current_paper.h"
#include "viewports/paper_geometry.h"

namespace
{
double lengthOf(int units, const wchar_t* otherwise)
{
    if (units == 0)
        units = getSysVarInt(otherwise, 0);
    return zr::metresOfUnit(units);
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

double millimetresInUnit()
{
    constexpr int millimetres = 4;
    double toDrawing = 1;
    if (getSysVarInt(L"INSUNITS"))
        zredGetUnitsConversion(millimetres, toDrawing);
    return 1 / toDrawing;
}

int unitOfSheet()
{
    constexpr int inches = 1, millimetres = 4;
    const ZrDbObjectPointer<ZrDbLayout> sheet(workingInPaperSpace() ? shownLayout() : ZrDbObjectId());
    return !sheet ? 0 : countsInMillimetres(*sheet) ? millimetres : inches;
}

Zorv::ErrorStatus zredGetUnitsValueString(int units, ZrString& name)
{
    constexpr unsigned names[] = {Message::Unitless,
                                  Message::Inches,
                                  Message::Feet,
                                  Message::Miles,
                                  Message::Millimeters,
                                  Message::Centimeters,
                                  Message::Meters,
                                  Message::Kilometers,
                                  Message::Microinches,
                                  Message::Mils,
                                  Message::Yards,
                                  Message::Angstroms,
                                  Message::Nanometers,
                                  Message::Microns,
                                  Message::Decimeters,
                                  Message::Decameters,
                                  Message::Hectometers,
                                  Message::Gigameters,
                                  Message::AstronomicalUnits,
                                  Message::LightYears,
                                  Message::Parsecs,
                                  Message::USSurveyFeet,
                                  Message::USSurveyInches,
                                  Message::USSurveyYards,
                                  Message::USSurveyMiles};
    const bool isKnown = units >= 0 && units < std::ssize(names);
    name = isKnown ? rcCoreMsg(names[units]) : ZrString();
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
