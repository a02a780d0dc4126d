// Who changes a table hears which cells its sums leave out, or add up as something else: the result shows
// nothing of it.
#pragma once

class ZrDbObjectId;

void tellDoubtsOfSums(ZrDbObjectId table); // each once, and again when it comes back
