// For modules that bring geometry from elsewhere.
#pragma once

#include <memory>
#include <vector>

#include "base/forward.h"
#include "runtime/status.h"

namespace ShareZR
{
// To where the user works, each as its layer looks. The first failure is the answer; the others still come.
Zorv::ErrorStatus appendEntities(std::vector<std::unique_ptr<ZrDbEntity>> entities);
// Three numbers each, from the user's coordinate system to the world. False: there is no drawing.
bool uc2wc(const double* in, double* out, bool isDisplacement);
} // namespace ShareZR
