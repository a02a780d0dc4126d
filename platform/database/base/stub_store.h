// Where the stubs and graphics records of a drawing live. They never move, and go with the drawing.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <memory>
#include <unordered_map>
#include <vector>

#include "database/stub.h"

namespace zr
{

// Slabs begin at multiples of their size, so a stub finds its slab's head, and there its drawing.
class StubStore
{
public:
    explicit StubStore(ZrDbImpDatabase* database) : m_database(database) {}
    ~StubStore();
    StubStore(const StubStore&) = delete;
    StubStore& operator=(const StubStore&) = delete;

    ZrDbStub* newStub();
    ZrDbStubGraphics* newGraphics();
    // Memory for many, which the caller makes of it, on any thread, before anybody looks at the drawing.
    std::vector<ZrDbStub*> takeStubs(std::size_t count);
    ZrDbStubGraphics* takeGraphics(std::size_t count); // side by side
    void expect(std::size_t count);                    // stubs: they lie together then
    std::size_t count() const { return m_count; }

    template <class Visit> void forEach(const Visit& visit)
    {
        for (Slab* slab : m_slabs)
            for (std::uint32_t i = 0; i < slab->used; ++i)
                visit(slab->stubs()[i]);
    }

    static ZrDbImpDatabase* databaseOf(const ZrDbStub* stub) { return slabOf(stub)->database; }
    // Any number that a list claims to be a stub.
    static bool isStub(std::uintptr_t address);

private:
    static constexpr std::size_t slabSize = 64 * 1024;

    struct Slab {
        ZrDbImpDatabase* database;
        std::uint32_t used;

        ZrDbStub* stubs() { return reinterpret_cast<ZrDbStub*>(this + 1); }
    };
    static constexpr std::uint32_t stubsInSlab = (slabSize - sizeof(Slab)) / sizeof(ZrDbStub);

    static Slab* slabOf(const void* stub)
    {
        return reinterpret_cast<Slab*>(reinterpret_cast<std::uintptr_t>(stub) & ~(slabSize - 1));
    }
    struct Living; // slabs of all drawings, by address
    static Living& living();
    ZrDbStub* takeStub();

    struct Free {
        void operator()(void* memory) const { std::free(memory); }
    };
    using Memory = std::unique_ptr<void, Free>;

    ZrDbImpDatabase* m_database;
    std::vector<Memory> m_memory;
    std::vector<Slab*> m_slabs;
    std::size_t m_full = 0; // of the slabs
    std::size_t m_count = 0;
    ZrDbStubGraphics* m_nextGraphics = nullptr;
    std::size_t m_graphicsLeft = 0;
};

inline void giveGraphics(ZrDbStub& stub, ZrDbStubGraphics* graphics, std::uint32_t sequence) // 0: it has none
{
    stub.graphics = graphics;
    stub.flags |= ZrDbStubFlag::HasGraphics;
    graphics->flags = sequence & ZrDbStubGraphics::sequence;
}

// Finds stubs by handle. Handles mostly follow each other, so whole pages of them are looked up.
class HandleTable
{
public:
    ZrDbStub* find(std::uint64_t handle) const;
    ZrDbStub*& place(std::uint64_t handle); // of its stub; null: it has none yet
    void reserve(std::size_t count);

private:
    static constexpr std::uint64_t pageSize = 32; // small: files may scatter their handles

    using Page = std::array<ZrDbStub*, pageSize>;

    std::unordered_map<std::uint64_t, Page> m_pages;
    Page* m_lastPage = nullptr; // whoever reads a file asks for its neighbours next
    std::uint64_t m_lastNumber = 0;
};

} // namespace zr
