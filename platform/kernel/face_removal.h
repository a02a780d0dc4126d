// Faces are taken away, and the others close the gap: roundings, chamfers, holes and what stands out.
#pragma once

#include "kernel/form_exchange.h"

namespace zr::kernel
{
SharedShape withoutFaces(const SharedShape& solid, const std::vector<int>& faces); // throws where a gap stays
} // namespace zr::kernel
