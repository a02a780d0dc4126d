// What somebody wants to see of the spatial index.
#pragma once

#include <cstdint>

// In the integer space of the index. Usually all of it, so that nothing is rejected.
struct eregion {
    std::uint32_t minimum[3] = {0, 0, 0};
    std::uint32_t maximum[3] = {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};

    void reject() // everything whose place is known
    {
        for (int axis = 0; axis < 3; ++axis)
            minimum[axis] = maximum[axis] = 0xFFFFFFFD;
    }
};
