// Numbers as lists have them.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

namespace zr
{

struct WrittenNumber {
    double value;  // NAN: it may be one of two, as "1,250"
    ZrString unit; // of "23.20 m²"
    bool hasDecimals;
};

// "6,5", "1.234,5" and "1,234.5" are numbers, too. Nothing: it is none, as "2 lamps" or "3 m x 4 m".
std::optional<WrittenNumber> numberWritten(const ZrString& text);

} // namespace zr
