// How dimensions and their styles have told lengths in the drawing that they come from. Whole millimeters
// become meters with three decimals, and centimeters that a plan in meters tells become the unit of its host.
// All is as before once they come home, unless somebody has changed what they got.
#pragma once

#include <initializer_list>
#include <vector>

#include "database/header_kinds.h"

class ZrDbHeader;
class ZrDbObject;

namespace zr
{

// DIMRND and tolerances follow their numbers.
inline constexpr std::initializer_list<const wchar_t*> valuesOfNumbers = {
    L"DIMDEC", L"DIMADEC", L"DIMZIN", L"DIMLUNIT", L"DIMFRAC", L"DIMLFAC", L"DIMALTF", L"DIMPOST"};

struct NumbersAtHome {
    int unit = 0;                            // as INSUNITS has it
    std::vector<ZrDbHeaderValue> here, away; // empty: it has never been elsewhere

    bool areMissing(const ZrDbHeader& look, int unitNow) const;
    // At home they had no factor, and have had this one since then. Other values may have changed.
    bool wereTrue(double lengthFactor) const;
};
NumbersAtHome numbersAtHome(const ZrDbObject& object);
void noteNumbers(ZrDbObject& object, const ZrDbHeader& before, const ZrDbHeader& now, int unitBefore);
void comeHome(ZrDbHeader& look, const NumbersAtHome& home); // its lengths are true in that unit

bool tellSameUnit(const ZrDbHeader& one, const ZrDbHeader& other); // and in the same form
void enlargeNumbers(ZrDbHeader& look, double factor);              // DIMRND and tolerances
// How much larger the numbers for the same length are.
double growthOfNumbers(const ZrDbHeader& before, const ZrDbHeader& now);
bool isSameValue(const ZrDbHeaderValue& one, const ZrDbHeaderValue& other); // but for rounding

} // namespace zr
