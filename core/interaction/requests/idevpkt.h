// One event of a device, as the throat hands it to the pointer and keyboard layer.
#pragma once

// What the caller accepts.
namespace DeviceRequest
{
inline constexpr unsigned short Tablet = 0x1;
inline constexpr unsigned short Pointer = 0x2;
inline constexpr unsigned short Keys = 0x4;
inline constexpr unsigned short DontWait = 0x8; // set by the throat when it reports a modeless signal
inline constexpr unsigned short Releases = 0x20;
} // namespace DeviceRequest

namespace DeviceKind
{
inline constexpr unsigned short None = 0;
inline constexpr unsigned short Tablet = 1;
inline constexpr unsigned short Pointer = 2;
inline constexpr unsigned short Key = 4;
inline constexpr unsigned short Request = 0x100; // a program's request waits
inline constexpr unsigned short Modeless = 0x200;
} // namespace DeviceKind

namespace PointerEvent
{
inline constexpr unsigned short None = 0;
inline constexpr unsigned short Move = 2;
inline constexpr unsigned short Pick = 3;
inline constexpr unsigned short Button = 4; // idevpkt::x says which
inline constexpr unsigned short ButtonRelease = 5;
inline constexpr unsigned short Left = 6; // the pointer left the view
inline constexpr unsigned short PickRelease = 7;
inline constexpr unsigned short ContextMenu = 8;
inline constexpr unsigned short Character = 11;
} // namespace PointerEvent

namespace PointerModifier
{
inline constexpr unsigned Shift = 0x1;
inline constexpr unsigned Control = 0x2;
inline constexpr unsigned Third = 0x100;
} // namespace PointerModifier

// Keys that mean more than their character.
namespace DeviceKey
{
inline constexpr unsigned Cancel = 3;
inline constexpr unsigned ReplaceInput = 12;
inline constexpr unsigned Escape = 27;
inline constexpr unsigned DocumentSwitch = 28; // unwind: the user activated another drawing
inline constexpr unsigned Special = 999;       // the virtual key stands in the throat's ring
} // namespace DeviceKey

struct idevpkt {
    unsigned short flags = 0;
    unsigned short kind = DeviceKind::None;
    unsigned key = 0;
    int x = 0; // pixels, or the button
    int y = 0; // pixels from the lower edge of the view
    unsigned short code = PointerEvent::None;
    unsigned short menuMark = 0; // 0xFFFF: a context menu without a value
    unsigned modifiers = 0;
    unsigned short keyFlags = 0;
};
