#include "winemu/memory.h"

#include <cstdlib>
#include <cstring>

namespace
{
// Stands before the bytes. A block never moves, so its handle is its address.
struct alignas(std::max_align_t) Header {
    std::size_t size;
};

Header* headerOf(HGLOBAL block)
{
    return static_cast<Header*>(block) - 1;
}
} // namespace

HGLOBAL GlobalAlloc(UINT flags, std::size_t size)
{
    auto* header = static_cast<Header*>(std::malloc(sizeof(Header) + size));
    if (!header)
        return nullptr;
    header->size = size;
    if (flags & GMEM_ZEROINIT)
        std::memset(header + 1, 0, size);
    return header + 1;
}

void* GlobalLock(HGLOBAL block)
{
    return block;
}

BOOL GlobalUnlock(HGLOBAL)
{
    return FALSE; // no lock is left
}

HGLOBAL GlobalFree(HGLOBAL block)
{
    if (block)
        std::free(headerOf(block));
    return nullptr;
}

std::size_t GlobalSize(HGLOBAL block)
{
    return block ? headerOf(block)->size : 0;
}
