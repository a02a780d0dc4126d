// Small pictures that stand beside the pointer: cursor_badges.inc has them.
#pragma once

class ZrGiImageBGRA32;

enum class CursorBadge : int {
#define ZR_CURSOR_BADGE(name, number, pixels) name = number,
#include "cursor/cursor_badges.inc"
#undef ZR_CURSOR_BADGE
};

namespace ZrSymbolLibrary
{
// As large as the screen wants it; it lives as long as the program. Null: no picture has that number.
const ZrGiImageBGRA32* cursorBadge(CursorBadge badge);
} // namespace ZrSymbolLibrary
