// Writes bodies in the text that modelers exchange, release 7.0 (.sat).
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "modeler/part_looks.h"

namespace zr::kernel
{

// The unit in millimetres; colours as in the other text.
std::string satText(const std::vector<DressedShape>& bodies, double unit, std::string_view coloursAsIn);

} // namespace zr::kernel
