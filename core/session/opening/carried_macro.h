// What a menu has behind OPEN or NEW is meant for the drawing that comes, as the rest of a script is.
#pragma once

class CCmdThroat;
class ZrApDocImpDocument;

void holdMacroOf(CCmdThroat& throat);                     // until that drawing is there
void goOnWithMacroIn(const ZrApDocImpDocument* document); // null: none came, so it isn't done at all
