// Objects that light up below the pointer.
#pragma once

#include "base/forward.h"
#include "hovering/ZrRolloverEntityChain.h"
#include "regeneration/highlight.h"

// About the current document.
bool zredRolloverGetExplicitSubentSelection();
void zredRolloverSetExplicitSubentSelection(bool on);
bool zredIsHighlightedForRollover(const ZrDbFullSubentPath& path);
bool zredIsRollovering();
void zredSetIsRollovering(int on);
void zredEnableRollover(bool on);
