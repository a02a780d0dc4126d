#include "database/ZrDbLowMemReserve.h"

#include <atomic>
#include <cstddef>
#include <new>
#include <sys/mman.h>

namespace
{
std::size_t size = 0;
std::atomic<void*> reserve = nullptr; // promised by the system, but taken from nobody until it is used

// Any thread may be the one that finds no memory.
void useReserve()
{
    void* const kept = reserve.exchange(nullptr);
    if (!kept)
        throw std::bad_alloc();
    munmap(kept, size);
}
} // namespace

void ZrDbLowMemReserve::initialize(int megabytes)
{
    size = std::size_t(megabytes) << 20;
    if (size > 0 && restoreReserve())
        std::set_new_handler(useReserve);
}

bool ZrDbLowMemReserve::isLowMemDetected()
{
    return size > 0 && !reserve;
}

bool ZrDbLowMemReserve::restoreReserve()
{
    if (reserve)
        return true;
    void* const kept = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    if (kept == MAP_FAILED)
        return false;
    reserve = kept;
    return true;
}
