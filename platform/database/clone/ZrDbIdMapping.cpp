#include "database/ZrDbIdMapping.h"

#include <bit>

// Neighbours in the drawing are asked for together, so a few stand together here. Where these few stand is
// mixed up: memory is given out as it happens, and by their addresses alone most may want the same slots.
std::size_t ZrDbIdMapping::slotOf(ZrDbObjectId key) const
{
    constexpr std::uint64_t bytesTogether = 256, bytesOfSlot = 32, together = bytesTogether / bytesOfSlot;
    constexpr std::uint64_t goldenRatio = 0x9E3779B97F4A7C15; // its multiples spread evenly
    const std::uint64_t address = reinterpret_cast<std::uintptr_t>(static_cast<ZrDbStub*>(key));
    const std::size_t last = m_slots.size() - 1;
    const std::size_t place = address / bytesTogether * goldenRatio >> std::countl_zero(last);
    std::size_t slot = (place / together * together + address / bytesOfSlot % together) & last;
    while (m_slots[slot] && m_pairs[m_slots[slot] - 1].key != key)
        slot = (slot + 1) & last;
    return slot;
}

const ZrDbIdPair* ZrDbIdMapping::pairOf(ZrDbObjectId key) const
{
    const std::uint32_t place = key.isNull() || m_slots.empty() ? 0 : m_slots[slotOf(key)];
    return place ? &m_pairs[place - 1] : nullptr;
}

bool ZrDbIdMapping::assign(const ZrDbIdPair& pair)
{
    if (const ZrDbIdPair* const known = pairOf(pair.key)) {
        m_pairs[static_cast<std::size_t>(known - m_pairs.data())] = pair;
        return false;
    }
    m_pairs.push_back(pair);
    if (2 * m_pairs.size() > m_slots.size()) {
        m_slots.assign(std::bit_ceil(4 * m_pairs.size()), 0);
        for (std::size_t i = 0; i + 1 < m_pairs.size(); ++i)
            if (!m_pairs[i].key.isNull())
                m_slots[slotOf(m_pairs[i].key)] = static_cast<std::uint32_t>(i + 1);
    }
    m_slots[slotOf(pair.key)] = static_cast<std::uint32_t>(m_pairs.size());
    return true;
}

bool ZrDbIdMapping::compute(ZrDbIdPair& pair) const
{
    const ZrDbIdPair* const found = pairOf(pair.key);
    if (found)
        pair = *found;
    return found;
}

ZrDbObjectId ZrDbIdMapping::find(ZrDbObjectId key) const
{
    const ZrDbIdPair* const found = pairOf(key);
    return found ? found->value : ZrDbObjectId();
}

bool ZrDbIdMapping::del(ZrDbObjectId key)
{
    const ZrDbIdPair* const found = pairOf(key);
    if (found)
        m_pairs[static_cast<std::size_t>(found - m_pairs.data())] = {};
    return found;
}
