/*
 * Has the system's pages ready before the heap needs them. For an expected need, several workers
 * fault in one range, portion by portion, through a shared counter. Pages go back to the system
 * when the process holds far more than its heap uses.
 */
#include "pal/memory.h"

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <malloc.h>
#include <memory>
#include <new>
#include <sys/mman.h>
#include <unistd.h>

#include "pal/workers.h"

namespace zr
{
namespace
{
constexpr std::size_t portion = 1 << 22;

#ifndef MADV_POPULATE_WRITE
constexpr int MADV_POPULATE_WRITE = 23; // of newer systems; older ones refuse it, and nothing is lost
#endif

struct Expected {
    std::uintptr_t begin;
    std::size_t portions;
    std::atomic<std::size_t> next = 0;
};

// Then it queues again: others wait for the workers, too.
void fetchPortion(const std::shared_ptr<Expected>& memory)
{
    const std::size_t number = memory->next++;
    if (number >= memory->portions)
        return;
    madvise(reinterpret_cast<void*>(memory->begin + number * portion), portion, MADV_POPULATE_WRITE);
    runOnWorker([=] { fetchPortion(memory); });
}
} // namespace

void expectMemory(std::size_t bytes)
{
    if (bytes < 4 * portion)
        return;
    // volatile keeps the compiler from dropping the malloc and free as a useless pair.
    void* volatile const place = std::malloc(bytes); // there the heap goes on
    std::free(place);
    if (!place)
        return;
    // Rounds up to the next boundary; one portion less keeps the range inside the block: 16 MiB at
    // 5 MiB gives 3 portions from 8 to 20 MiB, and the block ends at 21.
    const std::uintptr_t begin = reinterpret_cast<std::uintptr_t>(place) / portion * portion + portion;
    const auto memory = std::make_shared<Expected>(begin, bytes / portion - 1);
    for (int helpers = workerCount() - 1; helpers > 0; --helpers)
        runOnWorker([=] { fetchPortion(memory); });
}

std::span<std::byte> takeLargePages()
{
    constexpr std::size_t page = 1 << 21, size = 8 * page;
    // Huge pages need addresses that are multiples of 2 MiB. The caller owns the block, to be
    // released with std::free.
    void* const pages = std::aligned_alloc(page, size);
    if (!pages)
        throw std::bad_alloc();
    madvise(pages, size, MADV_HUGEPAGE);
    return {static_cast<std::byte*>(pages), size};
}

std::size_t bytesOfMachine()
{
    return static_cast<std::size_t>(sysconf(_SC_PHYS_PAGES)) *
           static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
}

static std::size_t residentMemory()
{
    std::size_t whole = 0, resident = 0; // in pages
    std::ifstream("/proc/self/statm") >> whole >> resident;
    return resident * static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
}

void returnUnusedMemory()
{
    constexpr std::size_t plenty = std::size_t{1} << 30;
    if (residentMemory() < plenty)
        return;
    const struct mallinfo2 heap = mallinfo2();
    // With 3 GiB resident and 1.5 GiB in use this trims, as 3 > 1.5 + 1.
    if (residentMemory() > heap.uordblks + heap.hblkhd + plenty)
        malloc_trim(0);
}

} // namespace zr
