// What is left of the Windows calls: waits, errors, and answers about a system that is another here.
#pragma once

#include "runtime/ZrString.h"
#include "runtime/ZrStringArray.h"
#include "winemu/types.h"

// Handles of pal/Thread.h's events.
inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_TIMEOUT = 0x102;
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);
DWORD WaitForSingleObject(HANDLE event, DWORD milliseconds);
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* events, BOOL all, DWORD milliseconds);

UINT SetErrorMode(UINT mode); // the one before
UINT GetErrorMode();
DWORD GetLastError(); // of the system's last call in this thread

BOOL SetEnvironmentVariable(const wchar_t* name, const wchar_t* text); // null removes it
int GetLocaleInfo(DWORD locale, DWORD what, wchar_t* text, int size);  // 12: what parts the items of a list
const wchar_t* _wsetlocale(int category, const wchar_t* locale);       // numbers keep their full stop
int MultiByteToWideChar(UINT codePage, DWORD flags, const char* bytes, int count, wchar_t* text, int size);
BOOL IsDBCSLeadByte(BYTE byte); // never: the system writes UTF-8

bool OpenURL(const wchar_t* address);
bool OpenFile(const wchar_t* path);

inline std::size_t VirtualQuery(const void*, void*, std::size_t)
{
    return 0;
}
inline bool IsSandboxed()
{
    return false;
}

// Lists of small pictures don't exist.
struct _IMAGELIST;
inline HICON ImageList_GetIcon(_IMAGELIST*, int, UINT)
{
    return nullptr;
}
inline BOOL ImageList_GetIconSize(_IMAGELIST*, int*, int*)
{
    return FALSE;
}

// --- Around a crash; pal/crash.h does what has to be done.
inline void MarkCrash() {}
inline void ZRZombieSetCallback(void (*)(const wchar_t*)) {}
inline void QvdExtraFileAddFile(const wchar_t*) {}
inline void OnRegistryTerminate() {}
struct ZrUserFilePacker {
    ZrString pack() const { return {}; }
};
ZrStringArray getHKLMBaseProductGlobalRootKeys();
bool CocoaLockFile(const wchar_t* path, int lock); // takes or gives the right to write
