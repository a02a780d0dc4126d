// Numbers as lists have them.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

namespace zr
{

// What a text says as a number, also by what stands beside it. Where it may say two it says none (NAN), and
// sums show ####.
//
//   12  - 12  1e5                    as it stands
//   2.5  480,00  0,125  3½           decimals, fractions; 1/2 only beside these, else it names a sheet
//   1.234,50  1,234.50  1 250        thousands
//   1.250                1250 beside 1.234,50; 1.25 beside 2.5 or alone, as programs write it; ? beside 6,5
//   1,250                1250 beside 1,234.50; 1.25 beside 6,5; else ?
//   1.250 €  1.250 pcs   1250 beside 1.234,50 or 6,5, as these have no such decimals; else ?
//   120 500              120500 beside 1 250; else ?, as rooms are called so
//   250 €  EUR 250  kr. 250  250 KR  prices, in any case
//   12 m²  5 kg                      measures: theirs alone are written with thousands as they are

// How somebody writes numbers, in bits: "1.234,5" has a DecimalComma and PointsInThousands.
namespace NumberStyle
{
inline constexpr int DecimalPoint = 1, DecimalComma = 2, PointsInThousands = 4, CommasInThousands = 8,
                     Fractions = 16, GapsInThousands = 32,
                     Thousands = PointsInThousands | CommasInThousands | GapsInThousands,
                     OfMeasures = 64; // times those of Thousands
}

struct WrittenNumber {
    double value;  // NAN: it may be one of two, as "1,250"
    ZrString unit; // of "23.20 m²"
    bool hasDecimals;
    int style; // as far as it tells
};

// "6,5", "1.234,5", "1,234.5" and "3 1/2" are numbers, too. Nothing: it is none, as "2 lamps" or "3 m x 4 m".
// Those beside it may tell whether "2.000" is 2.
std::optional<WrittenNumber> numberWritten(const ZrString& text, int styleBeside = 0);
ZrString asTyped(const ZrString& text); // "−3½" becomes "-3 1/2"

} // namespace zr
