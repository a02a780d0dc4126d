// What modules ask about the running command and its object snaps.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

int zredGetCmdFlags(const wchar_t* name); // CommandFlag; null: of the running command. 0: there is none
