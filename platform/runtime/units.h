#pragma once

namespace zr
{
inline constexpr double inch = 25.4; // millimetres

// By the numbers of INSUNITS: from millimetres to kilometres, and from angstroms to gigametres.
constexpr bool isMetricUnit(int unit)
{
    return (unit >= 4 && unit <= 7) || (unit >= 11 && unit <= 17);
}
} // namespace zr
