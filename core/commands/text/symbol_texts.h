// What notes, and cells of tables, say in the symbols that they show.
#pragma once

#include <functional>

#include "runtime/forward.h"
#include "runtime/ZrDbObjectId.h"
#include "runtime/ZrString.h"

struct IPESettings;

// One text after the other, until the user has had enough. `begin` hears which one comes next.
void changeTextsOf(const ZrDbBlockReference& symbol, IPESettings settings,
                   const std::function<void(ZrDbObjectId definition)>& begin,
                   const std::function<void(ZrDbObjectId definition, const ZrString& text)>& write);
ZrString withoutFields(const ZrString& typed); // texts in cells can't follow anything: the user hears of it
