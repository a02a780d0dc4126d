// The window message as it lies in the queue, and the numbers and keys that more than one reader knows.
#pragma once

#include <cstdint>

#include "runtime/ZrPoint.h"

struct tagPOINT {
    std::int32_t x = 0;
    std::int32_t y = 0;

    bool operator==(const tagPOINT&) const = default;
};

// Half open: right and bottom lie outside.
struct tagRECT {
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = 0;
    std::int32_t bottom = 0;

    bool operator==(const tagRECT&) const = default;
};

struct tagMSG {
    void* hwnd = nullptr;
    std::uint32_t message = 0;
    unsigned long long wParam = 0;
    long long lParam = 0;
    std::uint32_t time = 0; // milliseconds of the seat's clock
    tagPOINT pt;            // the pointer on the screen when the message was posted
};
using MSG = tagMSG;

namespace zr
{
namespace WindowMessage
{
inline constexpr std::uint32_t None = 0; // says nothing
inline constexpr std::uint32_t Move = 3;
inline constexpr std::uint32_t Size = 5;
inline constexpr std::uint32_t Activate = 6;
inline constexpr std::uint32_t GotFocus = 7;
inline constexpr std::uint32_t LostFocus = 8;
inline constexpr std::uint32_t SetText = 12;
inline constexpr std::uint32_t Paint = 15;
inline constexpr std::uint32_t Close = 16;
inline constexpr std::uint32_t CancelMode = 31; // whoever has the pointer lets go of it
inline constexpr std::uint32_t Cursor = 32;
inline constexpr std::uint32_t Help = 83;
inline constexpr std::uint32_t ContextMenu = 123;
inline constexpr std::uint32_t DisplayChanged = 126;
inline constexpr std::uint32_t KeyDown = 256;
inline constexpr std::uint32_t KeyUp = 257;
inline constexpr std::uint32_t Character = 258;
inline constexpr std::uint32_t SystemKeyDown = 260;
inline constexpr std::uint32_t SystemKeyUp = 261;
inline constexpr std::uint32_t SystemCharacter = 262;
inline constexpr std::uint32_t LastKey = 265;
inline constexpr std::uint32_t Command = 273;
inline constexpr std::uint32_t Timer = 275;
inline constexpr std::uint32_t HorizontalScroll = 276;
inline constexpr std::uint32_t VerticalScroll = 277;
inline constexpr std::uint32_t MouseMove = 512;
inline constexpr std::uint32_t LeftDown = 513;
inline constexpr std::uint32_t LeftUp = 514;
inline constexpr std::uint32_t LeftDouble = 515;
inline constexpr std::uint32_t RightDown = 516;
inline constexpr std::uint32_t RightUp = 517;
inline constexpr std::uint32_t RightDouble = 518;
inline constexpr std::uint32_t MiddleDown = 519;
inline constexpr std::uint32_t MiddleUp = 520;
inline constexpr std::uint32_t MiddleDouble = 521;
inline constexpr std::uint32_t Wheel = 522;
inline constexpr std::uint32_t MouseLeave = 675;

constexpr bool isOfMouse(std::uint32_t message) // moves, buttons and the wheel
{
    return message >= MouseMove && message <= Wheel;
}
} // namespace WindowMessage

// Virtual keys; letters and digits are their capital's code.
namespace Key
{
inline constexpr int LeftButton = 1;
inline constexpr int RightButton = 2;
inline constexpr int MiddleButton = 4;
inline constexpr int Backspace = 8;
inline constexpr int Tab = 9;
inline constexpr int Enter = 13;
inline constexpr int Shift = 16;
inline constexpr int Control = 17;
inline constexpr int Alt = 18;
inline constexpr int CapsLock = 20;
inline constexpr int Escape = 27;
inline constexpr int Space = 32;
inline constexpr int PageUp = 33;
inline constexpr int PageDown = 34;
inline constexpr int End = 35;
inline constexpr int Home = 36;
inline constexpr int Left = 37;
inline constexpr int Up = 38;
inline constexpr int Right = 39;
inline constexpr int Down = 40;
inline constexpr int Insert = 45;
inline constexpr int Delete = 46;
inline constexpr int F1 = 112;
inline constexpr int LeftControl = 162;
inline constexpr int RightControl = 163;
inline constexpr int Command = 230;
inline constexpr int RightCommand = 231;
} // namespace Key

// What a mouse message says in wParam about buttons and keys that are down.
namespace KeyFlag
{
inline constexpr unsigned Left = 1;
inline constexpr unsigned Right = 2;
inline constexpr unsigned Shift = 4;
inline constexpr unsigned Control = 8;
inline constexpr unsigned Middle = 16;
} // namespace KeyFlag

// Where the pointer was at a mouse message: its lParam in pixels of the window, y down.
inline ZrPoint<int> pointerAt(long long lParam)
{
    return {static_cast<short>(lParam & 0xFFFF), static_cast<short>(lParam >> 16 & 0xFFFF)};
}
} // namespace zr
