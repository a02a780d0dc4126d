// What a drawing knows by its name alone. Ids hold on to a record by themselves; here whoever renames, purges
// or copies one learns of the others.
#pragma once

#include <vector>

#include "database/header_methods.h"

class ZrDbDictionary;
class ZrDbPlotSettings;
class ZrDbSymbolTableRecord;

namespace zr
{

// A setting such as HPLAYER, and the layer or linetype that new objects get by it.
struct NamedBySetting {
    const ZrHdrMethod* setting;
    ZrDbObjectId record;
};
std::vector<NamedBySetting> namedBySettings(const ZrDbDatabase& drawing); // without what isn't there yet

// The view that is printed. Null: another part is, or it is gone.
ZrDbObjectId viewPrintedBy(const ZrDbPlotSettings& page);

// Settings and page setups go on to name the record that was called `before`.
void followNewName(const ZrDbSymbolTableRecord& record, const ZrString& before);
// New objects go on to get the plot style that had that key.
void followNewKey(const ZrDbDictionary& dictionary, const ZrString& before, const ZrString& now);

} // namespace zr
