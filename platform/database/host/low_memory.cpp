#include "database/ZrDbLowMemReserve.h"

#include <atomic>
#include <cstddef>
#include <malloc.h>
#include <new>
#include <sys/mman.h>

namespace
{
// Promised by the system, but taken from nobody until it is used. Any thread may be the one that needs it.
class Reserve
{
public:
    void setSize(std::size_t bytes) { m_size = bytes; }
    bool isThere() const { return m_memory; }

    bool keep()
    {
        if (isThere())
            return true;
        void* const kept = mmap(nullptr, m_size, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (kept == MAP_FAILED)
            return false;
        m_memory = kept;
        return true;
    }

    bool use()
    {
        void* const kept = m_memory.exchange(nullptr);
        return kept && munmap(kept, m_size) == 0;
    }

private:
    std::size_t m_size = 0;
    std::atomic<void*> m_memory = nullptr;
};

// The first lets work go on until the user has been asked. The last is for the way out: what ends has things
// to put back in order, and nothing catches it when that fails.
Reserve first, last;
constexpr std::size_t sizeOfLast = std::size_t{16} << 20, sizeOfWork = std::size_t{64} << 20;
std::atomic<bool> isWanted = false, isUsedUp = false;

void useReserve()
{
    // The heap grows in large steps while there is plenty: they could be larger than what is left.
    constexpr int smallStep = 1 << 17;
    mallopt(M_TOP_PAD, smallStep);
    if (first.use())
        return;
    isUsedUp = true;
    if (!last.use())
        throw std::bad_alloc();
}
} // namespace

void ZrDbLowMemReserve::initialize(int megabytes)
{
    isWanted = megabytes > 0;
    first.setSize(std::size_t(megabytes) << 20);
    last.setSize(sizeOfLast);
    if (isWanted && restoreReserve())
        std::set_new_handler(useReserve);
}

bool ZrDbLowMemReserve::isLowMemDetected()
{
    return isWanted && !first.isThere();
}

bool ZrDbLowMemReserve::hasRunOut()
{
    return isUsedUp;
}

// Only while enough is left to work with: else the program couldn't even read the next word.
bool ZrDbLowMemReserve::restoreReserve()
{
    isUsedUp = false;
    Reserve forWork;
    forWork.setSize(sizeOfWork);
    const bool isEnough = forWork.keep() && last.keep() && first.keep();
    forWork.use();
    if (!isEnough)
        last.use();
    return isEnough;
}
