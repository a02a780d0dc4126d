// Reads bodies from the text that modelers exchange, up to release 7.0 (.sat).
#pragma once

#include <string_view>

#include "modeler/shape_kernel.h"

namespace zr::kernel
{

ExchangedBodies satBodies(std::string_view text);

} // namespace zr::kernel
