// A set of objects, quick also with a million of them.
#pragma once

#include <array>
#include <cstdint>
#include <unordered_map>
#include <vector>

struct ZrDbStub;

// The stubs of a drawing lie close to each other, so a bit for each place where one may begin takes little
// room.
class StubSet
{
public:
    StubSet() = default;
    template <class Stubs> explicit StubSet(const Stubs& stubs)
    {
        for (const ZrDbStub* const each : stubs)
            insert(each);
    }

    bool insert(const ZrDbStub* stub) // false: it was there
    {
        const Place place(stub);
        if (m_last >= m_pages.size() || m_pages[m_last].number != place.page) { // neighbours come together
            m_last = m_places.try_emplace(place.page, m_pages.size()).first->second;
            if (m_last == m_pages.size())
                m_pages.push_back({place.page, {}});
        }
        std::uint64_t& word = m_pages[m_last].words[place.word];
        const bool isNew = !(word & place.bit);
        word |= place.bit;
        return isNew;
    }
    bool contains(const ZrDbStub* stub) const
    {
        const Place place(stub);
        const auto page = m_places.find(place.page);
        return page != m_places.end() && (m_pages[page->second].words[place.word] & place.bit);
    }

    void clear() { *this = {}; }

private:
    static constexpr int pageBits = 16, alignmentBits = 3; // of an address
    struct Page {
        std::uintptr_t number;
        std::array<std::uint64_t, (1 << (pageBits - alignmentBits)) / 64> words;
    };

    struct Place {
        explicit Place(const ZrDbStub* stub)
        {
            const auto address = reinterpret_cast<std::uintptr_t>(stub);
            const std::size_t at = (address & ((1 << pageBits) - 1)) >> alignmentBits;
            page = address >> pageBits;
            word = at / 64;
            bit = std::uint64_t{1} << at % 64;
        }
        std::uintptr_t page;
        std::size_t word;
        std::uint64_t bit;
    };

    std::unordered_map<std::uintptr_t, std::size_t> m_places; // of the pages, by number
    std::vector<Page> m_pages;
    std::size_t m_last = 0;
};
