// What was united with a solid after something had been cut from that may as well come before, where it
// reaches into no cut. It is a union of one piece meanwhile, once for each combination that it came after.
#pragma once

#include "modeler/shape/blend_base.h"

namespace zr
{
// Those that stand on the blend come to its own pieces. The changes tell where all will be then.
Piece withLaterOnesBeforeCuts(const Piece& combination, const FlushPieces& flush,
                              const PieceChanges& changes);
Piece withLaterOnesBehindCuts(const Piece& combination); // the way back; the same step: there are none
} // namespace zr
