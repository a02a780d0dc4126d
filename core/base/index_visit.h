// What a viewport or a selection shape tells the spatial index about the entities that it wants to see.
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

    double xMin = 0; // the window in display coordinates, for the extended test
    double xMax = 0;
    double yMin = 0;
    double yMax = 0;
    std::uint32_t corners = 0; // 0: no extended test, the box is exact
};

// Each class byte names the kinds that are accepted; 3 is both.
struct index_visit {
    index_visit* next = nullptr;
    eregion region;
    std::uint8_t generated = 3; // 1 generated entities only
    std::uint8_t space = 3;     // 1 model, 2 paper
    std::uint8_t layers = 3;    // 1 not frozen, 2 frozen
    std::uint8_t marked = 3;    // 1 unmarked only
    void* setAsideAt = nullptr; // node of the index
    void* owner = nullptr;      // viewport or selection shape
    std::uint16_t sortByte = 0;
    std::uint8_t sortMask = 0;
};
