// Loaded parts of the program by handle; runtime/modules.h does the work. The modules of other systems, as
// "kernel32", are never there.
#pragma once

#include "winemu/types.h"

HMODULE GetModuleHandle(const wchar_t* name); // null or "": the program
void* GetProcAddress(HMODULE module, const char* name);
HMODULE LoadLibrary(const wchar_t* name);
HMODULE LoadLibraryEx(const wchar_t* name, HANDLE file, DWORD flags);
BOOL FreeLibrary(HMODULE module);

// The length without its end, or the size needed; 0 when it is nowhere.
DWORD GetModuleFileName(HMODULE module, wchar_t* path, DWORD size);
