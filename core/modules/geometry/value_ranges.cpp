/*
 * Converts lists of values and intervals between their stored text and the text that users read,
 * and finds the names of map units. Both range functions parse into a ZrDbLookupRange and print it
 * again; they differ in which side uses the plain number conversions and which uses the formatting
 * of the drawing. That formatting lies in shown and its counterpart read, which have to agree on
 * the form of each kind of value. The unit names come from two tables indexed by the code of the
 * unit.
 */
#include "modules/geometry/value_ranges.h"

#include "application/messages.h"
#include "database/ZrDbLookupRange.h"
#include "runtime/resbuf.h"
#include "scripting/message_names.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

namespace
{
// The second value serves as unit and as precision alike, and leaves the choice to the settings of
// the drawing.
constexpr int decimal = 2, asInDrawing = -1; // units, as LUNITS has them
constexpr double squareInchesPerFoot = 144;

// In these two formats lengths are written in feet and inches, which would make no sense for an
// area. Both shown and read ask here, so that a text is read in the form in which it was written.
bool readsAreasInInches()
{
    constexpr int engineering = 3, architectural = 4;
    const int units = getSysVarInt(L"LUNITS");
    return units == engineering || units == architectural;
}

ZrString length(double value, int units)
{
    ZrString text;
    zrdbRToS(value, text, units, asInDrawing);
    return text;
}

// Distances and areas follow the units of the drawing, while a kind that isn't in RangeKind is
// shown as a decimal number. The text has the precision of the drawing, so reading it back can
// give a slightly different value.
ZrString shown(int kind, double value)
{
    if (kind == AngleValue) {
        ZrString text;
        zrdbAngToS(value, text, asInDrawing, asInDrawing);
        return text;
    }
    // An area of 288 is shown as 288 sq.in. and, divided by 144, as 2 sq. ft. in brackets. Only
    // the first number counts when the text is read.
    if (kind == AreaValue && readsAreasInInches())
        return length(value, decimal) + L" sq.in. (" + length(value / squareInchesPerFoot, decimal) +
               L" sq. ft.)";
    return length(value, kind == DistanceValue || kind == AreaValue ? asInDrawing : decimal);
}

// What isn't a number counts as 0.
double read(int kind, const ZrString& text)
{
    double value = 0;
    const bool isInInches = kind == AreaValue && readsAreasInInches();
    // Cuts "288 sq.in. (2 sq. ft.)" down to "288", since the rest is no part of a number. Other
    // kinds keep their spaces, because a distance in feet and inches may have one before its
    // fraction.
    const ZrString number = isInInches ? text.substr(0, text.find(L' ')) : text;
    const int status = kind == AngleValue
                           ? zrdbAngToF(number.c_str(), asInDrawing, &value)
                           : zrdbDisToF(number.c_str(), isInInches ? decimal : asInDrawing, &value);
    return status == ListStatus::Normal ? value : 0;
}
} // namespace

bool zrdbCanonicalToSystemRange(int kind, const ZrString& canonical, ZrString& system)
{
    ZrDbLookupRange range;
    // The stored side uses the plain conversions, which take no units from the drawing, so the
    // stored text doesn't depend on its settings.
    range.FromString(canonical, ZrDbLookupInterval::doubleFromString);
    system = range.ToString([kind](double value) { return shown(kind, value); });
    return true;
}

bool zrdbSystemRangeToCanonical(int kind, const ZrString& system, ZrString& canonical)
{
    ZrDbLookupRange range;
    // An entry that can't be read becomes 0 and stays in the range as that number; the caller gets
    // no sign of it.
    range.FromString(system, [kind](const ZrString& text) { return read(kind, text); });
    canonical = range.ToString(ZrDbLookupInterval::doubleToString);
    return true;
}

ZrString zredGetSpatialUnitValueString(ZrDbGeoCoordinateSystem::Unit unit)
{
    // The order is that of the unit codes, without gaps: the first entry belongs to code 1. An
    // entry put in or moved here would shift the names of the units after it.
    constexpr unsigned lengths[] = {Message::MapMeter,
                                    Message::MapFoot,
                                    Message::MapInch,
                                    Message::MapInternationalFoot,
                                    Message::MapInternationalInch,
                                    Message::MapCentimeter,
                                    Message::MapKilometer,
                                    Message::MapYard,
                                    Message::MapMile,
                                    Message::MapInternationalYard,
                                    Message::MapInternationalMile,
                                    Message::MapNauticalMile,
                                    Message::MapDecimeter,
                                    Message::MapMillimeter,
                                    Message::MapDecameter,
                                    Message::MapHectometer,
                                    Message::MapFathom,
                                    Message::MapRod,
                                    Message::MapLink,
                                    Message::MapSurveyInch,
                                    Message::MapSurveyFoot,
                                    Message::MapSurveyYard,
                                    Message::MapSurveyRod,
                                    Message::MapSurveyLink,
                                    Message::MapSurveyChain,
                                    Message::MapSurveyFurlong,
                                    Message::MapSurveyMile,
                                    Message::MapChain,
                                    Message::MapFurlong,
                                    Message::MapClarkesFoot,
                                    Message::MapClarkesYard,
                                    Message::MapClarkesLink,
                                    Message::MapClarkesChain,
                                    Message::MapSearsFoot,
                                    Message::MapSearsYard,
                                    Message::MapSearsLink,
                                    Message::MapSearsChain,
                                    Message::MapBenoitsFoot,
                                    Message::MapBenoitsYard,
                                    Message::MapBenoitsLink,
                                    Message::MapBenoitsChain,
                                    Message::MapIndianFoot,
                                    Message::MapIndianYard,
                                    Message::MapBritishFoot1865,
                                    Message::MapGoldCoastFoot,
                                    Message::MapGermanLegalMeter,
                                    Message::MapMicrometer,
                                    Message::MapKlafter,
                                    Message::MapToise,
                                    Message::MapVara};
    constexpr unsigned angles[] = {Message::MapDegree,
                                   Message::MapMinuteOfArc,
                                   Message::MapSecondOfArc,
                                   Message::MapRadian,
                                   Message::MapMilliradian,
                                   Message::MapMicroradian,
                                   Message::MapGradian,
                                   Message::MapCentesimalMinute,
                                   Message::MapCentesimalSecond,
                                   Message::MapMil,
                                   Message::MapTurn};
    // Code 3 takes entry 2 of the lengths, the inch, and code 1004 takes entry 3 of the angles,
    // the radian. The lengths end at code 50 and the angles at 1011; what lies outside both blocks
    // gets the message for an unknown unit.
    constexpr int firstLength = 1, firstAngle = 1001;
    const int code = static_cast<int>(unit);
    if (code >= firstLength && code < firstLength + std::ssize(lengths))
        return rcCoreMsg(lengths[code - firstLength]);
    if (code >= firstAngle && code < firstAngle + std::ssize(angles))
        return rcCoreMsg(angles[code - firstAngle]);
    return rcCoreMsg(Message::UnknownMapUnit);
}
