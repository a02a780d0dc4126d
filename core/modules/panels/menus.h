// Menus that modules load, and what the dialog of preferences tells.
#pragma once

#include "base/forward.h"
#include "runtime/ZrString.h"

bool zredLoadPartialMenu(const wchar_t* name);   // always true; a file that isn't found sets ERRNO
bool zredUnloadPartialMenu(const wchar_t* name); // true: it was loaded
int zredReloadMenus(bool unused);

// Around the time in which the user looks at the preferences: another profile has menus of its own.
void OnStartPreferences();
void OnExitPreferences();

// Expressions in menus: "$(getvar,CLAYER)". 0: there was nothing wrong.
int zredEvaluateDiesel(const wchar_t* text, wchar_t* result, unsigned long size);
