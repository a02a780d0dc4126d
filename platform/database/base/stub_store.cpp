#include "database/base/stub_store.h"

#include <algorithm>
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

std::size_t HandleTable::place(std::uint64_t handle) const
{
    const std::size_t mask = m_places.size() - 1;
    // What lies above the table's size is mixed in, or handles at equal distances would all meet.
    std::size_t at = (handle ^ (handle >> 20) * 0x9E3779B97F4A7C15) & mask;
    while (m_places[at] && m_places[at]->handle != handle)
        at = (at + 1) & mask;
    return at;
}

ZrDbStub* HandleTable::find(std::uint64_t handle) const
{
    return m_places.empty() ? nullptr : m_places[place(handle)];
}

void HandleTable::add(ZrDbStub* stub)
{
    if ((m_count + 1) * 3 > m_places.size() * 2)
        grow(std::max<std::size_t>(m_places.size() * 2, 256));
    m_places[place(stub->handle)] = stub;
    ++m_count;
}

void HandleTable::reserve(std::size_t count)
{
    std::size_t size = std::max<std::size_t>(m_places.size(), 256);
    while (size * 2 < count * 3)
        size *= 2;
    if (size > m_places.size())
        grow(size);
}

void HandleTable::grow(std::size_t size)
{
    std::vector<ZrDbStub*> old(size);
    old.swap(m_places);
    for (ZrDbStub* stub : old)
        if (stub)
            m_places[place(stub->handle)] = stub;
}

} // namespace zr
