// A drawing has millions of small objects of few sizes. The heap would spend up to as much again on each, so
// they have slabs of their own.
#include <array>
#include <mutex>
#include <new>
#include <utility>
#include <vector>

#include "database/ZrDbImpObject.h"
#include "pal/memory.h"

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
struct FreePlaces {
    FreePlace* first = nullptr;
    unsigned given = 0; // back, since other threads got them
};
constexpr std::size_t sizes = largest / step + 1;
[[gnu::tls_model("initial-exec")]] constinit thread_local FreePlaces freePlaces[sizes];

// What one thread makes another one may delete: places go round, or each would take more and more.
class SharedPlaces
{
public:
    static SharedPlaces& ofSize(std::size_t number)
    {
        static auto& all = *new std::array<SharedPlaces, sizes>; // drawings may outlive static objects
        return all[number];
    }

    void add(FreePlace* first)
    {
        const std::lock_guard lock(m_mutex);
        m_lists.push_back(first);
    }
    FreePlace* take() // null: there are none
    {
        const std::lock_guard lock(m_mutex);
        if (m_lists.empty())
            return nullptr;
        FreePlace* const first = m_lists.back();
        m_lists.pop_back();
        return first;
    }

private:
    std::mutex m_mutex;
    std::vector<FreePlace*> m_lists;
};

std::byte* newSlab()
{
    static std::mutex mutex;
    static std::span<std::byte> left;
    const std::lock_guard lock(mutex);
    if (left.empty())
        left = zr::takeLargePages();
    std::byte* const slab = left.data();
    left = left.subspan(slabSize);
    return slab;
}

void* take(std::size_t size)
{
    if (size > largest)
        return ::operator new(size);
    const std::size_t number = (size + step - 1) / step;
    FreePlace*& first = freePlaces[number].first;
    if (!first)
        first = SharedPlaces::ofSize(number).take();
    if (!first) { // a slab stays for later objects of that size
        const std::size_t room = number * step;
        std::byte* const slab = newSlab();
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
    constexpr unsigned many = 4096;
    const std::size_t number = (size + step - 1) / step;
    auto& [first, given] = freePlaces[number];
    first = new (object) FreePlace{first};
    if (++given == many) {
        SharedPlaces::ofSize(number).add(std::exchange(first, nullptr));
        given = 0;
    }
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
