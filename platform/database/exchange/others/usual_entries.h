// Others name an entry of some dictionaries also where an object here has none of its own.
#pragma once

#include "database/ZrDbDictionary.h"

class ZrDbDatabase;

namespace zr
{

ZrDbObjectId usualEntry(const ZrDbDictionaryWithDefault& dictionary); // null: it is empty
ZrDbObjectId usualPlotStyle(const ZrDbDatabase& drawing);
ZrDbObjectId usualMaterial(const ZrDbDatabase& drawing);

void forgetUsualEntries(ZrDbDatabase& drawing); // of layers, which this program had written for others

} // namespace zr
