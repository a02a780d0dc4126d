// The ends of dimension lines and leaders.
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbEntity.h"

namespace zr
{

// Where it is drawn: its tip, and the way that it points.
struct ArrowheadPlace {
    ZrGePoint3d tip;
    ZrGeVector3d way, normal; // 1 long
    double size;
};

using Pieces = std::vector<std::unique_ptr<ZrDbEntity>>;

// Null: the usual filled one. Blocks of other names are the user's own.
void appendArrowhead(ZrDbObjectId block, const ArrowheadPlace& place, Pieces& pieces);
double coveredByArrowhead(ZrDbObjectId block); // of the line, in sizes
bool isTick(ZrDbObjectId block);               // it stands across the line, which may run on

} // namespace zr
