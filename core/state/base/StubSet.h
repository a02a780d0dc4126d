// A set of objects, quick also with a million of them.
#pragma once

#include <array>
#include <cstdint>
#include <unordered_map>

struct ZrDbStub;

// The stubs of a drawing lie close to each other, so a bit for each place where one may begin takes little
// room.
class StubSet
{
public:
    bool insert(const ZrDbStub* stub) // false: it was there
    {
        const Place place(stub);
        std::uint64_t& word = m_pages[place.page][place.word];
        const bool isNew = !(word & place.bit);
        word |= place.bit;
        return isNew;
    }
    bool contains(const ZrDbStub* stub) const
    {
        const Place place(stub);
        const auto page = m_pages.find(place.page);
        return page != m_pages.end() && (page->second[place.word] & place.bit);
    }

    void clear() { m_pages.clear(); }

private:
    static constexpr int pageBits = 16, alignmentBits = 3; // of an address
    using Page = std::array<std::uint64_t, (1 << (pageBits - alignmentBits)) / 64>;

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

    std::unordered_map<std::uintptr_t, Page> m_pages;
};
