// Other programs that use the editor while it waits for a command.
#pragma once

#include "base/forward.h"
#include "runtime/status.h"

// Off: what other programs send waits. The end of each command switches it on again.
bool zredEnableOleMessageFilter(bool enable); // the old value
bool zredIsOleMessageFilterEnabled();

// A menu macro, into any document.
Zorv::ErrorStatus zredSendMenuStringToExecute(ZrApDocument* document, const wchar_t* macro, bool echo);

// Types a text into the current document. `keepPicked`: what is picked now stays picked.
int do_cmd(const wchar_t* text, bool keepPicked, bool isMenuMacro, bool echo, bool atOnce);
