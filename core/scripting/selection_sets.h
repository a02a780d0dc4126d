// Selection sets under a name, as programs hold them, and the filter of one selection.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

void psterm();

// What the user typed at a selection prompt, to the program that made the request. 0: it gave a set.
int ssgetback(SSet& out, int kind, const wchar_t* text); // -1: nobody takes it
