// Plot styles by name: a drawing knows those that its objects and layers use.
#pragma once

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

int zrdbPlotStylesIn(const ZrDbDatabase& drawing);  // that it uses, besides Normal; by color it has none
bool zrdbIsPlotStyleOfOthers(const ZrString& name); // ByLayer and ByBlock: an object has that of these
ZrDbObjectId zrdbPlotStyleNamed(const ZrDbDatabase& drawing,
                                const ZrString& name); // it learns new ones. Null for ByLayer and ByBlock
