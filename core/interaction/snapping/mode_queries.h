// What hosts ask about the way users draft: each answers for the current drawing, 0 or 1, and 0 where there
// is none.
#pragma once

#include "base/forward.h"

int InTileMode();
int InPaperSpaceWindow();

// What the current viewport shows, in display units. Only while there is one.
double getScreenYExtentSize();
ZrViewport* getNextVisibleViewport(); // null: no other

// As the user switches them, with a line that says so; without any chosen mode the choice opens instead.
void toggleOsnapMode();
void toggle3DOsnapMode();
