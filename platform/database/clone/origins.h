// Copies that have left a drawing remember what they belonged to there, until they come back.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

namespace zr
{

ZrString originOf(ZrDbObjectId object, const ZrDbDatabase& drawing);
ZrDbObjectId objectAt(const ZrString& origin, const ZrDbDatabase& here); // null: it isn't in this drawing

} // namespace zr
