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

// While it lives, what is highlighted counts as lit by the pointer.
class ForceRollovering
{
public:
    ForceRollovering() : m_before(zredIsRollovering()) { zredSetIsRollovering(true); }
    ~ForceRollovering() { zredSetIsRollovering(m_before); }
    ForceRollovering(const ForceRollovering&) = delete;
    ForceRollovering& operator=(const ForceRollovering&) = delete;

private:
    const bool m_before;
};

// ZrRolloverBlocker for callers that can't hold one. The number is to be released; 0 does nothing.
unsigned long zrediGetRolloverBlocker();
void zrediReleaseRolloverBlocker(unsigned long handle);

// SELECTIONPREVIEW for this run; the stored one stays.
bool zrediOverrideSelectionPreview(short mode, short* previous);

bool rolloverUsingGlowEffect();
