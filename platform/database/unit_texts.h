// Distances and angles as people write them.
#pragma once

#include "runtime/ZrString.h"

struct UnitForm {
    int units;     // as LUNITS has it, or AUNITS for angles
    int precision; // decimal places; for fractions the power of two of the smallest part
    int zeros = 0; // DimZin: which zeros are left out
};

// The values of DIMZIN. The lower two bits say which of "0' 0"" are written.
namespace DimZin
{
inline constexpr int NoZeros = 0;
inline constexpr int BothZeros = 1;
inline constexpr int ZeroFeet = 2;
inline constexpr int ZeroInches = 3;
inline constexpr int FeetAndInches = 3; // the mask of these
inline constexpr int NoLeadingZeros = 4;
inline constexpr int NoTrailingZeros = 8;
} // namespace DimZin

// Rounded as people do it: halves go away from zero, also those that aren't exact in binary (1626.935) or
// after a calculation. For two decimals `partsOfOne` is 100.
double halvesUp(double size, double partsOfOne = 1);
ZrString distanceText(double distance, const UnitForm& form);
// Back again; `units` 3 and 4 take feet, inches and fractions, as in 5'-3 1/2".
bool scanDistanceIn(const wchar_t* text, double* value, int units);
// What is small in other units isn't nothing: the zeros behind the point of 0.000819 don't count as decimals.
ZrString smallNumberText(double value, int decimals, int leftOut = DimZin::NoZeros);
// How far something may be off, above 0: who cuts by it needs a number that isn't less.
ZrString distanceAtMostText(double value);
ZrString areaText(double area, const UnitForm& form);     // in feet and inches: square ones
ZrString angleText(double radians, const UnitForm& form); // as it stands, without the drawing's base angle
// Surveyors name directions from north and south, whatever the base angle; what lies between two directions
// they count in degrees.
ZrString directionText(double radians, const UnitForm& form, double baseAngle, bool isClockwise);
ZrString turnText(double radians, UnitForm form);
double smallestAngle(const UnitForm& form); // that angleText shows, in radians
// A hip of 29.84 degrees that is cut at 30 stands open: where whole degrees are usual, what was measured has
// decimals if it needs them.
UnitForm formOfMeasured(double radians, const UnitForm& form);
