#include <utility>

#include "dragging/private/InputWatch.h"
#include "pal/clock.h"
#include "pal/Operation.h"

namespace
{
InputWatch* current = nullptr;
}

InputWatch::InputWatch() : m_head(std::exchange(vheadp, drag_vheader)), m_outer(std::exchange(current, this))
{
}

InputWatch::~InputWatch()
{
    vheadp = m_head;
    current = m_outer;
}

void InputWatch::drag_vheader(VHEADTAIL_VALUES kind, int layer, int colour, long long id)
{
    look();
    current->m_head(kind, layer, colour, id);
}

void InputWatch::look()
{
    constexpr unsigned milliseconds = 25;
    constexpr unsigned keyDown = 0x100, mouseMove = 0x200, leftButtonDown = 0x201;
    static std::uint64_t next = 0;
    const std::uint64_t now = zr::clockNow();
    if (now < next)
        return;
    next = now + milliseconds;
    for (const unsigned message : {keyDown, mouseMove, leftButtonDown})
        if (Quenlark::Zorvexa::PAL::MessageUtilities::hasPendingMessage(message))
            rgbrk = 1;
}
