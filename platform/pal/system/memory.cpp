#include "pal/memory.h"

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <sys/mman.h>

#include "pal/workers.h"

namespace zr
{
namespace
{
constexpr std::size_t portion = 1 << 23;
constexpr int helpers = 3; // the other workers are wanted for what goes into the memory

#ifndef MADV_POPULATE_WRITE
constexpr int MADV_POPULATE_WRITE = 23; // of newer systems; older ones refuse it, and nothing is lost
#endif
} // namespace

void expectMemory(std::size_t bytes)
{
    if (bytes < 2 * portion)
        return;
    void* volatile const place = std::malloc(bytes); // there the heap goes on
    std::free(place);
    if (!place)
        return;
    const std::uintptr_t begin = reinterpret_cast<std::uintptr_t>(place) / portion * portion + portion;
    const std::size_t count = bytes / portion - 1;
    const auto next = std::make_shared<std::atomic<std::size_t>>(0);
    for (int i = 0; i < helpers; ++i)
        runOnWorker([=] {
            for (std::size_t each = (*next)++; each < count; each = (*next)++)
                madvise(reinterpret_cast<void*>(begin + each * portion), portion, MADV_POPULATE_WRITE);
        });
}

} // namespace zr
