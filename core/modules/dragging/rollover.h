// Objects that light up below the pointer.
#pragma once

#include "base/forward.h"
#include "regeneration/highlight.h"
#include "selected/ZrRolloverEntityChain.h"

// About the current document.
bool zredRolloverGetExplicitSubentSelection();
void zredRolloverSetExplicitSubentSelection(bool on);
bool zredIsHighlightedForRollover(const ZrDbFullSubentPath& path);
bool zredIsRollovering();
void zredSetIsRollovering(int on);
void zredEnableRollover(bool on);

// ZrRolloverBlocker for callers that can't hold one. The number is to be released; 0 does nothing.
unsigned long zrediGetRolloverBlocker();
void zrediReleaseRolloverBlocker(unsigned long handle);

// SELECTIONPREVIEW for this run; the stored one stays.
bool zrediOverrideSelectionPreview(short mode, short* previous);
