// A drawing has millions of small objects of few sizes. The heap would spend up to as much again on each, so
// they have slabs of their own.
#include <new>
#include <utility>

#include "database/ZrDbImpObject.h"

namespace
{
#ifdef __SANITIZE_ADDRESS__
constexpr std::size_t largest = 0; // each has to be watched alone
#else
constexpr std::size_t largest = 256;
#endif
constexpr std::size_t step = sizeof(void*);
constexpr std::size_t slabSize = 64 * 1024;

struct FreePlace {
    FreePlace* next;
};
thread_local FreePlace* freePlaces[largest / step + 1]; // by size

void* take(std::size_t size)
{
    if (size > largest)
        return ::operator new(size);
    FreePlace*& first = freePlaces[(size + step - 1) / step];
    if (!first) { // a slab stays for later objects of that size
        const std::size_t room = (size + step - 1) / step * step;
        auto* const slab = static_cast<std::byte*>(::operator new(slabSize));
        for (std::size_t i = slabSize / room; i > 0; --i)
            first = new (slab + (i - 1) * room) FreePlace{first};
    }
    return std::exchange(first, first->next);
}

void giveBack(void* object, std::size_t size)
{
    if (size > largest) {
        ::operator delete(object);
        return;
    }
    FreePlace*& first = freePlaces[(size + step - 1) / step];
    first = new (object) FreePlace{first};
}
} // namespace

void* ZrDbObject::operator new(std::size_t size)
{
    return take(size);
}
void ZrDbObject::operator delete(void* object, std::size_t size)
{
    giveBack(object, size);
}
void* ZrDbImpObject::operator new(std::size_t size)
{
    return take(size);
}
void ZrDbImpObject::operator delete(void* object, std::size_t size)
{
    giveBack(object, size);
}
