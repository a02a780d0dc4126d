// The visual style of the current viewport.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrGiVisualStyle;

// The view before goes into the history. False: it can't be shown, and the user has read why.
bool showVisualStyle(ZrDbObjectId style);
ZrGiVisualStyle shownLook(); // the usual one where nothing is shown
// Nameless, and no other view of the drawing has it: copies of viewports and new sheets begin with the same
// one.
bool isStyleOfCurrentView(ZrDbObjectId style);
// Named styles and those of other views keep their look: the viewport gets a style of its own.
bool changeShownLook(const ZrGiVisualStyle& look);
