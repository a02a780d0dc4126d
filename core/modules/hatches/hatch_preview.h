// For panels of modules that make hatches: what the user has chosen to be hatched.
#pragma once

#include "database/ZrDbObject.h"

class ZrApDocument;

// While objects are selected in the document, the hatch fills what they bound. False: there is no such hatch.
bool zredPreviewHachSelectionStart(ZrApDocument* document, ZrDbObjectId hatch);
bool zredPreviewHachSelectionStop(ZrApDocument* document);                          // false: it hadn't begun
const ZrDbObjectIdArray* zredPreviewHachSelectionSet(const ZrApDocument* document); // null: it hasn't begun

// The running command has something to hatch, or the selection above has.
bool zredHatchLoopsHaveBeenSelected();
bool zredHatchBoundariesSetHaveBeenSelected(); // some objects alone may bound areas
