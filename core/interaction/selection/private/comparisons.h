// How values of a filter are compared with those of an object.
#pragma once

namespace Comparison
{
inline constexpr int Any = 0;
inline constexpr int Equal = 1;
inline constexpr int NotEqual = 2;
inline constexpr int Less = 3;
inline constexpr int LessOrEqual = 4;
inline constexpr int Greater = 5;
inline constexpr int GreaterOrEqual = 6;
inline constexpr int SharesBits = 7;
inline constexpr int HasAllBits = 8;
} // namespace Comparison

constexpr bool isDirection(int code)
{
    return code >= 210 && code <= 219;
}
