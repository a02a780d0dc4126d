// Numbers as lists have them.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

namespace zr
{

// How somebody writes numbers, in bits: "1.234,5" has a DecimalComma and PointsInThousands.
namespace NumberStyle
{
inline constexpr int DecimalPoint = 1, DecimalComma = 2, PointsInThousands = 4, CommasInThousands = 8,
                     Fractions = 16, GapsInThousands = 32, CentsBehindComma = 64;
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
