#pragma once

// All of the model has been scaled into the drawing's unit. What is drawn next has its sizes from variables
// and styles, which sheets may need as they are: it tells which of them still suit the unit before.
void tellSizesOfOldUnit(int unitBefore);

// Others scale first, and set the unit then. All objects have to be noted as having the numbers of the unit
// before.
void noteScaledModel(double factor);
void unitFollowsScale(int unitBefore, double factor);
