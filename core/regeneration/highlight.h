// Shows entities as selected.
#pragma once

#include "base/forward.h"

extern short gHighlightMode; // 0: nothing is highlighted for now

// `quick`: of many entities in a row.
void rementhilit(ZrDbStub* entity, bool quick);
void mentdehilit(ZrDbStub* entity);

// A part, or an entity inside others. The path leads there from the outermost object.
void highlightPath(const ZrDbFullSubentPath& path, bool highlighted);
