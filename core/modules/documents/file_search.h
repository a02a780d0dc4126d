// Support files and modules by their names, and the files of a folder one by one.
#pragma once

#include "runtime/ZrString.h"
#include "winemu/modules.h"

// Along the search path; with `alsoBySystem` also a whole path, or a name along PATH. False: the path is
// empty.
bool win_fsearch(const wchar_t* name, ZrString& path, bool alsoBySystem);

// Null: not found, or not allowed; with `isTold` the user hears it.
HMODULE load_dll(const wchar_t* name, bool isTold);
int free_dll(HMODULE module); // 0

// One listing at a time. The last part of the path may hold * and ?.
bool fsrcinit(const wchar_t* path); // false: the folder is empty, or none
wchar_t* fsrcnext();                // the caller's; null: no more
int fsrcend();                      // 0
