#pragma once

// All of the model has been scaled into the drawing's unit. What is drawn next has its sizes from variables
// and styles, which sheets may need as they are: it tells which of them still suit the unit before.
void tellSizesOfOldUnit(int unitBefore);
