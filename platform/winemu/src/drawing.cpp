/*
 * Multiplies in 64 bits before it divides, so that the product of two ints can't overflow.
 */
#include "winemu/drawing.h"

#include <cstdlib>
#include <limits>

int MulDiv(int number, int numerator, int denominator)
{
    if (!denominator)
        return -1;
    const long long product = static_cast<long long>(number) * numerator;
    const long long half = std::llabs(denominator) / 2;
    const bool isNegative = (product < 0) != (denominator < 0);
    // Half is added to the size without its sign, so halves round away from zero: 7 * 1 / 2 gives
    // 4, and -7 gives -4.
    const long long size = (std::llabs(product) + half) / std::llabs(denominator);
    return size > std::numeric_limits<int>::max() ? -1 : static_cast<int>(isNegative ? -size : size);
}
