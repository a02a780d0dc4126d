// Text of other programs' files: plain, or with formats (RTF), of which only the letters count.
#pragma once

#include <string_view>

#include "runtime/ZrString.h"

namespace zr
{
ZrString textOfFile(std::string_view bytes);
} // namespace zr
