#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbEntity.h"

namespace zr
{

// The entity as the matrix shows it, in no drawing. What can't be squeezed as a whole is taken apart first.
// Empty: not even then.
std::vector<std::unique_ptr<ZrDbEntity>> piecesUnder(const ZrDbEntity& entity, const ZrGeMatrix3d& matrix);

} // namespace zr
