// Texts of references as a table, for programs that count and order things.
#pragma once

#include "database/ZrDbObject.h"
#include "geometry/matrices.h"
#include "runtime/ZrString.h"

// Those of objects that the user selects, as groups of the exchange format.
void attextCommand(const ZrString& path);

// With the dialog of a module, which says what is written and where; else as -ATTEXT asks for it.
void DialogAttributeExtract();

// Symbols have been scaled or placed larger than they were drawn, or their copies where the matrix takes
// them: labels within them, which all such symbols share, go on to tell the size in the block.
void tellIfLabelsStay(const ZrDbObjectIdArray& symbols, const ZrGeMatrix3d& toCopies = {});
