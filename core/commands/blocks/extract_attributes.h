// Texts of references as a table, for programs that count and order things.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

// Those of objects that the user selects, as groups of the exchange format.
void attextCommand(const ZrString& path);

// With the dialog of a module, which says what is written and where; else as -ATTEXT asks for it.
void DialogAttributeExtract();
