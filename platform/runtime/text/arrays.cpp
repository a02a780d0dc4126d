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
    if (size == 0) {
        std::free(bytes);
        return nullptr;
    }
    void* moved = std::realloc(bytes, size);
    if (!moved)
        throw std::bad_alloc();
    return moved;
}

} // namespace zr
