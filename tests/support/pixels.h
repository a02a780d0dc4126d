// Pictures compared.
#pragma once

#include "imaging/image.h"

#include <algorithm>

// Pixels that differ, in the rows from one up to before another.
inline int differentPixels(const Imvel::Image& a, const Imvel::Image& b, int from = 0, int to = 1 << 30)
{
    int count = 0;
    for (int y = from; y < std::min(to, a.height()); ++y)
        for (int x = 0; x < a.width(); ++x)
            count += a.row(y)[x] != b.row(y)[x];
    return count;
}
