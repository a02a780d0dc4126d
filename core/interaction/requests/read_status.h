// How one read of input ended. Values of 1 and more are the number of the keyword that was typed.
#pragma once

namespace UDStatus
{
inline constexpr short Value = 0;
inline constexpr short Null = -1; // Enter
inline constexpr short CommonKeyword = -2;
inline constexpr short Text = -3;
inline constexpr short Cancelled = -4;
inline constexpr short Invalid = -5;   // the user was told; ask again
inline constexpr short OneFactor = -7; // for both directions
inline constexpr short Entity = -8;
inline constexpr short SelectionSet = -9;
inline constexpr short Pause = -12;
inline constexpr short NoDocument = -15;
inline constexpr short DeviceEvent = -17;
inline constexpr short DynamicDimension = -19;
} // namespace UDStatus
