// Numbers as people write them into tables.
#pragma once

#include <optional>

#include "runtime/ZrString.h"

namespace zr
{

// 12  -1.5  1e5  6,5  1,234.50  1.234,50. Nothing: it is none, as "2 lamps". NAN: it may be one of two, as
// "1,250".
std::optional<double> numberWritten(const ZrString& text);

} // namespace zr
