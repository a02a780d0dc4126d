/*
 * Turns a cursor's number into its handle without loading anything.
 */
#include "winemu/bitmaps.h"

HCURSOR LoadCursor(HINSTANCE, unsigned number)
{
    return reinterpret_cast<HCURSOR>(static_cast<std::uintptr_t>(number));
}
