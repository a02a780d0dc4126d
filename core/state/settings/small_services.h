// Beep and settings, under the names by which old code calls them.
#pragma once

#include "base/forward.h"

void errbeep(); // unless the user has switched it off

void sysinit();

// Settings by their old names. Texts are good until the next call.
const wchar_t* agetenv(const wchar_t* name); // null: nobody knows it
// As the drawing measures: with "ISO" before the name in millimetres, else with "ANSI".
const wchar_t* mgetenv(const wchar_t* name);
int asetenv(const wchar_t* name, const wchar_t* value); // 0, or -1
