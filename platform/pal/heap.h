// Blocks that one library allocates and another frees.
#pragma once

#include <cstdlib>

inline void* zrHeapAlloc(std::size_t size)
{
    return std::malloc(size);
}
inline void zrHeapFree(void* block)
{
    std::free(block);
}
