// Blocks that are handed around by their handle: between the clipboard, drops and whoever reads them.
#pragma once

#include "winemu/types.h"

#include <cstddef>

inline constexpr UINT GMEM_MOVEABLE = 2;
inline constexpr UINT GMEM_ZEROINIT = 64;

HGLOBAL GlobalAlloc(UINT flags, std::size_t size);
void* GlobalLock(HGLOBAL block);
BOOL GlobalUnlock(HGLOBAL block);
HGLOBAL GlobalFree(HGLOBAL block); // null: it is gone
std::size_t GlobalSize(HGLOBAL block);
