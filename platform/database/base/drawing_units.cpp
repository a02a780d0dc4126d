/*
 * Turns an INSUNITS number into metres per unit by looking it up in a table, with 0 for no units
 * and for numbers outside the table.
 */
#include "database/drawing_units.h"

#include <iterator>

namespace
{
// The survey foot is about 0.3048006 m against 0.3048 m for the international one, so the two need
// entries of their own.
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
} // namespace

// Test the result before dividing by it, as 0 means there is no length. Centimetres to millimetres
// is metresOfUnit(5) / metresOfUnit(4), or 10.
double zr::metresOfUnit(int insunits)
{
    return insunits > 0 && insunits < static_cast<int>(std::size(lengths)) ? lengths[insunits] : 0;
}
