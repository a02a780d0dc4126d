// Where each entity stands in a list of entries. An entity may stand there several times.
#pragma once

#include <cstdint>
#include <vector>

#include "selected/picking_record.h"

class EntityIndex
{
public:
    // The first place, in order, whose entry passes; −1: none.
    template <class Test> int find(ZrDbObjectId entity, const std::vector<ent_id>& entries, Test test)
    {
        takeIn(entries);
        for (std::size_t i = slotOf(entity); !m_slots.empty() && m_slots[i].place != free; i = after(i))
            if (m_slots[i].entity == entity && m_slots[i].place != gone && test(m_slots[i].place))
                return m_slots[i].place;
        return -1;
    }

    void remove(ZrDbObjectId entity, int place)
    {
        if (place >= m_known)
            return;
        std::size_t i = slotOf(entity);
        while (m_slots[i].place != place)
            i = after(i);
        m_slots[i].place = gone;
    }
    void shorten(int places) { m_known = m_known > places ? places : m_known; }
    void clear()
    {
        m_slots.clear();
        m_known = m_used = 0;
    }

private:
    static constexpr int free = -1, gone = -2;
    struct Slot {
        ZrDbObjectId entity;
        int place = free;
    };

    // Sets that nobody asks never pay for an index.
    void takeIn(const std::vector<ent_id>& entries)
    {
        const int count = static_cast<int>(entries.size());
        if (m_known == count)
            return;
        if (2 * static_cast<std::size_t>(m_used + count - m_known) > m_slots.size())
            grow(entries.size());
        for (; m_known < count; ++m_known)
            if (const ZrDbObjectId entity = entries[static_cast<std::size_t>(m_known)].entity;
                !entity.isNull())
                put(entity, m_known);
    }
    void grow(std::size_t entries)
    {
        std::size_t size = 16;
        while (size < 4 * entries)
            size *= 2;
        m_slots.assign(size, {});
        m_known = m_used = 0;
    }
    // Equal entities follow each other as they came.
    void put(ZrDbObjectId entity, int place)
    {
        std::size_t i = slotOf(entity);
        while (m_slots[i].place != free)
            i = after(i);
        m_slots[i] = {entity, place};
        ++m_used;
    }
    std::size_t slotOf(ZrDbObjectId entity) const
    {
        const std::uint64_t hash = reinterpret_cast<std::uintptr_t>(static_cast<ZrDbStub*>(entity)) *
                                   std::uint64_t{0x9E3779B97F4A7C15};
        return (hash >> 24) & (m_slots.size() - 1);
    }
    std::size_t after(std::size_t i) const { return (i + 1) & (m_slots.size() - 1); }

    std::vector<Slot> m_slots; // a power of two
    int m_known = 0;           // places that it has taken in
    int m_used = 0;            // slots, also those of removed entries
};
