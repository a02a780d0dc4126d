// Which commands run, and what runs next.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

void get_cur_cmds(ZrString& names); // all, the outermost first
void getCurrentCommandFor(ZrApDocImpDocument* document, ZrString& name);
const wchar_t* zredGetCurrentCmdStr();
void zredCommandCancelled();

// A command of a module that runs at the next prompt.
void wizardCtl(const ZrString& module, const ZrString& command);
bool HasWizardAction();
