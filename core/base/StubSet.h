// A set of objects, quick also with a million of them.
#pragma once

#include <cstdint>
#include <vector>

struct ZrDbStub;

class StubSet
{
public:
    bool insert(ZrDbStub* stub) // false: it was there
    {
        if (2 * m_count >= m_slots.size())
            grow();
        ZrDbStub*& slot = *find(stub);
        if (slot)
            return false;
        slot = stub;
        ++m_count;
        return true;
    }
    bool contains(ZrDbStub* stub) const { return m_count && *const_cast<StubSet*>(this)->find(stub); }
    void clear()
    {
        m_slots.clear();
        m_count = 0;
    }

private:
    ZrDbStub** find(const ZrDbStub* stub)
    {
        // Neighbours in memory stay neighbours: whoever walks over a drawing finds the next slot in the
        // cache.
        constexpr int stubSize = 6, neighbours = 3; // powers of two
        const std::uint64_t place = reinterpret_cast<std::uintptr_t>(stub) >> stubSize;
        const std::uint64_t hash = (place >> neighbours) * std::uint64_t{0x9E3779B97F4A7C15} >> 24;
        std::size_t i = (hash << neighbours | (place & ((1 << neighbours) - 1))) & (m_slots.size() - 1);
        while (m_slots[i] && m_slots[i] != stub)
            i = (i + 1) & (m_slots.size() - 1);
        return &m_slots[i];
    }
    void grow()
    {
        constexpr std::size_t smallest = 16;
        const std::vector<ZrDbStub*> old = std::move(m_slots);
        m_slots.assign(old.empty() ? smallest : 4 * old.size(), nullptr);
        for (ZrDbStub* const stub : old)
            if (stub)
                *find(stub) = stub;
    }

    std::vector<ZrDbStub*> m_slots; // a power of two
    std::size_t m_count = 0;
};
