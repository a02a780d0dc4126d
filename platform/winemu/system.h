// What is left of the Windows calls: answers about a system that is another here.
#pragma once

#include "winemu/types.h"

int GetLocaleInfo(DWORD locale, DWORD what, wchar_t* text, int size); // 12: what parts the items of a list

bool OpenFile(const wchar_t* path);

bool CocoaLockFile(const wchar_t* path, int lock); // takes or gives the right to write
