// Arc lengths that another program took of a part of an arc. It marks them, and tells that part by two
// angles, whose unit nothing tells here: they go back as they came while the ends lie in the same directions.
#pragma once

#include "database/exchange/fields.h"

class ZrDbEntity;

namespace zr
{

void writePartOfArc(FieldWriter& f, const ZrDbEntity& arcLength); // nothing, where there is none to write
bool losesPartOfArc(const ZrDbEntity& entity);                    // it was turned or stretched since

} // namespace zr
