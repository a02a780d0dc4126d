// The small words of the Windows calls. Numbers have the same width everywhere; handles are pointers.
#pragma once

#include "pal/messages.h"

#include <cstdint>

using BOOL = std::int32_t;
using BYTE = std::uint8_t;
using WORD = std::uint16_t;
using DWORD = std::uint32_t;
using UINT = std::uint32_t;
using LONG = std::int32_t;
using ULONG = std::uint32_t;
using HRESULT = std::int32_t;
using WPARAM = unsigned long long;
using LPARAM = long long;
using LRESULT = long long;
using UINT_PTR = unsigned long;
using ULONG_PTR = unsigned long;
using HANDLE = void*;
using HWND = void*;
using HMODULE = void*;
using HINSTANCE = void*;
using HGLOBAL = void*;
using HCURSOR = void*;
using HICON = void*;
using HMENU = void*;
using HKL = void*;
using HDROP = void*;
// Only declared, which makes HDC a pointer type of its own: a void* handle such as HWND can't be
// passed for it without a cast.
struct HDC__;
using HDC = HDC__*;

using POINT = tagPOINT;
using RECT = tagRECT;
struct tagSIZE {
    LONG cx = 0;
    LONG cy = 0;
};
using SIZE = tagSIZE;

// A BOOL is a 32-bit integer, so a result of 2 counts as true in a condition and still differs
// from TRUE.
inline constexpr BOOL TRUE = 1;
inline constexpr BOOL FALSE = 0;
inline constexpr DWORD INFINITE = 0xFFFFFFFF;
