// What formulas in tables stand on.
#pragma once

#include "database/ZrDbTable.h"
#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

// Adds the cells that a formula reads, such as "=SUM(A1:B3)*C4", each once. False: it reads none, or there is
// no such table.
bool getCellReferences(const wchar_t* formula, ZrDbObjectId table, ZrArray<ZrCell>& cells);
