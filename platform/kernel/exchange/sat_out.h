// Writes bodies in the text that modelers exchange, release 7.0 (.sat).
#pragma once

#include <string>
#include <vector>

#include "modeler/part_looks.h"

namespace zr::kernel
{

std::string satText(const std::vector<DressedShape>& bodies, double unit); // in millimetres

} // namespace zr::kernel
