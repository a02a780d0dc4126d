// Menu macros: "^C^CLINE 0,0 \;" to and from the characters that stand for the keys.
#pragma once

#include "runtime/ZrString.h"

namespace MenuStringUtils
{
ZrString convertToMenuExecString(const ZrString& macro);
ZrString convertFromMenuExecString(const ZrString& characters);

// For labels: takes the mark of the underlined letter away, or that of an expression.
ZrString stripMnemonic(const ZrString& label);
ZrString stripDiesel(const ZrString& label);
} // namespace MenuStringUtils
