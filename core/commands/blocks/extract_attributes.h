// Texts of references as a table, for programs that count and order things.
#pragma once

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

// Those of objects that the user selects, as groups of the exchange format.
void attextCommand(const ZrString& path);

// With the dialog of a module, which says what is written and where; else as -ATTEXT asks for it.
void DialogAttributeExtract();

// The symbol has been placed larger than it was drawn, or turned: labels within it, which all such symbols
// share, go on to tell the size and the angle in the block.
void tellIfLabelsStay(ZrDbObjectId symbol);
