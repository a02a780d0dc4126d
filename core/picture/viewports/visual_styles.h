// The visual style of the current viewport.
#pragma once

#include "runtime/ZrDbObjectId.h"

class ZrGiVisualStyle;

bool showVisualStyle(ZrDbObjectId style); // the view before goes into the history. False: it can't be shown
ZrGiVisualStyle shownLook();              // the usual one where nothing is shown
// Named styles keep their look: the viewport gets a style of its own.
bool changeShownLook(const ZrGiVisualStyle& look);
