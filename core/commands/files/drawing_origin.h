// Which program has saved a drawing.
#pragma once

#include "base/forward.h"

void noteWhoSavedDrawing(ZrDocGlobals& drawing, bool ownProduct);
void DisplayTrustedOrUntrustedDWGMessage(ZrDocGlobals& drawing); // once the user sees the drawing
