// Values as SETVAR shows them.
#pragma once

#include "variables/AbstractSysVar.h"

// A turn, not a direction: to the right it is above 0 where the drawing counts clockwise.
double turnAsCounted(double turn);
// Others are the same whichever way the drawing counts.
bool isSlope(const AbstractSysVar& variable);

// In the drawing's units, or by its word.
ZrString edval(const AbstractSysVar& variable, const SysvarValue& value);
// Texts in quotation marks, for lists and prompts no longer than 60 characters.
ZrString quoted(const AbstractSysVar& variable, const SysvarValue& value);
ZrString quotedInShort(const AbstractSysVar& variable, SysvarValue value);
