/*
 * Hands out memory for stubs and graphics records, and finds stubs by handle. Stubs fill slabs in
 * order, each slab aligned to its size, so masking an address gives the slab's head. The slabs of
 * all stores are also entered in one common set, which lets isStub() judge a number without
 * reading memory at it first.
 */
#include "database/base/stub_store.h"

#include <atomic>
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
        // 0 means that none was asked for yet; no slab begins there.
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
    // Forgotten first, or contains() would go on saying yes to a slab whose memory is freed right
    // after this destructor's body.
    living().lastAsked = 0;
    for (Slab* slab : m_slabs)
        living().slabs.erase(reinterpret_cast<std::uintptr_t>(slab));
}

void StubStore::expect(std::size_t count)
{
    if (count == 0)
        return;
    // Rounded up: stubsInSlab stubs need one slab, one more needs two. The size passed on stays a
    // multiple of the alignment, as aligned_alloc wants.
    const std::size_t slabs = (count + stubsInSlab - 1) / stubsInSlab;
    m_memory.emplace_back(std::aligned_alloc(slabSize, slabs * slabSize));
    if (!m_memory.back())
        throw std::bad_alloc();
    for (std::size_t i = 0; i < slabs; ++i) {
        void* const memory = static_cast<std::byte*>(m_memory.back().get()) + i * slabSize;
        m_slabs.push_back(new (memory) Slab{m_database, 0});
        living().slabs.insert(reinterpret_cast<std::uintptr_t>(memory));
    }
}

ZrDbStub* StubStore::takeStub()
{
    // One step is enough, since the slabs after this one are still unused.
    if (m_full < m_slabs.size() && m_slabs[m_full]->used == stubsInSlab)
        ++m_full;
    if (m_full == m_slabs.size())
        expect(1);
    ++m_count;
    // Raw memory: newStub() builds the stub in it, takeStubs() leaves that to its caller.
    return m_slabs[m_full]->stubs() + m_slabs[m_full]->used++;
}

ZrDbStub* StubStore::newStub()
{
    return new (takeStub()) ZrDbStub{};
}

std::vector<ZrDbStub*> StubStore::takeStubs(std::size_t count)
{
    std::vector<ZrDbStub*> stubs(count);
    for (ZrDbStub*& each : stubs)
        each = takeStub();
    return stubs;
}

ZrDbStubGraphics* StubStore::takeGraphics(std::size_t count)
{
    m_memory.emplace_back(std::malloc(count * sizeof(ZrDbStubGraphics)));
    if (!m_memory.back())
        throw std::bad_alloc();
    return static_cast<ZrDbStubGraphics*>(m_memory.back().get());
}

ZrDbStubGraphics* StubStore::newGraphics()
{
    constexpr std::size_t atOnce = 1024;
    if (m_graphicsLeft == 0)
        m_nextGraphics = takeGraphics(m_graphicsLeft = atOnce);
    --m_graphicsLeft;
    return new (m_nextGraphics++) ZrDbStubGraphics{};
}

bool StubStore::isStub(std::uintptr_t address)
{
    // Clears the lower 16 bits: 0x12345678 gives slab 0x12340000 and offset 0x5678. The offset
    // must lie behind the head, at the start of a stub, and among those already given out.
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
    // Handle 70 is on page 2 in place 6. Null means no such page or an empty place.
    return page == m_pages.end() ? nullptr : page->second[handle % pageSize];
}

ZrDbStub*& HandleTable::place(std::uint64_t handle)
{
    // The pointer is tested as well, because m_lastNumber begins as 0, which is a real page. An
    // unordered_map doesn't move its elements when it grows, so the remembered page stays valid.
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
