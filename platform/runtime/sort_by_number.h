// Sorts very many by a whole number: some walks through them take a third of the time that comparing does.
#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <numeric>
#include <vector>

namespace zr
{

// Each walk sorts by 11 bits. With fewer walks only the upper bits in which the numbers differ count.
template <class Item>
void sortByNumber(std::vector<Item>& items, std::uint64_t Item::*number, int mostWalks = 6)
{
    constexpr int bits = 11;
    std::uint64_t differing = 0;
    for (const Item& each : items)
        differing |= each.*number ^ items.front().*number;
    const int end = static_cast<int>(std::bit_width(differing));
    std::vector<Item> sorted(items.size());
    for (int shift = std::max(0, end - bits * mostWalks); shift < end; shift += bits) {
        const auto digitOf = [=](const Item& each) { return each.*number >> shift & ((1u << bits) - 1); };
        std::array<std::size_t, 1u << bits> places{};
        for (const Item& each : items)
            ++places[digitOf(each)];
        std::exclusive_scan(places.begin(), places.end(), places.begin(), std::size_t{0});
        for (const Item& each : items)
            sorted[places[digitOf(each)]++] = each;
        items.swap(sorted);
    }
}

} // namespace zr
