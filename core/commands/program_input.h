// Other programs that use the editor while it waits for a command.
#pragma once

#include "runtime/status.h"

// Holds the editor still as if a command ran. Locks nest; the outermost one gives back what it found.
bool zredSetOLELock(int handle, int flags); // CommandFlag
bool zredClearOLELock(int handle);

bool zredPostCommand(const wchar_t* text);

// Types a text into the current document. `keepPicked`: what is picked now stays picked.
int do_cmd(const wchar_t* text, bool keepPicked, bool isMenuMacro, bool echo, bool atOnce);
