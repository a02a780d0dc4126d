// What somebody wants to see of the spatial index.
#pragma once

#include <array>
#include <cstdint>

// In the integer space of the index. Usually all of it, so that nothing is rejected.
struct eregion {
    std::uint32_t minimum[3] = {0, 0, 0};
    std::uint32_t maximum[3] = {0xFFFFFFFF, 0xFFFFFFFF, 0xFFFFFFFF};

    // Lines of sight that run aslant pass through all of such a box. The sides of the window then say what of
    // it is seen: places for which `from` and their part of `along` come to less than nothing lie beside it.
    struct Side {
        double along[3], from;
    };
    std::array<Side, 4> sides;
    int sideCount = 0;

    bool mayShow(const std::uint32_t (&low)[3], const std::uint32_t (&high)[3]) const
    {
        for (int axis = 0; axis < 3; ++axis)
            if (maximum[axis] < low[axis] || minimum[axis] > high[axis])
                return false;
        for (int i = 0; i < sideCount; ++i)
            if (isBeside(sides[static_cast<std::size_t>(i)], low, high))
                return false;
        return true;
    }

    bool holds(const std::uint32_t (&low)[3], const std::uint32_t (&high)[3]) const // seen from above
    {
        for (int axis = 0; axis < 3; ++axis)
            if (low[axis] < minimum[axis] || high[axis] > maximum[axis])
                return false;
        return sideCount == 0;
    }

    void reject() // everything whose place is known
    {
        for (int axis = 0; axis < 3; ++axis)
            minimum[axis] = maximum[axis] = 0xFFFFFFFD;
    }

private:
    static bool isBeside(const Side& side, const std::uint32_t (&low)[3], const std::uint32_t (&high)[3])
    {
        double nearest = side.from;
        for (int axis = 0; axis < 3; ++axis) { // numbers are rounded down
            const double along = side.along[axis];
            nearest += along > 0 ? along * (high[axis] + 2.) : along * (low[axis] - 1.);
        }
        return nearest < 0;
    }
};
