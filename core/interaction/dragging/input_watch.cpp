/*
 * Looks for a waiting key press, mouse move or left click and sets rgbrk to ask for a stop.
 */
#include "dragging/private/input_watch.h"

#include "base/old_globals.h"
#include "pal/clock.h"
#include "pal/Operation.h"

void stopForInput()
{
    constexpr unsigned milliseconds = 25;
    constexpr unsigned keyDown = 0x100, mouseMove = 0x200, leftButtonDown = 0x201;
    static std::uint64_t next = 0;
    const std::uint64_t now = zr::clockNow();
    if (now < next)
        return;
    // After a look at 1000 ms, a call at 1024 returns at once and one at 1025 looks again.
    next = now + milliseconds;
    for (const unsigned message : {keyDown, mouseMove, leftButtonDown})
        if (Quenlark::Zorvexa::PAL::MessageUtilities::hasPendingMessage(message))
            rgbrk = 1;
}
