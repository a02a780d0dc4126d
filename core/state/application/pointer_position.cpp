#include "application/pointer_position.h"

#include "winemu/messages.h"

ZrPoint<int> zredGetCurrentCursorPos()
{
    POINT place{};
    return GetCursorPos(&place) ? ZrPoint<int>{static_cast<int>(place.x), static_cast<int>(place.y)}
                                : ZrPoint<int>{0, 0};
}
