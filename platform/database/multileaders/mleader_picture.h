// What is seen of a multileader: objects of their own, in no drawing.
#pragma once

#include "database/dimensions/arrowheads.h"

class ZrDbMLeader;

namespace zr
{
Pieces piecesOf(const ZrDbMLeader& leader);
Pieces linesOf(const ZrDbMLeader& leader); // without arrowheads, to where these point
} // namespace zr
