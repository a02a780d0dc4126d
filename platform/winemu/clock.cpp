/*
 * Gives tick counts from the platform layer and a fixed double-click time of 500 milliseconds.
 */
#include "pal/clock.h"
#include "winemu/messages.h"

DWORD GetTickCount()
{
    return Quenlark::Zorvexa::PAL::TickCount::getTickCount();
}

UINT GetDoubleClickTime()
{
    return 500;
}
