// Where transients lie in the picture, and what that means for them.
#pragma once

#include "gi/ZrGiTransientManager.h"
#include "graphics/words.h"

// kNoMode: no flat picture shows it.
DrawingMode mapTransientDMtoVrelDM(ZrGiTransientDrawingMode mode, int order);
bool MapVrelModeToZrGiDrawingMode(DrawingMode shown, ZrGiTransientDrawingMode& mode, int& order); // back

// Whether transients of that place lie above each other by their order; else by their age.
bool needSubDrawingOrder(ZrGiTransientDrawingMode mode, int order);

// The manager owns what is shown there.
bool isAnonymousSubDrawingMode(ZrGiTransientDrawingMode mode, int order);

// Nobody can pick what is shown there.
bool IsSkipSelectionDrawingMode(ZrGiTransientDrawingMode mode, int order);

// Who erases one transient of that place wants all of them gone, with the strokes that belong to none.
bool isErasedAsWhole(DrawingMode shown);
