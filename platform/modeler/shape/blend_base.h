#pragma once

#include "modeler/history.h"

namespace zr
{
// The blend stands on another solid now, which has its coordinates. Null: it can't.
Piece blendOn(const Piece& blend, const Piece& base, bool mayLoseEdges);
int firstFaceAt(const Shape& shape, double edge, int besides = -1); // -1: none ends there
} // namespace zr
