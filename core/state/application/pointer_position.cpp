#include "application/pointer_position.h"

#include "winemu/messages.h"

ZrPoint<int> zredGetCurrentCursorPos()
{
    POINT place{};
    return GetCursorPos(&place) ? ZrPoint<int>{static_cast<int>(place.x), static_cast<int>(place.y)}
                                : ZrPoint<int>{0, 0};
}

ZrPoint<int> convertPointBetweenWindows(Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle from,
                                        Quenlark::Zorvexa::PAL::WindowingSystem::WindowHandle to,
                                        ZrPoint<int> point)
{
    if (!from.rawNativePtr() || !to.rawNativePtr())
        return point;
    POINT place{point.x, point.y};
    if (ClientToScreen(static_cast<HWND>(from.rawNativePtr()), &place))
        ScreenToClient(static_cast<HWND>(to.rawNativePtr()), &place);
    return {static_cast<int>(place.x), static_cast<int>(place.y)};
}
