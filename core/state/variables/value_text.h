// Values as SETVAR shows them.
#pragma once

#include "variables/AbstractSysVar.h"

// In the drawing's units, or by its word.
ZrString edval(const AbstractSysVar& variable, const SysvarValue& value);
// Texts in quotation marks, for lists and prompts no longer than 60 characters.
ZrString quoted(const AbstractSysVar& variable, const SysvarValue& value);
ZrString quotedInShort(const AbstractSysVar& variable, SysvarValue value);
