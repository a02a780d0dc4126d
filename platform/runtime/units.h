#pragma once

namespace zr
{
inline constexpr double inch = 25.4; // millimetres
} // namespace zr
