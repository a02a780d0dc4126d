#pragma once

#include "modeler/history.h"

namespace zr
{
// The blend stands on another solid now, which has its coordinates. Null: it can't.
Piece blendOn(const Piece& blend, const Piece& base, bool mayLoseEdges);
} // namespace zr
