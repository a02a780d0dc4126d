// Cells of a table that is picked, while no command runs: a click takes one, a drag or Shift several. ERASE
// and Delete empty them, arrows go to their neighbours.
#pragma once

#include <optional>

#include "database/ZrDbTable.h"

struct SelectedCells {
    ZrDbObjectId table;
    ZrCellRange range;
};
std::optional<SelectedCells> selectedCells();
bool emptySelectedCells(); // false: none are

void startPickingCells(); // in all documents from now on
void stopPickingCells();
