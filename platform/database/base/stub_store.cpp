#include "database/base/stub_store.h"

#include <atomic>
#include <cstdlib>
#include <cstring>
#include <new>
#include <unordered_set>

namespace zr
{

struct StubStore::Living {
    std::unordered_set<std::uintptr_t> slabs;
    std::atomic<std::uintptr_t> lastAsked = 0; // whoever walks over a drawing asks for its neighbours next

    bool contains(std::uintptr_t slab)
    {
        if (slab == lastAsked.load(std::memory_order_relaxed))
            return true;
        if (!slabs.contains(slab))
            return false;
        lastAsked.store(slab, std::memory_order_relaxed);
        return true;
    }
};

StubStore::Living& StubStore::living()
{
    static Living* const living = new Living; // drawings may outlive static objects
    return *living;
}

StubStore::~StubStore()
{
    living().lastAsked = 0;
    for (Slab* slab : m_slabs) {
        living().slabs.erase(reinterpret_cast<std::uintptr_t>(slab));
        std::free(slab);
    }
}

ZrDbStub* StubStore::newStub()
{
    if (m_slabs.empty() || m_slabs.back()->used == stubsInSlab) {
        void* const memory = std::aligned_alloc(slabSize, slabSize);
        if (!memory)
            throw std::bad_alloc();
        m_slabs.push_back(new (memory) Slab{m_database, 0});
        living().slabs.insert(reinterpret_cast<std::uintptr_t>(memory));
    }
    Slab* const slab = m_slabs.back();
    ++m_count;
    return new (slab->stubs() + slab->used++) ZrDbStub{};
}

ZrDbStubGraphics* StubStore::newGraphics()
{
    constexpr std::size_t slab = 1024;
    if (!m_graphicsLeft) {
        m_graphics.push_back(std::make_unique<ZrDbStubGraphics[]>(slab));
        m_graphicsLeft = slab;
    }
    return &m_graphics.back()[slab - m_graphicsLeft--];
}

bool StubStore::isStub(std::uintptr_t address)
{
    const std::uintptr_t start = address & ~(slabSize - 1);
    if (!living().contains(start))
        return false;
    const std::size_t offset = address - start;
    return offset >= sizeof(Slab) && (offset - sizeof(Slab)) % sizeof(ZrDbStub) == 0 &&
           (offset - sizeof(Slab)) / sizeof(ZrDbStub) < reinterpret_cast<Slab*>(start)->used;
}

ZrDbStub* HandleTable::find(std::uint64_t handle) const
{
    const auto page = m_pages.find(handle / pageSize);
    return page == m_pages.end() ? nullptr : page->second[handle % pageSize];
}

ZrDbStub*& HandleTable::place(std::uint64_t handle)
{
    if (const std::uint64_t number = handle / pageSize; !m_lastPage || number != m_lastNumber) {
        m_lastPage = &m_pages[number];
        m_lastNumber = number;
    }
    return (*m_lastPage)[handle % pageSize];
}

void HandleTable::reserve(std::size_t count)
{
    m_pages.reserve(count / pageSize);
}

} // namespace zr
