// Grey behind texts with fields, so that users see what changes by itself (FIELDDISPLAY).
#pragma once

#include "database/ZrDbEntity.h"

namespace zr
{

// Before its letters are drawn.
void markFields(const ZrDbEntity& text, ZrGiWorldDraw& draw);

bool showsFieldMarks(const ZrGiWorldDraw& draw);
void markField(const ZrArray<ZrGePoint3d>& corners, ZrGiWorldDraw& draw);

} // namespace zr
