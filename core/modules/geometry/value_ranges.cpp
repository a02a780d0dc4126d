#include "modules/geometry/value_ranges.h"

#include "application/messages.h"
#include "database/ZrDbLookupRange.h"
#include "runtime/resbuf.h"
#include "scripting/message_names.h"
#include "variables/conversions.h"
#include "variables/system_variables.h"

namespace
{
constexpr int decimal = 2, asInDrawing = -1; // units, as LUNITS has them
constexpr double squareInchesPerFoot = 144;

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

ZrString shown(int kind, double value)
{
    if (kind == AngleValue) {
        ZrString text;
        zrdbAngToS(value, text, asInDrawing, asInDrawing);
        return text;
    }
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
    range.FromString(canonical, ZrDbLookupInterval::doubleFromString);
    system = range.ToString([kind](double value) { return shown(kind, value); });
    return true;
}

bool zrdbSystemRangeToCanonical(int kind, const ZrString& system, ZrString& canonical)
{
    ZrDbLookupRange range;
    range.FromString(system, [kind](const ZrString& text) { return read(kind, text); });
    canonical = range.ToString(ZrDbLookupInterval::doubleToString);
    return true;
}

ZrString zredGetSpatialUnitValueString(ZrDbGeoCoordinateSystem::Unit unit)
{
    // Where the names of some units begin in the list of messages.
    constexpr struct {
        int first, last;
        unsigned name;
    } rows[] = {{1, 3, Message::MapMeter},
                {4, 19, Message::MapInternationalFoot},
                {20, 50, Message::MapSurveyInch},
                {1001, 1011, Message::MapDegree}};
    const int code = static_cast<int>(unit);
    for (const auto& [first, last, name] : rows)
        if (code >= first && code <= last)
            return rcCoreMsg(name + static_cast<unsigned>(code - first));
    return rcCoreMsg(Message::UnknownMapUnit);
}
