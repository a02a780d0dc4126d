// Styles that came along from a drawing in another unit.
#pragma once

#include "database/ZrDbObject.h"

class ZrDbDatabase;
class ZrDbIdMapping;

namespace zr
{

// Those of texts, dimensions, tables and multileaders say how large these are.
bool isStyleWithSizes(ZrDbObjectId id);
ZrDbObjectIdArray stylesWithSizes(const ZrDbDatabase& drawing);
ZrDbObjectIdArray newStylesWithSizes(const ZrDbIdMapping& copies);

// They came with objects that have been scaled so: new ones are as large, and tell true lengths. All that is
// there looks as before.
void scaleStyles(const ZrDbObjectIdArray& styles, int unitBefore, double factor);
// The same for all of a drawing, which hasn't counted in its unit so far, and for what it draws next.
void countStylesInUnit(ZrDbDatabase& drawing, int unitBefore);
// The one may have come so from the other's drawing.
bool isScaledCopy(const ZrDbObject& original, const ZrDbObject& present);

} // namespace zr
