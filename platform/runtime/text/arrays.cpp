/*
 * Holds two helpers that don't depend on an element type: one stops at a bad index, the other
 * resizes raw storage.
 */
#include "runtime/ZrArray.h"

#include "runtime/abort.h"
#include "runtime/ZrString.h"

#include <cstdlib>

namespace zr
{

void badIndex(int index, int length)
{
    zrrx_abort(ZrString::format(L"Index %d in an array of %d", index, length));
}

void* reallocateBytes(void* bytes, std::size_t size)
{
    // Handled apart, because realloc with size zero differs between C libraries.
    if (size == 0) {
        if (bytes)
            std::free(bytes);
        return nullptr;
    }
    for (;;) { // as operator new does it
        if (void* const moved = bytes ? std::realloc(bytes, size) : std::malloc(size))
            return moved;
        const std::new_handler makeRoom = std::get_new_handler();
        if (!makeRoom)
            throw std::bad_alloc();
        // The handler may free memory, so try again; it can also throw.
        makeRoom();
    }
}

} // namespace zr
