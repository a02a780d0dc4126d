/*
 * Gives the dimension variables of a header their metric values by writing a fixed table through
 * the header's setters by name, leaving out the variables the caller lists.
 */
#include "database/metric_dimensions.h"

#include <numbers>

#include "database/header_methods.h"
#include "runtime/units.h"

namespace
{

struct Setting {
    const wchar_t* variable;
    // Must hold the exact type of the variable, hence short{2}: set() refuses a value of another
    // type.
    ZrDbHeaderValue value;
};

const Setting settings[] = {
    {L"DIMDEC", short{2}},
    {L"DIMTDEC", short{2}},
    {L"DIMLUNIT", short{2}},
    {L"DIMTAD", short{1}},
    {L"DIMTOFL", true},
    {L"DIMTIH", false},
    {L"DIMTOH", false},
    {L"DIMZIN", short{8}},
    {L"DIMTZIN", short{8}},
    {L"DIMTOLJ", short{0}},
    {L"DIMALTD", short{3}},
    {L"DIMALTTD", short{3}},
    {L"DIMALTU", short{2}},
    {L"DIMALTF", 1 / zr::inch},
    {L"DIMASZ", 2.5},
    {L"DIMCEN", 2.5},
    {L"DIMDLI", 3.75},
    {L"DIMEXE", 1.25},
    {L"DIMEXO", 0.625},
    {L"DIMGAP", 0.625},
    {L"DIMTXT", 2.5},
    {L"DIMDSEP", ZrString(L",")},
    {L"DIMJOGANG", std::numbers::pi / 2},
    {L"CENTEREXE", 3.5},
};

} // namespace

void zrdbSetMetricDimensions(ZrDbHeader& header, const std::set<ZrString>& butThese)
{
    for (const auto& [variable, value] : settings)
        if (!butThese.contains(variable))
            zrdbName2HdrMethod()->lookupHdrMethod(variable)->set(header, value);
}
